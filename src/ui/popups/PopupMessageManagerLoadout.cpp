/*
 * Puts up popups for cosmetics, hero upgrades, talents and weapon modules. The cosmetic previews
 * look up their data, settle on a skin, taunt and hat, and meet in TryToShowOperatorPopup, which
 * hands them to the operator template with a header. The upgrade offer takes a longer way: it is
 * queued as an announcement, and OfferUpgrade decides when called whether there is something to
 * offer, with _offeredUpgrade as its memory. The talent and module popups pack a confirm action
 * into shared popup data.
 */
#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "guide/Announcements.h"
#include "guide/Operation.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/BuyTalentsInfoPopupMessage.h"
#include "ui/loadout/IntelsThumbView.h"
#include "ui/loadout/OperatorPopups.h"
#include "ui/popups/PopupMessageManager.h"

#include <algorithm>
#include <utility>

namespace Game {

void PopupMessageManager::TryToShowOperatorPopup(Data::HeroSkinId operatorSkinId, Data::HeroEmotionId emotionId,
                                                 Data::HatId hatId, const std::string& headerInfo,
                                                 bool enableEventGradient) {
    Register(*_operatorPopupTemplate)
        .SetDataAndShow(std::make_shared<UI::OperatorRendererPopup::PopupData>(operatorSkinId, emotionId, hatId,
                                                                               headerInfo, enableEventGradient));
}

void PopupMessageManager::TryToShowHeroSkinPopup(Data::HeroSkinId heroSkinId) {
    if (const HeroSkinData* skin = HeroSkinIdExtensions::GetData(heroSkinId))
        TryToShowOperatorPopup(heroSkinId, {}, {}, skin->GetFullFormatedName());
}

// The hat is shown on the hero whom the account names as proper for it, in the skin he has now.
// Either lookup can come back null, and then no popup appears.
void PopupMessageManager::TryToShowHatPopup(Data::HatId hatId) {
    const HatData* hat = HatIdExtensions::GetData(hatId);
    const HeroData* hero = HeroIdExtensions::GetData(Account::Instance().GetProperHeroForHat(hatId));
    if (hat && hero)
        TryToShowOperatorPopup(hero->ActualAccountData().skinId, {}, hatId,
                               TextsManager::GetTextFormat(
                                   "profile_season_hat_format", TextsManager::GetText(hat->name),
                                   UIConfig::GetHexColor(UIConfig::Instance().GetRarityColorSet(hat->rarity).color)));
}

// The hero of the active preset performs the taunt in his current skin and hat. An emotion that
// isn't a taunt is dropped silently, as is an unknown id.
void PopupMessageManager::TryToShowHeroEmotionPopup(Data::HeroEmotionId heroEmotionId) {
    const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(heroEmotionId);
    const Account& account = Account::Instance();
    const HeroData* hero = HeroIdExtensions::GetData(account.GetPresetHero(account.ActivePreset()));
    if (emotion && emotion->IsTaunt() && hero)
        TryToShowOperatorPopup(hero->ActualAccountData().skinId, heroEmotionId, hero->ActualAccountData().hatId,
                               TextsManager::GetTextFormat("profile_season_taunt", emotion->GetFormatedName()));
}

void PopupMessageManager::ShowAutoUpgradeHeroMessage() {
    // The screen is captured as a pointer and merely compared, so leaving it ends the wish. The
    // announcement holds this as well, so the manager has to outlive it.
    Announcements::Tell({.rank = Announcement::Rank::Wish,
                         .say = [this] { return OfferUpgrade(); },
                         .isOver =
                             [here = UIManager::Instance()->CurrentScreen()] {
                                 return here != UIManager::Instance()->CurrentScreen();
                             }});
}

bool PopupMessageManager::OfferUpgrade() {
    // Looked up here and not when the wish was queued, so the offer fits the account as it is now.
    const HeroData* hero = UI::EquipNowOperatorMessage::FindHeroToUpgrade();
    if (!hero)
        return false;
    // Who has declined isn't asked again until there is more to reach.
    const std::pair upgrade(hero->id, UI::EquipNowOperatorMessage::GetHeroFullUpgradeData(*hero).level);
    // With a hero recorded at level 5, another try for him at 5 stops at this comparison and
    // builds no popup. The same hero at 6, or a different one, goes on. A single pair is
    // remembered, so a newer one replaces it.
    return _offeredUpgrade != upgrade &&
           ShowPopupMessage(*_autoUpgradeHeroMessageTemplate,
                            std::make_shared<UI::EquipNowOperatorMessage::PopupData>(hero),
                            [this, upgrade] { _offeredUpgrade = upgrade; });
}

void PopupMessageManager::ShowBuyTalentsPopupMessage(Data::HeroId heroId, int nodeId,
                                                     const Engine::Action<>& onConfirm) {
    using enum UI::BuyTalentsInfoPopupMessage::BuyTalentsInfoPopupMessageType;
    const TalentNode* found = LoadoutActions::FindTalentNode(heroId, nodeId);
    if (!found) // newer configuration lacks it
        return UI::Say("dialog_price_was_changed")();
    const TalentNode& node = *found;
    auto data = std::make_shared<UI::BuyTalentsInfoPopupMessage::PopupData>();
    data->type = UI::BuyTalentsInfoPopupMessage::QuestionOf(node);
    data->heroId = heroId;
    data->nodeId = nodeId;
    data->price = UI::BuyTalentsInfoPopupMessage::PriceOf(node);
    // The caller's action runs for BuyTalentsForIntel alone; other questions lead to the intel
    // shop. The price is copied because data is moved away below, and capturing data itself would
    // make it own itself.
    data->onConfirm = data->type == BuyTalentsForIntel
                          ? onConfirm
                          : Engine::Action<>([price = data->price] { UI::OpenIntelShop(price); });
    Register(*_buyTalentsPopupTemplate).SetDataAndShow(std::move(data));
}

void PopupMessageManager::ShowWeaponModuleInfoPopup(
    UI::WeaponModuleInfoPopupMessage::WeaponModuleInfoPopupMessageType type, const ModuleData& module,
    const Engine::Action<>& onConfirm) {
    // Here onConfirm is passed on whatever the type, unlike in the talents popup.
    Register(*_weaponModuleInfoPopupTemplate)
        .SetDataAndShow(std::make_shared<UI::WeaponModuleInfoPopupMessage::PopupData>(module, type, onConfirm));
}

} // namespace Game
