#pragma once

#include "engine/base/Event.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Button;
class CanvasGroup;
class RectTransform;
class Sprite;
class UIImage;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;

// What can be chosen on a wheel.
class ActionsWheelItem : public Engine::Component {
    REFLECTED(ActionsWheelItem)

public:
    enum class HightlightType : std::int32_t { NonHightlighted = 0, Idle = 1, Highlighted = 2 };

    Engine::RectTransform* Root() const { return _root; }
    void SetMainImageSprite(Engine::Sprite* sprite, const Engine::Color& color) const;
    virtual void SetHighlightActive(HightlightType type) {}
    // In every frame in which the wheel is seen.
    virtual void UpdateItem() {}

    void Awake() override;

    Engine::Event<ActionsWheelItem&> OnClick;

protected:
    void OnButtonClick() { OnClick.Raise(*this); }

private:
    Engine::RectTransform* _root = nullptr;
    Engine::UIImage* _mainImage = nullptr;
    Engine::Button* _button = nullptr;
};

// Things to choose from in a ring. They are pressed, or picked by a direction.
class ActionsWheel : public Engine::Component {
    REFLECTED(ActionsWheel)

public:
    void Show(bool immediately);
    void Hide(bool immediately);
    bool IsShown() const;

    // Those that are in it already are left out.
    void AddItem(ActionsWheelItem* item) { AddItems({item}); }
    void AddItems(const std::vector<ActionsWheelItem*>& items);
    void RemoveItem(ActionsWheelItem* item);
    void Clear() { _items.clear(); }
    const std::vector<ActionsWheelItem*>& Items() const { return _items; }
    int IndexOf(const ActionsWheelItem& item) const;
    // Degrees clockwise from the bottom, counted on from the first one's sector. Null before and behind the sectors,
    // and exactly between two of them.
    ActionsWheelItem* GetItemByAngle(float angle) const;
    // Only that one; null for none.
    void Highlight(ActionsWheelItem* item);
    ActionsWheelItem* HighlightedItem() const { return _highlightedItem; }

    void Awake() override;
    void Update() override;

    Engine::Event<ActionsWheelItem&> OnItemClick;

private:
    void Arrange();
    void SetInteractable(bool value) const;
    void ProcessItemClick(ActionsWheelItem& item) { OnItemClick.Raise(item); }

    CustomCanvasGroup* _customCanvasGroup = nullptr; // where it isn't always shown
    Engine::CanvasGroup* _canvasGroup = nullptr;     // where it isn't always shown
    float _elementOffsetFromCenter = 0;
    float _firstElementAngleOffset = 0; // degrees from the bottom
    float _elementsConeAngle = 360;     // degrees
    bool _collectItemsFromActiveChildrenOnStart = false;

    std::vector<ActionsWheelItem*> _items;
    ActionsWheelItem* _highlightedItem = nullptr;
};

} // namespace Game::UI
