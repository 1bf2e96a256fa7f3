#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/base/Event.h"
#include "engine/physics/Collider.h"

namespace Game {

class ColliderMaterial;

// A saved form of a capsule.
struct CapsuleScale {
    void Init(const Engine::CapsuleCollider& capsule);
    void ApplyTo(Engine::CapsuleCollider& capsule) const;
    static CapsuleScale Lerp(const CapsuleScale& from, const CapsuleScale& to, float t);

    float height = 0;
    float radius = 0;
    Engine::Vector3 center;
};

// A capsule that grows and shrinks with another one, and tells who touches it.
class CharacterCapsule : public Utils::FastBehaviour {
    REFLECTED(CharacterCapsule)

public:
    Engine::CapsuleCollider* Reference() const { return _reference; }
    void SetReference(Engine::CapsuleCollider* value) { _reference = value; }
    ColliderMaterial* Material() const { return _material; }
    Engine::Vector3 CapsuleCenter() const { return _capsule->Center(); }

    void Awake() override;
    void OnUpdateEvent() override { Follow(); }
    void OnFixedUpdateEvent() override { Follow(); }
    void OnTriggerEnterEvent(Engine::Collider& other) override { onTriggerEnter.Raise(other); }
    void OnTriggerStayEvent(Engine::Collider& other) override { onTriggerStay.Raise(other); }
    void OnTriggerExitEvent(Engine::Collider& other) override { onTriggerExit.Raise(other); }

    Engine::Event<Engine::Collider&> onTriggerEnter;
    Engine::Event<Engine::Collider&> onTriggerStay;
    Engine::Event<Engine::Collider&> onTriggerExit;

private:
    void Follow();

    Engine::CapsuleCollider* _reference = nullptr;
    bool _serverOnly = false; // it rests where the match is only shown
    bool _triggerEnterEvent = false;
    bool _triggerStayEvent = false;
    bool _updateHeight = false;
    bool _updateRadius = false;
    float _updateEpsilon = 0.01f;
    ColliderMaterial* _material = nullptr;
    Engine::CapsuleCollider* _capsule = nullptr;
    float _heightRelationCoeff = 1;
    float _radiusRelationCoeff = 1;
    float _centerRelationCoeff = 0;
};

// Keeps a point at the same share of a capsule's height.
class CharacterPivot : public Utils::FastBehaviour {
    REFLECTED(CharacterPivot)

public:
    void Awake() override;
    void OnUpdateEvent() override { Follow(); }
    void OnFixedUpdateEvent() override { Follow(); }

private:
    void Follow();

    Engine::CapsuleCollider* _reference = nullptr;
    float _initalHeight = 1;
    Engine::Vector3 _initalPosition;
};

// Tells which band of the character's capsule a collision touched.
class PartDividedCapsule : public Engine::Component {
    REFLECTED(PartDividedCapsule)

public:
    enum class Part : std::uint8_t { None = 0, Top = 1, Middle = 2, Bottom = 3 };
    Part CalculatePart(const Engine::Collision& collision) const;

private:
    Engine::CapsuleCollider* _capsule = nullptr;
    float _topOffset = 0.529f; // shares of half the height
    float _bottomOffset = 0.31f;
};

} // namespace Game
