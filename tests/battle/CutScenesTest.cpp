#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/Director.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/assets/Assets.h"
#include "engine/scene/Scene.h"
#include "ui/Menus.h"

using Engine::ClipPlayer;
using Engine::Vector3;
using Vexnet::Director;

namespace {

struct CutScenes : OfflineMenus {};

} // namespace

// Recordings know objects by their numbers in the match.
TEST_F(CutScenes, AreSeenToTheirEndsAsTheyWereRecorded) {
    Click("StartScreen/Play");
    Click("Filters/Tutorial");
    Click("IntelScreen/Play");
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }));

    struct Actor {
        const Engine::Transform& place;
        ClipPlayer& clip;
    };
    std::vector<Actor> actors;
    float length = 0;
    const auto* clips = Engine::Assets::LoadTemplate("devtools/cutscenes/Tutorial");
    for (Director* director : Engine::Scenes::FindObjects<Director>()) {
        const Engine::Transform* clip = clips->GetTransform().Find(director->GetSceneObject().name);
        ASSERT_TRUE(clip) << director->GetSceneObject().name;
        actors.push_back({director->GetSceneObject().GetComponentInChildren<Vexnet::NetworkIdentity>()->GetTransform(),
                          Engine::Instantiate(*clip->GetSceneObject().GetComponentInChildren<ClipPlayer>(true))});
        actors.back().clip.playAutomatically = false;
        length = std::max(length, actors.back().clip.clip->length);
        director->Play(Vexnet::NetworkEnviroment::Now());
    }
    ASSERT_EQ(actors.size(), 3u);
    for (float time = 0; time < length + 0.5f; time += static_cast<float>(Engine::World::FixedDeltaTime)) {
        world.Step();
        if (time < 0.1f)
            continue;
        for (const Actor& actor : actors) {
            actor.clip.SetTime(time);
            ASSERT_LT(Vector3::Distance(actor.place.Position(), actor.clip.WorldPosition()), 0.3f)
                << actor.place.GetSceneObject().name << " after " << time
                << " s. Other networked objects take part than when it was recorded. Record it anew: "
                   "build/dev/record_scene content Tutorial";
        }
    }
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}
