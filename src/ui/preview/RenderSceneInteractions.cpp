/*
 * Changes preview scenes in answer to touches or to calls from a screen. The rotating variant
 * subscribes to a touch region, turns drags into an angle and lets the last drag fade out in
 * Update. The main menu variant sets the turntable's angle and blends lamp colours from the ones
 * saved in Awake. The lobby variant records who has joined, and its Update fades their models
 * between black and full brightness.
 */
#include "ui/preview/RenderSceneInteractions.h"

#include "core/util/AngleUtils.h"
#include "engine/base/Log.h"
#include "engine/graphics/Lighting.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "ui/preview/TouchInputRegion.h"

namespace Game::UI {

using Engine::Mathf::Clamp01;
using Utils::AngleUtils;

REFLECT(RenderSceneInteractions, Engine::Component)
REFLECT(RenderSceneInteractionsCharacterRotate, RenderSceneInteractions, FIELD(_characterRoot),
        FIELD(_rotateRootChildren), FIELD(_springFadeDrag))
REFLECT(RenderSceneInteractionsMainMenu, RenderSceneInteractions, FIELD(_circleRoot), FIELD(_leftBannerLight),
        FIELD(_rightBannerLight))
REFLECT(RenderSceneInteractionsZombieModeLobby, RenderSceneInteractions, FIELD(_charactersRoot))

void RenderSceneInteractionsCharacterRotate::Enable(TouchInputRegion* touchInputRegion, bool resetRotation) {
    // Leaves the former region first, so that enabling twice never subscribes twice or keeps
    // listening to an old region.
    Disable(resetRotation);
    _touchInputRegion = touchInputRegion;
    if (!touchInputRegion)
        return;
    touchInputRegion->onPointerDown.Add(this, &RenderSceneInteractionsCharacterRotate::OnPointerDown);
    touchInputRegion->onPointerUp.Add(this, &RenderSceneInteractionsCharacterRotate::OnPointerUp);
    touchInputRegion->onDrag.Add(this, &RenderSceneInteractionsCharacterRotate::OnDrag);
}

void RenderSceneInteractionsCharacterRotate::Disable(bool resetRotation) {
    if (resetRotation)
        SetCircleAngle(_startRotation);
    // The region is held by a Ref and may be gone before this object; then there is nothing to
    // unsubscribe from.
    if (TouchInputRegion* region = _touchInputRegion.Get()) {
        region->onPointerDown.Remove(this, &RenderSceneInteractionsCharacterRotate::OnPointerDown);
        region->onPointerUp.Remove(this, &RenderSceneInteractionsCharacterRotate::OnPointerUp);
        region->onDrag.Remove(this, &RenderSceneInteractionsCharacterRotate::OnDrag);
    }
    _touchInputRegion = nullptr;
    _isDragging = false;
}

// All turning ends here, which keeps the stored angle and the transforms in step. With
// _rotateRootChildren each child turns about its own origin and the root keeps its rotation.
void RenderSceneInteractionsCharacterRotate::SetCircleAngle(float value) {
    _circleAngle = AngleUtils::Normalize360(value);
    const auto turned = Engine::Quaternion::Euler({0, _circleAngle, 0});
    if (!_rotateRootChildren)
        _characterRoot->SetLocalRotation(turned);
    else
        for (Engine::Transform* child : _characterRoot->Children())
            child->SetLocalRotation(turned);
}

void RenderSceneInteractionsCharacterRotate::ProcessDrag(float deltaX) {
    constexpr float pixelsPerDegree = 3;
    // A drag of 30 pixels to positive x takes 10 degrees off the angle, so 40 becomes 30.
    SetCircleAngle(_circleAngle - deltaX / pixelsPerDegree);
}

void RenderSceneInteractionsCharacterRotate::OnDrag(const Engine::Vector2& delta) {
    // Kept for Update, which goes on from this last movement after the finger lifts. ProcessDrag
    // alone doesn't set it, so turning through that call starts no fade.
    _currentDeltaX = delta.x;
    ProcessDrag(delta.x);
}

void RenderSceneInteractionsCharacterRotate::Update() {
    if (_springFadeDrag <= 0 || _isDragging || _currentDeltaX == 0)
        return;
    // With a fade of 10 and a frame of 0.02 s, a fifth is lost each frame: 30 pixels become 24,
    // then 19.2, and each remainder is applied as another drag.
    _currentDeltaX = Engine::Mathf::Lerp(_currentDeltaX, 0, Engine::Time::DeltaTime() * _springFadeDrag);
    ProcessDrag(_currentDeltaX);
}

float RenderSceneInteractionsMainMenu::CircleAngle() const {
    return _circleRoot->LocalRotation().Yaw();
}

void RenderSceneInteractionsMainMenu::SetCircleAngle(float value) {
    _circleRoot->SetLocalRotation(Engine::Quaternion::Euler({0, AngleUtils::Normalize360(value), 0}));
}

void RenderSceneInteractionsMainMenu::Awake() {
    _leftLight = _leftBannerLight->color;
    _rightLight = _rightBannerLight->color;
}

void RenderSceneInteractionsMainMenu::SetBannerLights(const Engine::Color& left, const Engine::Color& right) {
    // Blending starts from the saved colour, not the present one, so repeated calls don't add up.
    // An alpha of 0 brings back the lamp's own colour, 1 gives the banner's, and 0.25 goes a
    // quarter of the way.
    _leftBannerLight->color = Engine::Color::Lerp(_leftLight, left, left.a);
    _rightBannerLight->color = Engine::Color::Lerp(_rightLight, right, right.a);
}

void RenderSceneInteractionsZombieModeLobby::Init() {
    // Marked as done before the check, so a wrong number of places is reported once. The list then
    // stays empty, and activation and fading do nothing.
    if (std::exchange(_isInitialized, true))
        return;
    const auto& places = _charactersRoot->Children();
    if (places.size() != EXPECTED_CHARACTERS_AMOUNT) {
        Engine::Log::Error("Characters amount {0} is different from expected {1}", places.size(),
                           EXPECTED_CHARACTERS_AMOUNT);
        return;
    }
    // The first place gets no entry, as the player's figure isn't faded; entry i therefore belongs
    // to place i + 1.
    _characters.resize(places.size() - 1);
}

void RenderSceneInteractionsZombieModeLobby::SetCharacterActive(int index, bool enable, float fadeTime) {
    // One fade time serves both mates: the latest call also sets the pace of a fade that is still
    // running.
    _fadeTime = fadeTime;
    Init();
    if (index >= 0 && index < static_cast<int>(_characters.size()))
        _characters[index].enabled = enable;
}

void RenderSceneInteractionsZombieModeLobby::Update() {
    // Without the lobby their places serve other scenes.
    const std::vector<Engine::Transform*>& places = _charactersRoot->Children();
    for (std::size_t i = 0; i < _characters.size() && i + 1 < places.size(); ++i) {
        Character& character = _characters[i];
        // The share of a full fade that fits in this frame: 0.1 s of 0.5 s gives 0.2, so five such
        // frames go from black to full. Without a fade time the change is done in one frame.
        const float step = _fadeTime > 0 ? Engine::Time::DeltaTime() / _fadeTime : 1;
        character.ratio = Clamp01(character.ratio + (character.enabled ? step : -step));
        // Parts of the model may come later.
        for (Engine::Renderer* renderer :
             places[i + 1]->GetSceneObject().GetComponentsInChildren<Engine::Renderer>(true)) {
            renderer->OverrideColor("_Color", {character.ratio, character.ratio, character.ratio, 1});
        }
    }
}

} // namespace Game::UI
