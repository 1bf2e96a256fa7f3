#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/base/Function.h"
#include "engine/object/Ref.h"
#include "engine/physics/Rigidbody.h"
#include "weapons/damage/ImpactDealer.h"

#include <optional>
#include <vector>

namespace Game {

// How a missile that sticks to a body is held.
enum class RigidbodyConnectionMode : std::uint8_t { None = 0, Joined = 1, WeakJoined = 2, Fixed = 3, Attached = 4 };

// Air that slows down what is inside.
class DragArea : public Engine::Component {
    REFLECTED(DragArea)

public:
    float targetDrag = 0;
};

class RigidbodyMaterial;

class RigidbodyExtensions {
public:
    // Null for a body without one.
    static RigidbodyMaterial* GetMaterial(const Engine::Rigidbody* body);
    static DamageType GetDamageType(const Engine::Rigidbody* body);
    // Whose doing it is when it hits something; nobody's where it only fell, for example.
    static ImpactDealer GetImpactDealer(const Engine::Rigidbody* body);
};

// What a moving thing is in the eyes of those whom it hits: who set it moving, and what kind of damage it does.
class RigidbodyMaterial : public Utils::FastBehaviour {
    REFLECTED(RigidbodyMaterial)

public:
    static constexpr float IMPACT_TIMEOUT = 5; // seconds for which the one who moved it is answerable
    static constexpr RigidbodyConnectionMode DEFAULT_MISSILE_CONNECTION_MODE = RigidbodyConnectionMode::Joined;

    Game::DamageType DamageType() const { return _damageType; }
    RigidbodyConnectionMode MissileConnectionMode() const { return _missileConnectionMode; }
    // Who is answerable for what it hits: whoever holds or drives it, or else set it moving a moment ago.
    std::optional<Game::ImpactDealer> GetImpactDealer() const;
    // Refused while somebody holds it.
    void SetImpactDealer(const Game::ImpactDealer& dealer);
    // Of several who hold it the last one counts, for a while also after he let go.
    void Hold(const Game::ImpactDealer& holder);
    void LetGo(const Character* holder);

    int gripsCount = 0; // of those who hold it in the air, where its blows are weak

    void SetDetectionMode(Engine::CollisionDetectionMode mode, float delay);
    void ResetDetectionMode(float delay);
    void ResetDrag();
    void Init();

    void Awake() override;
    void OnEnable() override;
    void OnDestroy() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;
    void OnTriggerExitEvent(Engine::Collider& other) override;

private:
    struct BodyState {
        Engine::Ref<Engine::Rigidbody> body;
        float drag;
        Engine::CollisionDetectionMode detectionMode;
    };
    Engine::Routine ChangeDetectionMode(std::optional<Engine::CollisionDetectionMode> mode, float delay);
    void ApplyDetectionMode(std::optional<Engine::CollisionDetectionMode> mode);
    // A thrown barrel is no rifle.
    Game::ImpactDealer ByItsOwnMeans(Game::ImpactDealer dealer) const;

    Game::DamageType _damageType = Game::DamageType::Physics;
    RigidbodyConnectionMode _missileConnectionMode = DEFAULT_MISSILE_CONNECTION_MODE;
    Game::ImpactDealer _impactDealer; // answerable until then, whoever holds it
    double _impactFinishTime = -1;
    std::vector<Game::ImpactDealer> _holders;
    std::vector<BodyState> _bodies; // as they were at first
    std::vector<Engine::Ref<DragArea>> _dragAreas;
    bool _isInited = false;
};

// Passes the collisions of a body on to those who asked for them.
class CollisionRigidbody : public Utils::FastBehaviour {
    REFLECTED(CollisionRigidbody)

public:
    using Handler = Engine::Action<const Engine::Collision&>;
    void AssignOnCollisionEnter(Handler handler) { _onCollisionEnter.push_back(std::move(handler)); }

    void Awake() override;
    void OnCollisionEnterEvent(const Engine::Collision& collision) override;

private:
    std::vector<Handler> _onCollisionEnter;
};

// Marks where a body's centre of mass lies.
class CenterOfMass : public Engine::Component {
    REFLECTED(CenterOfMass)

public:
    void Awake() override;

private:
    Engine::Transform* _center = nullptr;
};

} // namespace Game
