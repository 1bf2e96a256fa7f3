#pragma once

#include "content/look/TextParams.h"
#include "engine/ui/UIText.h"

namespace Game::UI {

// The interface's label. In an Arabic game it stands on the other side of its rectangle if it is to. A line
// that is too long for its rectangle becomes smaller, and so do a word and a paragraph that is too high.
class CustomText : public Engine::UIText {
    REFLECTED(CustomText)

public:
    // Mirrored where Arabic is spoken: see FlippedAlignment.
    Engine::TextAnchor Alignment() const { return _realAlignment; }
    void SetAlignment(Engine::TextAnchor value);
    Engine::TextAnchor FlippedAlignment() const;

    void SetText(std::string value) override;
    // As it was before anything changed it.
    const TextSettings& DefaultTextSettings();
    // That of a preset, as far from the label's own place, and back.
    void SetLook(const TextSettings& look, Engine::Vector2 offset);
    void RestoreLook();
    Engine::TextSettings GetGenerationSettings(Engine::Vector2 extents) const override;

    void Awake() override { Init(); }

    bool shrinks = true;            // what is typed keeps its size, and breaks instead
    Engine::Event<> onValueChanged; // after each text that is set
    Engine::Event<const Engine::TextGenerator&> onPopulateMesh;

protected:
    void OnPopulateMesh(Engine::UIMesh& mesh) override;

private:
    void Init();
    void UpdateAlignment();
    bool IsTooHigh(float height) const; // in pixels
    float ShareOfPlace() const;

    bool _flipAnchorsWhenArabic = false;
    bool _allwaysToUpper = false;
    Engine::TextAnchor _realAlignment = Engine::TextAnchor::UpperLeft;
    bool _inited = false;
    bool _hasOtherLook = false;
    TextSettings _defaultTextSettings;
};

// Shows the text of a key in the player's language.
class LocalizationText : public CustomText {
    REFLECTED(LocalizationText)

public:
    enum class Platform : std::int32_t { Standalone = 0 };

    struct OverrideKey {
        REFLECTED_RECORD(OverrideKey)
        LocalizationText::Platform Platform = LocalizationText::Platform::Standalone;
        std::string Key;
    };

    const std::string& Key() const;
    // Takes another key, unless the label keeps its own.
    void SetText(std::string key) override;
    void UpdateBaseText();

    void Start() override;
    void OnDestroy() override;

private:
    std::string _textPhrase;
    std::vector<OverrideKey> _overrideKeys;
    bool _modifyTextPhrase = true;
};

} // namespace Game::UI
