/*
 * Turns the elements below the canvases into the vertices, indexes and sheets of a Picture.
 * Enabled canvases enter a shared list, from which Sorted picks and orders those that are drawn on
 * their own. CanvasScaler works out a scale, SetScaleFactor stores it, and FitScreen sizes an
 * overlay root so that its scaled rectangle covers the screen. DrawAll poses animators and draws
 * pending letters before a Painter walks down from the sorted canvases, handing its state by value
 * from parent to child; canvases of cameras are left to DrawInWorld. Whatever is added later
 * covers what came before.
 */
#include "engine/ui/Canvas.h"

#include "engine/animation/Animator.h"
#include "engine/device/Device.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/text/Font.h"
#include "engine/text/FontRoom.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/CanvasUpdates.h"
#include "engine/ui/UIText.h"
#include "engine/world/World.h"

#include <algorithm>
#include <cmath>

namespace Engine {

REFLECT(UIBehaviour, Component)
REFLECT(CanvasRenderer, UIBehaviour, FIELD(blurBehind), FIELD(greynessBehind))
REFLECT(CanvasGroup, Component, FIELD(alpha), FIELD(interactable), FIELD(blocksRaycasts), FIELD(ignoreParentGroups))
REFLECT(RectMask2D, UIBehaviour)
REFLECT(Mask, UIBehaviour, FIELD(showMaskGraphic))
REFLECT(Canvas, UIBehaviour, FIELD(renderMode), FIELD(sortingOrder), FIELD(overrideSorting), FIELD(scaleFactor),
        FIELD(pixelPerfect), FIELD(overridePixelPerfect))
REFLECT(CanvasScaler, UIBehaviour, FIELD(uiScaleMode), FIELD(scaleFactor), FIELD(referenceResolution),
        FIELD(matchWidthOrHeight))

RectTransform& UIBehaviour::GetRectTransform() const {
    // The pointer is kept after the first call. An object without a RectTransform is given one
    // here, so even this const getter can add a component.
    if (!_rectTransform)
        _rectTransform = GetComponent<RectTransform>();
    if (!_rectTransform)
        _rectTransform = &GetSceneObject().AddComponent<RectTransform>();
    return *_rectTransform;
}

Canvas* UIBehaviour::GetCanvas() const {
    return GetSceneObject().GetComponentInParent<Canvas>();
}

// The indexes count from the vertices already there: in a mesh that holds four, the new triangles
// are 4, 5, 6 and 6, 7, 4, which share the diagonal from the first corner to the third.
void UIMesh::AddQuad(const std::array<UIVertex, 4>& corners) {
    const auto first = static_cast<std::uint32_t>(vertices.size());
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}

void UIMesh::AddQuad(const Rect& place, const Rect& uv, const Color& color) {
    const Vector2 min = place.Min(), max = place.Max(), uvMin = uv.Min(), uvMax = uv.Max();
    AddQuad({UIVertex{{min.x, min.y, 0}, color, uvMin}, UIVertex{{min.x, max.y, 0}, color, {uvMin.x, uvMax.y}},
             UIVertex{{max.x, max.y, 0}, color, uvMax}, UIVertex{{max.x, min.y, 0}, color, {uvMax.x, uvMin.y}}});
}

// Climbs from the object itself to the top and multiplies the alphas: 0.5 within 0.5 gives 0.25.
// One group that says no is enough to switch off touches. Disabled groups are passed over, their
// ignoreParentGroups included.
CanvasGroup::State CanvasGroup::Above(const Transform& transform) {
    State state;
    for (const Transform* t = &transform; t; t = t->GetParent()) {
        const auto* group = t->GetComponent<CanvasGroup>();
        if (!group || !group->IsEnabled())
            continue;
        state.alpha *= group->alpha;
        state.isInteractable &= group->interactable;
        state.blocksRaycasts &= group->blocksRaycasts;
        // The group that ignores its parents has already been counted; what lies above it no
        // longer matters.
        if (group->ignoreParentGroups)
            break;
    }
    return state;
}

// The search begins at the parent, as the canvas would otherwise find itself. Null means that this
// is a root.
Canvas* Canvas::Above() const {
    const Transform* parent = GetTransform().GetParent();
    return parent ? parent->GetSceneObject().GetComponentInParent<Canvas>() : nullptr;
}

bool Canvas::IsShown(const Transform& place) {
    for (const Canvas* canvas = place.GetSceneObject().GetComponentInParent<Canvas>(); canvas; canvas = canvas->Above())
        if (!canvas->IsEnabled())
            return false;
    return true;
}

Canvas& Canvas::Root() const {
    const Canvas* root = this;
    while (const Canvas* above = root->Above())
        root = above;
    return const_cast<Canvas&>(*root);
}

// Climbs from canvas to canvas up to the first that has its own order or is the root. A plain
// nested canvas below a root of order 5 thus gives 5, and a place without a canvas gives 0.
int CanvasOrderOf(const Transform& place) {
    const Canvas* canvas = place.GetSceneObject().GetComponentInParent<Canvas>();
    while (canvas && !canvas->overrideSorting && !canvas->IsRoot())
        canvas = canvas->GetTransform().GetParent()->GetSceneObject().GetComponentInParent<Canvas>();
    return canvas ? canvas->sortingOrder : 0;
}

// The question goes up until a canvas overrides the setting or has none above it; that one's own
// value counts.
bool Canvas::IsPixelPerfect() const {
    const Canvas* above = overridePixelPerfect ? nullptr : Above();
    return above ? above->IsPixelPerfect() : pixelPerfect;
}

void Canvas::SetScaleFactor(float value) {
    // CanvasScaler calls this at every update, so without this return all texts below would be
    // rebuilt each time.
    if (scaleFactor == value)
        return;
    // Has to be stored before FitScreen, which reads it.
    scaleFactor = value;
    FitScreen();
    // Their letters have the size that they take on the screen.
    for (UIText* text : GetSceneObject().GetComponentsInChildren<UIText>())
        text->SetAllDirty();
}

Rect Canvas::PixelRect() const {
    const DeviceInfo& device = Device::Info();
    return {0, 0, static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight)};
}

namespace {

struct Canvases {
    std::vector<Canvas*> shown; // from the oldest on
    // Filled anew by Sorted; kept here so that its memory is used again.
    std::vector<Canvas*> sorted;
    // One bit for each layer, all of them set.
    std::uint32_t drawnLayers = ~0u;
};

constinit const WorldLocal<Canvases> canvases;

} // namespace

void Canvas::OnDisable() {
    std::erase(canvases->shown, this);
}

void Canvas::OnEnable() {
    // Makes sure that the late call exists which rebuilds what the elements below will register.
    CanvasUpdates::Start();
    std::vector<Canvas*>& shown = canvases->shown;
    // Inserting by id keeps the list in order whatever the order of enabling: a canvas that is
    // switched off and on again returns to its old place and does not jump above its equals.
    shown.insert(std::ranges::upper_bound(shown, GetInstanceId(), {}, &Canvas::GetInstanceId), this);
    // CanvasUpdates remakes the letters of shown texts alone when the fonts make room. Texts below
    // a canvas that was off at that time catch up here.
    if (WasRoomMadeInFonts())
        for (UIText* text : GetSceneObject().GetComponentsInChildren<UIText>())
            text->SetVerticesDirty();
    FitScreen();
}

void Canvas::Update() {
    FitScreen();
}

// Concerns overlay roots alone; other canvases keep the rectangle they have. It runs at every
// update, so a change of the screen's size is followed, and it sets size and scale only where they
// differ.
void Canvas::FitScreen() {
    if (renderMode != RenderMode::ScreenSpaceOverlay || !IsRoot())
        return;
    RectTransform& rectangle = GetRectTransform();
    // The size is in units, not pixels: a screen of 1920 x 1080 at scale 1.5 gives 1280 x 720,
    // which the local scale below brings back to the full screen.
    const Vector2 size = PixelRect().Size() / scaleFactor;
    const Vector2 middle = PixelRect().Center();
    if (rectangle.Size() != size) {
        // With both anchors on the same point the size delta is the size itself.
        rectangle.anchorMin = rectangle.anchorMax = {};
        rectangle.SetSizeDelta(size);
    }
    Transform& transform = GetTransform();
    if (transform.LocalScale().x != scaleFactor)
        transform.SetLocalScale({scaleFactor, scaleFactor, scaleFactor});
    // Puts the pivot where the rectangle is centred on the screen. With the numbers above, a pivot
    // of 0 in x lands at 960 - 0.5 * 1280 * 1.5 = 0, the left edge, and one of 0.5 in the middle
    // at 960.
    rectangle.SetAnchoredPosition({middle.x + (rectangle.pivot.x - 0.5f) * size.x * scaleFactor,
                                   middle.y + (rectangle.pivot.y - 0.5f) * size.y * scaleFactor});
}

void CanvasScaler::Handle() {
    auto* canvas = GetComponent<Canvas>();
    if (!canvas || !canvas->IsRoot())
        return;
    if (uiScaleMode == ScaleMode::ConstantPixelSize) {
        canvas->SetScaleFactor(scaleFactor);
        return;
    }
    // Blends the two ratios by their logarithms, so that twice as large and half as large cancel
    // out. A screen of 2560 x 720 against 1280 x 720 gives 1 and 0; halfway between them the scale
    // is 2^0.5, about 1.41. Screen and reference sizes have to be above zero.
    const Vector2 screen = canvas->PixelRect().Size();
    const float byWidth = std::log2(screen.x / referenceResolution.x);
    const float byHeight = std::log2(screen.y / referenceResolution.y);
    canvas->SetScaleFactor(std::exp2(Mathf::Lerp(byWidth, byHeight, matchWidthOrHeight)));
}

std::uint32_t& Canvas::DrawnLayers() {
    return canvases->drawnLayers;
}

const std::vector<Canvas*>& Canvas::Sorted() {
    // Of equal order, the older one lies below.
    std::vector<Canvas*>& sorted = canvases->sorted;
    sorted.clear();
    // Roots in this list are enabled themselves and have no canvas above that could hide them. A
    // nested one stays in the list while a canvas above it is off, hence the question to IsShown.
    for (Canvas* canvas : canvases->shown)
        if (canvas->IsRoot() || (canvas->overrideSorting && IsShown(canvas->GetTransform())))
            sorted.insert(std::ranges::upper_bound(sorted, canvas->sortingOrder, {}, &Canvas::sortingOrder), canvas);
    return sorted;
}

// Walks through the elements in the order in which they cover each other.
struct Canvas::Painter {
    // Passed by value, so what an element changes holds for itself and what lies below it, not for
    // its siblings.
    struct State {
        float alpha = 1;
        Rect clip;
        std::uint8_t maskDepth = 0;
        bool isPixelPerfect = false;
        int layer = 0;
    };

    // "_Amount" units of the material's "_OutlineColor" surround an image: copies of one colour lie below it.
    void AddOutline(const CanvasRenderer& renderer, const State& state) {
        if (!renderer.material)
            return;
        const MaterialPropertyBlock& look = renderer.material->properties;
        const float width = look.GetFloat("_Amount").value_or(0);
        const std::optional<Color> line = look.GetColor("_OutlineColor");
        constexpr int copies = 8;
        // The copies stand 45 degrees apart on a circle: at a width of 2 the first is moved by (2,
        // 0) and the third by (0, 2). The distance is in the element's own units and grows with
        // its scale. Without a colour or a positive width nothing is added.
        for (int i = 0; line && width > 0 && i < copies; ++i) {
            const float angle = 2 * Mathf::Pi * static_cast<float>(i) / copies;
            Add(renderer, state, Picture::Sheet::Use::Show, &*line,
                {width * std::cos(angle), width * std::sin(angle), 0});
        }
    }

    void Add(const CanvasRenderer& renderer, const State& state, Picture::Sheet::Use use, const Color* line = nullptr,
             const Vector3& aside = {}) {
        if (renderer.mesh.triangles.empty() || renderer.cull || !renderer.IsEnabled())
            return;
        // Both are taken before anything is appended, as they mark where this element's share
        // begins.
        const auto firstVertex = static_cast<std::uint32_t>(picture.vertices.size());
        const auto firstIndex = static_cast<std::uint32_t>(picture.indexes.size());
        const Transform& place = renderer.GetTransform();
        Color color = renderer.GetColor();
        if (renderer.material)
            color = color * renderer.material->properties.GetColor("_Color").value_or(Color::White());
        // An outline has its own hue but fades with the element: the line's alpha is multiplied by
        // the element's.
        if (line)
            color = {line->r, line->g, line->b, line->a * color.a};
        color.a *= state.alpha;
        // The blur is a sheet without indexes, put before the element's own so that it affects
        // what is already in the picture. It comes before the test for clear elements, so a fully
        // clear one can still blur. Outline copies do not repeat it.
        if (renderer.blurBehind > 0 && use == Picture::Sheet::Use::Show && !line)
            picture.sheets.push_back({.texture = nullptr,
                                      .clip = state.clip,
                                      .firstIndex = firstIndex,
                                      .indexCount = 0,
                                      .maskDepth = 0,
                                      .use = Picture::Sheet::Use::Blur,
                                      .isInWorld = false,
                                      .blur = renderer.blurBehind * state.alpha,
                                      .greyness = renderer.greynessBehind * state.alpha});
        // Elements that only hear touches may cover half of the screen.
        const bool isClear = color.a <= 0 || std::ranges::all_of(renderer.mesh.vertices, [](const UIVertex& vertex) {
                                 return vertex.color.a <= 0;
                             });
        // Masks go on even when clear, as their shape is what counts.
        if (isClear && use == Picture::Sheet::Use::Show)
            return;
        Vector3 shift;
        // The element is moved as a whole by what its position lacks to a whole pixel: one at x =
        // 10.4 moves by -0.4 with all its vertices, so its shape is kept. Depth stays as it is.
        if (state.isPixelPerfect && !isInWorld) {
            const Vector3& at = place.Position();
            shift = Vector3{std::round(at.x), std::round(at.y), at.z} - at;
        }
        for (const UIVertex& vertex : renderer.mesh.vertices)
            picture.vertices.push_back(
                {place.TransformPoint(vertex.position + aside) + shift, vertex.color * color, vertex.uv});
        for (const std::uint32_t vertex : renderer.mesh.triangles)
            picture.indexes.push_back(firstVertex + vertex);
        const auto count = static_cast<std::uint32_t>(renderer.mesh.triangles.size());
        // Neighbours with the same texture are one sheet.
        if (!picture.sheets.empty() && use == Picture::Sheet::Use::Show) {
            // Only the last sheet is considered, since joining an earlier one would change what
            // covers what. Its indexes end where the new ones begin, so raising the count
            // suffices: two quads of 6 become one sheet of 12. Mask sheets stay apart.
            Picture::Sheet& last = picture.sheets.back();
            if (last.use == use && last.texture == renderer.texture && last.clip == state.clip &&
                last.maskDepth == state.maskDepth && last.isInWorld == isInWorld &&
                last.isOutline == (line != nullptr)) {
                last.indexCount += count;
                return;
            }
        }
        picture.sheets.push_back({.texture = renderer.texture,
                                  .clip = state.clip,
                                  .firstIndex = firstIndex,
                                  .indexCount = count,
                                  .maskDepth = state.maskDepth,
                                  .use = use,
                                  .isInWorld = isInWorld,
                                  .isOutline = line != nullptr});
    }

    // Adds the element first and its children after it, so children cover their parent and later
    // siblings cover earlier ones. An early return leaves out the whole subtree.
    void Draw(const Transform& transform, State state, const Canvas& canvas) {
        const SceneObject& object = transform.GetSceneObject();
        if (!object.IsActiveInHierarchy())
            return;
        // An element is on the layer of the one above it unless it has its own.
        if (object.GetLayer() != 0)
            state.layer = object.GetLayer();
        if (const auto* nested = object.GetComponent<Canvas>()) {
            // A nested canvas with its own order is in Sorted and gets its own walk; going on here
            // would draw it twice. The canvas at which this walk began has to pass.
            if (nested != &canvas && (!nested->IsEnabled() || nested->overrideSorting))
                return;
            if (nested == &canvas || nested->overridePixelPerfect)
                state.isPixelPerfect = nested->IsPixelPerfect();
        }
        if (const auto* group = object.GetComponent<CanvasGroup>(); group && group->IsEnabled())
            state.alpha = group->ignoreParentGroups ? group->alpha : state.alpha * group->alpha;
        if (state.alpha <= 0)
            return;
        if (const auto* area = object.GetComponent<RectMask2D>(); area && area->IsEnabled()) {
            const auto corners = area->GetRectTransform().WorldCorners();
            // Nested areas narrow each other down. The clip is an upright rectangle spanned by two
            // opposite corners.
            state.clip =
                state.clip.Intersect(Rect::FromCorners({corners[0].x, corners[0].y}, {corners[2].x, corners[2].y}));
        }
        const auto* renderer = object.GetComponent<CanvasRenderer>();
        const auto* mask = object.GetComponent<Engine::Mask>();
        if (mask && !mask->IsEnabled())
            mask = nullptr;
        // Without a renderer the mask has no shape, so nothing below it shows.
        if (mask && !renderer)
            return;
        if (mask) {
            // The shape does not fade with the groups around it. It is added at the depth outside
            // the mask, and what lies below is one deeper: 0 and 1 for an outermost mask.
            State full = state;
            full.alpha = 1;
            Add(*renderer, full, Picture::Sheet::Use::BeginMask);
            ++state.maskDepth;
        }
        // The shift binds before the &, so layer 3 asks for bit 3. A layer that is not drawn hides
        // this graphic alone; children are still visited, as they may be on another layer.
        if (renderer && (!mask || mask->showMaskGraphic) && (DrawnLayers() >> state.layer & 1) != 0) {
            AddOutline(*renderer, state);
            Add(*renderer, state, Picture::Sheet::Use::Show);
        }
        for (const Transform* child : transform.Children())
            Draw(*child, state, canvas);
        // Follows the children, which need the mask until then, and carries their depth rather
        // than that of the beginning.
        if (mask)
            Add(*renderer, state, Picture::Sheet::Use::EndMask);
    }

    Picture& picture;
    bool isInWorld = false;
};

void Canvas::DrawAll(Picture& picture) {
    // Cameras pose only what they see, and a menu may have none.
    for (const Canvas* canvas : Sorted())
        if (canvas->IsRoot())
            Animator::PoseAll(&canvas->GetTransform());
    Font::DrawPending();
    Painter painter{picture};
    for (const Canvas* canvas : Sorted()) {
        // The root decides, as a nested canvas has a render mode of its own that does not count.
        const RenderMode mode = canvas->Root().renderMode;
        if (mode == RenderMode::ScreenSpaceCamera)
            continue;
        painter.isInWorld = mode == RenderMode::WorldSpace;
        const Transform* parent = canvas->GetTransform().GetParent();
        // Groups are gathered from the parent on, because Draw applies the canvas's own group:
        // counted twice, 0.5 would become 0.25. Clip, mask depth and layer start afresh, so masks
        // above a canvas with its own order do not reach it.
        painter.Draw(canvas->GetTransform(), {parent ? CanvasGroup::Above(*parent).alpha : 1, canvas->PixelRect(), 0},
                     *canvas);
    }
}

// Marks the sheets as standing in the world, which also turns off the rounding to whole pixels.
void Canvas::DrawInWorld(Picture& picture) const {
    Font::DrawPending();
    Painter{picture, true}.Draw(GetTransform(), {1, PixelRect(), 0}, *this);
}

} // namespace Engine
