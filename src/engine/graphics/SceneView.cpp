/*
 * Turns what a camera sees into the lists of a Picture, such as solids, figures, outlines, clouds,
 * lines and sheets. Camera::Draw sets the view first, because later steps measure with it how
 * large things appear, then collects the visible components in one walk and adds the lights.
 * Renderers follow, and most of them pass their shapes through a Look, which reads the material's
 * properties and picks the lists that a shape goes into. Areas, particles, lines, trails, the
 * edges of openings and the black bars are put into the picture directly.
 */
#include "engine/graphics/SceneView.h"

#include "engine/animation/Animator.h"
#include "engine/graphics/Lighting.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <type_traits>
#include <unordered_map>

namespace Engine {

REFLECT(ShapeRenderer, Renderer, FIELD(shape), FIELD(color), FIELD(paint), FIELD(center), FIELD(size))
REFLECT(SkinnedRenderer::Bend, NoBase, FIELD(blendShape), FIELD(center), FIELD(size), FIELD(rotation))
REFLECT(SkinnedRenderer::Part, NoBase, FIELD(bone), FIELD(from), FIELD(shape), FIELD(center), FIELD(size),
        FIELD(rotation), FIELD(color), FIELD(texturePoint), FIELD(paint), FIELD(bends))
REFLECT(SkinnedRenderer, Renderer, FIELD(parts))
REFLECT(Projector, Renderer, FIELD(size), FIELD(farClip), FIELD(layers))
REFLECT(AreaRenderer, Renderer, FIELD(color), FIELD(color2), FIELD(offset), FIELD(wholeOffset))
REFLECT(Camera, Component, FIELD(fieldOfView), FIELD(orthographic), FIELD(orthographicSize), FIELD(nearPlane),
        FIELD(farPlane), FIELD(background), FIELD(cullingMask), FIELD(below, Engine::MayBeMissing))

namespace {

// The red part of the paint is the share of the damage: at 0.25 the color goes a quarter of the
// way to the damage color. The other parts of the paint play no role.
Color Damaged(const Renderer& renderer, const Color& color, const Color& paint) {
    constexpr Color burnt{0.1f, 0.09f, 0.08f, 1};
    return paint.r > 0
               ? Color::Lerp(color, renderer.CurrentProperties().GetColor("_DamageColor").value_or(burnt), paint.r)
               : color;
}

Color ColorAt(const Texture& texture, const Vector2& point) {
    const Image& image = texture.Pixels();
    if (image.width == 0)
        return Color::White();
    const auto pixel = [](float share, int count) {
        return std::clamp(static_cast<int>(share * static_cast<float>(count)), 0, count - 1);
    };
    const std::uint8_t* bytes = &image.pixels[static_cast<std::size_t>(
        4 * (pixel(point.y, image.height) * image.width + pixel(point.x, image.width)))];
    return {bytes[0] / 255.0f, bytes[1] / 255.0f, bytes[2] / 255.0f, bytes[3] / 255.0f};
}

// What a material makes of the shapes of one renderer.
class Look {
public:
    // Reads all properties once, so that one Look can serve many shapes. The textures are only
    // pointed to, so a Look should live no longer than the drawing it is made for.
    explicit Look(const Renderer& renderer) {
        const MaterialPropertyBlock& properties = renderer.CurrentProperties();
        _texture = properties.GetTexture("_MainTex");
        if (_texture)
            _textureScale = properties.GetColor("_MainTex_ST");
        _tint = properties.GetColor("_Color").value_or(Color::White());
        const std::optional<float> power = properties.GetFloat("_Power");
        if (power)
            _tint.a *= *power * Shimmer(properties.GetColor("_Direction").value_or(Color()).a);
        const std::optional<float> silhouette = properties.GetFloat("_Sihlouette");
        const std::optional<float> alpha = properties.GetFloat("_AlphaPower");
        if (alpha)
            _tint.a *= Mathf::Clamp01(*alpha);
        _line = properties.GetColor("_OutlineColor").value_or(Color());
        _width = properties.GetFloat("_Amount").value_or(0);
        _greyness = properties.GetFloat("_Greyness").value_or(0);
        _rim = properties.GetColor("_RimColor").value_or(Color());
        // Two steps in one number: above 0 the outline goes into the list for clouds, and from 1
        // on it goes on top instead. So 0.5 sets only the second flag, and 1 sets both.
        const float rimOver = properties.GetFloat("_RimOver").value_or(0);
        _isRimOnTop = rimOver >= 1;
        _isRimOverClouds = rimOver > 0;
        // For the first three it counts that the property is there at all, even with a value of 0.
        // A line needs both a width and some opacity.
        _isFigure = power || silhouette || alpha || (_width > 0 && _line.a > 0);
        _silhouette = silhouette.value_or(0);
        _glow = _isFigure ? _line : properties.GetColor("_Glow").value_or(Color());
        _surface = properties.GetTexture("_Surface");
        _surfaceSize = properties.GetFloat("_SurfaceSize").value_or(0);
        // A skin takes the place of the surface and its size, whatever the material says about
        // them.
        if (const Texture* skin = properties.GetTexture("_SkinTex")) {
            constexpr float skinSize = 0.3f; // metres
            _surface = skin;
            _surfaceSize = skinSize;
            _hasSkin = true;
        }
    }

    // A solid goes into one list and is done. A figure may go into several: its filled shape when
    // it isn't wholly transparent, and its lines and silhouette even when it is.
    void Add(Picture& picture, Shape shape, const Vector3& place, const Quaternion& rotation, const Vector3& size,
             const Color& color, const Vector2& texturePoint = {}) const {
        // The texture is read at a single point, so the whole shape gets one color from it.
        Color shown = (_hasSkin ? Shade(color) : color) * _tint * (_texture ? TextureAt(texturePoint) : Color::White());
        if (_greyness > 0) {
            // The weights add up to 1, so white stays white, while pure red becomes a grey of 0.3.
            const float grey = 0.3f * shown.r + 0.59f * shown.g + 0.11f * shown.b;
            shown = Color::Lerp(shown, {grey, grey, grey, shown.a}, _greyness);
        }
        const Matrix4 matrix = Matrix4::Place(place, rotation, size);
        if (!_isFigure) {
            picture.solids.push_back({shape, matrix, shown, _glow, _surface, _surfaceSize});
            return;
        }
        // Light along edges would cover the whole side of a box, and nobody could tell whose it is.
        if (shown.a > 0)
            picture.figures.push_back(
                {shape, matrix, shown, shape == Shape::Box ? Color() : _glow, _surface, _surfaceSize});
        // Who has a rim is told by his large parts, between which the small ones lie.
        if (_rim.a == 0 || IsLarge(shape, size))
            AddLines(picture, shape, place, rotation, size, matrix);
        else if (_isRimOnTop) // or it would run between a leg and its shoe
            picture.rimmed.push_back({shape, matrix, {_line.r, _line.g, _line.b, 0}});
    }

private:
    // Red and green of the scale stretch the point, blue and alpha shift it. Taking off the whole
    // part makes the texture repeat: 2.25 becomes 0.25 and -0.25 becomes 0.75. Without a scale the
    // point is held at the texture's edge instead.
    Color TextureAt(const Vector2& point) const {
        if (!_textureScale)
            return ColorAt(*_texture, point);
        const float x = point.x * _textureScale->r + _textureScale->b,
                    y = point.y * _textureScale->g + _textureScale->a;
        return ColorAt(*_texture, {x - std::floor(x), y - std::floor(y)});
    }
    static bool IsLarge(Shape shape, const Vector3& size) {
        constexpr float leastLength = 0.3f, leastWidth = 0.12f; // metres
        const float height = shape == Shape::Capsule ? 2 * size.y : size.y;
        const auto [narrow, wide] = std::minmax(size.x, size.z);
        // The longest side has to reach the length and the second longest the width. A pole of 0.1
        // by 0.5 by 0.1 is long enough but too thin, so it counts as small.
        return std::max(wide, height) >= leastLength && std::max(narrow, std::min(wide, height)) >= leastWidth;
    }
    // A rim is as wide from afar as from near by, and the other line lies around it.
    void AddLines(Picture& picture, Shape shape, const Vector3& place, const Quaternion& rotation, const Vector3& size,
                  const Matrix4& matrix) const {
        constexpr float rimWidth = 0.0022f; // as a share of the picture's height
        constexpr float paleness = 0.4f;    // of who has a rim, where something covers him
        const bool isSeenThrough = _silhouette > 0 && _line.a > 0;
        const bool hasLine = _width > 0 && _line.a > 0;
        // Filled, he would seem to stand before the solids.
        const bool isLineSeenThrough = isSeenThrough && !_isRimOnTop && (hasLine || _rim.a > 0);
        // With a rim on top the shape goes into its list even if its alpha comes out as 0.
        // Otherwise only a visible silhouette adds it.
        if (_isRimOnTop || isSeenThrough) {
            // Where a line shows through, the filling gets no opacity. Otherwise, with a line
            // alpha of 1 and a silhouette of 0.5, it gets 0.5, or 0.2 with the rim on top.
            const float alpha = isLineSeenThrough ? 0 : _line.a * _silhouette * (_isRimOnTop ? paleness : 1);
            (_isRimOnTop ? picture.rimmed : picture.silhouettes)
                .push_back({shape, matrix, {_line.r, _line.g, _line.b, alpha}});
        }
        if (!hasLine && _rim.a == 0)
            return;
        // Dividing by the share of the height that a metre takes here turns the rim's share into
        // metres: where a metre takes 0.11, the rim is 0.02 metres wide. The line's own width is
        // in metres already.
        const float width = (_rim.a > 0 ? rimWidth / picture.MetreAt(place) : 0) + (hasLine ? _width : 0);
        // A capsule is two metres high for a size of one.
        const Vector3 grown = size + Vector3(2, shape == Shape::Capsule ? 1 : 2, 2) * width;
        const Picture::Solid line{shape, Matrix4::Place(place, rotation, grown), hasLine ? _line : _rim};
        (_isRimOnTop ? picture.rims : _isRimOverClouds ? picture.outlinesInClouds : picture.outlines).push_back(line);
        if (isLineSeenThrough)
            picture.hiddenOutlines.push_back(
                {shape, line.place, {line.color.r, line.color.g, line.color.b, line.color.a * _silhouette}});
    }
    // Under a skin only the difference between light and dark parts is left.
    static Color Shade(const Color& color) {
        // The strongest channel decides, so pure red is as light as white. Black still gets 0.55,
        // which keeps the skin's pattern visible on dark parts.
        const float light = 0.55f + 0.45f * std::max({color.r, color.g, color.b});
        return {light, light, light, color.a};
    }
    // What is half gone flickers, the faster the higher the speed.
    static float Shimmer(float speed) {
        // Swings between 0.8 and 1. The remainder is taken before the time becomes a float, which
        // would lose its fine steps once the number is large.
        return 0.9f + 0.1f * std::cos(static_cast<float>(std::fmod(Time::Now(), 1000.0)) * speed);
    }

    const Texture *_texture, *_surface;
    std::optional<Color> _textureScale;
    Color _tint, _line, _rim, _glow;
    float _width, _silhouette, _surfaceSize, _greyness;
    bool _isFigure, _isRimOnTop, _isRimOverClouds, _hasSkin = false;
};

} // namespace

void ShapeRenderer::Draw(Picture& picture) const {
    const Transform& place = GetTransform();
    Look(*this).Add(picture, shape, place.TransformPoint(center), place.Rotation(),
                    Vector3::Scale(place.LossyScale(), size), Damaged(*this, color, paint));
}

// Each part hangs on its own bone, or on the renderer's transform if it has none. What is too
// small or meant for another distance is left out before a shape is made of it.
void SkinnedRenderer::Draw(Picture& picture) const {
    const Look look(*this);
    // Shares of the picture's height: of a metre that counts as near, and of what is too small to be seen.
    constexpr float nearMetre = 0.16f, smallest = 0.003f;
    for (const Part& part : parts) {
        const Transform& bone = part.bone ? *part.bone : GetTransform();
        // Of two parts on the same bone, one for near and one for far, exactly one is drawn. The
        // bone's place decides and not the bent one, so that a blend shape can't switch between
        // them.
        if (part.from != Distance::Any &&
            (part.from == Distance::Near) != (picture.MetreAt(bone.Position()) >= nearMetre))
            continue;
        Vector3 center = part.center, size = part.size, turn;
        for (const Bend& bend : part.bends) {
            // A negative index becomes a huge one here, and like each index without a set weight
            // it counts as 0.
            const auto shape = static_cast<std::size_t>(bend.blendShape);
            const float weight = shape < _blendShapes.size() ? _blendShapes[shape] : 0;
            // Bends add up, each by its weight: two that move the center by 0.1 at weights of 1
            // and 0.5 move it by 0.15. The angles are summed too, and become a rotation only after
            // the loop.
            center += bend.center * weight;
            size += bend.size * weight;
            turn += bend.rotation * weight;
        }
        const Vector3 place = bone.TransformPoint(center);
        size = Vector3::Scale(bone.LossyScale(), size);
        // Where a metre takes 0.16 of the height, a part of 0.01 metres takes 0.0016 and is
        // skipped, while one of 0.02 takes 0.0032 and is drawn.
        if (std::max({size.x, size.y, size.z}) * picture.MetreAt(place) < smallest)
            continue;
        // The part's own rotation comes first, then the bend's turn, and last the bone's. Another
        // order would turn the part about other axes.
        const Quaternion rotation = part.bends.empty() ? part.rotation : Quaternion::Euler(turn) * part.rotation;
        look.Add(picture, part.shape, place, bone.Rotation() * rotation, size, Damaged(*this, part.color, part.paint),
                 part.texturePoint);
    }
}

// The highest index plus one, so gaps count as well: bends for 0 and 3 alone give 4. Without bends
// it is 0.
int SkinnedRenderer::BlendShapeCount() const {
    int count = 0;
    for (const Part& part : parts)
        for (const Bend& bend : part.bends)
            count = std::max(count, bend.blendShape + 1);
    return count;
}

// Weights are kept as shares, so 50 becomes 0.5, and nothing limits them to 100 percent. The list
// grows up to the index, and shapes skipped on the way weigh nothing.
void SkinnedRenderer::SetBlendShapeWeight(int blendShape, float percent) {
    const auto shape = static_cast<std::size_t>(blendShape);
    if (shape >= _blendShapes.size())
        _blendShapes.resize(shape + 1);
    _blendShapes[shape] = percent / 100;
}

void Projector::Draw(Picture& picture) const {
    constexpr float thickness = 0.01f;
    const Vector3 down = -Vector3::Up();
    // Searches no farther down than the far clip and passes through triggers. Without ground in
    // reach nothing is drawn.
    const auto ground = Physics::Raycast(WorldPosition(), down, farClip, {layers, TriggerQuery::Ignore});
    // Lifted along the normal, as a disc in the same plane as the ground would flicker against it,
    // and tilted to lie flat on a slope.
    if (ground)
        Look(*this).Add(picture, Shape::Cylinder, ground->point + ground->normal * thickness,
                        Quaternion::FromToRotation(Vector3::Up(), ground->normal), {size, thickness, size},
                        Color::White());
}

namespace {

constinit const WorldLocal<Texture> cloud, ring;

// A white round, as solid as the call says for a distance from the middle and a height below it, both up to 1.
template <class Call>
const Texture& RoundShade(Texture& texture, int side, Call opacity) {
    // Having a size marks the texture as filled, so its pixels are worked out once. A texture must
    // therefore stay with one side and one opacity, since later calls aren't looked at.
    if (texture.Width() > 0)
        return texture;
    const auto count = static_cast<std::size_t>(side) * static_cast<std::size_t>(side);
    Image image{side, side, std::vector<std::uint8_t>(count * 4, 255)};
    for (int i = 0; i < side * side; ++i) {
        // Takes the middle of each pixel and maps the side to -1 up to 1. For a side of 128, the
        // first column lies at about -0.992 and the last at 0.992.
        const float x = (static_cast<float>(i % side) + 0.5f) * 2 / static_cast<float>(side) - 1;
        const float y = (static_cast<float>(i / side) + 0.5f) * 2 / static_cast<float>(side) - 1;
        // Only alpha varies, so the shape's color tints the white. The corners lie farther than 1
        // from the middle, where the shades go below 0 and are cut off there.
        image.pixels[static_cast<std::size_t>(i) * 4 + 3] =
            static_cast<std::uint8_t>(255 * Mathf::Clamp01(opacity(std::sqrt(x * x + y * y), y)));
    }
    texture.SetPixels(std::move(image));
    return texture;
}

const Texture& RingShade() {
    return RoundShade(*ring, 128, [](float fromMiddle, float) {
        // Solid at 0.9 of the radius and gone at 0.8 and 1, so at 0.85 it is half solid.
        constexpr float crest = 0.9f, width = 0.1f;
        return 1 - std::abs(fromMiddle - crest) / width;
    });
}

// White in the middle and nothing at the edge. Its lower third fades sooner, so that there is no line where it meets
// the ground.
const Texture& CloudShade() {
    return RoundShade(*cloud, 32, [](float fromMiddle, float below) {
        constexpr float third = 2.0f / 3;
        // Whole up to a third of the way out, then falling smoothly: at two thirds the share is
        // 0.5 and so is the result. The last factor starts to fade at a third of the way down and
        // reaches 0 at the bottom.
        const float share = Mathf::Clamp01((1 - fromMiddle) * 1.5f);
        return share * share * (3 - 2 * share) * Mathf::Clamp01((1 - below) / third);
    });
}

// Turned to the eye. What passes right before it would hide everything else, so it fades.
void AddCloud(Picture& picture, const ParticleSystem::Particle& particle, ParticleLook look, const Transform& eye) {
    constexpr float goneAt = 0.7f, wholeAt = 2.2f; // metres from the eye
    constexpr float thickness = 0.00001f;          // thicker, its sides would frame what is close
    const Vector3 size = {particle.size, particle.size, thickness};
    Color color = particle.color;
    const float way = Vector3::Distance(particle.position, eye.Position());
    // Halfway between the two distances, at 1.45 metres, half of the opacity is left.
    color.a = std::min(color.a, 0.99f) * Mathf::Clamp01((way - goneAt) / (wholeAt - goneAt));
    // Fire shines in its full color, other clouds at about a third of it. Alpha is set afterwards,
    // as it would otherwise carry the fading along.
    Color glow = look == ParticleLook::Fire ? color : color * 0.35f;
    glow.a = 1;
    picture.clouds.push_back(
        {Shape::Box, Matrix4::Place(particle.position, eye.Rotation(), size), color, glow, &CloudShade(), 0});
}

// How high that stands which was cut away: its upper edge, and its corners down to what is left of it.
void AddEdges(Picture& picture, const Picture::Opening::Cover& cover, const Picture::Opening& opening) {
    // Another cover is a roof if it is higher and lies over this one's middle. Being strictly
    // higher keeps a cover from being its own roof, and two of equal height from hiding each
    // other.
    const auto isRoof = [&](const Picture::Opening::Cover& other) {
        return other.top[0].y > cover.top[0].y && other.ground.Contains(cover.ground.Center());
    };
    if (std::ranges::any_of(opening.covers, isRoof))
        return; // whose edge is drawn instead
    const Color color = {0.85f, 0.9f, 1, 0.6f * cover.share};
    // The remainder joins the last corner to the first and so closes the outline. A corner that
    // isn't above the bottom gets no upright line.
    for (std::size_t i = 0; i < cover.top.size(); ++i) {
        const Vector3& corner = cover.top[i];
        picture.lines.push_back({corner, cover.top[(i + 1) % cover.top.size()], color});
        if (corner.y > opening.bottom)
            picture.lines.push_back({corner, {corner.x, opening.bottom, corner.z}, color});
    }
}

// On the ground, or where it began above it.
void AddRing(Picture& picture, const ParticleSystem::Particle& particle) {
    constexpr float thickness = 0.00001f, above = 0.06f; // metres
    Color color = particle.color;
    color.a = std::min(color.a, 0.99f);
    // Without a rotation it lies level whatever way the eye looks, unlike a cloud.
    picture.solids.push_back(
        {Shape::Box,
         Matrix4::Place(particle.position + Vector3::Up() * above, {}, {particle.size, thickness, particle.size}),
         color, color, &RingShade(), 0});
}

void AddArea(Picture& picture, const AreaRenderer& area) {
    const Transform& place = area.GetTransform();
    // Twice, since the offset widens the disc on both sides.
    const float more = 2 * area.CurrentProperties().GetFloat("_NormalOffset").value_or(0);
    const auto addDisc = [&](const Color& color, float width, float height) {
        const Vector3 size = Vector3::Scale(place.LossyScale(), {1, height, 1});
        picture.solids.push_back({Shape::Cylinder,
                                  Matrix4::Place(place.Position(), place.Rotation(),
                                                 {(size.x + more) * width, size.y, (size.z + more) * width}),
                                  color});
    };
    // With an offset of 1.5 out of 3, the second disc reaches half the width over the first. At
    // the full share the first is left out, as the second covers it. The second is also higher, so
    // its top isn't hidden inside the first.
    const float share = std::min(1.0f, area.offset / area.wholeOffset);
    if (share < 1)
        addDisc(area.color, 1, 0.04f);
    if (share > 0)
        addDisc(area.color2, share, 0.08f);
}

void AddParticles(Picture& picture, const ParticleSystem& system, const Transform& eye) {
    system.ForEachParticle([&](const ParticleSystem::Particle& particle) {
        // A streak goes before the look: whatever the look is, only a line from tail to place is
        // drawn.
        if (system.streakLength > 0) {
            picture.lines.push_back({particle.tail, particle.position, particle.color});
            return;
        }
        const Vector3 size = {particle.size, particle.size, particle.size};
        if (system.look == ParticleLook::Bits)
            picture.solids.push_back({Shape::Box, Matrix4::Place(particle.position, {}, size), particle.color});
        else if (system.look == ParticleLook::Ring)
            AddRing(picture, particle);
        else
            AddCloud(picture, particle, system.look, eye);
    });
}

void AddLine(Picture& picture, const LineRenderer& line) {
    const std::vector<Vector3> places = line.Positions();
    for (std::size_t i = 1; i < places.size(); ++i) {
        // Each piece has one color, taken at its end. Five places give four pieces at 0.2, 0.4,
        // 0.6 and 0.8, so the very end of the gradient isn't reached. Fewer than two places draw
        // nothing.
        Color color = line.color.Evaluate(static_cast<float>(i) / static_cast<float>(places.size()));
        color.a *= line.opacity;
        picture.lines.push_back({places[i - 1], places[i], color});
    }
}

} // namespace

// The share of the picture's height that one metre takes at a point, so the view has to be set
// before. The length of the matrix's second row is the lens's upright scale, as turning doesn't
// change it, and its last row gives the distance ahead. A scale of 2 at 10 metres gives 2 / 20 =
// 0.1. The least distance keeps points beside or behind the eye from dividing by zero or turning
// negative.
float Picture::MetreAt(const Vector3& point) const {
    constexpr float closest = 0.01f;
    const float* m = view.m;
    const float ahead = Vector3::Dot({m[3], m[7], m[11]}, point) + m[15];
    return Vector3(m[1], m[5], m[9]).Magnitude() / (2 * std::max(ahead, closest));
}

bool Picture::Opening::Contains(const Vector3& point, const Vector3& eye) const {
    if (point.y <= bottom)
        return false;
    // True if the point lies on the eye's side of the edge in x or in z. With the eye at 0 and the
    // edge at 5, a point at 3 gives -2 * 5, which is below 0, while one at 8 gives 15.
    if (edge && ((point.x - edge->x) * (edge->x - eye.x) < 0 || (point.z - edge->z) * (edge->z - eye.z) < 0))
        return true;
    // A cover counts only once it is more than half cut away. The ground is flat, so its second
    // coordinate is the point's z.
    return std::ranges::any_of(
        covers, [&](const Cover& cover) { return cover.share > 0.5f && cover.ground.Contains({point.x, point.z}); });
}

// All that it sees, found in one walk through the scene, in scene and child order.
struct Camera::Sight {
    // With a lowest object given, only that object and what is below it are seen, and the other
    // scenes' roots aren't visited.
    explicit Sight(const Camera& camera) : _camera(camera) {
        if (camera.below) {
            Walk(camera.below->GetSceneObject());
            return;
        }
        for (Scene* scene : Scenes::All())
            for (const SceneObject* root : scene->Roots())
                Walk(*root);
    }

    std::vector<const Light*> lights;
    std::vector<const Renderer*> renderers;
    std::vector<const AreaRenderer*> areas;
    std::vector<const ParticleSystem*> particles;
    std::vector<const LineRenderer*> lines;
    std::vector<const TrailRenderer*> trails;

private:
    enum class Kind : std::uint8_t { Unseen, Light, Renderer, Area, Particles, Line, Trail };
    using Kinds = std::unordered_map<const Type*, Kind>;

    static constinit const WorldLocal<Kinds> kinds; // of the classes that were met, as most of them are unseen

    // An area is a renderer too, so it has to be asked for first, or it would land among the
    // renderers.
    static Kind KindOf(const Type& type) {
        return type.IsA(Light::StaticType)            ? Kind::Light
               : type.IsA(AreaRenderer::StaticType)   ? Kind::Area
               : type.IsA(Renderer::StaticType)       ? Kind::Renderer
               : type.IsA(ParticleSystem::StaticType) ? Kind::Particles
               : type.IsA(LineRenderer::StaticType)   ? Kind::Line
               : type.IsA(TrailRenderer::StaticType)  ? Kind::Trail
                                                      : Kind::Unseen;
    }

    void Walk(const SceneObject& object) {
        if (!object.IsActiveInHierarchy())
            return;
        // The mask hides only this object's own components, and its children are still walked, as
        // they may lie in other layers. An inactive object ends the walk for its whole branch.
        const bool isSeen = (_camera.cullingMask >> object.GetLayer() & 1) != 0;
        for (const auto& component : object.Components())
            Add(*component, isSeen);
        for (const Transform* child : object.GetTransform().Children())
            Walk(child->GetSceneObject());
    }

    void Add(const Component& component, bool isSeen) {
        const Type* type = &component.GetType();
        // One lookup both finds a known class and makes room for a new one, whose kind is then
        // worked out a single time.
        const auto [known, isNew] = _kinds.try_emplace(type, Kind::Unseen);
        if (isNew)
            known->second = KindOf(*type);
        // The cast relies on the kind: a component gets here only after its class was found to be
        // of the list's type.
        const auto add = [&](auto& found) {
            if (isSeen)
                found.push_back(static_cast<typename std::remove_reference_t<decltype(found)>::value_type>(&component));
        };
        switch (known->second) {
        case Kind::Unseen:
            break;
        case Kind::Light:
            // The layer of a light's object plays no role. What counts is whether the light's own
            // mask shares a layer with the camera's.
            if (const auto& light = static_cast<const Light&>(component);
                light.IsEnabled() && (light.cullingMask & _camera.cullingMask) != 0)
                lights.push_back(&light);
            break;
        case Kind::Renderer:
            add(renderers);
            break;
        case Kind::Area:
            add(areas);
            break;
        case Kind::Particles:
            add(particles);
            break;
        case Kind::Line:
            add(lines);
            break;
        case Kind::Trail:
            add(trails);
            break;
        }
    }

    const Camera& _camera;
    Kinds& _kinds = *kinds;
};

constinit const WorldLocal<Camera::Sight::Kinds> Camera::Sight::kinds;

// Levels have one of their own, and whatever shows the battle comes after it.
const Camera* Camera::FindEnabled() {
    std::vector<Camera*> cameras = Scenes::FindObjects<Camera>();
    std::erase_if(cameras, [](const Camera* camera) { return !camera->IsEnabled(); });
    return cameras.empty() ? nullptr : cameras.back();
}

void Camera::Draw(Picture& picture, float aspect) const {
    const Transform& eye = GetTransform();
    // The lens spans the whole picture, while the set size is meant for the camera's part of it.
    // With a size of 4 and a part 0.8 high, the picture spans 10 metres and the part 8.
    const Matrix4 lens =
        orthographic ? Matrix4::Orthographic(2 * orthographicSize / rect.height, aspect, nearPlane, farPlane)
                     : Matrix4::Perspective(2 * std::atan(HalfHeight()) / Mathf::DegToRad, aspect, nearPlane, farPlane);
    picture.view = lens * Matrix4::View(eye.Position(), eye.Rotation());
    picture.eye = eye.Position();
    picture.background = background;
    picture.opening = opening;
    Physics::ShowExtras();
    // Comes before the renderers, which read where the bones are.
    Animator::PoseAll(below);
    const Sight sight(*this);
    AddLights(picture, sight, aspect);
    // Set a second time because AddLights has the picture in between. With a sky box, what stands
    // there after it is kept.
    if (!hasSkyBox)
        picture.background = background;
    for (const Renderer* renderer : sight.renderers)
        if (renderer->IsEnabled())
            renderer->Draw(picture);
    for (const AreaRenderer* area : sight.areas)
        if (area->IsEnabled())
            AddArea(picture, *area);
    for (const ParticleSystem* system : sight.particles)
        AddParticles(picture, *system, eye);
    for (const LineRenderer* line : sight.lines)
        AddLine(picture, *line);
    for (const TrailRenderer* trail : sight.trails)
        trail->ForEachPiece([&](const Vector3& from, const Vector3& to, const Color& color) {
            picture.lines.push_back({from, to, color});
        });
    for (const Picture::Opening::Cover& cover : opening.covers)
        AddEdges(picture, cover, opening);
    if (rect != Rect{0, 0, 1, 1})
        AddBars(picture, aspect);
}

// Right before the eye, from the edges of its part to those of the picture.
void Camera::AddBars(Picture& picture, float aspect) const {
    const Transform& eye = GetTransform();
    // A little beyond the near plane, or the lens would cut the bars away.
    const float ahead = nearPlane * 1.1f, up = HalfHeight() * ahead;
    const auto firstIndex = static_cast<std::uint32_t>(picture.indexes.size());
    const auto add = [&](const Rect& bar) {
        const auto first = static_cast<std::uint32_t>(picture.vertices.size());
        // Shares from 0 to 1 become -1 to 1 around the line of sight, then metres at that
        // distance.
        for (const Vector2& corner : {bar.Min(), Vector2{bar.Max().x, bar.y}, bar.Max(), Vector2{bar.x, bar.Max().y}})
            picture.vertices.push_back(
                {eye.TransformPoint({(2 * corner.x - 1) * up * aspect, (2 * corner.y - 1) * up, ahead}),
                 Color::Black(),
                 {}});
        // Two triangles that share the diagonal from the first corner to the third.
        for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u})
            picture.indexes.push_back(first + corner);
    };
    // The right and upper bars are as wide as the left and lower ones, so the part has to lie in
    // the middle: an x of 0.1 gives bars from 0 to 0.1 and from 0.9 to 1. A side without a margin
    // gets a bar without area.
    for (const float end : {0.0f, 1.0f}) {
        add({end * (1 - rect.x), 0, rect.x, 1});
        add({0, end * (1 - rect.y), 1, rect.y});
    }
    constexpr float everything = 100'000; // pixels
    // Comes after the bars are added, since the count is what the indexes have grown by since the
    // start.
    picture.sheets.push_back({.texture = nullptr,
                              .clip = {0, 0, everything, everything},
                              .firstIndex = firstIndex,
                              .indexCount = static_cast<std::uint32_t>(picture.indexes.size()) - firstIndex,
                              .maskDepth = 0,
                              .use = Picture::Sheet::Use::Show,
                              .isInWorld = true});
}

// Begin() empties the picture of the time before. The target needs its size by then, as the aspect
// comes from it.
void Camera::Render(RenderTexture& target) const {
    Draw(target.Begin(), static_cast<float>(target.Width()) / static_cast<float>(target.Height()));
}

// They matter where the ground is seen from near by; what lies beyond is small.
void Camera::AddLights(Picture& picture, const Sight& sight, float aspect) const {
    // Sends a ray through each corner of the picture to the ground at height 0, and hands the
    // lights a circle around the four places found.
    constexpr float farthest = 4.5f; // times the camera's height
    const Transform& eye = GetTransform();
    const float up = HalfHeight(), right = up * aspect;
    const float height = std::max(eye.Position().y, 1.0f);
    std::array<Vector3, 4> corners = {{{-right, -up, 1}, {right, -up, 1}, {-right, up, 1}, {right, up, 1}}};
    Vector3 middle;
    for (Vector3& corner : corners) {
        const Vector3 ray = eye.TransformDirection(corner).Normalized();
        // From a height of 10, a ray that falls by 0.5 per metre meets the ground after 20 metres.
        // One that is level or rises never would, so it ends at 4.5 times the height, here 45.
        float length = height / std::max(-ray.y, 1 / farthest);
        // The corner still holds its direction one metre ahead, so its length tells how much
        // longer the slanted ray is than the way straight on. This has to come before the corner
        // is overwritten.
        if (shadowDistance > 0)
            length = std::min(length, shadowDistance * corner.Magnitude()); // along the view
        corner = eye.Position() + ray * length;
        // A ray that was cut short ends above the ground, so its end is put down onto it.
        corner.y = 0;
        middle += corner * 0.25f;
    }
    float radius = 0;
    for (const Vector3& corner : corners)
        radius = std::max(radius, Vector3::Distance(corner, middle));
    // The namespace is needed, as the member of the same name hides the free function.
    Engine::AddLights(picture, sight.lights, middle, radius);
}

// Half the height of the whole picture at a distance of 1, widened so that the camera's part keeps
// the field of view. For 60 degrees that is about 0.577, or 1.155 if the part is half as high.
float Camera::HalfHeight() const {
    return std::tan(fieldOfView * Mathf::DegToRad / 2) / rect.height;
}

Vector2 Camera::WorldToViewportPoint(const Vector3& point, float aspect) const {
    const Vector3 seen = GetTransform().InverseTransformDirection(point - WorldPosition());
    // Keeps the depth off zero for the division but leaves its sign, so a point behind the eye
    // comes out mirrored about the middle.
    const float depth = std::copysign(std::max(std::abs(seen.z), 1e-5f), seen.z);
    const float half = depth * HalfHeight();
    // The middle is 0.5. A point 10 metres ahead and 5 up, with a half height of 0.5, gives 0.5 +
    // 5 / 10 = 1, the upper edge.
    return {0.5f + seen.x / (2 * half * aspect), 0.5f + seen.y / (2 * half)};
}

} // namespace Engine
