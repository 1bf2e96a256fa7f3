/*
 * Presents a player's first preset: hero, one weapon, one ability, name, level and health, if
 * wanted after a run through other heroes of the season. SetData comes first, since it copies the
 * preset and season that the rest reads. Show fills in the equipment while it is hidden and starts
 * the Draw routine, which fades the heroes in and out one after another and reveals the
 * information last. Clear ends the routine and releases the views.
 */
#include "ui/battle/DrawnHeroView.h"

#include "abilities/modificators/CharacterBehaviourModificators.h"
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "ui/battle/results/GameResultEquipment.h"
#include "ui/preview/RenderViews.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

REFLECT(DrawnHeroView, Engine::Component, FIELD(_heroGroup), FIELD(_infoGroup), FIELD(_heroView), FIELD(_nameLabel),
        FIELD(_statsLabel), FIELD(_weaponView), FIELD(_abilityView), FIELD(_othersCount), FIELD(_otherShowTime))

namespace {

// The preset has narrower fields than the player data: an id must fit into 16 bits and a level
// into 8, as a level of 300 would come out as 44.
Meta::PresetWeapon ToPreset(const PlayerData::Weapon& weapon) {
    Meta::PresetWeapon preset{.id = static_cast<std::uint16_t>(weapon.Id),
                              .level = static_cast<std::uint8_t>(weapon.Level),
                              .skinId = Data::WeaponSkinId(weapon.SkinId),
                              .collectibleId = Data::CollectibleWeaponId(weapon.CollectibleId)};
    for (const int id : weapon.ModulesIds)
        preset.moduleIds.emplace_back(id);
    return preset;
}

Meta::PresetAbility ToPreset(const PlayerData::Ability& ability) {
    Meta::PresetAbility preset{.id = static_cast<std::uint16_t>(ability.Id)};
    for (const PlayerData::Ability::Upgrade& upgrade : ability.Upgrades)
        preset.upgrades.push_back(
            {.id = static_cast<std::uint8_t>(upgrade.Id), .level = static_cast<std::uint8_t>(upgrade.Level)});
    return preset;
}

Meta::PresetHero ToPreset(const PlayerData::Hero& hero) {
    return {.id = static_cast<std::uint16_t>(hero.Id),
            .level = static_cast<std::uint8_t>(hero.Level),
            .skinId = Data::HeroSkinId(hero.SkinId),
            .hatId = Data::HatId(hero.HatId)};
}

// With what the season gives to everybody.
int HealthOf(const HeroData& hero, int level, const BattleRoyaleData* season) {
    // Modificators that add health are summed and others skipped: 1000 with additions of 200 and
    // 100 shows 1300. Without a season or a perk the hero's own value stands.
    int health = hero.DisplayedHealth(level);
    if (season && season->characterPerk)
        for (const AbstractModificator* modificator : season->characterPerk->Modificators())
            if (const auto* more = dynamic_cast<const AddHealthModificator*>(modificator))
                health += more->Add();
    return health;
}

} // namespace

void DrawnHeroView::SetData(const MatchInfo& match) {
    const PlayerData* player = match.GetPlayerData(Account::Instance().PlayerId());
    if (!player && !match.Players.empty())
        player = &match.Players.front(); // who watches sees somebody
    // A copy, so the match information needn't outlive this call. Without a player or presets it
    // is a default one.
    _preset = player && !player->Presets.empty() ? player->Presets.front() : PlayerData::Preset();
    _season = match.battleRoyaleId;
}

void DrawnHeroView::Show(bool withOthers) {
    ShowEquipment();
    // Hidden without a fade, so that the first hero fades in from nothing and a former run leaves
    // nothing visible.
    _heroGroup->Hide(Fade::None);
    _infoGroup->Hide(Fade::None);
    // The handle is kept for Clear to stop the routine. With no others, Draw goes straight to the
    // player's hero.
    _drawRoutine = StartRoutine(Draw(withOthers ? PickOthers() : std::vector<PlayerData::Hero>()));
}

std::vector<PlayerData::Hero> DrawnHeroView::PickOthers() const {
    std::vector<PlayerData::Hero> others;
    if (const BattleRoyaleData* season = BattleRoyaleIdExtensions::GetData(_season))
        for (const BattleRoyaleData::HeroRollSetting& roll : season->heroes)
            if (const HeroData* hero = HeroIdExtensions::GetData(roll.hero); hero && hero->id != _preset.Hero.Id) {
                const HeroData::AccountData& own = hero->ActualAccountData();
                // The others wear the skin and hat from the local account's data for that hero.
                others.push_back({.Id = hero->id, .SkinId = own.skinId.Value(), .HatId = own.hatId.Value()});
            }
    // Shuffled before the cut, so that chance decides who appears as well as in which order.
    Utils::RandomUtils::Shuffle(others, Engine::Random::Looks());
    // The minimum keeps resize from filling up with empty heroes: of 6 candidates and a count of 4
    // there remain 4, of 2 both.
    others.resize(std::min(others.size(), static_cast<std::size_t>(_othersCount)));
    return others;
}

// The list is taken by value because the routine outlives the call; a reference to the temporary
// made in Show would dangle after the first wait.
Engine::Routine DrawnHeroView::Draw(std::vector<PlayerData::Hero> others) {
    for (const PlayerData::Hero& hero : others) {
        PrepareHero(hero);
        _heroGroup->Show();
        // The fade counts as extra time: with a fade of 0.3 and a show time of 0.5 this waits 0.8,
        // and a hero takes 1.1 in all with the fade out.
        co_await Engine::Seconds(_heroGroup->FadeTime() + _otherShowTime);
        _heroGroup->Hide();
        // The next hero is prepared after the old one has faded, or the picture would change while
        // still visible.
        co_await Engine::Seconds(_heroGroup->FadeTime());
    }
    PrepareHero(_preset.Hero);
    _heroGroup->Show();
    co_await Engine::Seconds(_heroGroup->FadeTime());
    // Waits for the hero to be fully there, so that name and equipment don't give him away.
    _infoGroup->Show();
}

void DrawnHeroView::PrepareHero(const PlayerData::Hero& hero) {
    RenderCharacterDisplayData display;
    display.character.heroSkinId = Data::HeroSkinId(hero.SkinId);
    display.character.hatId = Data::HatId(hero.HatId);
    display.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    _heroView->Prepare(ERenderSceneType::Dynamic_OperatorSelection, display);
}

void DrawnHeroView::ShowEquipment() {
    const auto isEmpty = [](const PlayerData::Weapon& weapon) {
        return weapon.Id == WeaponsDataCollection::Instance().emptyWeaponId.Value();
    };
    const bool isPrimary = !isEmpty(_preset.PrimaryWeapon);
    // The secondary weapon stands in for an empty primary one. If both are empty the weapon view
    // isn't set at all.
    if (const PlayerData::Weapon& weapon = isPrimary ? _preset.PrimaryWeapon : _preset.SecondaryWeapon;
        !isEmpty(weapon))
        _weaponView->SetWeapon(ToPreset(weapon), isPrimary, ToPreset(_preset.Hero));
    // An empty first ability gives way to the second.
    const bool isFirst = _preset.FirstAbility.Id != AbilitiesDataCollection::Instance().emptyAbilityId.Value();
    _abilityView->SetAbility(ToPreset(isFirst ? _preset.FirstAbility : _preset.SecondAbility), ToPreset(_preset.Hero));

    const HeroData* hero = HeroIdExtensions::GetData(Data::HeroId(_preset.Hero.Id));
    _nameLabel->SetText(hero ? hero->GetFormatedName(false) : std::string());
    // An unknown hero id leaves both labels empty rather than showing text from a former match.
    _statsLabel->SetText(
        hero ? Engine::Format("{0} {1}\n{2} {3}", TextsManager::GetText("startscreen_level"), _preset.Hero.Level,
                              TextsManager::GetText("operators_screen_health"),
                              UIConfig::FormatValueWithCurrencyDelimiter(
                                  HealthOf(*hero, _preset.Hero.Level, BattleRoyaleIdExtensions::GetData(_season))))
             : std::string());
}

void DrawnHeroView::Clear() {
    // The routine stops before the views are released, or it could go on to prepare the hero view
    // again.
    _drawRoutine.Stop();
    _heroView->Release();
    _weaponView->Release();
    _abilityView->Release();
}

} // namespace Game::UI
