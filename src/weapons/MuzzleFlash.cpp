/*
 * Makes the flash of a weapon once and fires its emitters again for each shot. An attached flash
 * is a child of the muzzle and follows it by itself; a detached one has no parent, so Show carries
 * it to the muzzle each time and Destroy has to remove it. Attach turns the second kind into the
 * first.
 */
#include "weapons/MuzzleFlash.h"

#include "core/effects/ParticlesEmitter.h"
#include "core/settings/LocalSwitch.h"
#include "engine/scene/Transform.h"

namespace Game {

namespace {

const LocalSwitch isShown("_showMuzzleFlash", true);

void PlaceAtParent(Engine::SceneObject& flash) {
    flash.GetTransform().SetLocalPosition({});
    flash.GetTransform().SetLocalRotation({});
}

} // namespace

void MuzzleFlash::Destroy() {
    Engine::Destroy(_detached.Get());
}

void MuzzleFlash::Make(const Engine::SceneObject* flashTemplate, Engine::Transform* muzzle, bool isDetached) {
    if (!flashTemplate)
        return;
    Engine::SceneObject& flash = Engine::Instantiate(*flashTemplate, isDetached ? nullptr : muzzle);
    if (isDetached)
        _detached = &flash;
    else
        PlaceAtParent(flash);
    // Finds inactive emitters too, since the template may be switched off until the first shot.
    _emitters = flash.GetComponentsInChildren<ParticlesEmitter>(true);
}

void MuzzleFlash::Show(const Engine::Transform* muzzle) {
    if (!isShown.IsOn())
        return;
    if (_detached) {
        if (muzzle)
            _detached->GetTransform().SetPositionAndRotation(muzzle->Position(), muzzle->Rotation());
        _detached->SetActive(true);
    }
    for (ParticlesEmitter* emitter : _emitters)
        emitter->Emit();
}

void MuzzleFlash::Stop() {
    for (ParticlesEmitter* emitter : _emitters)
        emitter->Stop();
}

void MuzzleFlash::Attach(Engine::Transform* muzzle) {
    if (!_detached)
        return;
    _detached->GetTransform().SetParent(muzzle);
    PlaceAtParent(*_detached);
    // Forgotten from here on: Show no longer moves it, and Destroy leaves it to its new parent.
    _detached = nullptr;
}

} // namespace Game
