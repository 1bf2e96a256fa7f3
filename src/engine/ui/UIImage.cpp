/*
 * Draws sprites and plain textures as rectangles of the interface by writing quads and triangles
 * into a mesh. The setters change a field and mark what depends on it as dirty; OnPopulateMesh
 * then works from the fields as they stand. A sprite is drawn whole, cut in nine, repeated or
 * filled in part, depending on its type. Partial fills are worked out in shares of a unit square,
 * which are applied alike to the place and to the uv, so that a fill uncovers the picture instead
 * of squeezing it.
 */
#include "engine/ui/UIImage.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"

#include <cmath>

namespace Engine {

REFLECT(UIImage, Graphic, FIELD(sprite, MayBeMissing), FIELD(type), FIELD(preserveAspect), FIELD(fillCenter),
        FIELD(fillMethod), FIELD(fillAmount), FIELD(fillOrigin), FIELD(fillClockwise))
REFLECT(RawImage, Graphic, FIELD(texture, Engine::MayBeMissing), FIELD(uvRect))

namespace {

// A part of a rectangle, given in shares.
Rect Part(const Rect& whole, const Rect& share) {
    return {whole.x + whole.width * share.x, whole.y + whole.height * share.y, whole.width * share.width,
            whole.height * share.height};
}

Vector2 At(const Rect& whole, Vector2 share) {
    return {whole.x + whole.width * share.x, whole.y + whole.height * share.y};
}

// Where a ray from within the unit square, or from its edge, leaves it.
Vector2 LeaveSquare(Vector2 from, float angle) {
    const Vector2 way{std::cos(angle), std::sin(angle)};
    // Longer than the square's diagonal, so an edge that is met always gives the smaller value.
    // From {0.5, 0.5} at angle 0 the right edge gives 0.5, and the ray leaves at {1, 0.5}.
    float length = 4;
    // A cosine that should be zero comes out as a tiny number. From {0, 0} straight up it could be
    // slightly negative, and the left edge would then end the ray at length 0.
    if (std::abs(way.x) > 1e-6f)
        length = std::min(length, ((way.x > 0 ? 1 : 0) - from.x) / way.x);
    if (std::abs(way.y) > 1e-6f)
        length = std::min(length, ((way.y > 0 ? 1 : 0) - from.y) / way.y);
    return from + way * std::max(length, 0.0f);
}

} // namespace

void UIImage::SetSprite(Sprite* value) {
    if (sprite == value)
        return;
    sprite = value;
    // The uv, the texture and the layout sizes all come from the sprite, so new vertices alone
    // wouldn't do.
    SetAllDirty();
}

void UIImage::SetOverrideSprite(Sprite* value) {
    if (_overrideSprite == value)
        return;
    _overrideSprite = value;
    SetAllDirty();
}

void UIImage::SetFillAmount(float value) {
    // Clamped before it is compared, so that 1.5 on a full image changes nothing.
    value = Mathf::Clamp01(value);
    if (fillAmount == value)
        return;
    fillAmount = value;
    SetVerticesDirty();
}

void UIImage::SetType(Type value) {
    type = value;
    SetVerticesDirty();
}

const Texture* UIImage::MainTexture() const {
    const Sprite* shown = ActiveSprite();
    return shown ? shown->texture : nullptr;
}

void UIImage::SetNativeSize() {
    if (const Sprite* shown = ActiveSprite()) {
        RectTransform& rectangle = GetRectTransform();
        // With both anchors at one point the size delta is the size itself; apart, the span
        // between them would be added to it.
        rectangle.SetAnchorMax(rectangle.AnchorMin());
        rectangle.SetSizeDelta(shown->Size());
    }
}

LayoutSizes UIImage::GetLayoutSizes(Axis axis) const {
    const Sprite* shown = ActiveSprite();
    if (!shown)
        return {0, 0, -1};
    // A sliced image asks for no more than its borders, as its middle can shrink to nothing: 10 on
    // the left and 12 on the right make 22.
    const Vector2 size = type == Type::Sliced ? Vector2{shown->border.left + shown->border.right,
                                                        shown->border.top + shown->border.bottom}
                                              : shown->Size();
    return {0, axis == Axis::Horizontal ? size.x : size.y, -1};
}

Rect UIImage::DrawnRect() const {
    const Rect whole = GetRectTransform().GetRect();
    const Sprite* shown = ActiveSprite();
    const Vector2 size = shown ? shown->Size() : Vector2();
    // Sizes of zero have no aspect and would be divided by below.
    if (!preserveAspect || size.x <= 0 || size.y <= 0 || whole.height <= 0)
        return whole;
    const Vector2 pivot = GetRectTransform().Pivot();
    const float aspect = size.x / size.y;
    // The tighter side is filled and the pivot shares out what is left of the other. A square
    // sprite in 200 by 100 becomes 100 by 100, and a pivot of 0.5 leaves 50 on each side.
    const Vector2 held = aspect > whole.width / whole.height ? Vector2{whole.width, whole.width / aspect}
                                                             : Vector2{whole.height * aspect, whole.height};
    return {whole.x + (whole.width - held.x) * pivot.x, whole.y + (whole.height - held.y) * pivot.y, held.x, held.y};
}

void UIImage::OnPopulateMesh(UIMesh& mesh) {
    const Sprite* shown = ActiveSprite();
    // AddFilled copes without a sprite. AddSliced and AddTiled read it unchecked, so without one
    // those types end in the plain quad.
    if (type == Type::Filled)
        AddFilled(mesh);
    else if (shown && type == Type::Sliced)
        AddSliced(mesh);
    else if (shown && type == Type::Tiled)
        AddTiled(mesh);
    else
        mesh.AddQuad(DrawnRect(), shown ? shown->UvRect() : Rect{0, 0, 1, 1}, color);
}

void UIImage::AddSliced(UIMesh& mesh) const {
    const Rect whole = GetRectTransform().GetRect(), uv = ActiveSprite()->UvRect();
    const Sprite::Border& border = ActiveSprite()->border;
    const Vector2 size = ActiveSprite()->Size();
    // Edges that don't fit shrink together.
    const auto shrink = [](float edges, float room) {
        return edges > room && edges > 0 ? room / edges : 1;
    };
    const float byWidth = shrink(border.left + border.right, whole.width);
    const float byHeight = shrink(border.top + border.bottom, whole.height);
    // Borders of 30 and 30 in a width of 40 shrink by 2/3: the cuts lie at 0, 20, 20 and 40, and
    // the middle column, left without width, is skipped below.
    const float xs[] = {whole.x, whole.x + border.left * byWidth, whole.x + whole.width - border.right * byWidth,
                        whole.x + whole.width};
    const float ys[] = {whole.y, whole.y + border.bottom * byHeight, whole.y + whole.height - border.top * byHeight,
                        whole.y + whole.height};
    // These cuts take the borders unshrunk, so that a border squeezed on screen still shows its
    // whole picture.
    const float us[] = {uv.x, uv.x + uv.width * border.left / size.x, uv.x + uv.width * (1 - border.right / size.x),
                        uv.x + uv.width};
    const float vs[] = {uv.y, uv.y + uv.height * border.bottom / size.y, uv.y + uv.height * (1 - border.top / size.y),
                        uv.y + uv.height};
    for (int x = 0; x < 3; ++x)
        for (int y = 0; y < 3; ++y)
            if ((fillCenter || x != 1 || y != 1) && xs[x + 1] > xs[x] && ys[y + 1] > ys[y])
                mesh.AddQuad(Rect::FromCorners({xs[x], ys[y]}, {xs[x + 1], ys[y + 1]}),
                             Rect::FromCorners({us[x], vs[y]}, {us[x + 1], vs[y + 1]}), color);
}

void UIImage::AddTiled(UIMesh& mesh) const {
    const Rect whole = GetRectTransform().GetRect(), uv = ActiveSprite()->UvRect();
    const Vector2 tile = ActiveSprite()->Size();
    constexpr float mostTiles = 100; // along a side
    // Tiles this small give way to one stretched quad. That limits the number of quads, and a tile
    // of size zero would never let the loops end.
    if (tile.x <= whole.width / mostTiles || tile.y <= whole.height / mostTiles)
        return mesh.AddQuad(whole, uv, color);
    for (float x = 0; x < whole.width; x += tile.x)
        for (float y = 0; y < whole.height; y += tile.y) {
            // The last tile is cut, not squeezed: in a width of 250, tiles of 100 start at 0, 100
            // and 200, and the third is 50 wide with half of the uv.
            const Vector2 size{std::min(tile.x, whole.width - x), std::min(tile.y, whole.height - y)};
            mesh.AddQuad({whole.x + x, whole.y + y, size.x, size.y}, Part(uv, {0, 0, size.x / tile.x, size.y / tile.y}),
                         color);
        }
}

void UIImage::AddFilled(UIMesh& mesh) const {
    if (fillAmount <= 0)
        return;
    const Rect uv = ActiveSprite() ? ActiveSprite()->UvRect() : Rect{0, 0, 1, 1};
    if (fillMethod != FillMethod::Horizontal && fillMethod != FillMethod::Vertical)
        return AddRadial(mesh);
    // Origin 1 fills from the right or the top: an amount of 0.3 starts at 0.7 and reaches to 1.
    const float start = fillOrigin == 1 ? 1 - fillAmount : 0;
    const Rect share =
        fillMethod == FillMethod::Horizontal ? Rect{start, 0, fillAmount, 1} : Rect{0, start, 1, fillAmount};
    mesh.AddQuad(Part(DrawnRect(), share), Part(uv, share), color);
}

// A fan around the middle, a side or a corner.
void UIImage::AddRadial(UIMesh& mesh) const {
    constexpr float quarter = Mathf::Pi / 2;
    struct Fan {
        Vector2 middle;
        float start; // clockwise from there
    };
    // Each start is an angle counted counterclockwise from the right, as atan2 gives it. The first
    // quarter starts straight up and sweeps clockwise to the right.
    constexpr Fan quarters[] = {{{0, 0}, quarter}, {{0, 1}, 0}, {{1, 1}, -quarter}, {{1, 0}, -2 * quarter}};
    constexpr Fan halves[] = {{{0.5f, 0}, 2 * quarter}, {{0, 0.5f}, quarter}, {{0.5f, 1}, 0}, {{1, 0.5f}, -quarter}};
    constexpr Fan wholes[] = {
        {{0.5f, 0.5f}, -quarter}, {{0.5f, 0.5f}, 0}, {{0.5f, 0.5f}, quarter}, {{0.5f, 0.5f}, 2 * quarter}};
    const bool isQuarter = fillMethod == FillMethod::Radial90, isHalf = fillMethod == FillMethod::Radial180;
    const Fan& fan = (isQuarter ? quarters : isHalf ? halves : wholes)[fillOrigin & 3];
    const float all = quarter * (isQuarter ? 1 : isHalf ? 2 : 4), sweep = all * fillAmount;
    // Counterclockwise begins at the other end of the same range and turns back towards the start.
    const float from = fillClockwise ? fan.start : fan.start - all, sign = fillClockwise ? -1.0f : 1.0f;

    // The rim: both ends, and the corners between them.
    std::vector<float> turns{0};
    for (const Vector2 corner : {Vector2{0, 0}, Vector2{0, 1}, Vector2{1, 1}, Vector2{1, 0}}) {
        const Vector2 way = corner - fan.middle;
        // The corner on which the fan is centred has no direction.
        if (way == Vector2())
            continue;
        // Without the corners a triangle would cut straight across them. Half a circle clockwise
        // from the top has turns of 0, 45, 135 and 180 degrees, thus three triangles. Corners at
        // either end are dropped, as they would add slivers without area.
        const float turn = Mathf::Repeat((std::atan2(way.y, way.x) - from) * sign, 4 * quarter);
        if (turn > 1e-4f && turn < sweep - 1e-4f)
            turns.push_back(turn);
    }
    std::sort(turns.begin(), turns.end());
    // The corners kept are all below the sweep, so the order holds.
    turns.push_back(sweep);

    const Rect place = DrawnRect(), uv = ActiveSprite() ? ActiveSprite()->UvRect() : Rect{0, 0, 1, 1};
    const auto add = [&](Vector2 share) {
        const Vector2 point = At(place, share);
        mesh.AddVertex({point.x, point.y, 0}, color, At(uv, share));
        // Counted from the mesh's own size, so that indices hold also when it already has
        // vertices.
        return static_cast<std::uint32_t>(mesh.vertices.size() - 1);
    };
    const std::uint32_t middle = add(fan.middle);
    std::uint32_t last = add(LeaveSquare(fan.middle, from));
    for (std::size_t i = 1; i < turns.size(); ++i) {
        const std::uint32_t next = add(LeaveSquare(fan.middle, from + sign * turns[i]));
        mesh.AddTriangle(middle, last, next);
        last = next;
    }
}

void RawImage::SetTexture(Texture* value) {
    if (texture == value)
        return;
    texture = value;
    SetVerticesDirty();
    SetMaterialDirty();
}

void RawImage::SetUvRect(const Rect& value) {
    if (uvRect == value)
        return;
    uvRect = value;
    SetVerticesDirty();
}

void RawImage::SetNativeSize() {
    if (!texture)
        return;
    RectTransform& rectangle = GetRectTransform();
    rectangle.SetAnchorMax(rectangle.AnchorMin());
    // The size of the part that is shown: half the width of a texture 256 wide makes 128.
    rectangle.SetSizeDelta(
        {static_cast<float>(texture->Width()) * uvRect.width, static_cast<float>(texture->Height()) * uvRect.height});
}

void RawImage::OnPopulateMesh(UIMesh& mesh) {
    // The uv is passed on unclamped; past 0 to 1 the texture's wrapping decides what is seen.
    mesh.AddQuad(GetRectTransform().GetRect(), uvRect, color);
}

} // namespace Engine
