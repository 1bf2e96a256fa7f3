#include "battle/points/ControlPointEntrance.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/Controllable.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Game {

REFLECT(ControlPointEntrance, Utils::FastBehaviour)

namespace {

// Null for what is no body, such as the area around a seat.
Character* FindCharacter(const Engine::Collider& collider) {
    if (collider.GetComponent<ControllableEntrance>())
        return nullptr;
    const BattleEntity* entity = collider.GetSceneObject().GetComponentInParent<BattleEntity>();
    const BattleManager* battle = BattleManager::Instance();
    return entity && battle ? battle->GetCharacter(entity) : nullptr;
}

} // namespace

void ControlPointEntrance::Awake() {
    if (const auto* area = GetComponent<Engine::CapsuleCollider>())
        _radius = area->Radius() * GetTransform().LossyScale().x;
    if (!Vexnet::NetworkEnviroment::IsHost())
        return;
    AddEvent(EventType::OnTriggerEnter);
    AddEvent(EventType::OnTriggerExit);
    AddEvent(EventType::OnFixedUpdate);
}

bool ControlPointEntrance::IsInside(const Character* character) const {
    return std::ranges::any_of(_characters, [character](const auto& known) { return known == character; });
}

bool ControlPointEntrance::Covers(const Engine::Vector3& point) const {
    const Engine::Vector3 way = point - WorldPosition();
    return std::hypot(way.x, way.z) < _radius;
}

void ControlPointEntrance::OnTriggerEnterEvent(Engine::Collider& other) {
    Character* character = FindCharacter(other);
    if (!character || character->Health()->IsDead || IsInside(character))
        return;
    _characters.push_back(character);
    if (PhysicsBasedCharacterController* controller = character->PBController())
        controller->OnDisableEvent.Add(this, &ControlPointEntrance::OnControllerDisabled);
    Recalculate();
}

void ControlPointEntrance::OnTriggerExitEvent(Engine::Collider& other) {
    if (Character* character = FindCharacter(other)) {
        Remove(*character);
        Recalculate();
    }
}

void ControlPointEntrance::OnControllerDisabled(PhysicsBasedCharacterController* controller) {
    if (Character* character = controller->GetComponent<Character>()) {
        Remove(*character);
        Recalculate();
    }
}

void ControlPointEntrance::Remove(Character& character) {
    if (std::erase(_characters, &character) != 0 && character.PBController())
        character.PBController()->OnDisableEvent.Remove(this, &ControlPointEntrance::OnControllerDisabled);
}

bool ControlPointEntrance::Counts(const Character& character) {
    return !character.Health()->IsDead &&
           (!character.buffLogic || !character.buffLogic->GetBuff(BuffData::Family::Invisibility));
}

void ControlPointEntrance::Recalculate() {
    DefendersInside = AttackersInside = 0;
    for (std::size_t i = 0; i < _characters.size();) {
        Character* character = _characters[i].Get();
        if (!character) {
            _characters.erase(_characters.begin() + static_cast<std::ptrdiff_t>(i));
            continue;
        }
        if (character->Health()->IsDead) {
            Remove(*character);
            continue;
        }
        ++i;
        if (!Counts(*character))
            continue;
        const TeamId team = character->Team();
        AttackersInside += team == TeamId::GANG;
        DefendersInside += team == TeamId::SWAT;
    }
}

} // namespace Game
