#pragma once

#include "content/loot/UniversalLootId.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
class Graphic;
class UIImage;
} // namespace Engine

namespace Game {
class Character;
}

namespace Game::UI {

class AsynchronousImage;
class CustomCanvasGroup;
class CustomText;

// The card of something that can be found in battle.
class LootUiView : public Engine::Component {
    REFLECTED(LootUiView)

public:
    void SetData(Character* target, const UniversalLootId& id, bool enableButton, bool enableName);
    void SetSelected(bool value);
    bool Selected() const { return _selected; }
    const UniversalLootId& LootId() const { return _lootId; }
    // What he gives up for it. Empty while that place is free, or when he carries the same.
    std::string NameOfReplaced() const;
    void UnloadData() const;
    // For who chooses without a pointer.
    void Touch(bool isTouched);
    void Click();
    CustomText& NameLabel() const { return *_nameLabel; }

    void Awake() override;

    Engine::Event<const UniversalLootId&> onClick;
    Engine::Event<LootUiView&> onDataSet;
    Character* Target = nullptr; // who chooses

private:
    void OnButtonClick();

    Engine::Graphic* _gradeBackImage = nullptr;
    AsynchronousImage* _asyncMainImage = nullptr; // null where all pictures are there
    Engine::UIImage* _mainImage = nullptr;
    Engine::Button* _button = nullptr;
    CustomText* _nameLabel = nullptr;
    bool _setInactiveWhenSelected = false;
    CustomCanvasGroup* _activeGroup = nullptr;
    CustomCanvasGroup* _inactiveGroup = nullptr;
    Engine::SceneObject* _touchedMark = nullptr; // may be missing
    UniversalLootId _lootId;
    bool _selected = false;
};

// A part of such a card that tells more of what it shows.
class LootUISubView : public Engine::Component {
    REFLECTED(LootUISubView)

public:
    void Awake() override;

protected:
    LootUISubView() = default;

    virtual void SetData(LootUiView& lootView) = 0;
};

// The modules on a weapon, each a dot in the colour of its rarity.
class SimplifiedModulesView : public LootUISubView {
    REFLECTED(SimplifiedModulesView)

public:
    struct ModuleDot {
        REFLECTED_RECORD(ModuleDot)
        void SetActive(bool isShown) const;

        Engine::UIImage* root = nullptr;
        Engine::UIImage* front = nullptr; // off in an empty place
    };

protected:
    void SetData(LootUiView& lootView) override;

private:
    std::vector<ModuleDot> _moduleDots;
};

class LootDescriptionView : public LootUISubView {
    REFLECTED(LootDescriptionView)

protected:
    void SetData(LootUiView& lootView) override;

private:
    CustomText* _label = nullptr;
};

// What the one who chooses would give up for it.
class ReplacedGearView : public LootUISubView {
    REFLECTED(ReplacedGearView)

protected:
    void SetData(LootUiView& lootView) override;

private:
    CustomText* _label = nullptr;
};

} // namespace Game::UI
