#pragma once

#include "engine/base/Recycled.h"
#include "engine/physics/Pose.h"

#include <unordered_map>
#include <vector>

namespace Engine {
class Transform;
}

namespace Game {

// Leads bones from the pose that they had once to that of another skeleton.
class BonesHelper {
public:
    using Mapping = std::unordered_map<Engine::Transform*, Engine::Transform*>;

    // Remembers how the bones stand that have a counterpart.
    void CreateStates(const std::vector<Engine::Transform*>& bones, const Mapping& mapping);
    // 0 is the remembered pose, 1 that of the counterparts.
    void Lerp(float t) const;

private:
    struct BoneState {
        Engine::Transform* bone;
        Engine::Transform* counterpart;
        Engine::Pose pose; // in the world
    };

    Engine::BriefList<BoneState> _boneStates;
};

} // namespace Game
