/*
 * Checks that pools hand out released copies again instead of making new ones, and that they cope
 * with copies or whole pools being destroyed in between. A copy is asked for by its original, is
 * active while in use and is switched off on release. Destroyed objects vanish in the next step,
 * which is why the tests step the world before looking at what is left.
 */
#include "core/pools/ObjectsPool.h"
#include "core/assets/AssetFixture.h"
#include "core/pools/ComponentsPool.h"
#include "engine/graphics/Material.h"
#include "weapons/ModuleGeometry.h"

using namespace Game;
using testing::ElementsAre;

TEST(ObjectsPool, ReleasedCopiesAreTakenAgainAsLongAsTheyLive) {
    TestWorld world;
    auto& original = Engine::SceneBuilder::New("Scope").AddComponent<ModuleGeometry>();
    // Originals are built outside the scene, so the test owns them and frees them itself.
    const std::unique_ptr<Engine::Object> owner(&original.GetSceneObject());
    Engine::SceneObject& gun = Engine::SceneObject::Create("Gun");
    gun.GetTransform().SetPosition({1, 2, 3});
    auto& pool = ObjectsPool::ModuleGeometries();

    ModuleGeometry* first = pool.Get(&original, &gun.GetTransform());
    EXPECT_EQ(first->GetTransform().GetParent(), &gun.GetTransform());
    // The copy hangs on the gun but does not take over its position of (1, 2, 3).
    EXPECT_EQ(first->WorldPosition(), Engine::Vector3());
    pool.Release(first);
    EXPECT_FALSE(first->IsActiveInHierarchy());
    // Release has taken the copy off the gun; otherwise it would be destroyed along with it.
    Engine::Destroy(&gun);
    world.Step();
    EXPECT_EQ(pool.Get(&original, nullptr), first);
    EXPECT_TRUE(first->IsActiveInHierarchy());

    pool.Release(first);
    Engine::Destroy(&first->GetSceneObject());
    world.Step();
    // The pool still knew the destroyed copy and must pass over it without an error.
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

TEST(ObjectsPool, WhatWasGivenBackFirstIsTakenAgainFirst) {
    TestWorld world;
    const std::unique_ptr<Engine::SceneObject> original(&Engine::SceneBuilder::New("Lamp"));
    auto& objects = ObjectsPool::SceneObjectInstances();
    Engine::SceneObject *first = objects.Get(original.get()), *second = objects.Get(original.get());
    objects.Release(first);
    objects.Release(second);
    // Unlike the module pool above, this one accepts a second release without an error.
    objects.Release(second);
    EXPECT_FALSE(first->IsActiveSelf());
    EXPECT_EQ(objects.Get(original.get()), first);
    EXPECT_TRUE(first->IsActiveSelf());
    EXPECT_EQ(objects.Get(original.get()), second);
    const Engine::Ref<Engine::SceneObject> cleared = first;
    // Both copies are in use at this point, and Clear destroys even those.
    objects.Clear(original.get());
    world.Step();
    EXPECT_FALSE(cleared);

    Engine::Material paint, otherPaint;
    paint.name = otherPaint.name = "Paint";
    paint.properties.SetFloat("_Power", 3);
    auto& materials = ObjectsPool::MaterialInstances();
    Engine::Material* copy = materials.Get(&paint);
    EXPECT_EQ(copy->properties.GetFloat("_Power"), 3);
    materials.Release(copy);
    // Copies are filed under the name of the material, so a copy of one original can be given out
    // for another.
    EXPECT_EQ(materials.Get(&otherPaint), copy) << "materials of one name share their copies";
    EXPECT_NE(materials.Get(&paint), copy);
    EXPECT_THAT(world.Errors(), ElementsAre());
}

TEST(ObjectsPool, AScenesPoolGoesWithIt) {
    TestWorld world;
    auto& original = Engine::SceneBuilder::New("Scope").AddComponent<ModuleGeometry>();
    const std::unique_ptr<Engine::Object> owner(&original.GetSceneObject());
    ComponentsPool<ModuleGeometry> own(&original);
    ModuleGeometry* scope = own.GetInstance();
    own.ReleaseInstance(scope);
    EXPECT_EQ(own.GetInstance(), scope);
    EXPECT_EQ(own.ActiveInstances().size(), 1u);

    auto& pool = *NonPersistentComponentsPool::Instance();
    const Engine::Ref<ModuleGeometry> shared = pool.Get(&original);
    pool.Release(shared.Get());
    // Free copies are kept below a root in the scene and share its fate.
    EXPECT_EQ(shared->GetTransform().GetParent(), &pool.FreeInstancesRoot());
    EXPECT_EQ(pool.Get(&original), shared.Get());
    pool.Release(shared.Get());
    Engine::Destroy(&pool.FreeInstancesRoot().GetSceneObject());
    world.Step();
    EXPECT_FALSE(shared);
    // The instance is asked for anew, because the earlier reference must not be used once the
    // scene's pool is gone.
    EXPECT_TRUE(NonPersistentComponentsPool::Instance()->Get(&original));
}
