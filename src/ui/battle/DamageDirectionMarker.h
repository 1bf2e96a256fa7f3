#pragma once

#include "characters/Health.h"
#include "engine/math/AnimationCurve.h"
#include "ui/battle/GameScreenComponent.h"

#include <array>
#include <vector>

namespace Engine {
class Renderer;
}

namespace Game {

// Shows on the ground around the player from where he is hurt. Hits from nearly the same side share a marker.
class DamageDirectionMarker : public UI::GameScreenComponents::GameScreenComponent {
    REFLECTED(DamageDirectionMarker)

public:
    void Init() override;
    void OnScreenEnable(Character* target) override;
    void OnScreenDisable() override { OnScreenEnable(nullptr); } // the markers outlive the level
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    struct Marker {
        bool IsActive() const;

        Engine::Ref<Engine::SceneObject> instance;
        std::vector<Engine::Renderer*> renderers;
        Engine::Vector3 damageOrigin; // of the first hit
        float timer = 0;              // seconds left
        int damage = 0;
    };

    void ChangeTarget(Character* target);
    void Clear() const;
    void OnHealthChanged(const Health::ChangeInfo& change);
    float BearingOf(const Engine::Vector3& origin) const;
    void Place(Marker& marker) const;

    Engine::SceneObject* _markerTemplate = nullptr;
    float _markerSize = 1;
    float _mergeThreshold = 15; // degrees
    float _radius = 5;
    Engine::Vector3 _offset;
    float _timing = 1; // seconds after the last hit
    float _alphaMaxValue = 5;
    Engine::AnimationCurve _alphaCurve; // by the share of its life
    Engine::Vector3 _scaleMult{2, 0, 1.5f};
    Engine::AnimationCurve _scaleCurve;       // by the share of its life
    Engine::AnimationCurve _damageScaleCurve; // by the damage

    Engine::Ref<Character> _target;
    std::array<Marker, 10> _markers;
};

} // namespace Game
