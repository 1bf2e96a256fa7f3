#pragma once

#include "ui/framework/AbstractScreen.h"

#include <array>

namespace Engine {
class Button;
class Graphic;
class UIText;
} // namespace Engine

namespace Game {
class AbilityData;
struct AccountPreset;
} // namespace Game

namespace Game::UI {

class CustomToggle;
class LoadoutPicture;
class PresetsCircleView;
struct LoadoutLook;

// A place of the loadout: what is there, and the way to choose something else.
class EquipmentSlotView : public Engine::Component {
    REFLECTED(EquipmentSlotView)

public:
    void SetData(const LoadoutLook& look);
    // The dot says that there is news where the slot leads.
    void UpdateAlert();
    // Gives the drawing back.
    void Disable();

    void Awake() override;

    Engine::Event<> OnClick;

private:
    Engine::Button* _button = nullptr;
    Engine::Graphic* _border = nullptr;
    LoadoutPicture* _picture = nullptr;
    Engine::UIText* _itemNameLabel = nullptr;
    Engine::UIText* _noteLabel = nullptr; // which model of a weapon, or that it is banned
    Engine::SceneObject* _collectibleStarsGroup = nullptr;
    Engine::SceneObject* _alert = nullptr;
    std::vector<AlertTypeWrapper> _alertTypes;
};

// The player's loadouts: which one he goes into matches with, and what it is made of.
class EquipmentScreen : public AbstractScreen {
    REFLECTED(EquipmentScreen)

public:
    void MandatoryInit() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    void OnDataChanged() override;
    void OnAlertsChanged() override;

private:
    const AccountPreset& Shown() const;
    std::array<EquipmentSlotView*, 5> Slots() const;
    void ListenTo(std::size_t toggle);
    void UpdateViews();
    void UpdateSecondAbility(const AccountPreset& preset);
    void Open(Engine::Action<int> screen);
    void ShowNotSuitable();

    EquipmentSlotView* _primaryWeaponSlot = nullptr;
    EquipmentSlotView* _secondaryWeaponSlot = nullptr;
    EquipmentSlotView* _firstAbilitySlot = nullptr;
    EquipmentSlotView* _secondAbilitySlot = nullptr;
    EquipmentSlotView* _operatorSlot = nullptr;
    Engine::SceneObject* _secondAbilitySlotBlockedByRarityGroup = nullptr;
    Engine::UIText* _fixedAbilityLabel = nullptr; // which the hero brings along
    LoadoutPicture* _fixedAbilityPicture = nullptr;
    Engine::SceneObject* _secondAbilitySlotBlockedByNoneGroup = nullptr;
    Engine::Button* _secondAbilityChooseButton = nullptr;
    std::vector<Engine::Button*> _notSuitableAbilityWarningButtons;
    std::vector<CustomToggle*> _presetToggles; // by the loadouts' numbers; what is missing is made like the first
    PresetsCircleView* _presetsCircleView = nullptr;
    Engine::Button* _emotionsButton = nullptr;
    Engine::SceneObject* _emotionsAlert = nullptr;
    Engine::Button* _doneButton = nullptr;
};

} // namespace Game::UI
