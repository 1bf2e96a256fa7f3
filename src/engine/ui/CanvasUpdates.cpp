/*
 * Gathers elements whose layout or graphic has changed and works them off together in the late
 * phase. The functions of CanvasUpdates fill two lists in the shared Updates, and its Run empties
 * them: layouts first, as graphics are built to the sizes that these yield. If the fonts then make
 * room, the shown texts are rebuilt once more within the same run.
 */
#include "engine/ui/CanvasUpdates.h"

#include "engine/object/Ref.h"
#include "engine/scene/Guard.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/FontRoom.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UIText.h"
#include "engine/world/World.h"

#include <algorithm>
#include <vector>

namespace Engine {

namespace {

// Counts the element itself, so one without a parent has depth 1.
int DepthOf(const RectTransform& element) {
    int depth = 0;
    for (const Transform* t = &element.GetTransform(); t; t = t->GetParent())
        ++depth;
    return depth;
}

// Goes from the top down, since children are placed within the size their parent has just been
// given. Inactive objects end the descent.
void LayOut(RectTransform& element, Axis axis) {
    SceneObject& object = element.GetSceneObject();
    if (!object.IsActiveInHierarchy())
        return;
    // What sizes the element itself goes before what places its children.
    for (const bool ofChildren : {false, true})
        for (ILayoutController* controller : object.GetComponents<ILayoutController>())
            if ((dynamic_cast<LayoutGroup*>(controller) != nullptr) == ofChildren &&
                dynamic_cast<Component*>(controller)->IsActiveAndEnabled())
                Guard(*dynamic_cast<Component*>(controller), [&] { controller->SetLayout(axis); });
    // Size and child are read anew at each step, so the loop stays within bounds if a controller
    // adds or removes children.
    for (std::size_t i = 0; i < element.GetTransform().Children().size(); ++i)
        if (auto* child = element.GetTransform().Children()[i]->GetComponent<RectTransform>())
            LayOut(*child, axis);
}

struct Updates {
    Updates() {
        // The call holds this object's address, so it must not move.
        World::Current().AddCall(Phase::Late, [this] { Run(); });
    }

    void Run() {
        // Laying out may change what others are laid out by.
        for (int round = 0; !layouts.empty() && round < 8; ++round) {
            std::vector<std::pair<int, RectTransform*>> roots;
            for (const auto& layout : layouts) {
                // An element that is gone gives null and is dropped below. The others are sorted
                // by depth, so outer ones are laid out before those within them, and one marked
                // twice is laid out once.
                const std::pair root{layout ? DepthOf(*layout) : 0, layout.Get()};
                if (root.second && std::find(roots.begin(), roots.end(), root) == roots.end())
                    roots.insert(std::upper_bound(roots.begin(), roots.end(), root,
                                                  [](const auto& a, const auto& b) { return a.first < b.first; }),
                                 root);
            }
            layouts.clear();
            for (const auto& [depth, root] : roots)
                LayOutNow(*root);
        }
        // Layouts that are marked while graphics rebuild wait for the next run.
        RebuildGraphics();
        if (MakeRoomInFonts()) {
            // Hidden texts are left out here; Canvas::OnEnable catches up on those when their
            // canvas returns.
            for (const Canvas* canvas : Canvas::Sorted())
                for (UIText* text : canvas->GetSceneObject().GetComponentsInChildren<UIText>())
                    if (Canvas::IsShown(text->GetTransform()))
                        text->SetVerticesDirty();
            RebuildGraphics();
        }
    }

    void RebuildGraphics() {
        // The list is taken out first, so elements that register during a rebuild do not disturb
        // the loops and wait for the next pass.
        auto elements = std::exchange(graphics, {});
        for (const CanvasUpdate stage : {CanvasUpdate::PreRender, CanvasUpdate::LatePreRender})
            for (const auto& element : elements)
                if (Component* component = element.Get())
                    Guard(*component, [&] { dynamic_cast<ICanvasElement*>(component)->Rebuild(stage); });
        for (const auto& element : elements)
            if (Component* component = element.Get())
                Guard(*component, [&] { dynamic_cast<ICanvasElement*>(component)->GraphicUpdateComplete(); });
        // The next frame has as much to do, as a rule.
        if (graphics.empty()) {
            elements.clear();
            graphics = std::move(elements);
        }
    }

    void LayOutNow(RectTransform& root) {
        // The old value is restored because a controller may force a layout while another one is
        // running; plain false would end the outer one's protection too early.
        const bool before = isLayingOut;
        isLayingOut = true;
        // Widths are settled for the whole tree before heights, which may depend on them, as with
        // wrapped text.
        LayOut(root, Axis::Horizontal);
        LayOut(root, Axis::Vertical);
        isLayingOut = before;
    }

    std::vector<Ref<RectTransform>> layouts;
    std::vector<Ref<Component>> graphics;
    bool isLayingOut = false;
};

constinit const WorldLocal<Updates> updates;

bool HasLayoutGroup(const RectTransform& element) {
    const auto* group = element.GetComponent<LayoutGroup>();
    return group && group->IsActiveAndEnabled();
}

} // namespace

void CanvasUpdates::Start() {
    // Access is enough: the constructor of Updates adds the late call.
    updates.Get();
}

// The element has to be an ICanvasElement too, as the rebuild casts it without asking. Registering
// twice has no further effect.
void CanvasUpdates::RegisterForGraphicRebuild(Component& element) {
    auto& graphics = updates->graphics;
    if (std::find(graphics.begin(), graphics.end(), &element) == graphics.end())
        graphics.push_back(&element);
}

void CanvasUpdates::MarkLayoutForRebuild(RectTransform& element) {
    // Whoever lays out now reaches everything below.
    if (updates->isLayingOut)
        return;
    // Climbs through an unbroken chain of active layout groups: for a label in a row in a column
    // the column is laid out. The first parent without such a group ends the climb.
    RectTransform* root = &element;
    for (RectTransform* parent = root->Parent(); parent && HasLayoutGroup(*parent); parent = parent->Parent())
        root = parent;
    // With no group above and no controller of its own, nothing would size the element, so it is
    // not listed.
    if (root != &element || element.GetComponent<ILayoutController>())
        updates->layouts.push_back(root);
}

void CanvasUpdates::ForceRebuildLayoutImmediate(RectTransform& element) {
    // Starts at this element, not at the groups above it, and leaves the list alone: if it was
    // marked, it is laid out again in the next run.
    updates->LayOutNow(element);
}

void CanvasUpdates::ForceUpdate() {
    // The late call still comes and handles what is marked after this.
    updates->Run();
}

} // namespace Engine
