#pragma once

#include "engine/base/Event.h"
#include "engine/ui/UIBehaviour.h"

#include <vector>

namespace Engine {
class Button;
class UIImage;
} // namespace Engine

namespace Game {
class HeroEmotionData;
}

namespace Game::UI {

// A place of the wheel with the emotion in it.
class HeroEmotionActionsWheelItem : public Engine::UIBehaviour {
    REFLECTED(HeroEmotionActionsWheelItem)

public:
    // Null for an empty place.
    void SetEmotionData(const HeroEmotionData* emotion);
    const HeroEmotionData* EmotionData() const { return _emotionData; }
    void SetHighlighted(bool isHighlighted);

    void Awake() override;

    Engine::Event<HeroEmotionActionsWheelItem&> OnClick;

private:
    Engine::Button* _button = nullptr;
    Engine::UIImage* _mainImage = nullptr;
    Engine::SceneObject* _focusBorder = nullptr;

    const HeroEmotionData* _emotionData = nullptr;
};

// The emotions that the player takes into battle, around a circle.
class HeroEmotionsActionsWheel : public Engine::Component {
    REFLECTED(HeroEmotionsActionsWheel)

public:
    // With those of the account.
    void FillEmotions();
    int Count() const { return static_cast<int>(_items.size()); }
    HeroEmotionActionsWheelItem& ItemAt(int index) const { return *_items[static_cast<std::size_t>(index)]; }
    void SetHighlighted(int index);

    void Awake() override;

    Engine::Event<int> OnItemClick; // with its place

private:
    std::vector<HeroEmotionActionsWheelItem*> _items;
    float _elementOffsetFromCenter = 0;
    float _firstElementAngleOffset = 0; // degrees; 0 is at the bottom
    float _elementsConeAngle = 360;
};

} // namespace Game::UI
