/*
 * Checks how a weapon's model is mounted, textured, switched between visual states and fitted with
 * modules. The offset test needs plain options and no scene; the others share a fixture that
 * builds one gun with two child parts and a renderer. Textures arrive with a step of the world, so
 * a test applies a skin, steps, and then looks at the renderer. Materials and visible parts change
 * at once and are checked without a step.
 */
#include "weapons/WeaponGeometry.h"
#include "core/assets/AssetFixture.h"
#include "engine/graphics/Material.h"
#include "engine/json/FieldsJson.h"

using namespace Game;
using Engine::AssetReference;
using Visual = WeaponGeometry::VisualType;

TEST(WeaponGeometry, TheLongestOffsetMountsTheModel) {
    const auto offset = [](float length) {
        return Utils::TransformOffset{{0, 0, length}, {}};
    };
    WeaponGeometry::CharacterMountOptions options;
    options._bagOffset = offset(0.1f);
    options._abilityDependencies = {
        {Data::AbilityId(4), offset(0.3f)}, {Data::AbilityId(5), offset(0.05f)}, {Data::AbilityId(6), offset(0.2f)}};
    const auto mounted = [&](bool hasBag, std::vector<Data::AbilityId> abilities) {
        return options.GetMountTransformOffset(hasBag, abilities).position.z;
    };
    EXPECT_EQ(mounted(false, {Data::AbilityId(9)}), 0);
    // The largest of the candidates counts, not their sum or the last one: bag 0.1, ability 4 with
    // 0.3 and ability 6 with 0.2 give 0.3.
    EXPECT_EQ(mounted(true, {Data::AbilityId(4), Data::AbilityId(6)}), 0.3f);
    // Ability 5 asks for 0.05, less than the bag's 0.1, so the bag decides.
    EXPECT_EQ(mounted(true, {Data::AbilityId(5)}), 0.1f);
}

namespace {

// Members are built in the order of their declaration: the object has to stand before its two
// children and its renderer, which are made from it.
struct WeaponGeometryTest : AssetFixture {
    // A model whose renderer has a place for a skin.
    WeaponGeometryTest() {
        plain.properties.SetTexture("_MainTex", &bare);
        plain.properties.SetTexture("_SkinTex", &bare);
        gold.properties.SetTexture("_SkinTex", nullptr);
        body.sharedMaterial = &plain;
        // Kept inactive until the fields below are filled, so that the component starts with its
        // texture targets and visual settings in place.
        object.SetActive(false);
        WeaponGeometry& made = object.AddComponent<WeaponGeometry>();
        const Engine::Type& type = WeaponGeometry::StaticType;
        // The field is reached by name as an untyped pointer, so the cast must repeat its exact
        // type. The compiler won't notice when the two part.
        auto& targets =
            *static_cast<std::vector<Addressables::TextureTarget>*>(type.FindField("_textureLoaders")->In(&made));
        targets = {{Addressables::ShaderFieldName::_MainTex, AssetReference("skin"), {&body}}};
        auto& visuals =
            *static_cast<std::vector<WeaponGeometry::VisualSettings>*>(type.FindField("_visualSettings")->In(&made));
        visuals = {{Visual::Default, {&folded}}, {Visual::Unfolded, {&unfolded}}};
        unfolded.SetActive(false);
        geometry = &made;
        geometry->OnTexturesLoaded.Add([this] { ++loaded; });
        object.SetActive(true);
    }
    Engine::Texture* Shown(std::string_view field) { return body.CurrentProperties().GetTexture(field); }

    Engine::Texture& bare = Asset<Engine::Texture>("bare");
    Engine::Material& plain = Engine::ConfigAsset::Create<Engine::Material>();
    Engine::Material& gold = Engine::ConfigAsset::Create<Engine::Material>();
    Engine::SceneObject& object = Engine::SceneObject::Create("Gun");
    Engine::SceneObject& folded = Engine::SceneObject::Create("Folded", &object.GetTransform());
    Engine::SceneObject& unfolded = Engine::SceneObject::Create("Unfolded", &object.GetTransform());
    Engine::Renderer& body = object.AddComponent<Engine::Renderer>();
    WeaponGeometry* geometry = nullptr;
    int loaded = 0;
};

TEST_F(WeaponGeometryTest, SkinGoesOnAndOff) {
    EXPECT_TRUE(geometry->LoadingInProgress());
    world.Step();
    EXPECT_FALSE(geometry->LoadingInProgress());
    EXPECT_GE(loaded, 1);
    EXPECT_EQ(Shown("_MainTex"), texture);

    // Without a reference to a skin the material stays as it was, even though gold is handed over.
    geometry->ApplySkin(AssetReference(), &gold, {});
    EXPECT_EQ(body.sharedMaterial, &plain);
    geometry->ApplySkin(AssetReference("skin"), &gold, {});
    EXPECT_EQ(body.sharedMaterial, &gold);
    world.Step();
    EXPECT_EQ(Shown("_SkinTex"), texture);

    geometry->RestoreDefaultVisuals();
    EXPECT_EQ(body.sharedMaterial, &plain);
    EXPECT_FALSE(body.propertyBlock);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(WeaponGeometryTest, PartsShowByTheState) {
    geometry->SwitchVisual(Visual::Unfolded);
    EXPECT_TRUE(unfolded.IsActiveSelf());
    EXPECT_FALSE(folded.IsActiveSelf());
    geometry->SwitchVisual(Visual::None); // without parts of its own
    EXPECT_FALSE(unfolded.IsActiveSelf());
    // Switching to None hides the parts but isn't recorded: the state still names Unfolded.
    EXPECT_EQ(geometry->VisualState(), Visual::Unfolded);
    geometry->SwitchVisual(Visual::Default);
    EXPECT_TRUE(folded.IsActiveSelf());

    geometry->SwitchVisual(Visual::Unfolded);
    geometry->ProcessReleaseToPool();
    EXPECT_TRUE(folded.IsActiveSelf()) << "the next one to use the model finds it unfolded";
}

TEST_F(WeaponGeometryTest, ModulesWearTheSkinUntilTheyAreTakenOff) {
    world.Step();
    auto& scope = Template("Scope").AddComponent<ModuleGeometry>();
    scope.GetSceneObject().AddComponent<Engine::Renderer>().sharedMaterial = &plain;
    using Slot = WeaponModuleSlotId;
    // The second module wants the slot that the first has taken, so it is refused with an error
    // and two of the three are installed.
    geometry->InstallModules(
        {{._template = &scope, ._slotId = Slot::OpticalSight, ._position = {0, 1, 0}, ._applyWeaponSkinTexture = true},
         {._template = &scope, ._slotId = Slot::OpticalSight},
         {._template = &scope, ._slotId = Slot::Muzzle}});
    EXPECT_THAT(world.Errors(), testing::ElementsAre(testing::HasSubstr("already contains installed module")));
    const auto modules = object.GetComponentsInChildren<ModuleGeometry>();
    ASSERT_EQ(modules.size(), 2u);
    EXPECT_EQ(modules[0]->GetTransform().LocalPosition(), Engine::Vector3(0, 1, 0));

    geometry->ApplySkin(AssetReference("skin"), &gold, {});
    world.Step();
    const Engine::Renderer& lens = *modules[0]->Renderers()[0];
    EXPECT_EQ(lens.sharedMaterial, &gold);
    EXPECT_EQ(lens.CurrentProperties().GetTexture("_SkinTex"), texture);
    // The muzzle was installed without the flag for the weapon's skin and keeps its own material.
    EXPECT_EQ(modules[1]->Renderers()[0]->sharedMaterial, &plain);

    geometry->RestoreDefaultVisuals();
    EXPECT_TRUE(object.GetComponentsInChildren<ModuleGeometry>().empty());
    // The module has left the gun, yet its renderer is still read here, so removal must undo the
    // skin on the module itself.
    EXPECT_EQ(lens.sharedMaterial, &plain);
    EXPECT_FALSE(lens.propertyBlock);
}

} // namespace
