#pragma once

#include "engine/graphics/Picture.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

namespace Engine {
class Camera;
class SceneObject;
class Transform;
} // namespace Engine

namespace Game {

class Border;
class Landmark;

// Opens what stands between a camera and the one whom it follows: walls and roofs, and what hangs over the level. It
// also leaves out the level's outer wall while the camera is beyond it.
class CoverOpening {
public:
    struct Watched {
        bool isThere = false;
        Engine::Vector3 middle;
        float bottom = 0;                       // up to which nothing is opened
        const Engine::Transform* car = nullptr; // his own, which hides nothing
    };

    // Whenever another level is seen.
    void FindLevel();
    // The step is the share of an opening or closing that has passed; with 1 it is done at once.
    void Update(Engine::Camera& camera, const Watched& watched, float step);
    // What stands between the camera and a point, but for what is open.
    std::vector<Engine::SceneObject*> FindCovers(const Engine::Camera& camera, const Engine::Vector3& point,
                                                 std::uint32_t layers, const Engine::Transform* ownCar = nullptr) const;

private:
    // Those among the covers, and those that are nearer to the camera than that. The other covers are left.
    void HideLandmarks(const Engine::Camera& camera, std::vector<Engine::SceneObject*>& covers, float room,
                       const Engine::Picture::Opening& opening, float step);
    void OpenCovers(Engine::Camera& camera, const std::vector<Engine::SceneObject*>& covers, float step);
    // While the camera is outside the level: where its outer wall begins, seen from there, or his car beside it.
    std::optional<Engine::Vector3> FindEdgeBefore(const Engine::Camera& camera, const Engine::Transform* ownCar) const;

    struct Cover {
        Engine::Ref<Engine::SceneObject> object;
        float share = 0; // that has vanished
        float rest = 0;  // seconds for which it stays open though it hides him no longer
    };
    std::vector<Cover> _covers;
    Engine::Ref<Border> _border;                                    // the level's; some have none
    std::vector<std::pair<Engine::Ref<Landmark>, bool>> _landmarks; // with true for those that are hidden
};

} // namespace Game
