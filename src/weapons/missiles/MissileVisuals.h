#pragma once

#include "battle/BattleManager.h"
#include "core/frame/FastBehaviour.h"
#include "engine/object/Ref.h"

#include <vector>

namespace Engine {
class Material;
class Renderer;
class TrailRenderer;
} // namespace Engine

namespace Vexnet {
class NetworkIdentity;
}

namespace Game {

class AbstractMissile;
class BuffsLogic;
class Character;

// Whether those who watch here see the owner's things as their own side's.
bool IsFriendlyToViewer(const Character* owner);

// Now if the battle has started, or else when it does: only then it is known who watches.
template <class T, class C>
void OnceBattleRuns(T* listener, void (C::*call)()) {
    BattleManager* battle = BattleManager::Instance();
    if (battle && battle->IsGameStarted)
        (listener->*call)();
    else if (battle)
        battle->OnGameStart.Add(listener, call);
}

// Draws the way of a missile. It begins a moment after the launch and hides after a fixed time.
class MissileTrail : public Engine::Component {
    REFLECTED(MissileTrail)

public:
    void OnSpawn(AbstractMissile& missile);
    void Show();
    void Update() override;

private:
    void ClearTrails();

    float _destroyTime = 5; // seconds after the launch
    float _trailsEnableDelay = 0.1f;

    std::vector<Engine::TrailRenderer*> _trails;
    bool _isTrailsEnabled = false;
    float _time = 0;
    Engine::Ref<AbstractMissile> _missile;
};

// Shows to whom a missile belongs, and to everybody when it is marked.
class MissileVisualLogic : public Utils::FastBehaviour {
    REFLECTED(MissileVisualLogic)

public:
    void Init(const Character* owner);

    void Awake() override;
    void OnUpdateEvent() override;

private:
    bool IsFriendlyNow() const;
    void ShowMark(bool isMarked);
    void ShowFriendlyObjects(bool isShown);

    Engine::Material* _friendlyMaterial = nullptr;
    std::vector<Engine::SceneObject*> _friendlyObjects;
    bool _hasOutlineMaterial = false;
    float _outlineWidth = 0;                 // metres
    float _outlineExtrusionSpeed = 0.2f;     // seconds for a metre
    float _silhouetteExtrusionSpeed = 0.25f; // seconds until all of it shines through
    Engine::Renderer* _renderer = nullptr;   // none: the one beside it
    BuffsLogic* _buffsLogic = nullptr;
    bool _isFriendly = false;
    bool _isShownAsFriendly = false;
    float _outlineValue = 0;
    float _silhouetteValue = 0;
};

// Shows friends of its owner something else than enemies: over what is about to explode, and upright.
class DelayedExplosionEffect : public Engine::Component {
    REFLECTED(DelayedExplosionEffect)

public:
    Vexnet::NetworkIdentity* NetworkIdentity() const;
    void SetOwner(Character* owner) { _owner = owner; }

    void Update() override;

private:
    Engine::SceneObject* _friendlyEffect = nullptr;
    Engine::SceneObject* _enemyEffect = nullptr;
    mutable Vexnet::NetworkIdentity* _networkIdentity = nullptr;
    Engine::Ref<Character> _owner;
};

} // namespace Game
