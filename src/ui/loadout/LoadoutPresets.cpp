/*
 * Shows the player's loadouts as a row of heroes to choose from. Initialize builds or refreshes
 * the row, and each preset reads its hero and weapon from the match or else from the account. A
 * click goes from the button through the preset's onClick to ProcessPresetClick in the group,
 * which raises onPresetClick for the screen; Step, for choosing without a pointer, ends in the
 * same method. The group keeps two indices apart: the loadout last asked for and the one shown as
 * selected, which may lag behind until ShowHeroesInUse learns which hero the player got.
 */
#include "ui/loadout/LoadoutPresets.h"

#include "abilities/AbstractAbility.h"
#include "account/Account.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "progression/KelmManProfileData.h"
#include "session/ClientManager.h"
#include "session/MatchInfo.h"
#include "session/ServerRespawnState.h"
#include "ui/battle/buttons/GamepadSpriteCollection.h"
#include "ui/framework/OwnKeys.h"
#include "ui/preview/StaticRenderers.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>
#include <array>

namespace Game::UI {

REFLECT(LoadoutPreset::PresetUltimateStatus, Engine::NoBase, FIELD(_canvasGroup), FIELD(_fillImage), FIELD(_iconImage),
        FIELD(_fx))
REFLECT(LoadoutPreset, Engine::Component, FIELD(_heroPortraitImage), FIELD(_heroPortraitNormalColor),
        FIELD(_heroPortraitLockedColor), FIELD(_heroBackImage, Engine::MayBeMissing), FIELD(_heroNameLabel),
        FIELD(_heroNameNormalColor), FIELD(_heroNameLockedColor), FIELD(_weaponImage, Engine::MayBeMissing),
        FIELD(_heroNameBackImage), FIELD(_heroNameBackImageNormalColor), FIELD(_heroNameBackImageFocusedColor),
        FIELD(_focusGroup), FIELD(_button), FIELD(_lockedGroup), FIELD(_matchesToUnlockGroup, Engine::MayBeMissing),
        FIELD(_matchesToUnlockLabel, Engine::MayBeMissing), FIELD(_ultimateStatus),
        FIELD(_audioClipPlayer, Engine::MayBeMissing))
REFLECT(LoadoutPresetsGroup, Engine::Component, FIELD(_customLayout), FIELD(_alwaysSelect), FIELD(_layoutGroup),
        FIELD(_presetTemplate), FIELD(_weaponLabel, Engine::MayBeMissing), FIELD(_previousSign, Engine::MayBeMissing),
        FIELD(_nextSign, Engine::MayBeMissing), FIELD(_presets), FIELD(_indexRemap))

namespace {

// Their number is the number of loadouts: Order and ChosenIndex count up to it.
const std::vector<KelmManProfileData*>& Profiles() {
    return KelmManProfilesDataCollection::Instance().GetItems<KelmManProfileData>();
}

// Both ids are empty for a hero who is banned in the match.
struct Carried {
    Data::HeroId hero;
    Data::WeaponId weapon;
};

// In a match that a server arranged, its document says who is in a loadout. It stays while the player is out of it.
Carried CarriedIn(int preset) {
    const ClientManager* session = ClientManager::IsCreated() ? ClientManager::Instance() : nullptr;
    const MatchInfo* match = session && !session->IsIdle() ? session->CurrentMatchInfo() : nullptr;
    const PlayerData* own = match ? match->GetPlayerData(Account::Instance().PlayerId()) : nullptr;
    // Outside a match, or for a loadout that the match doesn't list, the player's own account
    // answers.
    if (!own || preset >= std::ssize(own->Presets))
        return {Account::Instance().GetPresetHero(preset), Account::Instance().GetPresetPrimaryWeapon(preset)};
    const PlayerData::Preset& given = own->Presets[static_cast<std::size_t>(preset)];
    // Without a valid hero the preset becomes locked in UpdateLockedState, and a row without a
    // custom layout hides it.
    if (own->IsBanned(given.Hero.Id))
        return {};
    return {Data::HeroId(given.Hero.Id), Data::WeaponId(given.PrimaryWeapon.Id)};
}

} // namespace

// Null hides the whole display and counts as no progress, so the effect goes off as well. The
// effect is shown only at full progress, from 1 on.
void LoadoutPreset::PresetUltimateStatus::Show(const AbstractAbility* ultimate) const {
    const float progress = ultimate ? ultimate->syncData.ultimateProgress : 0;
    _canvasGroup->SetShown(ultimate != nullptr, Fade::None);
    _fillImage->SetFillAmount(progress);
    if (ultimate)
        _iconImage->SetSprite(ultimate->GetActionButtonIcon());
    if (_fx)
        _fx->SetActive(progress >= 1);
}

void LoadoutPreset::Awake() {
    // Subscribed here and not in Init, which runs again for the same object whenever the group is
    // initialized.
    _button->onClick.Add(this, &LoadoutPreset::ProcessButtonClick);
}

// Can be repeated on the same preset. It doesn't touch lock or selection, so the group sets both
// afterwards.
void LoadoutPreset::Init(int index) {
    _index = index;
    const Carried carried = CarriedIn(index);
    _heroId = carried.hero;
    _weapon = WeaponIdExtensions::GetData(carried.weapon);
    if (_weaponImage)
        _weaponImage->Show(_weapon ? _weapon->iconSprite : nullptr);
    // A preset that is used again would otherwise still show the ultimate of its earlier hero.
    ShowUltimate(nullptr);
    const HeroData* hero = HeroIdExtensions::GetData(_heroId);
    if (!hero)
        return;
    if (_heroBackImage)
        _heroBackImage->SetSprite(hero->backSprite);
    _heroPortraitImage->SetData(hero, nullptr, nullptr, true);
    _heroNameLabel->SetText(TextsManager::GetText(hero->name));
}

void LoadoutPreset::UpdateLockedState(bool isLocked, int matchesToUnlock) {
    // An empty loadout is locked whatever the caller says.
    _locked = isLocked || !_heroId.IsValidValue();
    // The value -1 means that there is no number to tell. With a number and a group to show it,
    // that group replaces the plain lock; a hero taken by somebody else comes with -1 and gets the
    // plain lock.
    const bool tellsMatches = matchesToUnlock != -1 && _matchesToUnlockGroup;
    _lockedGroup->SetShown(_locked && !tellsMatches);
    if (_matchesToUnlockGroup)
        _matchesToUnlockGroup->SetShown(_locked && tellsMatches);
    if (tellsMatches)
        _matchesToUnlockLabel->SetText(Engine::Format("win <color=#FAC752>{0}</color> {1} to unlock", matchesToUnlock,
                                                      matchesToUnlock == 1 ? "match" : "matches"));
    _heroNameLabel->SetColor(isLocked ? _heroNameLockedColor : _heroNameNormalColor);
    _heroPortraitImage->SetColor(isLocked ? _heroPortraitLockedColor : _heroPortraitNormalColor);
    UpdateInteractable();
}

void LoadoutPreset::SetSelected(bool isSelected, bool immediately) {
    // Has to be stored before UpdateInteractable, which reads it.
    _selected = isSelected;
    _focusGroup->SetShown(isSelected, FadeUnless(immediately));
    _heroNameBackImage->SetColor(isSelected ? _heroNameBackImageFocusedColor : _heroNameBackImageNormalColor);
    UpdateInteractable();
}

// Whoever was only given this hero may say that he wants to keep him.
void LoadoutPreset::UpdateInteractable() {
    // A locked preset can't be clicked at all, and the selected one only while MissedHero holds.
    _button->SetInteractable(!_locked && (!_selected || ClientRespawnState::MissedHero()));
}

void LoadoutPreset::ProcessButtonClick() {
    onClick.Raise(*this);
    if (_audioClipPlayer)
        _audioClipPlayer->Play();
}

void LoadoutPresetsGroup::Initialize(int activePresetIndex) {
    // Both indices start out equal, so stepping begins at the active loadout.
    _selectedIndex = _askedIndex = activePresetIndex;
    _keysFreeTime = 0;
    const std::vector<int> order = Order();
    // Counts the presets whose clicks are already heard. If a row grows from 5 to 7, only the last
    // two are subscribed below; subscribing all again would report each click twice. On the first
    // call it is 0, so that presets placed by a custom layout are subscribed too.
    std::size_t known = _isInitialized ? _presets.size() : 0;
    // The object is destroyed before its pointer leaves the list. A custom layout keeps its own
    // presets, whatever their number.
    for (; !_customLayout && _presets.size() > order.size();
         _presets.pop_back()) // newer configuration has fewer heroes
        Engine::Destroy(&_presets.back()->GetSceneObject());
    while (!_customLayout && _presets.size() < order.size())
        _presets.push_back(&Engine::Instantiate(*_presetTemplate, &GetTransform()));
    for (; known < _presets.size(); ++known)
        _presets[known]->onClick.Add(this, &LoadoutPresetsGroup::ProcessPresetClick);
    // Sets the flag and tests its old value in one step, so the layout group is switched on only
    // by the first call after creation or Cleanup.
    if (!std::exchange(_isInitialized, true) && _layoutGroup)
        _layoutGroup->SetEnabled(true);
    for (std::size_t i = 0; i < _presets.size(); ++i) {
        LoadoutPreset& preset = *_presets[i];
        // A custom layout can have more presets than there are loadouts; the surplus ones aren't
        // given any.
        if (i < order.size())
            preset.Init(order[i]); // the language or the configuration may be another one by now
        // Needs the hero that Init has just set.
        UpdateRatingLock(preset);
        preset.SetSelected(preset.Index() == _selectedIndex, true);
        if (preset.Index() == _selectedIndex)
            ShowWeapon(preset);
    }
}

// The remapped indices come first and the others follow by number, so each loadout has one place.
// Repeated indices and those beyond the count are skipped: with 5 loadouts and a remap of 3, 1, 3,
// 9 the order is 3, 1, 0, 2, 4.
std::vector<int> LoadoutPresetsGroup::Order() const {
    const auto count = static_cast<int>(Profiles().size());
    std::vector<int> order;
    const auto add = [&](int index) {
        if (index < count && std::ranges::count(order, index) == 0)
            order.push_back(index);
    };
    std::ranges::for_each(_indexRemap, add);
    for (int i = 0; i < count; ++i)
        add(i);
    return order;
}

// The label becomes empty for a loadout without a known weapon, so the text of the previous one
// doesn't stay.
void LoadoutPresetsGroup::ShowWeapon(const LoadoutPreset& selected) const {
    if (!_weaponLabel)
        return;
    const WeaponData* weapon = selected.Weapon();
    const UIConfig& look = UIConfig::Instance();
    _weaponLabel->SetText(
        weapon ? Engine::Format("{0}  {1}",
                                UIConfig::GetColorizedString(
                                    TextsManager::GetText(look.GetWeaponHUDWeaponClassName(weapon->classType, true)),
                                    look.goldColor),
                                TextsManager::GetText(weapon->description))
               : std::string());
}

// A match can list the heroes in other places than the account does, so the active loadout is
// looked up by its hero. If the account has him at 2 and the match at 0, the result is 0. If he
// isn't found, the account's index is used.
int LoadoutPresetsGroup::ChosenIndex() {
    const int active = LocalSettings::Instance().ActivePreset;
    for (int i = 0; i < static_cast<int>(Profiles().size()); ++i)
        if (CarriedIn(i).hero == Account::Instance().GetPresetHero(active))
            return i;
    return active;
}

// Above zero are the points still lacking: a threshold of 500 and a rating of 320 give 180. Zero
// or less means that the hero is available, and so does a preset without a hero, which is locked
// elsewhere.
int LoadoutPresetsGroup::MissingRating(const LoadoutPreset& preset) {
    const HeroData* hero = HeroIdExtensions::GetData(preset.GetInfo());
    return hero ? hero->ratingThreshold - Account::Instance().Rating() : 0;
}

// A hundred points are about a match that is won.
void LoadoutPresetsGroup::UpdateRatingLock(LoadoutPreset& preset) const {
    const int missing = MissingRating(preset);
    // A custom layout shows locked heroes in their fixed places. In a generated row they are
    // hidden, as are empty loadouts.
    preset.SetObjectActive(_customLayout || (missing <= 0 && preset.GetInfo().IsValidValue()));
    preset.UpdateLockedState(missing > 0, missing > 0 ? missing / 100 : -1);
}

void LoadoutPresetsGroup::Cleanup() {
    // These presets weren't created by the group, so they stay, together with their subscriptions
    // and the flag that records them.
    if (_customLayout)
        return;
    // The next Initialize must subscribe to all of its new presets, so it may not count any as
    // known.
    _isInitialized = false;
    for (LoadoutPreset* preset : std::exchange(_presets, {}))
        Engine::Destroy(&preset->GetSceneObject());
    if (_layoutGroup)
        _layoutGroup->SetEnabled(false);
}

// Leaves the asked index alone. Presets are compared by address, so exactly the given one is
// highlighted, even if another has the same hero.
void LoadoutPresetsGroup::SelectPreset(const LoadoutPreset& selected, bool immediately) {
    _selectedIndex = selected.Index();
    ShowWeapon(selected);
    for (LoadoutPreset* preset : _presets)
        preset->SetSelected(preset == &selected, immediately);
}

void LoadoutPresetsGroup::ShowHeroesInUse(bool immediately) {
    const Data::HeroId own = ClientRespawnState::GetLocalPlayerHero();
    // Presets locked by rating are passed over, or this would unlock them and remove their number
    // of matches.
    for (LoadoutPreset* preset : _presets)
        if (!IsRatingLocked(*preset))
            preset->UpdateLockedState(ClientRespawnState::IsHeroUsed(preset->GetInfo()), -1);
    if (!Vexnet::NetworkEnviroment::IsClient())
        return;
    // In a tournament several may have him.
    const auto selected = std::ranges::find(_presets, _selectedIndex, &LoadoutPreset::Index);
    // The selected preset is preferred if it has the hero. With him in places 1 and 4 and 4
    // selected, a plain search would jump to 1. If no preset has him, the selection stays.
    const auto found = selected != _presets.end() && (*selected)->GetInfo() == own
                           ? selected
                           : std::ranges::find(_presets, own, &LoadoutPreset::GetInfo);
    if (found != _presets.end())
        SelectPreset(**found, immediately);
}

void LoadoutPresetsGroup::ShowSigns() {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const bool isShown = keys.ControllerType == Engine::ControllerType::Gamepad && !keys.IsTouchUsed();
    _previousSign->SetObjectActive(isShown);
    _nextSign->SetObjectActive(isShown);
    namespace Action = MappedConstants::Action;
    // Sprites are looked up only while the signs can be seen; the group remembers in _signsOf what
    // they were made for.
    if (isShown)
        GamepadSpriteCollection::ShowSigns(_signsOf, {{_previousSign, Action::Left}, {_nextSign, Action::Right}});
}

namespace {

// The player may have given its buttons for a choice something to do in a battle.
bool IsGamepadFreeToChoose() {
    namespace Action = MappedConstants::Action;
    MappedInputManager& keys = *MappedInputManager::Instance();
    // May be null; then nothing is in the way and the buttons count as free.
    const auto* game = keys.GetControllerMap(Engine::ControllerType::Gamepad, MappedConstants::Category::Game, 0);
    return keys.ControllerType == Engine::ControllerType::Gamepad &&
           !(game && std::ranges::any_of(game->elements, [&](const Engine::ActionElementMap& binding) {
                 return binding.element == keys.GetGamepadButtonIdentifier(Action::Left) ||
                        binding.element == keys.GetGamepadButtonIdentifier(Action::Right);
             }));
}

// He may hold them already as a match begins. Others choose, too.
bool WalksWithArrows() {
    namespace Action = MappedConstants::Action;
    const MappedInputManager& keys = *MappedInputManager::Instance();
    // The key for the right side stands for both directions.
    return keys.ControllerType != Engine::ControllerType::Gamepad &&
           keys.GetButtonIdentifier(Action::StrafeRight) == keys.GetButtonIdentifier(Action::Right);
}

} // namespace

// Made to be called every frame, since it adds up frame time. In a battle it also needs a while
// without these keys before it reacts.
void LoadoutPresetsGroup::StepByKeys(bool isInBattle, bool playsWithArrows) {
    ShowSigns();
    if ((IsActiveAndEnabled() && !UseOwnKeys()) || playsWithArrows)
        return;
    namespace Action = MappedConstants::Action;
    const MappedInputManager& keys = *MappedInputManager::Instance();
    // Who still runs or fights when the row comes hasn't seen it. Keys do nothing else before a match.
    const bool isMeant = !isInBattle || IsGamepadFreeToChoose();
    const float enough = isMeant ? 0 : 1.2f; // seconds
    // Even with 0 seconds one frame without the keys has to pass, so a key still held from before
    // doesn't step. In a battle, with frames of 0.5 seconds, the time grows to 0.5, 1 and 1.5, and
    // the fourth call is the first to react. A held key stops the count but doesn't reset it; only
    // Initialize does.
    if (_keysFreeTime <= enough) {
        const bool isHeld =
            std::ranges::any_of(std::array{Action::Left, Action::Right, Action::PrevTab, Action::NextTab},
                                [&](int action) { return keys.GetButton(action); });
        // Unscaled, so that a changed game speed doesn't alter the wait.
        if (!isHeld)
            _keysFreeTime += Engine::Time::UnscaledDeltaTime();
        return;
    }
    // In battle the other two use abilities.
    const bool areArrowsMeant = isInBattle || !WalksWithArrows();
    // Before a match the tab keys work as well, so a player who walks with the arrows can still
    // choose.
    if ((areArrowsMeant && keys.GetButtonRepeating(Action::Left)) ||
        (!isInBattle && keys.GetButtonRepeating(Action::PrevTab)))
        SelectPrevious();
    if ((areArrowsMeant && keys.GetButtonRepeating(Action::Right)) ||
        (!isInBattle && keys.GetButtonRepeating(Action::NextTab)))
        SelectNext();
}

void LoadoutPresetsGroup::ProcessPresetClick(LoadoutPreset& preset) {
    // Noted even if the highlight has to wait, so that the next Step goes on from here.
    _askedIndex = preset.Index();
    // A server refuses only heroes whom others have.
    if (_alwaysSelect || Vexnet::NetworkEnviroment::IsOffline() ||
        preset.GetInfo() == ClientRespawnState::GetLocalPlayerHero())
        SelectPreset(preset, false);
    // Raised in every case, after the selection. Otherwise the highlight follows later through
    // ShowHeroesInUse.
    onPresetClick.Raise(preset);
}

void LoadoutPresetsGroup::Step(int direction) {
    const int count = static_cast<int>(_presets.size());
    // Starting from the asked loadout lets quick presses move on while the selection still lags
    // behind. If that one is locked by now or gone, the selected one is the start.
    auto last = std::ranges::find(_presets, _askedIndex, &LoadoutPreset::Index);
    if (last == _presets.end() || (*last)->IsLocked()) // somebody else was faster
        last = std::ranges::find(_presets, _selectedIndex, &LoadoutPreset::Index);
    const int from = last == _presets.end() ? 0 : static_cast<int>(last - _presets.begin());
    // The last round comes back to the start itself. If all are locked, nothing happens, and an
    // empty row never reaches the division.
    for (int i = 1; i <= count; ++i) {
        // Adding count once per round keeps the number from going negative. With 5 presets, from 0
        // and direction -1, the first try is (0 - 1 + 5) % 5 = 4 and the second (0 - 2 + 10) % 5 =
        // 3.
        LoadoutPreset& next = *_presets[(from + direction * i + count * i) % count];
        if (next.IsLocked())
            continue;
        ProcessPresetClick(next);
        return;
    }
}

} // namespace Game::UI
