#pragma once

#include "ui/framework/AbstractScreen.h"
#include "ui/loadout/WeaponModuleInfoPopupMessage.h"

namespace Engine {
class Button;
class RectTransform;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class ModuleData;
class WeaponData;
} // namespace Game

namespace Game::UI {

class IntelsThumbView;
class TransientGroup;
class WeaponModuleSlotView;
class WeaponModuleView;

// The modules for the places of a weapon: what each does, which one it needs before, and where it is mounted.
class WeaponModulesScreen : public AbstractScreen {
    REFLECTED(WeaponModulesScreen)

public:
    // Before it is opened.
    void SetData(const WeaponData& weapon, int slotIndex);
    // At this module.
    void SetData(Data::WeaponId weaponId, Data::ModuleId recommendedModuleId);

    void MandatoryInit() override;
    const Data::AbstractData* Subject() const override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    void OnDataChanged() override;

private:
    void Refresh();
    void SelectSlot(int slotIndex);
    void UpdateModuleTree();
    void ShowNoModules();
    void TellIfEmpty() const;
    void HideButtons();
    const ModuleData* DefaultModule() const;
    void DisplayModuleInfo(const ModuleData& module);
    // The buttons and the line that says why there are none.
    std::string ShowState(const ModuleData& module);
    void Ask(WeaponModuleInfoPopupMessage::WeaponModuleInfoPopupMessageType question,
             const Engine::Action<>& onConfirm);
    void TryToBuyForIntel();
    void MountModule();
    void TryToUnmountModule();

    Engine::UIText* _captionLabel = nullptr;
    Engine::UIText* _modulesCountLabel = nullptr;
    IntelsThumbView* _intelsThumbView = nullptr;
    std::vector<WeaponModuleSlotView*> _weaponModuleSlots;
    WeaponModuleView* _weaponModuleViewTemplate = nullptr;
    Engine::RectTransform* _moduleTree = nullptr; // its columns share its width
    Engine::Button* _mountButton = nullptr;
    Engine::Button* _unmountButton = nullptr;
    Engine::Button* _buyForIntelButton = nullptr;
    Engine::UIImage* _buyForIntelButtonBg = nullptr;
    Engine::UIText* _intelPriceLabel = nullptr;
    Engine::UIText* _infoLabel = nullptr;
    WeaponModuleView* _weaponModuleView = nullptr;
    Engine::UIText* _weaponModuleNameLabel = nullptr;
    std::vector<Engine::UIText*> _modificatorPropertyLabels;
    Engine::Button* _collectibleWarningButton = nullptr;
    TransientGroup* _buyButtonGlow = nullptr;

    const WeaponData* _currentWeapon = nullptr;
    int _selectedSlotIndex = 0;
    const ModuleData* _selectedModuleData = nullptr;
    Data::ModuleId _recommendedModuleId; // until it was pointed out
    std::vector<WeaponModuleView*> _weaponModuleViews;
    Engine::Vector2 _shownTreeSize; // for which they are placed
};

} // namespace Game::UI
