#include "battle/PlayedByHand.h"
#include "battle/StillMatch.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/vehicles/Vehicle.h"
#include "characters/vehicles/VehicleController.h"
#include "characters/vehicles/VehicleSeats.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"

using namespace Game;
using Engine::Vector3;

namespace {

struct VehicleTest : testing::Test {
    // On a plane of its own far away from everything.
    Vehicle& PlaceCar(float slope) {
        auto& ground = Engine::SceneObject::Create("Ground");
        ground.GetTransform().SetPosition({500, 0, 0});
        ground.GetTransform().SetRotation(Engine::Quaternion::Euler(slope, 0, 0));
        auto& box = ground.AddComponent<Engine::BoxCollider>();
        box.SetCenter({0, -0.5f, 0});
        box.SetSize({200, 1, 200});
        auto& car = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/vehicles/Car"),
                                        Vector3{500, 0.1f, 0}, Engine::Quaternion::Euler(slope, 0, 0));
        return *car.GetComponent<Vehicle>();
    }
    void Run(double seconds) {
        match.RunUntil([] { return false; }, seconds);
    }
    TestMatch match{5};
};

} // namespace

TEST(CarTest, APlayerDrivesAndGetsOut) {
    PlayedByHand player("Terminal");
    player.Run(0.5);
    printf("dir %f\n", player.Own().input->Direction());
    player.TurnTo(180);
    player.Run(0.1);
    printf("dir %f\n", player.Own().input->Direction());
    printf("%d\n", player.GoTo(-39.5, -19.6f));
    printf("at %f %f canEnter %d\n", player.Place().x, player.Place().z, player.Own().controllable->sync.canEnter);
    player.Press(Engine::Key::F);
    player.Run(1.2);
    printf("inside %p at %f %f %f\n", (void*)player.Own().InsideControllable(), player.Place().x, player.Place().y, player.Place().z);
    for (auto p : std::vector<std::pair<float,float>>{{-20, -25},{0,-25},{20,-25},{40,-22},{42,0}}) {
        printf("%d", player.GoTo(p.first, p.second, 3));
        printf("at %f %f %f  %s\n", player.Place().x, player.Place().y, player.Place().z, player.Own().InsideControllable() ? "in" : "out");
    }
    player.Press(Engine::Key::F);
    for (int i = 0; i < 10; ++i) {
        player.Run(0.4);
        printf("at %f %f %f  %s\n", player.Place().x, player.Place().y, player.Place().z, player.Own().CurrentControllable() ? "in" : "out");
    }
    for (auto& c : player.match.complaints) printf("%s\n", c.c_str());
}
