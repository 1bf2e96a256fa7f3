#pragma once

#include "config/ids/Ids.h"
#include "engine/math/Quaternion.h"
#include "engine/object/Ref.h"
#include "weapons/damage/ImpactDealer.h"

#include <vector>

namespace Engine {
class SceneObject;
class Transform;
} // namespace Engine

namespace Game {

class AbstractAbility;
class BuffsLogic;
class Explodable;
class TriggerExplodableComponent;

namespace CharacterLogic {
class AbilityLogic;
}

// What several abilities ask about their owner and its surroundings, or do with them.
class AbilityUtils {
public:
    // The one of the two slots that doesn't hold the ability.
    static CharacterLogic::AbilityLogic* OtherSlot(const Character& owner, const AbstractAbility& ability);
    // Where it wants to go or still goes, in degrees; straight ahead while it stands.
    static float MovementHeading(const Character& owner);

    static bool IsFell(const Character& character);
    // To the nearest living one. Endless when there is none.
    static float DistanceToEnemy(const Character& owner, bool countsFallen);
    // Whether the other one is neither too near nor too far, and no more than so many degrees off to a side.
    static bool IsAhead(const Character& owner, const Character& other, float minDistance, float maxDistance,
                        float maxAngle);

    static bool CarriesMoneyCase(const Character& character);
    // Nobody sees it, since it is invisible and has no mark.
    static bool IsHidden(const Character& character);
    static void SetBulletproof(const Character& character, bool value);
    // Where things hang on its back. Null on one that carries nothing there.
    static Engine::Transform* SpineBone(const Character& character, int index);
    // An effect for later use. None without a template.
    static Engine::Ref<Engine::SceneObject> MakeHidden(const Engine::SceneObject* effectTemplate,
                                                       Engine::Transform* parent = nullptr);
    // Whether what it carries can be seen.
    static bool ShowsAssets(const Character& character);
    static void ApplyBuffs(BuffsLogic* buffs, const std::vector<Data::BuffId>& ids, const ImpactDealer& dealer = {});
    // With all others of their families.
    static void RemoveBuffs(BuffsLogic* buffs, const std::vector<Data::BuffId>& ids);

    // Also on the clients, once their copy listens to the trigger. Either may be missing.
    static void Explode(Explodable* explosion, TriggerExplodableComponent* trigger, const Engine::Vector3& position,
                        const Engine::Quaternion& rotation, Character& owner);
    // A ring on the ground that fills up.
    static void ShowProgress(const Engine::SceneObject& ring, float share);
    static void ListenOnClients(Explodable* explosion, TriggerExplodableComponent* trigger);
};

} // namespace Game
