#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/ui/UIBehaviour.h"

#include <array>

namespace Engine {
class Graphic;
}

namespace Game::UI {

class CustomCanvasGroup;

// A dot for a page, with a look for the page that is shown. Its size and place glide while its indicator is updated.
class ScrollPositionElement : public Engine::UIBehaviour {
    REFLECTED(ScrollPositionElement)

public:
    enum class ScaleType : std::uint8_t { Default = 0, Average = 1, Min = 2 };

    // A value on its way.
    struct ActionParams {
        void GoTo(float from, float to);
        float GetValue();

        bool isAction = false;
        float time = 0;
        float timer = 0;
        float startValue = 0, targetValue = 0;
        Engine::AnimationCurve curve;
    };

    void SetParams(float scaleFactorMin, float scaleFactorAverage, const Engine::AnimationCurve& actionCurve,
                   float actionTime, const Engine::Color& focusColor, const Engine::Color& idleColor);
    void SetActive(bool flag, bool immediately);
    void SetFocusActive(bool flag, bool immediately);
    void ChangeScale(ScaleType scaleType, bool immediately);
    void ChangePosition(float targetPosition, bool immediately);
    void UpdateElement();

    // Shown, or about to be.
    bool IsActive() const;
    ScaleType ScaleMode() const { return _scaleType; }

private:
    void UpdateScale();
    void UpdatePosition();

    CustomCanvasGroup* _idleCanvasGroup = nullptr;
    CustomCanvasGroup* _focusCanvasGroup = nullptr;
    CustomCanvasGroup* _generalCanvaGroup = nullptr; // the dot as a whole
    Engine::Graphic* _idleImage = nullptr;
    Engine::Graphic* _focusImage = nullptr;

    ScaleType _scaleType = ScaleType::Default;
    float _scaleFactorMin = 1, _scaleFactorAverage = 1;
    ActionParams _scaleParams, _positionParams;
};

// Tells by dots which of many pages is shown. Up to five pages have a dot each. From six on there are at most seven,
// which slide along; those at the ends are smaller where more pages follow.
class PositionIndicator : public Engine::UIBehaviour {
    REFLECTED(PositionIndicator)

public:
    void Init();
    void ScrollTo(int dataIndex, int dataCount);
    // To be called in each frame.
    void UpdateIndicator();
    virtual void Refresh(bool immediately) { RefreshElementsPosition(immediately); }
    void SetFocus(int index);
    void ClearFocus();

protected:
    using Element = ScrollPositionElement;
    static constexpr int ElementCount = 7;

    bool IsInited() const { return _helperElement != nullptr; }
    void DisableElements();
    void RefreshElementsPosition(bool immediately);

    std::array<Element*, ElementCount> _elements{};

private:
    Element& CreateElement();
    void Activate5OrLessElements(int dataIndex, int dataCount);
    void ActivateInUseElements(int dataCount);
    // Gives the focus's place among the three large dots, 0 to 2.
    int Shift(int innerIndex, int commonIndex, int dataIndex, int dataCount, int delta);
    // The three ways in which a row begins at an end of the pages.
    void FirstElement(bool leftSide);
    void SecondElement(bool leftSide);
    void ThirdElement(bool leftSide);
    // Of the dots from that side on; the others are hidden.
    void SetSizes(std::initializer_list<Element::ScaleType> sizes, bool leftSide);
    // Lets the row slide by one dot.
    void ForceShift(bool rightDirection);

    Element* _elementTemplate = nullptr;
    int _offset = 0; // from dot to dot
    float _scaleFactorAverage = 1, _scaleFactorMin = 1;
    Engine::Color _focusColor = Engine::Color::White(), _idleColor = Engine::Color::White();
    Engine::AnimationCurve _moveCurve;
    float _moveTime = 0; // seconds

    Element* _helperElement = nullptr; // the dot that leaves when the row slides
    int _inUseElementsCount = 0;
    int _commonFocusIndex = 0;
    int _innerGroupFocusIndex = 0;
    int _lastDataIndex = 0;
    int _lastDataCount = 0; // 0 while there are no dots
};

} // namespace Game::UI
