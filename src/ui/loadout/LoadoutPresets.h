#pragma once

#include "config/ids/Ids.h"
#include "engine/base/Event.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"
#include "engine/ui/EventSystem.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
class HorizontalLayoutGroup;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class AbstractAbility;
class WeaponData;
} // namespace Game

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

class CustomCanvasGroup;
class StaticOperatorRenderer;

// One of the player's loadouts, as a button with its hero.
class LoadoutPreset : public Engine::Component {
    REFLECTED(LoadoutPreset)

public:
    // How far the hero's ultimate ability is charged.
    struct PresetUltimateStatus {
        REFLECTED_RECORD(PresetUltimateStatus)
        void Show(const AbstractAbility* ultimate) const;

        CustomCanvasGroup* _canvasGroup = nullptr;
        Engine::UIImage* _fillImage = nullptr;
        Engine::UIImage* _iconImage = nullptr;
        Engine::SceneObject* _fx = nullptr; // while it is full; may be missing
    };

    // Shows the loadout with this number.
    void Init(int index);
    int Index() const { return _index; }
    Data::HeroId GetInfo() const { return _heroId; }
    const WeaponData* Weapon() const { return _weapon; } // the main one
    bool IsLocked() const { return _locked; }

    // With -1 it doesn't say how many matches are to be won before.
    void UpdateLockedState(bool isLocked, int matchesToUnlock);
    void SetSelected(bool isSelected, bool immediately);
    // Null for none.
    void ShowUltimate(const AbstractAbility* ultimate) const { _ultimateStatus.Show(ultimate); }

    void Awake() override;

    Engine::Event<LoadoutPreset&> onClick;

private:
    void ProcessButtonClick();
    void UpdateInteractable();

    StaticOperatorRenderer* _heroPortraitImage = nullptr;
    Engine::Color _heroPortraitNormalColor = Engine::Color::White();
    Engine::Color _heroPortraitLockedColor = Engine::Color::White();
    Engine::UIImage* _heroBackImage = nullptr;
    Engine::UIText* _heroNameLabel = nullptr;
    Engine::Color _heroNameNormalColor = Engine::Color::White();
    Engine::Color _heroNameLockedColor = Engine::Color::White();
    Engine::UIImage* _weaponImage = nullptr;
    Engine::UIImage* _heroNameBackImage = nullptr;
    Engine::Color _heroNameBackImageNormalColor = Engine::Color::White();
    Engine::Color _heroNameBackImageFocusedColor = Engine::Color::White();
    CustomCanvasGroup* _focusGroup = nullptr;
    Engine::Button* _button = nullptr;
    CustomCanvasGroup* _lockedGroup = nullptr;
    CustomCanvasGroup* _matchesToUnlockGroup = nullptr;
    Engine::UIText* _matchesToUnlockLabel = nullptr;
    PresetUltimateStatus _ultimateStatus;
    Utils::AudioClipPlayer* _audioClipPlayer = nullptr;

    int _index = 0;
    Data::HeroId _heroId;
    const WeaponData* _weapon = nullptr;
    bool _locked = false;
    bool _selected = false;
};

// The player's loadouts in a row, of which one is selected. There is one for each ready-made profile.
class LoadoutPresetsGroup : public Engine::Component, public Engine::IDragHandler {
    REFLECTED(LoadoutPresetsGroup)

public:
    // Before a battle they lie where the stick will be, and a thumb that already pushes it chooses nobody.
    void OnDrag(Engine::PointerEventData&) override {}

    // Makes the buttons the first time, and afterwards refreshes them.
    void Initialize(int activePresetIndex);
    void Cleanup();
    bool IsInitialized() const { return _isInitialized; }
    const std::vector<LoadoutPreset*>& Presets() const { return _presets; }
    int SelectedIndex() const { return _selectedIndex; }
    // The loadout of this match with the hero whom the player chose in the menu.
    static int ChosenIndex();
    static bool IsRatingLocked(const LoadoutPreset& preset) { return MissingRating(preset) > 0; }

    void SelectPreset(const LoadoutPreset& preset, bool immediately);
    // Locks what others of the team play, and selects what the battle server has confirmed.
    void ShowHeroesInUse(bool immediately);
    // As a click on the neighbour, in a ring: on itself where there is no other. Those that are locked are left out.
    void SelectNext() { Step(1); }
    void SelectPrevious() { Step(-1); }
    // By the keys and buttons that are for that. Once per frame. Who plays with the arrows presses them again before he
    // is back, and chooses with the mouse.
    void StepByKeys(bool isInBattle, bool playsWithArrows = false);

    Engine::Event<LoadoutPreset&> onPresetClick;

private:
    static int MissingRating(const LoadoutPreset& preset);
    void UpdateRatingLock(LoadoutPreset& preset) const;
    std::vector<int> Order() const; // which loadout stands at which place
    void ShowWeapon(const LoadoutPreset& selected) const;
    void ProcessPresetClick(LoadoutPreset& preset);
    void Step(int direction);
    void ShowSigns();

    bool _customLayout = false; // the buttons stand in the template
    bool _alwaysSelect = false; // without waiting for the battle server
    Engine::HorizontalLayoutGroup* _layoutGroup = nullptr;
    LoadoutPreset* _presetTemplate = nullptr;
    Engine::UIText* _weaponLabel = nullptr;   // what the selected one's weapon is good for
    Engine::UIImage* _previousSign = nullptr; // the gamepad's buttons that step, beside the row
    Engine::UIImage* _nextSign = nullptr;
    std::vector<LoadoutPreset*> _presets;
    std::vector<int> _indexRemap = {2, 0, 5, 3, 4, 1}; // the first places; whoever isn't named follows in his own order

    int _selectedIndex = 0;
    int _askedIndex = 0;     // pressed last; the battle server may not have confirmed it yet
    float _keysFreeTime = 0; // seconds in which none was held, all in all, since the row is shown anew
    bool _isInitialized = false;
    std::string _signsOf; // the gamepad
};

} // namespace Game::UI
