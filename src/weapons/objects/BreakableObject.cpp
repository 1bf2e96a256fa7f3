/*
 * Swaps an object's solid parts for its pieces when its health reports death: Awake sets the whole
 * state and subscribes, the host switches the parts, and the particles are switched everywhere but
 * on a server.
 */
#include "weapons/objects/BreakableObject.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/CatchUp.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(BreakableObject, Engine::Component, FIELD(_solidObjects), FIELD(_shouldUnparentBrokenObjects),
        FIELD(_brokenObjects), FIELD(_particles), FIELD(_health, Engine::MayBeMissing), FIELD(_healthTransform))

namespace {

void SetActive(const std::vector<Engine::SceneObject*>& objects, bool isActive) {
    for (Engine::SceneObject* object : objects)
        object->SetActive(isActive);
}

} // namespace

void BreakableObject::Awake() {
    SetState(false);
    if (_health)
        _health->onDeath.Add(this, &BreakableObject::ProcessDeath);
}

void BreakableObject::SetState(bool isBroken) {
    if (NetworkEnviroment::IsHost()) {
        SetActive(_brokenObjects, isBroken);
        SetActive(_solidObjects, !isBroken);
    }
    // Not undone by a later SetState(false), which hides the pieces but leaves them without a
    // parent.
    if (isBroken && _shouldUnparentBrokenObjects)
        for (const auto* objects : {&_brokenObjects, &_particles})
            for (const Engine::SceneObject* object : *objects)
                object->GetTransform().SetParent(nullptr);
    // While CatchUp runs, an object that turns broken shows no particles.
    if (!NetworkEnviroment::IsServer())
        SetActive(_particles, isBroken && !Vexnet::CatchUp::IsRunning());
}

} // namespace Game
