#pragma once

#include "config/ids/Ids.h"
#include "engine/base/Event.h"
#include "engine/ui/UIBehaviour.h"

#include <vector>

namespace Engine {
class Button;
class Graphic;
class RectTransform;
class UIText;
} // namespace Engine

namespace Game {
class ModuleData;
class WeaponData;
} // namespace Game

namespace Game::UI {

class StaticRenderView;

// A weapon module. Its border is green once it is the player's, white while he can get it.
class WeaponModuleView : public Engine::UIBehaviour {
    REFLECTED(WeaponModuleView)

public:
    // Null empties it.
    void SetModuleData(const ModuleData* module);
    const ModuleData* Module() const { return _moduleData; }
    // Marks it as mounted on this weapon, or names the other one.
    void ShowMounted(Data::WeaponId current);
    void SetSelected(bool isSelected);
    // An arrow from a module that it needs.
    void ShowDependencyFrom(const WeaponModuleView& needed);
    void Disable();

    void Awake() override;

    Engine::Event<WeaponModuleView&> OnClick;

    static bool AreDependenciesUnlocked(const ModuleData& module);
    // What its n-th modificator does; empty where there is nothing to say.
    static std::string PropertyText(const ModuleData& module, std::size_t index);

private:
    Engine::Button* _button = nullptr;
    Engine::Graphic* _backgroundImage = nullptr;
    Engine::Graphic* _borderImage = nullptr;
    StaticRenderView* _moduleView = nullptr;
    Engine::SceneObject* _lockGroup = nullptr;
    Engine::SceneObject* _selectionImage = nullptr;
    Engine::SceneObject* _mountedImage = nullptr;
    Engine::SceneObject* _weaponNameGroup = nullptr;
    Engine::UIText* _weaponNameLabel = nullptr;
    Engine::Graphic* _arrow = nullptr; // the first of as many as there are modules before it
    bool _justRenderModule = false;    // it may be somebody else's: whatever the player has, white and open

    const ModuleData* _moduleData = nullptr;
    Data::ModuleId _shownModuleId;
    std::vector<Engine::SceneObject*> _arrows;
};

// A place for a module on a weapon.
class WeaponModuleSlotView : public Engine::Component {
    REFLECTED(WeaponModuleSlotView)

public:
    void SetData(const WeaponData& weapon, int slotIndex);
    void SetSelected(bool isSelected);
    bool IsUnlocked() const;
    int SlotUnlockLevel() const;
    void Disable() { _weaponModuleView->Disable(); }

    void Awake() override;

    Engine::Event<int> OnClick; // with its index

private:
    Engine::Button* _button = nullptr;
    WeaponModuleView* _weaponModuleView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::SceneObject* _lockGroup = nullptr;
    Engine::UIText* _levelValueLabel = nullptr;
    Engine::SceneObject* _mountMark = nullptr; // it is free
    Engine::SceneObject* _selectionImage = nullptr;

    const WeaponData* _weaponData = nullptr;
    int _slotIndex = 0;
};

// The modules that are mounted on a weapon, side by side.
class WeaponModulesSetView : public Engine::Component {
    REFLECTED(WeaponModulesSetView)

public:
    void SetModules(const std::vector<Data::ModuleId>& modules);
    void Disable();

    void Awake() override; // a press tells what a module does

private:
    std::vector<WeaponModuleView*> _weaponModuleViews;
};

} // namespace Game::UI
