#pragma once

#include "engine/base/Event.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace Game::UI {

// What a screen, tab or popup was opened for. Popups and views that open by themselves pass the empty one.
struct EnableSate {
    REFLECTED_RECORD(EnableSate)

    std::int32_t tabIndex = 0;
    std::int32_t dataId = 0; // -1 for none
    bool isReturn = false;   // by going back
    std::int32_t activeDataId = 0;
    bool showActiveItem = false;
    std::int32_t childNodeIdValue = 0;
};

// Whatever views hang under: a screen, a tab, a popup, another view.
class IViewRoot {
public:
    virtual ~IViewRoot() = default;
    virtual bool IsEnabled() const = 0;
    virtual bool ParentIsEnabled() const = 0;
    virtual IViewRoot* GetTopParent() = 0;

    Engine::Event<const EnableSate&> OnEnableEvent;
    Engine::Event<> OnDisableEvent, OnUpdateEvent, OnDataChangedEvent;
};

// A part of a screen that lives with it. It finds its root when it wakes.
class AbstractScreenView : public Engine::Component, public IViewRoot {
    REFLECTED(AbstractScreenView)

public:
    // Seen with its object, whatever the component's own switch says.
    bool IsEnabled() const override;
    bool ParentIsEnabled() const override;
    IViewRoot* GetTopParent() override;

    void Awake() override;
    void OnDestroy() override;

protected:
    AbstractScreenView() = default;

    virtual void OnInit(IViewRoot* topParent) {}
    virtual void OnParentEnable(const EnableSate& state) {}
    // These only while the view is seen.
    virtual void OnParentDisable() {}
    virtual void OnParentUpdate() {}
    virtual void OnDataChanged() {}

    void HandleParentEnable(const EnableSate& state);
    void HandleParentDisable();

private:
    void HandleParentUpdate();
    void HandleDataChanged();

    bool _isInited = false;
    Engine::Ref<IViewRoot> _parentView;
};

} // namespace Game::UI
