/*
 * Moves bones from a stored world pose towards the present pose of their counterparts;
 * CreateStates has to run before Lerp.
 */
#include "characters/visual/BonesHelper.h"

#include "engine/scene/Transform.h"

namespace Game {

using Engine::Quaternion;

void BonesHelper::CreateStates(const std::vector<Engine::Transform*>& bones, const Mapping& mapping) {
    _boneStates.clear();
    for (Engine::Transform* bone : bones)
        if (const auto found = mapping.find(bone); found != mapping.end() && found->second)
            _boneStates.push_back({bone, found->second, {bone->Position(), bone->Rotation()}});
}

void BonesHelper::Lerp(float t) const {
    const float share = Engine::Mathf::Clamp01(t);
    for (const auto& [bone, counterpart, pose] : _boneStates) {
        const Quaternion& from = pose.rotation;
        Quaternion to = counterpart->Rotation();
        // A quaternion and its negative are the same turn. With a dot product of -0.9 the blend
        // would go the long way round; negated, it is 0.9.
        if (Quaternion::Dot(from, to) < 0)
            to = {-to.x, -to.y, -to.z, -to.w};
        const Quaternion between{from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share,
                                 from.z + (to.z - from.z) * share, from.w + (to.w - from.w) * share};
        // Poses are in the world, so parents have to come before their children in the list.
        bone->SetPositionAndRotation(Engine::Vector3::Lerp(pose.position, counterpart->Position(), share),
                                     between.Normalized());
    }
}

} // namespace Game
