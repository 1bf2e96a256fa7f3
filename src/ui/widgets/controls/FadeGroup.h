#pragma once

#include "core/assets/DisplayTargets.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class UIImage;
}

namespace Game::UI {

// Fades the elements below its object, each between nothing and an opacity of its own. Groups may stand within groups:
// one that was changed from outside takes the next request in any case.
class AbstractFadeGroup : public Engine::Component, public Addressables::ICanvasGroup {
    REFLECTED(AbstractFadeGroup)

public:
    struct Data {
        Engine::Ref<Engine::Component> element;
        float initalAlpha = 1; // while shown
        float startAlpha = 0, targetAlpha = 0;
        bool raycastTarget = false; // while shown
    };

    void SetActive(bool enabled, bool immediately, bool check) override;
    // Looks for the elements; once, unless forced.
    void Init(bool force);
    // Ends the fade.
    void SetTargetAlpha();
    bool Enabled() const { return _enabled; }
    bool IsBusy() const override { return _isFading; }

    void Awake() override { Init(false); }
    void OnDisable() override;

protected:
    AbstractFadeGroup() = default;

    virtual std::vector<Engine::Component*> FindElements() const = 0;
    virtual Data Remember(Engine::Component& element) const = 0;
    virtual float GetAlpha(const Engine::Component& element) const = 0;
    virtual void SetAlpha(Engine::Component& element, float alpha) const = 0;
    virtual void ModifyRaycast(const Data& data, bool isShown) const {}

    bool _fadeChildsOnly = false;

private:
    Engine::Routine Fade(float delay);
    void Collect();
    void Apply(const Data& data, float alpha) const;

    bool _enabledAtAwake = false;
    float _fadeTime = 0.1f; // seconds, whatever the time scale
    float _enableDelay = 0, _disableDelay = 0;
    bool _modifyEnable = false; // switch off what is not seen

    std::vector<Data> _data;
    std::vector<Engine::Ref<AbstractFadeGroup>> _fadeGroups; // of the same kind, below
    bool _isCollected = false;
    bool _isInited = false;
    bool _enabled = false;
    bool _changed = false;
    bool _isFading = false;
};

// For everything that the interface shows.
class FadeGroup : public AbstractFadeGroup {
    REFLECTED(FadeGroup)

public:
    Engine::UIImage* RootImage() const;
    void SeRootAlpha(float alpha);

protected:
    std::vector<Engine::Component*> FindElements() const override;
    Data Remember(Engine::Component& element) const override;
    float GetAlpha(const Engine::Component& element) const override;
    void SetAlpha(Engine::Component& element, float alpha) const override;
    void ModifyRaycast(const Data& data, bool isShown) const override;

private:
    bool _modifyRaycastTarget = true;
    bool _disregardInitialAlpha = false; // on desktops
};

// For models and effects that stand in the interface. Their materials stay as they are.
class FXFadeGroup : public AbstractFadeGroup {
    REFLECTED(FXFadeGroup)

protected:
    std::vector<Engine::Component*> FindElements() const override;
    Data Remember(Engine::Component& element) const override;
    float GetAlpha(const Engine::Component& element) const override;
    void SetAlpha(Engine::Component& element, float alpha) const override;

private:
    float _initialAlpha = 1;
    std::string _colorField; // of the materials
};

} // namespace Game::UI
