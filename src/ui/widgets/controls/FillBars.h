#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/ui/UIBehaviour.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {
class Sprite;
class UIImage;
} // namespace Engine

namespace Game::UI {

class CustomText;
class LocalizationText;

// A value of a maximum, perhaps with both as text.
class FillBar : public Engine::Component {
    REFLECTED(FillBar)

public:
    void SetValue(float value, float max);
    std::string GetLabelText(float value, float max) const;
    void Show();
    void Hide();

    void Awake() override;

private:
    Engine::UIImage* _fillImage = nullptr;
    CustomText* _filledText = nullptr;
    std::string _labelFormattingString; // key of a text for both numbers
};

// One value over several images that fill one after the other.
class MultiFillBar : public Engine::Component {
    REFLECTED(MultiFillBar)

public:
    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float value);
    std::size_t ElementsCount() const { return _images.size(); }

    void Awake() override;

private:
    std::vector<Engine::UIImage*> _images;
    float _fillAmount = 0;
};

// A bar in segments that hold a fixed value each, as many as its maximum needs.
class SegmentationFillBar : public Engine::UIBehaviour {
    REFLECTED(SegmentationFillBar)

public:
    struct SegmentImage {
        Engine::UIImage* image = nullptr;
        float start = 0, end = 0; // it holds what lies between
    };

    // Without a maximum above 0 nothing is shown.
    void SetMaxValue(float maxValue);
    void Fill(float value);
    void SetColor(const Engine::Color& color);
    void AddSegmentationElement();

    float OneSegmentationValue() const { return _oneSegmentationValue; }
    float MaxValueByElements() const { return _oneSegmentationValue * static_cast<float>(_segmentImages.size()); }
    float Value() const { return _value; }

    void Awake() override { Init(); }

private:
    void Init();

    Engine::UIImage* _segmentationTemplate = nullptr;
    float _oneSegmentationValue = 1;
    float _spacing = 3;

    std::vector<SegmentImage> _segmentImages; // they stay, and those beyond the maximum are hidden
    float _maxValue = 0;
    float _width = -1;
    float _value = 0;
};

// A mark along a bar that says what is reached there.
class MileStoneMarkView : public Engine::UIBehaviour {
    REFLECTED(MileStoneMarkView)

public:
    void SetData(std::string_view descriptionKey, const Engine::Color& textColor);
    void SetActive(bool enable);

private:
    CustomText* _description = nullptr;
};

// A panel that slides in from the left edge of the screen.
class VerticalBar : public Engine::Component {
    REFLECTED(VerticalBar)

public:
    // Without immediately, nothing happens while the panel slides. Captions beside it need a longer way.
    void ShowBar(bool immediately, bool considerCaptionsSize);
    void HideBar(bool immediately, bool considerCaptionsSize, bool hideCaptions);
    bool IsHide() const { return _isHide; }

    void Awake() override { HideBar(true, true, false); }

private:
    float HiddenPosition() const { return _considerCaptionsSize ? _considerCaptionsPos : _standardPos; }
    Engine::Routine Slide(bool isHiding, bool hideCaptions);
    void Place(float position);

    float _moveInTime = 0, _moveOutTime = 0; // seconds
    Engine::AnimationCurve _moveInCure, _moveOutCure;
    Engine::RectTransform* _rootTransform = nullptr;
    Engine::SceneObject* _captions = nullptr;
    bool _considerCaptionsSize = false;
    float _considerCaptionsPos = -500;
    float _standardPos = -130;

    bool _isHide = false;
    bool _isBusy = false;
};

} // namespace Game::UI

// A picture with a caption.
class SliderElement : public Engine::Component {
    REFLECTED(SliderElement)

public:
    Engine::Sprite* GetSprite() const;
    void SetSprite(Engine::Sprite* sprite);
    const std::string& Caption() const;

private:
    Engine::UIImage* _image = nullptr;
    Game::UI::LocalizationText* _text = nullptr;
};
