#pragma once

#include "engine/base/Function.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class HeroEmotionData;
}

namespace Game::UI {

class CustomCanvasGroup;
class SaleIndicator;

// Emotions side by side, or a title above those that follow.
struct EmotionRow : IAlertableScrollItem {
    bool HasAlert() const override;

    std::string headerString;
    std::vector<HeroEmotionData*> emotionsData;
    Engine::Action<HeroEmotionData&> onClick;
};

// An emotion in its row, with its price until it is the player's. Its record says whether it stands out or fades.
class EmotionView : public Engine::Component {
    REFLECTED(EmotionView)

public:
    // Null hides it.
    void SetData(const HeroEmotionData* emotion);
    void UpdateFocus() const;

    void Awake() override;

    Engine::Action<> onClick;

private:
    Engine::Button* _button = nullptr;
    Engine::Graphic* _border = nullptr;
    Engine::UIImage* _emotionImage = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _priceLabel = nullptr;
    SaleIndicator* _saleIndicator = nullptr;
    Engine::SceneObject* _focusBorder = nullptr;
    Engine::SceneObject* _alert = nullptr;
    CustomCanvasGroup* _canvasGroup = nullptr;

    const HeroEmotionData* _emotionData = nullptr;
};

class EmotionSelectScrollItemView : public InfiniteScrollItemView<EmotionRow> {
    REFLECTED(EmotionSelectScrollItemView)

public:
    void OnInit() override;
    void UpdateView() override;
    Engine::Vector2 GetSize(const ScrollRecord& record) const override;

protected:
    void OnDataSet(EmotionRow* row) override;
    void OnCanvasEnabled() override;

private:
    Engine::UIText* _headerLabel = nullptr;
    float _headerHeight = 0;
    std::vector<EmotionView*> _emotionViews;
};

} // namespace Game::UI
