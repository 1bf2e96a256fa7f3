#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "ui/framework/ScreenView.h"

#include <limits>
#include <vector>

namespace Engine {
class Graphic;
class ScrollRect;
} // namespace Engine

namespace Game::UI {

class PaginatorElement : public Engine::Component {
    REFLECTED(PaginatorElement)

public:
    void SetColor(const Engine::Color& bodyColor, const Engine::Color& borderColor);

private:
    Engine::Graphic* _bodyImage = nullptr;
    Engine::Graphic* _borderImage = nullptr;
};

// A dot for each page, which tells the shown one, those that were seen and those that weren't.
class Paginator : public Engine::Component {
    REFLECTED(Paginator)

public:
    struct ColorSettings {
        REFLECTED_RECORD(ColorSettings)
        Engine::Color bodyColor = Engine::Color::White();
        Engine::Color borderColor = Engine::Color::White();
    };

    void SetSelected(int index);
    // The highest page that was seen.
    void SetMaxSelected(int maxIndex) { _maxSelected = maxIndex; }

    void Awake() override;

private:
    std::vector<PaginatorElement*> _elements;
    ColorSettings _selectedColorSettings, _unviewedColorSettings, _viewedColorSettings;
    int _maxSelected = 0;
};

// Lets a list glide a little when its screen opens, so that players see that it goes on.
class AutoScroll : public AbstractScreenView {
    REFLECTED(AutoScroll)

public:
    // 0 is the bottom, 1 the top.
    void ForceScrollTo(float scrollPosition);
    void TryToStartScroll();

protected:
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override;

private:
    Engine::ScrollRect* _scroll = nullptr;
    float _scrollTime = 1; // seconds
    Engine::AnimationCurve _scrollCurve;
    float _scrollDistance = 0.2f; // share of the list's way
    bool _activateAutoScrollOnEnable = false;

    float _scrollTimer = std::numeric_limits<float>::max(); // nothing moves before the first start
    float _startPosition = 0, _endPosition = 0;
    bool _needToScroll = false;
    bool _forcedScroll = false;
};

} // namespace Game::UI
