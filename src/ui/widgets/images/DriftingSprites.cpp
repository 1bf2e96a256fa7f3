#include "ui/widgets/images/DriftingSprites.h"

#include "engine/base/Random.h"
#include "engine/device/Device.h"
#include "engine/graphics/Sprite.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

#include <cmath>

namespace Game::UI {

namespace Mathf = Engine::Mathf;
using Engine::Rect;

REFLECT(DriftingSprites, Engine::Graphic, FIELD(_sprite), FIELD(_count), FIELD(_smallest), FIELD(_largest),
        FIELD(_velocity), FIELD(_sway), FIELD(_swayTime))

namespace {

// Where something is that leaves at one end and comes back at the other.
float Around(double position, float length) {
    const double place = std::fmod(position, length);
    return static_cast<float>(place < 0 ? place + length : place);
}

} // namespace

// Without a graphics card the whole page would be drawn anew for them, so there they hang in the air.
void DriftingSprites::Update() {
    if (!Engine::Device::IsSoftwareRenderer(Engine::Device::Info().graphicsName))
        SetVerticesDirty();
}

const Engine::Texture* DriftingSprites::MainTexture() const {
    return _sprite->texture;
}

void DriftingSprites::OnPopulateMesh(Engine::UIMesh& mesh) {
    const Rect whole = GetRectTransform().GetRect(), uv = _sprite->UvRect();
    const double now = Engine::Time::UnscaledTime();
    // Each time the same ones.
    Engine::Random random(7);
    for (int i = 0; i < _count; ++i) {
        const float nearness = random.Value();
        const float size = Mathf::Lerp(_smallest, _largest, nearness), speed = 0.6f + 0.8f * nearness;
        const float width = whole.width + size, height = whole.height + size;
        const double x = random.Value() * width + now * _velocity.x * speed;
        const double y = random.Value() * height + now * _velocity.y * speed;
        const double swing = random.Value() + now / _swayTime;
        const float shift = _sway * static_cast<float>(std::sin(swing * 2 * Mathf::Pi));
        Engine::Color shade = color;
        shade.a *= 0.4f + 0.6f * random.Value();
        mesh.AddQuad({whole.x - size + Around(x, width) + shift, whole.y - size + Around(y, height), size, size}, uv,
                     shade);
    }
}

} // namespace Game::UI
