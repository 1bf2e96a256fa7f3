/*
 * Puts emotions on the places of a wheel and decides which of them are offered. A fill method
 * turns the equipped ids into emotion data and hands each place its emotion and a key hint, both
 * by index. The emotion pointer that a place keeps is what later calls go by: highlighting and
 * OfferTaunts both read it, so the wheel has to be filled before either of them means anything.
 */
#include "ui/loadout/EmotionsWheel.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "session/MatchInfo.h"
#include "ui/battle/buttons/ButtonHint.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/SmallAnimators.h"
#include "ui/widgets/controls/TapButton.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(HeroEmotionActionsWheelItem, ActionsWheelItem, FIELD(_tauntBackground, Engine::MayBeMissing),
        FIELD(_selectAnimation, Engine::MayBeMissing), FIELD(_buttonHint, Engine::MayBeMissing),
        FIELD(_nameLabel, Engine::MayBeMissing))
REFLECT(HeroEmotionSelectableWheelItem, HeroEmotionActionsWheelItem, FIELD(_canvasGroup), FIELD(_scaler))
REFLECT(HeroEmotionsActionsWheel, ActionsWheel)

void HeroEmotionActionsWheelItem::SetEmotionData(const HeroEmotionData* emotion) {
    _emotionData = emotion;
    const bool isTaunt = emotion && emotion->IsTaunt();
    if (_selectAnimation)
        _selectAnimation->SetEnabled(emotion);
    if (_tauntBackground) {
        _tauntBackground->SetEnabled(isTaunt);
        if (isTaunt)
            _tauntBackground->SetColor(emotion->PrimaryIconColor());
    }
    // A taunt with a background carries its colour there, so its icon stays white; other icons are
    // tinted themselves. A free place counts as white too, which keeps the colour lookup below
    // from reading a null emotion.
    const bool isWhite = !emotion || (isTaunt && _tauntBackground);
    SetMainImageSprite(emotion ? emotion->Icon() : nullptr,
                       isWhite ? Engine::Color::White() : emotion->PrimaryIconColor());
    if (_nameLabel)
        _nameLabel->SetText(emotion ? TextsManager::GetText(emotion->Name()) : std::string());
}

void HeroEmotionActionsWheelItem::UpdateButtonHint(HintAction action) const {
    if (_buttonHint)
        _buttonHint->ChangeHintAction(action);
}

void HeroEmotionActionsWheelItem::SetHighlightActive(HightlightType type) {
    // A free place isn't drawn as selected even while it is highlighted.
    if (_selectAnimation)
        _selectAnimation->SetSelected(type == HightlightType::Highlighted && _emotionData, true);
}

void HeroEmotionSelectableWheelItem::SetHighlightActive(HightlightType type) {
    // The new type is stored even when nothing else happens. Since the field starts as Idle, a
    // first call with Idle changes nothing.
    if (type == std::exchange(_hightlightType, type))
        return;
    _canvasGroup->SetShown(type != HightlightType::NonHightlighted);
    _scaler->SetEnabled(type == HightlightType::Highlighted);
    // The scale is reset after the scaler is switched off, or the item could keep the size at
    // which the pulse stopped.
    if (type != HightlightType::Highlighted)
        Root()->GetTransform().SetLocalScale(Engine::Vector3::One());
}

void HeroEmotionsActionsWheel::FillEmotions(const Account& account) {
    FillEmotionsFromArray(account.EquippedEmotions());
}

void HeroEmotionsActionsWheel::FillEmotions(const MatchInfo& match, std::string_view playerId) {
    const PlayerData* player = match.GetPlayerData(playerId);
    if (!player)
        return FillEmotions(Account::Instance());
    const std::vector<int> ids = player->GetEquippedHeroEmotionIds();
    // Goes through all the places, not just the ids: with 3 ids and 8 places, places 3 to 7 are
    // emptied and lose their hints. Ids beyond the last place are ignored.
    for (std::size_t i = 0; i < Items().size(); ++i) {
        const bool isTaken = i < ids.size();
        Item(i).SetEmotionData(isTaken ? HeroEmotionIdExtensions::GetData(Data::HeroEmotionId(ids[i])) : nullptr);
        // Counts on the wheel's hint actions following each other in the enum: place 2 gets
        // ActionWheel1 + 2.
        Item(i).UpdateButtonHint(
            isTaken ? static_cast<HintAction>(static_cast<int>(HintAction::ActionWheel1) + static_cast<int>(i))
                    : HintAction::None);
    }
}

void HeroEmotionsActionsWheel::FillEmotionsFromArray(const std::vector<Data::HeroEmotionId>& ids) {
    for (std::size_t i = 0; i < std::min(ids.size(), Items().size()); ++i) {
        Item(i).SetEmotionData(HeroEmotionIdExtensions::GetData(ids[i]));
        Item(i).UpdateButtonHint(
            static_cast<HintAction>(static_cast<int>(HintAction::ActionWheel1) + static_cast<int>(i)));
    }
}

void HeroEmotionsActionsWheel::OfferTaunts(bool canDance) const {
    for (std::size_t i = 0; i < Items().size(); ++i) {
        const HeroEmotionData* emotion = Item(i).EmotionData();
        Item(i).SetObjectActive(emotion && (canDance || !emotion->IsTaunt())); // an empty one would only hide the fight
    }
}

} // namespace Game::UI
