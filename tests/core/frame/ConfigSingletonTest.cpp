/*
 * Checks that config assets are found by their type in one lasting store, even if a later scene
 * brings a store of its own. The first store stays the instance and takes in the assets of the
 * later one, which then disappears.
 */
#include "core/frame/ConfigSingleton.h"
#include "core/frame/ConfigValues.h"
#include "engine/TestWorld.h"

#include <gmock/gmock.h>

using Utils::ScriptableSingletonsStorage;
using Utils::ConfigAssets::Values::FloatConstant;

namespace {

class Rules : public Utils::ConfigSingleton<Rules> {
    REFLECTED(Rules)
};

class HolidayRules : public Rules {
    REFLECTED(HolidayRules)
};

REFLECT(Rules, Engine::ConfigAsset)
REFLECT(HolidayRules, Rules)

// As if a scene with this store had been loaded.
void AddStore(std::vector<Engine::ConfigAsset*> assets) {
    Engine::SceneObject& object = Engine::SceneObject::Create("Store");
    // Kept inactive while the list is filled, so that the store wakes with its assets in place.
    object.SetActive(false);
    auto& store = object.AddComponent<ScriptableSingletonsStorage>();
    const Engine::Field& list = *ScriptableSingletonsStorage::StaticType.FindField("_singletons");
    *static_cast<std::optional<std::vector<Engine::ConfigAsset*>>*>(list.In(&store)) = std::move(assets);
    object.SetActive(true);
}

TEST(ConfigSingletonTest, AssetsOfLaterStoresAreFoundInTheFirst) {
    TestWorld world;
    auto& factor = Engine::ConfigAsset::Create<FloatConstant>();
    AddStore({&factor});
    const ScriptableSingletonsStorage* first = &ScriptableSingletonsStorage::Instance();
    EXPECT_FALSE(Rules::HasInstance());
    EXPECT_THAT(Utils::ShippedAssets::Missing(), testing::HasSubstr("Rules"));

    auto& holiday = Engine::ConfigAsset::Create<HolidayRules>();
    AddStore({&holiday, &Engine::ConfigAsset::Create<Rules>()});
    // An asset of a derived type answers for its base type.
    EXPECT_EQ(&Rules::Instance(), &holiday);
    world.Step();
    EXPECT_EQ(&ScriptableSingletonsStorage::Instance(), first);
    // The surplus store is gone after a step, while its assets remain available.
    EXPECT_EQ(Engine::Scenes::FindObjects<ScriptableSingletonsStorage>().size(), 1u);
    // A list with a null entry does not validate.
    EXPECT_EQ(first->ValidateSingletons({&factor, nullptr}), false);
}

} // namespace
