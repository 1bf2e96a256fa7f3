#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class ContentSizeFitter;
class RectTransform;
class TextGenerator;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomText;

// Gives labels that choose their size themselves the smallest one that any of them needs.
class TextBestFitAligner : public Engine::Component {
    REFLECTED(TextBestFitAligner)

public:
    void AddLabel(CustomText& label);
    void UpdateLabels();

    void Awake() override;

private:
    Engine::Routine SetTextSizesToSmallest();

    std::vector<CustomText*> _textToBestFit;
};

// Lets a label grow with its text, but not beyond the width of another rectangle.
class ContetSizeFitterBestFitAlighner : public Engine::Component {
    REFLECTED(ContetSizeFitterBestFitAlighner)

public:
    void TryToBestFit();

    void Awake() override;

private:
    Engine::RectTransform* _toBestFitRect = nullptr;
    CustomText* _text = nullptr;
    Engine::ContentSizeFitter* _sizeFitter = nullptr;
};

// Lays a rectangle around the letters of the one-line label on its object.
class CustomTextContentSizeLayoutHelper : public Engine::Component {
    REFLECTED(CustomTextContentSizeLayoutHelper)

public:
    void Awake() override;
    void Update() override;

private:
    void OnPopulateMesh(const Engine::TextGenerator& layout) { _textGenerator = &layout; }

    Engine::RectTransform* _helperRect = nullptr;

    CustomText* _customText = nullptr;
    const Engine::TextGenerator* _textGenerator = nullptr; // the label's, until it was looked at
};

// Fades the coloured parts of a text with the label on its object. Their tags must give an opacity: <color=#RRGGBBAA>.
class RichTextAlpha : public Engine::Component {
    REFLECTED(RichTextAlpha)

public:
    void Awake() override;
    void Update() override;

private:
    Engine::UIText* _text = nullptr;
    Engine::Color _color;
};

} // namespace Game::UI
