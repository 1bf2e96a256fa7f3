/*
 * Fills two hero popups from the data they are opened with: one shows a posed figure, the other
 * offers an upgrade. The second rests on GetHeroFullUpgradeData, which turns the shards in hand
 * into a level, a price and a remainder; the labels, the check whether the offer is over and the
 * request all ask it anew instead of keeping its result. Confirming hides the popup and starts
 * AutoUpgrade, which runs again after a success until nothing is left to raise and then passes on
 * to the next message. Both give up their renderers when the hiding has finished.
 */
#include "ui/loadout/OperatorPopups.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/ShopTab.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "shop/products/ProductPlacement.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderViews.h"
#include "ui/preview/StaticRenderers.h"

#include <algorithm>

namespace Game::UI {

REFLECT(OperatorRendererPopup, SimplePopupMessage, FIELD(_characterView), FIELD(_label), FIELD(_eventGradient))
REFLECT(EquipNowOperatorMessage, SimplePopupMessage, FIELD(_confirmButton), FIELD(_buyMoreButton), FIELD(_buyMoreLabel),
        FIELD(_upgradeArrowImage), FIELD(_heroHealthUpgradeValueLabel), FIELD(_heroPortrait),
        FIELD(_heroPortraitBorders), FIELD(_upgradedLevelLabel), FIELD(_toNextLevelLabel))

void OperatorRendererPopup::OnDataSet() {
    const auto& data = *ViewData<PopupData>();
    _label->SetText(data.headerInfo);
    _eventGradient->SetActive(data.enableEventGradient);
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = data.operatorSkinId;
    hero.character.hatId = data.hatId;
    hero.options.weaponDisplayFallback = RenderCharacterDisplayOptions::EWeaponDisplayType::None;
    hero.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    // An id without data gives null, and the hero then stays in the idle set above. The transform
    // settings are taken over even from an emotion that has no pose name.
    const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(data.emotionId);
    if (emotion)
        hero.SetOptionalTransformSettings(emotion->RenderTransformSettings());
    if (emotion && !emotion->UIAnimationPoseName().empty()) {
        // This replaces the whole animation record, so the special properties have to be set after
        // it; set before, they would be lost.
        hero.options.animation = {true, emotion->UIAnimationPoseName()};
        hero.options.animation.specialAnimationProps = emotion->SpecialAnimationProps();
    }
    _characterView->Prepare(ERenderSceneType::Dynamic_PopupOperatorPreview, hero);
}

void OperatorRendererPopup::OnHideRoutineFinish() {
    _characterView->Release();
}

// Entry i of the upgrades holds the price of the step from level i to i + 1. Take level 2, 80
// shards, and prices of 20, 50 and 100 for the next steps, with 4 as the potential level: shards
// becomes 20 + 50 = 70, 10 are left over, and 100 - 10 = 90 are missing for level 5.
EquipNowOperatorMessage::FullUpgradeData EquipNowOperatorMessage::GetHeroFullUpgradeData(const HeroData& hero) {
    const HeroData::AccountData& account = hero.ActualAccountData();
    const int level = Account::Instance().GetHeroPotentialLevel(hero.HeroId());
    const auto required = [&hero](int from) {
        return hero.upgrades[from].requiredShards;
    };
    FullUpgradeData reached{.level = level > account.level ? level : 0};
    for (int passed = account.level; passed < level; ++passed)
        reached.shards += required(passed);
    // At the last level there is no further entry to read, so the remainder keeps its 0.
    if (level < static_cast<int>(hero.upgrades.size()))
        reached.requiredShardsToNextUpgrade = required(level) - (account.shards - reached.shards);
    return reached;
}

const HeroData* EquipNowOperatorMessage::FindHeroToUpgrade() {
    // A locked hero is passed over even if the shards would unlock him. Among the others the order
    // of the collection decides.
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        if (hero->ActualAccountData().isUnlocked && hero->CanUpgradeOrUnlockHero())
            return hero;
    return nullptr;
}

// The reach is computed afresh on each call, since a success changes the level and the shards from
// which the next round starts. The hero is held by reference until the answer comes, so it must be
// a record that outlives the request and not a temporary.
void EquipNowOperatorMessage::AutoUpgrade(const HeroData& hero) {
    using enum Meta::UnlockShardedItemLevelRequest::ResponseType;
    const FullUpgradeData upgrade = GetHeroFullUpgradeData(hero);
    if (upgrade.level == 0)
        return PopupMessages().ShowAutoUpgradeHeroMessage();
    Operation<Meta::UnlockShardedItemLevelRequest>{
        .done = [&hero] { AutoUpgrade(hero); },
        .refusals = {{RequiredShardsChanged, Say("dialog_price_was_changed")},
                     {AlreadyUnlocked, Say("dialog_message_already_owned")}}}
        .Run([id = hero.HeroId(), upgrade](auto done, auto refused) {
            LoadoutActions::Instance().UnlockHero(id, static_cast<std::uint32_t>(upgrade.shards), upgrade.level, done,
                                                  refused);
        });
}

void EquipNowOperatorMessage::OnInit() {
    _confirmButton->onClick.Add(this, &EquipNowOperatorMessage::OnConfirmClick);
    _buyMoreButton->onClick.Add(this, &EquipNowOperatorMessage::OnBuyMoreClick);
    // The account also changes through the upgrade itself. When nothing more can be reached the
    // calculation gives level 0, and refilling the labels from that would announce level 0, so
    // they keep what they last showed.
    Account::OnChanged().Add(this, [this] {
        if (IsVisible() && !IsOver())
            OnDataSet();
    });
}

void EquipNowOperatorMessage::OnDataSet() {
    const HeroData& hero = *ViewData<PopupData>()->hero;
    const UIConfig& look = UIConfig::Instance();
    const Engine::Color& color = look.GetRarityColorSet(hero.rarity).color;
    const std::string sign = UIConfig::GetColorizedString(look.gearCurrencySign, color);
    const FullUpgradeData upgrade = GetHeroFullUpgradeData(hero);
    // Health is added up by step, just as the prices are: from level 2 to level 4 the entries 2
    // and 3 count.
    int gain = 0;
    for (int level = hero.ActualAccountData().level; level < upgrade.level; ++level)
        gain += hero.upgrades[level].healthUiValue;
    _heroHealthUpgradeValueLabel->SetText(Engine::Format("<color={1}>+{0}</color>", gain, look.GreenColorHex()));
    // The last level brings talents instead.
    _heroHealthUpgradeValueLabel->SetObjectActive(gain > 0);
    _upgradeArrowImage->SetObjectActive(gain > 0);
    _upgradeArrowImage->SetColor(look.greenColor);
    _upgradedLevelLabel->SetText(TextsManager::GetTextFormat(
        "equip_now_hero_upgrade", UIConfig::GetColorizedString(TextsManager::GetText(hero.name), color),
        upgrade.level));
    // The number of entries is also the highest level. With 10 entries, level 10 has no next one,
    // so the button for more shards goes and the label says that the end is reached.
    const bool isLast = upgrade.level == static_cast<int>(hero.upgrades.size());
    _buyMoreButton->SetObjectActive(!isLast);
    _toNextLevelLabel->SetText(
        !isLast
            ? TextsManager::GetTextFormat(
                  "operator_upgrade_dialog_to_next_lvl",
                  UIConfig::GetColorizedString(std::to_string(upgrade.requiredShardsToNextUpgrade), color) + " " + sign,
                  upgrade.level + 1)
            : TextsManager::GetText("operators_screen_max_level_reached"));
    for (Engine::Graphic* border : _heroPortraitBorders)
        border->SetColor(color);
    _buyMoreLabel->SetText(TextsManager::GetTextFormat("operator_upgrade_dialog_buy_more_shards", sign));
    _heroPortrait->SetData(&hero, nullptr, nullptr, true);
}

void EquipNowOperatorMessage::OnHideRoutineFinish() {
    _heroPortrait->Disable();
}

bool EquipNowOperatorMessage::IsOver() const {
    return GetHeroFullUpgradeData(*ViewData<PopupData>()->hero).level == 0;
}

// The hero is read from the view data after Hide, so hiding has to leave that data in place.
void EquipNowOperatorMessage::OnConfirmClick() {
    Hide(false);
    AutoUpgrade(*ViewData<PopupData>()->hero);
}

// The upgrade with the shards in hand is still requested after the shop has been opened, so it
// doesn't wait for a purchase there.
void EquipNowOperatorMessage::OnBuyMoreClick() {
    const HeroData& hero = *ViewData<PopupData>()->hero;
    Hide(false);
    UIManager::Instance()->ActivateShopScreen(
        ShopTab::Shards, ProductPlacementCollection::Instance().GetShardsId(hero.HeroId()).Value(), true, 0);
    AutoUpgrade(hero);
}

} // namespace Game::UI
