/*
 * Presents a hero's weapon and three abilities as four tabs, each with texts and perhaps a film.
 * SetData gathers the tabs into _tabDatas in the order of TabType, and the rest reads them through
 * CurrentTab, which uses the tab type as an index. Changing a tab writes the new texts to the
 * extra content, slides it in and then copies them to the main one. CarriedBy decides what the
 * hero holds, for the tabs as well as for his look.
 */
#include "ui/loadout/CharacterAbilitiesView.h"

#include "abilities/AbstractAbility.h"
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/weapons/WeaponData.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/ui/VideoPlayer.h"
#include "progression/KelmManProfileData.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/widgets/controls/ButtonSwitcher.h"
#include "ui/widgets/layout/Aligners.h"
#include "weapons/AbstractWeapon.h"

namespace Game::UI {

REFLECT(HeroAbilityTab, Engine::Component, FIELD(_activeIcon), FIELD(_inactiveIcon, Engine::MayBeMissing))
REFLECT(CharacterAbilitiesView::Content, Engine::NoBase, FIELD(titleLabel), FIELD(subtitleLabel),
        FIELD(descriptionLabel))
REFLECT(CharacterAbilitiesView, Engine::Component, FIELD(_tabsSwitcher), FIELD(_contentShifter), FIELD(_mainContent),
        FIELD(_extraContent), FIELD(_tabs), FIELD(_passiveIcon), FIELD(_film), FIELD(_videoPlayer))

namespace {

// How everybody has him.
const KelmManProfileData* ProfileOf(Data::HeroId hero) {
    return KelmManProfileIdExtensions::GetData(KelmManProfilesDataCollection::Instance().GetProfileId(hero));
}

// That of the same name as the template.
std::string FilmOf(const Engine::Component* asset) {
    return asset ? "videos/equipment/" + asset->GetSceneObject().name : "";
}

} // namespace

// Without a sprite the active icon is hidden rather than left blank. The inactive one is optional,
// hence the test.
void HeroAbilityTab::SetData(Engine::Sprite* sprite) {
    _activeIcon->SetSprite(sprite);
    _activeIcon->SetObjectActive(sprite);
    if (_inactiveIcon)
        _inactiveIcon->SetSprite(sprite);
}

// The player's own loadout counts only when it belongs to this hero and the game runs without
// meta, or when the hero has no profile; otherwise the profile decides. In that case only the
// weapon and two abilities are filled in, so don't read the hero id from the result.
AccountPreset CharacterAbilitiesView::CarriedBy(Data::HeroId hero, int preset) {
    const AccountPreset& own = Account::Instance().GetPreset(preset);
    const KelmManProfileData* profile = ProfileOf(hero);
    if (!profile || (LaunchParams::WithoutMeta() && own.heroId == hero))
        return own;
    return {.primaryWeaponId = profile->PrimaryWeaponId(),
            .firstAbilityId = profile->FirstAbilityId(),
            .secondAbilityId = profile->SecondAbilityId()};
}

Data::WeaponId CharacterAbilitiesView::SeenWeapon() {
    const Account& account = Account::Instance();
    const int preset = account.ActivePreset();
    return CarriedBy(account.GetPresetHero(preset), preset).primaryWeaponId;
}

RenderCharacterDisplayData::CharacterInfo CharacterAbilitiesView::LookOf(Data::HeroId hero, int preset) {
    const Account& account = Account::Instance();
    RenderCharacterDisplayData::CharacterInfo look;
    look.heroSkinId = account.GetSelectedHeroSkin(hero);
    look.hatId = account.GetSelectedHeroHat(hero);
    // The weapon has to be settled before its skin and geometry, which are both looked up by it.
    look.weaponId = CarriedBy(hero, preset).primaryWeaponId;
    look.weaponSkinId = account.GetSelectedWeaponSkin(look.weaponId);
    if (const WeaponData* weapon = WeaponIdExtensions::GetData(look.weaponId))
        look.weaponGeometryId = weapon->ActualAccountData().geometryId;
    return look;
}

// A hero without a profile hides the view and leaves the earlier tabs as they were. With keepsTab
// the open tab stays and only its content is renewed. The listeners are attached by a call without
// keepsTab, so the first call has to be one.
void CharacterAbilitiesView::SetData(Data::HeroId hero, int preset, bool keepsTab) {
    const KelmManProfileData* profile = ProfileOf(hero);
    SetObjectActive(profile);
    if (!profile)
        return;
    const AccountPreset carried = CarriedBy(hero, preset);
    // Copied before the clear, after which CurrentTab would have nothing to index. It is compared
    // with the new film further down.
    const std::string film = _tabDatas.empty() ? "" : CurrentTab().film;
    _tabDatas.clear();
    // The number of tabs gathered so far is the index of the next button, so the icon must be set
    // before the push. Four tabs are added on every pass, and _tabs needs as many entries.
    const auto add = [this](Engine::Sprite* icon, TabData data) {
        _tabs[_tabDatas.size()]->SetData(icon);
        _tabDatas.push_back(std::move(data));
    };
    // An unknown ability still adds an empty tab; skipping it would shift the later ones away from
    // their TabType.
    const auto addAbility = [&](Data::AbilityId id) {
        const AbilityData* ability = AbilityIdExtensions::GetData(id);
        if (!ability)
            return add(nullptr, {});
        Engine::Sprite* icon = ability->asset ? ability->asset->GetActionButtonIcon() : nullptr;
        // Needs both an icon and a cooldown above 0. An ability with an icon but no cooldown is
        // called passive yet keeps its own icon; _passiveIcon stands in only where there is none.
        const bool hasButton = icon && ability->asset->Cooldown() > 0;
        const std::string_view kind = !hasButton                              ? "hero_passive_ability"
                                      : ability->asset->HasUltimateProgress() ? "hero_ultimate"
                                                                              : "hero_active_ability";
        add(icon ? icon : _passiveIcon, {TextsManager::GetText(ability->name), TextsManager::GetText(kind),
                                         TextsManager::GetText(ability->description), FilmOf(ability->asset)});
    };
    if (const WeaponData* weapon = WeaponIdExtensions::GetData(carried.primaryWeaponId)) {
        // When the loadout is this hero's but holds another weapon than the one he is seen with,
        // the description gives way to a line that names the player's own.
        const AccountPreset& equipped = Account::Instance().GetPreset(preset);
        const WeaponData* own =
            equipped.heroId == hero ? WeaponIdExtensions::GetData(equipped.primaryWeaponId) : nullptr;
        add(weapon->iconSprite,
            {weapon->GetFormattedFirstName(true), // as he is seen with it
             TextsManager::GetText(LaunchParams::WithoutMeta() ? "hero_main_weapon" : "hero_main_weapon_online"),
             own && own != weapon
                 ? TextsManager::GetTextFormat("hero_own_weapon",
                                               own->GetFormattedFirstName(!LoadoutLook::HaveOneVariant(*own, *weapon)))
                 : TextsManager::GetText(weapon->description),
             weapon->videoClip.RuntimeKeyIsValid() ? weapon->videoClip.AssetGuid() : FilmOf(weapon->asset)});
    } else {
        // Keeps index 0 for the weapon, so that the abilities still start at 1.
        add(nullptr, {});
    }
    // The order is that of TabType, not of the ability numbers: the profile's third ability lands
    // in the SecondAbility tab and the carried second one in Ultimate. The third always comes from
    // the profile, even when the rest is the player's own.
    addAbility(carried.firstAbilityId);
    addAbility(profile->ThirdAbilityId());
    addAbility(carried.secondAbilityId);

    if (!keepsTab)
        _currentTabType = TabType::MainWeapon;
    Show(_mainContent);
    // A film that is playing goes on through a renewal as long as the open tab still has the same
    // one.
    if (!keepsTab || film != CurrentTab().film)
        StopFilm();
    if (keepsTab)
        return;
    // Attaches the listeners only once; doing so on each call would make one press act several
    // times.
    if (!std::exchange(_initialized, true)) {
        _film->onClick.Add(this, [this] { StopFilm(); });
        _contentShifter->Init([this] { Show(_mainContent); });
        _tabsSwitcher->Init(1,
                            {[this] { ChangeTab(TabType::MainWeapon); }, [this] { ChangeTab(TabType::FirstAbility); },
                             [this] { ChangeTab(TabType::SecondAbility); },
                             [this] {
                                 ChangeTab(TabType::Ultimate);
                             }});
        // Also the tab that is open already: its film may not have played yet, or was closed.
        for (const HeroAbilityTab* tab : _tabs)
            tab->GetComponent<Engine::Button>()->onClick.Add(this, &CharacterAbilitiesView::PlayFilm);
    } else {
        _tabsSwitcher->ForceUpdateVisualState(1);
    }
    _contentShifter->ResetState();
}

void CharacterAbilitiesView::Show(const Content& content) const {
    const TabData& data = CurrentTab();
    content.titleLabel->SetText(data.title);
    content.subtitleLabel->SetText(data.subtitle);
    content.descriptionLabel->SetText(data.description);
}

// The direction has to be worked out before the current tab is overwritten: from FirstAbility to
// Ultimate is 1 to 3, so further right. Pressing the open tab shifts nothing.
void CharacterAbilitiesView::ChangeTab(TabType tab) {
    if (tab == _currentTabType)
        return;
    const bool isFurtherRight = tab > _currentTabType;
    _currentTabType = tab;
    // The main content keeps the old texts during the slide; the callback given to the shifter in
    // SetData renews them.
    Show(_extraContent);
    _contentShifter->Shift(isFurtherRight);
}

// Stops first, so a tab whose film doesn't exist leaves the previous one closed instead of running
// on.
void CharacterAbilitiesView::PlayFilm() {
    StopFilm();
    const std::string& film = CurrentTab().film;
    if (const auto* clip = Engine::Assets::Exists(film) ? Engine::Assets::Load<Engine::VideoClip>(film) : nullptr) {
        _film->SetObjectActive(true);
        _videoPlayer->Play(*clip);
    }
}

bool CharacterAbilitiesView::StopFilm() {
    // Has to be read before the film is hidden, or the answer would always be false. A film under
    // a hidden parent counts as not shown.
    const bool wasShown = _film->IsActiveInHierarchy();
    _videoPlayer->Stop();
    _film->SetObjectActive(false);
    return wasShown;
}

} // namespace Game::UI
