#include "core/pools/ObjectsPool.h"
#include "core/assets/AssetFixture.h"
#include "weapons/ModuleGeometry.h"

using namespace Game;
using testing::ElementsAre;

TEST(ObjectsPool, ReleasedCopiesAreTakenAgainAsLongAsTheyLive) {
    TestWorld world;
    auto& original = Engine::SceneBuilder::New("Scope").AddComponent<ModuleGeometry>();
    const std::unique_ptr<Engine::Object> owner(&original.GetSceneObject());
    Engine::SceneObject& gun = Engine::SceneObject::Create("Gun");
    gun.GetTransform().SetPosition({1, 2, 3});
    auto& pool = ObjectsPool::ModuleGeometries();

    ModuleGeometry* first = pool.Get(&original, &gun.GetTransform());
    EXPECT_EQ(first->GetTransform().GetParent(), &gun.GetTransform());
    EXPECT_EQ(first->WorldPosition(), Engine::Vector3());
    pool.Release(first);
    EXPECT_FALSE(first->IsActiveInHierarchy());
    Engine::Destroy(&gun);
    world.Step();
    EXPECT_EQ(pool.Get(&original, nullptr), first);
    EXPECT_TRUE(first->IsActiveInHierarchy());

    pool.Release(first);
    Engine::Destroy(&first->GetSceneObject());
    world.Step();
    const Engine::Ref<ModuleGeometry> second = pool.Get(&original, nullptr);
    ASSERT_TRUE(second);
    EXPECT_THAT(world.Errors(), ElementsAre());

    // Released twice, it is no longer the pool's.
    pool.Release(second.Get());
    pool.Release(second.Get());
    EXPECT_EQ(world.Errors().size(), 1u);
    world.Step();
    EXPECT_FALSE(second);
}
