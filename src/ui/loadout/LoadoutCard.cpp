/*
 * Boils the different things that a loadout list can hold down to one plain look, which a card
 * draws without asking what it was made from. A record comes in when the list sets it, becomes a
 * look, and is handed on to the picture, which chooses between a sprite, still renderers and a
 * live view. Looks are snapshots of the account at the moment they are built. The tournament's
 * match is shared state read at that same moment, so it has to be set before.
 */
#include "ui/loadout/LoadoutCard.h"

#include "abilities/AbstractAbility.h"
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/model/AbstractEnum.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/settings/LocalSettings.h"
#include "core/text/Percent.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/World.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/Tournament.h"
#include "social/clan/Clan.h"
#include "ui/loadout/WeaponsScreen.h"
#include "ui/preview/RenderViews.h"
#include "ui/preview/StaticRenderers.h"
#include "ui/shop/ShopCardView.h"

#include <algorithm>

namespace Game::UI {

REFLECT(LoadoutPicture, Engine::Component, FIELD(_icon), FIELD(_weapon), FIELD(_operator),
        FIELD(_renderView, Engine::MayBeMissing), FIELD(_eliteOutlinePresetId))
REFLECT(LoadoutCard, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_border), FIELD(_picture), FIELD(_nameLabel),
        FIELD(_noteLabel), FIELD(_lockedGroup), FIELD(_selectedGroup), FIELD(_selectedMark), FIELD(_selectedLock),
        FIELD(_alert), FIELD(_eliteBackFX), FIELD(_collectibleStar), FIELD(_saleIndicator))

namespace {

const AccountPreset& ActivePreset() {
    return Account::Instance().GetPreset(Account::Instance().ActivePreset());
}

std::string ShardsNote(int shards, int required) {
    return Engine::Format("{0} / {1} {2}", shards, required, UIConfig::Instance().gearCurrencySign);
}

std::string PriceNote(const Price& price) {
    // An invalid price gives an empty note instead of a formatted one.
    return price.IsValid() ? UIConfig::GetPriceString(price) : std::string();
}

// What a sale saves of the first level's price.
int ProfitOf(const WeaponData& weapon) {
    // Besides skipping weapons without a sale, this keeps front() below from being called on an
    // empty list.
    if (weapon.upgrades.empty() || !weapon.SalePrice().IsValid())
        return 0;
    const auto& first = weapon.upgrades.front();
    // The soft price goes first: with soft 0 and hard 50 the sale is measured against 50 hard.
    const Price base = first.softPrice ? Price(Meta::Currency::Soft, static_cast<int>(first.softPrice))
                                       : Price(Meta::Currency::Hard, static_cast<int>(first.hardPrice));
    return Price::GetSaleInfo(base, weapon.SalePrice()).profit;
}

Engine::Color ColorOf(Meta::ItemRarity rarity) {
    return UIConfig::Instance().GetRarityColorSet(rarity).color;
}

bool HasReached(int level) {
    return PlayerProgressionConfig::Instance().GetLevel(Account::Instance().Experience()) >= level;
}

// Locked, not held back by a dependency, within the player's level and priced in virtual currency:
// all have to hold. The order matters, as the upgrades must be known to exist before the first one
// is read.
bool IsForSale(const WeaponData& weapon) {
    return !weapon.ActualAccountData().isUnlocked && !weapon.ActualAccountData().dependencyInfo.locked &&
           !weapon.HideBuyLabel() && !weapon.upgrades.empty() &&
           HasReached(static_cast<int>(weapon.upgrades.front().minPlayerLevel)) &&
           WeaponsScreen::PriceOf(weapon, false).IsVirtual();
}

const Engine::WorldLocal<std::optional<Meta::TournamentMatch>> tournamentMatch;

const Meta::TournamentMatch* Match() {
    // Points into the stored optional, so the pointer shouldn't be kept beyond the next SetMatch.
    // Null means that there is no match, and the ban checks are handed that null as it is.
    return *tournamentMatch ? &**tournamentMatch : nullptr;
}

// A ban overrides colour and note but leaves the rest: a premium weapon's gold turns red and its
// price gives way to the ban's text, while it still shows as equipped or owned.
LoadoutLook WithBan(LoadoutLook look, bool isBanned) {
    look.isBanned = isBanned;
    if (isBanned) {
        look.color = UIConfig::Instance().redColor;
        look.note = TextsManager::GetText("loadout_banned");
    }
    return look;
}

} // namespace

// Takes a copy, so the caller's match may go away afterwards; null clears it. Looks that were
// built before keep their old marks until they are built again.
void LoadoutBans::SetMatch(const Meta::TournamentMatch* match) {
    *tournamentMatch = match ? std::optional(*match) : std::nullopt;
}

bool LoadoutBans::HasMatch() {
    return Match();
}

bool LoadoutBans::AreAllBanned(Data::WeaponClassFilter weapons) {
    // For a filter that yields no classes this is true, as all_of is on an empty range.
    return std::ranges::all_of(
        Data::WeaponClassFilterExtensions::GetWeaponClasses(weapons),
        [](Data::WeaponClass kind) { return TournamentMatchExtensions::IsWeaponClassBanned(Match(), kind); });
}

bool LoadoutBans::IsBanned(Data::HeroId hero) {
    return TournamentMatchExtensions::IsHeroBanned(Match(), hero);
}

LoadoutLook LoadoutLook::Of(const WeaponData& weapon) {
    const AccountPreset& preset = ActivePreset();
    // Being for sale implies not being unlocked, so the note below can test for sale first without
    // hiding an owned weapon's name.
    const bool isOwned = weapon.ActualAccountData().isUnlocked, isForSale = IsForSale(weapon);
    const auto* variant = CollectibleWeaponIdExtensions::GetData(weapon.ActualAccountData().collectibleWeaponId);
    return WithBan(
        {.name = TextsManager::GetText(variant ? variant->nameLocalizationKey : weapon.firstName),
         .color = weapon.isPremium ? UIConfig::Instance().goldColor : UIConfig::Instance().whiteColor,
         .isOwned = isOwned,
         .isForSale = isForSale,
         .isEquipped = preset.primaryWeaponId == weapon.WeaponId() || preset.secondaryWeaponId == weapon.WeaponId(),
         .isNew = weapon.HasAlert(),
         .isElite = weapon.ShouldShowEliteGlow(),
         .isCollectible = variant != nullptr,
         .profit = isOwned ? 0 : ProfitOf(weapon),
         // Several may have one variant, whose name and model are all that is seen of them.
         .note = isForSale  ? PriceNote(WeaponsScreen::PriceOf(weapon, false))
                 : !isOwned ? std::string()
                 : variant  ? TextsManager::GetText(weapon.firstName)
                            : weapon.GetFormattedLastName(),
         .weapon = &weapon},
        TournamentMatchExtensions::IsWeaponClassBanned(Match(), weapon.classType));
}

bool LoadoutLook::HaveOneVariant(const WeaponData& weapon, const WeaponData& other) {
    return weapon.ActualAccountData().collectibleWeaponId == other.ActualAccountData().collectibleWeaponId;
}

LoadoutLook LoadoutLook::Of(const AbilityData& ability) {
    const AccountPreset& preset = ActivePreset();
    // An ability is drawn either as a model or as its button's sprite: exactly one way is chosen
    // by whether it has a geometry, and without an asset there is no sprite either.
    const bool isOwned = ability.ActualAccountData().isUnlocked, hasModel = ability.geometryId.IsValidValue();
    return WithBan(
        {.name = TextsManager::GetText(ability.name),
         .color = ColorOf(ability.rarity),
         .isOwned = isOwned,
         .isForSale = ability.price.IsVirtual() && HasReached(ability.minPlayerLevel),
         .isEquipped = preset.firstAbilityId == ability.AbilityId() || preset.secondAbilityId == ability.AbilityId(),
         .isNew = ability.HasAlert(),
         .note = isOwned ? std::string() : PriceNote(ability.price),
         .picture = !hasModel && ability.asset ? ability.asset->GetActionButtonIcon() : nullptr,
         .ability = hasModel ? &ability : nullptr},
        TournamentMatchExtensions::IsAbilityBanned(Match(), ability.AbilityId()));
}

LoadoutLook LoadoutLook::Of(const HeroData& hero) {
    const auto& account = hero.ActualAccountData();
    const std::size_t level = static_cast<std::size_t>(account.level);
    return WithBan({.name = TextsManager::GetText(hero.name),
                    .color = ColorOf(hero.rarity),
                    .isOwned = account.isUnlocked,
                    .isEquipped = ActivePreset().heroId == hero.HeroId(),
                    .isNew = hero.HasAlert(),
                    .note = level < hero.upgrades.size()
                                ? ShardsNote(account.shards, hero.upgrades[level].requiredShards)
                                : std::string(),
                    .hero = &hero},
                   LoadoutBans::IsBanned(hero.HeroId()));
}

LoadoutLook LoadoutLook::Of(const HeroSkinData& skin) {
    const Account& account = Account::Instance();
    const bool isUnlocked = account.IsHeroSkinUnlocked(skin.HeroSkinId());
    const int shards = account.GetHeroSkinShards(skin.HeroSkinId());
    // Enough shards count as owning the skin even before it is unlocked: 10 of 10 will do. In test
    // mode everything is owned.
    const bool isOwned = isUnlocked || shards >= skin.requiredShards || LocalSettings::Instance().TestMode();
    const HeroData* hero = HeroIdExtensions::GetData(skin.heroId);
    if (!hero) // no screen shows his skins
        hero = HeroesDataCollection::Instance().GetItem(skin.HeroSkinId());
    return {.name = TextsManager::GetText(skin.name),
            .color = ColorOf(skin.rarity),
            .isOwned = isOwned,
            .isEquipped = account.IsHeroSkinAlreadySet(skin.HeroSkinId(), skin.heroId),
            .isNew = AlertManager::HasAlert<HeroSkinAlert>(skin.HeroSkinId()),
            .note = isOwned ? std::string() : ShardsNote(shards, skin.requiredShards),
            .hero = hero,
            .heroSkin = &skin};
}

LoadoutLook LoadoutLook::Of(const WeaponSkinData& skin) {
    const Account& account = Account::Instance();
    const Clan& clan = Clan::Instance();
    const WeaponData* known = WeaponIdExtensions::GetData(skin.weaponId);
    // Without its weapon there is no class to look up shards, unlocks or clan items by, so this
    // leaves before any of that. The look has a name and a colour, but neither a weapon nor a
    // sprite, and counts as not owned.
    if (!known) // a patch took the weapon away and left its skin, perhaps as somebody's reward
        return {.name = TextsManager::GetText(skin.name), .color = ColorOf(skin.rarity), .weaponSkin = &skin};
    const WeaponData& weapon = *known;
    // The stock skin is the one with an invalid id. It is collected by definition, isn't looked
    // for among the clan's items and doesn't raise an alert.
    const bool isStock = !skin.WeaponSkinId().IsValidValue();
    const bool isClans =
        !isStock && !clan.IsEmpty() && clan.HasItem(skin.id, ClanShopItemData::Type::WeaponSkin, weapon.classType);
    const int shards = account.GetWeaponSkinShards(skin.WeaponSkinId(), weapon.classType);
    const bool isUnlocked = account.IsWeaponSkinUnlocked(skin.WeaponSkinId(), weapon.classType);
    // Collected means the player's own, whereas owned below also takes in what the clan lends and
    // what test mode opens.
    const bool isCollected = isStock || isUnlocked || shards >= skin.requiredShards;
    const bool isOwned = isCollected || isClans || LocalSettings::Instance().TestMode();
    const auto& clansLook = UIConfig::Instance().GetRarityColorSet(Meta::ItemRarity::Clan);
    return {.name = TextsManager::GetText(skin.name),
            .color = ColorOf(skin.rarity),
            .isOwned = isOwned,
            .isEquipped = account.GetSelectedWeaponSkin(weapon.WeaponId()) == skin.WeaponSkinId(),
            .isNew = !isStock && skin.HasAlert(),
            .note = isCollected ? std::string()
                    : isClans   ? TextsManager::GetText(clansLook.localizationKey)
                    : isOwned   ? std::string()
                                : ShardsNote(shards, skin.requiredShards),
            .weapon = &weapon,
            .weaponSkin = &skin};
}

LoadoutLook LoadoutLook::Of(const CollectibleWeaponChoice& choice) {
    const Account& account = Account::Instance();
    const CollectibleWeaponData* variant = choice.collectible;
    // Without a variant this is the default id, so the plain weapon shows as equipped when the
    // account has no variant chosen.
    const Data::CollectibleWeaponId id = variant ? variant->CollectibleWeaponId() : Data::CollectibleWeaponId();
    const UIConfig& look = UIConfig::Instance();
    const bool isOwned = !variant || account.IsCollectibleWeaponUnlocked(id);
    return {.name = TextsManager::GetText(variant ? variant->nameLocalizationKey : choice.weapon->firstName),
            .color = variant ? look.collectibleColor : look.whiteColor,
            .isOwned = isOwned,
            .isLockFramed = !isOwned,
            .isEquipped = choice.weapon->ActualAccountData().collectibleWeaponId == id,
            .isNew = variant && AlertManager::HasAlert<CollectibleWeaponAlert>(id),
            .isCollectible = variant != nullptr,
            .weapon = choice.weapon,
            .weaponGeometryId = variant ? variant->geometryId : choice.weapon->geometryId};
}

LoadoutLook LoadoutLook::Of(const HeroEmotionData& emotion) {
    const Account& account = Account::Instance();
    const bool isOwned = account.IsHeroEmotionUnlocked(emotion.HeroEmotionId());
    return {.name = TextsManager::GetText(emotion.Name()),
            .color = ColorOf(emotion.Rarity()),
            .isOwned = isOwned,
            .isForSale = Price::GetActualPrice(emotion.BasePrice(), emotion.SalePrice()).IsVirtual(),
            .isEquipped = std::ranges::count(account.EquippedEmotions(), emotion.HeroEmotionId()) > 0,
            .isNew = emotion.HasAlert(),
            .profit = !isOwned && emotion.SalePrice().IsValid()
                          ? Price::GetSaleInfo(emotion.BasePrice(), emotion.SalePrice()).profit
                          : 0,
            .note =
                isOwned ? std::string() : PriceNote(Price::GetActualPrice(emotion.BasePrice(), emotion.SalePrice())),
            .picture = emotion.Icon(),
            .pictureColor = emotion.PrimaryIconColor()};
}

// Tries one type after another. A new kind of record needs its own branch here, because whatever
// matches none is taken for a hero.
LoadoutLook LoadoutLook::Of(const ScrollRecord& record) {
    if (const auto* weapon = record.TryAs<const WeaponData>())
        return Of(*weapon);
    if (const auto* ability = record.TryAs<const AbilityData>())
        return Of(*ability);
    if (const auto* heroSkin = record.TryAs<const HeroSkinData>())
        return Of(*heroSkin);
    if (const auto* weaponSkin = record.TryAs<const WeaponSkinData>())
        return Of(*weaponSkin);
    if (const auto* emotion = record.TryAs<const HeroEmotionData>())
        return Of(*emotion);
    if (const auto* choice = record.TryAs<const CollectibleWeaponChoice>())
        return Of(*choice);
    return Of(*record.As<const HeroData>());
}

void LoadoutPicture::Show(const LoadoutLook& look) {
    // Only weapons go to the live view, and only where the prefab has one; abilities stay with the
    // still renderer. With both a view and a weapon, the still renderer is switched off so that
    // the weapon isn't drawn twice.
    const bool isLive = _renderView && look.weapon, showsWeapon = !isLive && (look.weapon || look.ability);
    _icon->Show(look.picture);
    _icon->SetColor(look.pictureColor);
    _weapon->SetObjectActive(showsWeapon);
    _operator->SetObjectActive(look.hero);
    // The view may still hold the weapon of an earlier look, so it is released when this one
    // doesn't use it.
    if (isLive)
        ShowLive(look);
    else if (_renderView)
        _renderView->Release();
    if (!showsWeapon)
        _weapon->Disable();
    else if (look.ability)
        _weapon->SetData(*look.ability);
    else
        _weapon->SetData(look.weapon, look.weaponSkin, look.weaponGeometryId);
    // Independent of the weapon branch: a look with neither hero nor weapon leaves both renderers
    // disabled and shows just its sprite, if any.
    if (look.hero)
        _operator->SetData(look.hero, look.heroSkin, nullptr, true);
    else
        _operator->Disable();
}

void LoadoutPicture::ShowLive(const LoadoutLook& look) const {
    RenderWeaponDisplayData weapon =
        StaticWeaponRenderer::Describe(*look.weapon, look.weaponSkin, look.weaponGeometryId);
    // The outline is set on this description alone, so the still renderer doesn't get it from
    // here.
    if (look.weapon->isPremium)
        weapon.outlinePresetId = _eliteOutlinePresetId;
    _renderView->Prepare(ERenderSceneType::Dynamic_SingleWeaponDefault, weapon);
}

void LoadoutPicture::Release() {
    _weapon->Disable();
    _operator->Disable();
    // The view is optional in the prefab, unlike the two renderers above.
    if (_renderView)
        _renderView->Release();
}

void LoadoutCard::OnInit() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void LoadoutCard::OnCanvasEnabled() {
    // Builds the look anew from the same record, which also picks up what changed in the account
    // or the match. A card without a record has nothing to draw.
    if (Data())
        OnDataSetWrapper(Data());
}

void LoadoutCard::Cleanup() {
    _picture->Release();
}

void LoadoutCard::OnDataSetWrapper(const ScrollRecord& record) {
    const LoadoutLook look = LoadoutLook::Of(record);
    _picture->Show(look);
    _border->SetColor(look.color);
    _nameLabel->SetText(look.name);
    _nameLabel->SetColor(look.color);
    _noteLabel->SetText(look.note);
    // A thing that can be bought isn't shown as locked, and neither is one that has the lock
    // frame: of the two lock signs at most one appears.
    _lockedGroup->SetActive(!look.isOwned && !look.isForSale && !look.isLockFramed);
    // The frame serves two purposes. An equipped thing gets it with the mark, a missing variant
    // with the lock; when neither applies the frame is off, though the lock's own flag is still
    // on.
    _selectedGroup->SetActive(look.isEquipped || look.isLockFramed);
    _selectedMark->SetActive(look.isEquipped);
    _selectedLock->SetActive(!look.isEquipped);
    _alert->SetActive(look.isNew);
    _eliteBackFX->SetActive(look.isElite);
    _collectibleStar->SetActive(look.isCollectible);
    // A profit of 20 is passed on as -20 in percent form; zero gives an empty text, which also
    // replaces the one of the card's previous record.
    _saleIndicator->OverrideData(look.profit > 0 ? Percent(Engine::Format("-{0}", look.profit)) : std::string());
}

} // namespace Game::UI
