/*
 * Switches on hats whose texture reference is empty, good or broken, and checks that the end of
 * loading is told exactly once whatever comes of it.
 */
#include "characters/visual/HatGeometry.h"
#include "core/assets/AssetFixture.h"
#include "engine/graphics/Material.h"

using namespace Game;

struct HatGeometryTest : AssetFixture {};

TEST_F(HatGeometryTest, TellsWhenNothingIsLeftToLoadAlsoAfterAFailure) {
    struct Case {
        const char* reference;
        bool isShown;
        bool isFailure;
    };
    for (const Case& expected : {Case{"", false, false}, Case{"skin", true, false}, Case{"nowhere", false, true}}) {
        SCOPED_TRACE(expected.reference);
        world.ForgetLog();
        Engine::SceneObject& object = Engine::SceneObject::Create("Hat");
        // Kept inactive while the components are added, so that the reference and the listener are
        // in place before switching it on begins the loading.
        object.SetActive(false);
        auto& shape = object.AddComponent<Engine::Renderer>();
        auto& geometry = object.AddComponent<HatGeometry>();
        *static_cast<Engine::AssetReference*>(HatGeometry::StaticType.FindField("_mainTexture")->In(&geometry)) =
            Engine::AssetReference(expected.reference);
        int told = 0;
        geometry.OnTexturesLoaded.Add([&told] { ++told; });
        object.SetActive(true);
        // Nothing may be told within the activation itself; it comes during the run that follows,
        // and just once.
        EXPECT_EQ(told, 0);
        world.Run(0.1);
        EXPECT_EQ(told, 1);
        EXPECT_FALSE(geometry.LoadingInProgress());
        // The fixture's texture has to be on the renderer for the good reference and absent for
        // the others.
        EXPECT_EQ(shape.CurrentProperties().GetTexture("_MainTex") == texture, expected.isShown);
        if (expected.isFailure)
            EXPECT_THAT(world.Errors(), testing::Contains("Hat main texture load failed"));
        else
            EXPECT_THAT(world.Errors(), testing::IsEmpty());
    }
}
