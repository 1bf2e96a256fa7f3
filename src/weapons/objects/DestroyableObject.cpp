#include "weapons/objects/DestroyableObject.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Collision.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game {

REFLECT(DestroyableObject, Vexnet::AbstractSyncComponent, FIELD(_forceMultiplier), FIELD(_destroyableParts),
        FIELD(_destroyablePartsWeights))

void DestroyableObject::Prepare() {
    std::copy_n(_destroyablePartsWeights.begin(), std::min(_destroyablePartsWeights.size(), MAX_WEIGHTS_COUNT),
                _weights.begin());
    if (Vexnet::NetworkEnviroment::IsHost())
        AddEvent(EventType::OnCollisionEnter);
}

void DestroyableObject::OnCollisionEnterEvent(const Engine::Collision& collision) {
    constexpr float least = 0.01f;
    const float damage = collision.impulse.Magnitude() / Engine::Time::FixedDeltaTime() * _forceMultiplier;
    if (damage < least)
        return;
    for (std::size_t part = 0; part < PartsCount(); ++part)
        if (_destroyableParts[part] == &collision.ownCollider)
            _weights[part] = std::min(1.0f, _weights[part] + damage * static_cast<float>(collision.contacts.size()));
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
}

} // namespace Game
