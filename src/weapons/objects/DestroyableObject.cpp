/*
 * Turns hits on a thing's colliders into a damage weight per part and shows those weights as bent
 * blend shapes and changed colours. On the host a collision raises _weights; Capture and Fields
 * carry them to others, where Apply writes them. Either path only sets _isWeightsChanged, and the
 * next late update redraws everything at once, however many changes came before it.
 */
#include "weapons/objects/DestroyableObject.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/graphics/SceneView.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Collision.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game {

REFLECT(DestroyableObject, Vexnet::AbstractSyncComponent, FIELD(_forceMultiplier), FIELD(_destroyableParts),
        FIELD(_destroyablePartsWeights), FIELD(_skinnedMeshesToBend), FIELD(_meshFiltersToPaint),
        FIELD(_skinnedMeshesToPaint), FIELD(_colorComponentToPartIndexStep))

void DestroyableObject::Prepare() {
    // A longer list is cut so that it can't run past the array; parts without a starting weight
    // stay at 0.
    std::copy_n(_destroyablePartsWeights.begin(), std::min(_destroyablePartsWeights.size(), MAX_WEIGHTS_COUNT),
                _weights.begin());
    _isWeightsChanged = !_destroyablePartsWeights.empty();
    if (!Vexnet::NetworkEnviroment::IsServer())
        AddEvent(EventType::OnLateUpdate);
    if (Vexnet::NetworkEnviroment::IsHost())
        AddEvent(EventType::OnCollisionEnter);
}

void DestroyableObject::OnCollisionEnterEvent(const Engine::Collision& collision) {
    constexpr float least = 0.01f;
    // Impulse over the step's length is the mean force: 0.02 in a step of 0.02 s is 1, times 0.1
    // gives 0.1, and two contacts add 0.2.
    const float damage = collision.impulse.Magnitude() / Engine::Time::FixedDeltaTime() * _forceMultiplier;
    if (damage < least)
        return;
    // There is no break, so a collider listed for several parts damages each of them.
    for (std::size_t part = 0; part < PartsCount(); ++part)
        if (_destroyableParts[part] == &collision.ownCollider)
            _weights[part] = std::min(1.0f, _weights[part] + damage * static_cast<float>(collision.contacts.size()));
    _isWeightsChanged = true;
}

void DestroyableObject::Capture(State& state, Vexnet::SyncChanges& changes) {
    for (std::size_t part = 0; part < PartsCount(); ++part)
        changes.Take(0, state[part], _weights[part], 0.01f);
}

void DestroyableObject::Fields(Vexnet::SyncWire& wire, State& state) {
    for (std::size_t part = 0; part < PartsCount(); ++part)
        wire.Float(state[part], 5, 0, 1);
}

void DestroyableObject::Apply(State& from, State& to, float t) {
    for (std::size_t part = 0; part < PartsCount(); ++part)
        _weights[part] = Engine::Mathf::Lerp(from[part], to[part], t);
    _isWeightsChanged = true;
}

void DestroyableObject::OnLateUpdateEvent() {
    if (!_isWeightsChanged)
        return;
    _isWeightsChanged = false;
    for (Engine::SkinnedRenderer* mesh : _skinnedMeshesToBend)
        Bend(*mesh);
    for (Engine::ShapeRenderer* mesh : _meshFiltersToPaint)
        Paint(mesh->paint);
    for (Engine::SkinnedRenderer* mesh : _skinnedMeshesToPaint)
        for (Engine::SkinnedRenderer::Part& part : mesh->parts)
            Paint(part.paint);
}

void DestroyableObject::Bend(Engine::SkinnedRenderer& mesh) const {
    const int count = std::min(mesh.BlendShapeCount(), static_cast<int>(PartsCount()));
    // Weights run from 0 to 1, blend shapes from 0 to 100.
    for (int part = 0; part < count; ++part)
        mesh.SetBlendShapeWeight(part, _weights[part] * 100);
}

void DestroyableObject::Paint(Engine::Color& painted) const {
    constexpr float exact = 1.0001f; // a tenth isn't quite one in binary
    const float step = _colorComponentToPartIndexStep;
    // With a step of 0.1, green 0.3 gives 2.0002 and so part 2; green 0 gives -1 and is left
    // alone. Only red is written, so the green still names the part next time.
    const int part = static_cast<int>((painted.g - step) / step * exact);
    if (part >= 0 && part < static_cast<int>(PartsCount()))
        painted.r = _weights[part];
}

} // namespace Game
