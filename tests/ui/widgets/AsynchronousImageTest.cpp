/*
 * Checks widgets whose pictures arrive later than they are asked for, and a mesh shape drawn with
 * its own material. Private fields are set before a widget is woken, loads are started, and
 * stepping the world lets them finish, so what is expected right after a call differs from what is
 * expected after a step.
 */
#include "core/assets/AssetFixture.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshAsset.h"
#include "engine/ui/Canvas.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/SmallAnimators.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/images/CustomMeshUIElement.h"

using namespace Game;
using namespace Game::UI;
using Engine::AssetReference;
using testing::ElementsAre;

namespace {

using AsynchronousImageTest = AssetFixture;

TEST_F(AsynchronousImageTest, FadesInBehindItsSpinner) {
    auto& image = MakeWidget<AsynchronousImage>();
    auto& group = image.GetSceneObject().AddComponent<CustomCanvasGroup>();
    auto& spinner = Wake(MakeWidget<LoadingSpinner>(&image));
    SetField(image, "_customCanvasGroup", &group);
    SetField(image, "_spinner", &spinner);
    SetField(image, "_loadingEffects", AsynchronousGraphics2D::LoadingEffect(3));
    SetField(image, "_imageType", Engine::UIImage::Type::Sliced);
    std::vector<std::string> references;
    image.OnAssetReferenceUpdated.Add([&](const AssetReference& r) { references.push_back(r.AssetGuid()); });
    Wake(image);
    EXPECT_EQ(std::pair(group.Enabled(), image.Image().IsEnabled()), std::pair(false, false));

    // Three calls before any step: the later reference replaces the first, and Load() without an
    // argument keeps "hat", which is the sprite found afterwards.
    image.Load(AssetReference("flag"));
    image.Load(AssetReference("hat"), GameResourceUsageContext::UI_Screen);
    image.Load();
    EXPECT_TRUE(spinner.IsActiveSelf());
    world.Step(0.2);
    EXPECT_EQ(image.Image().GetSprite(), hat);
    EXPECT_EQ(image.ImageType(), Engine::UIImage::Type::Sliced);
    // After 0.2 seconds the picture is there and the spinner gone, but the group is still busy
    // fading in.
    EXPECT_TRUE(group.Enabled() && group.IsBusy());
    EXPECT_FALSE(spinner.IsActiveSelf());

    image.Load(AssetReference("lost"));
    world.Step(0.2);
    EXPECT_FALSE(image.Image().IsEnabled());
    EXPECT_TRUE(spinner.IsActiveSelf()) << "there is still no picture";

    image.Unload();
    EXPECT_FALSE(spinner.IsActiveSelf());
    EXPECT_EQ(image.Image().GetSprite(), nullptr);
    EXPECT_FALSE(group.Enabled());
    // Five calls led here but only four are reported, because Load() without an argument announces
    // no new reference.
    EXPECT_THAT(references, ElementsAre("flag", "hat", "lost", ""));

    image.Load(AssetReference("hat"));
    world.Step(0.2);
    image.Show(nullptr);
    // The same reference as before must be loaded again, since Show(nullptr) has taken its picture
    // away. Skipping it as already loaded would leave the image empty.
    image.Load(AssetReference("hat"));
    world.Step(0.2);
    EXPECT_EQ(image.Image().GetSprite(), hat) << "another picture stood there meanwhile";

    image.Show(hat);
    image.Unload();
    EXPECT_EQ(image.Image().GetSprite(), nullptr) << "nor what it showed without loading";
}

TEST_F(AsynchronousImageTest, AParallaxIsReadyWithItsLastLayer) {
    auto& parallax = Wake(MakeWidget<AsynchronousParallax>());
    int ready = 0;
    parallax.OnAllTexturesLoaded.Add([&] { ++ready; });
    parallax.Load();
    EXPECT_EQ(ready, 1) << "without layers at once";

    std::vector<AsynchronousCustomMeshUIElement*> layers;
    for (int i = 0; i < 2; ++i) {
        layers.push_back(&MakeWidget<AsynchronousCustomMeshUIElement>(&parallax));
        SetField(*layers.back(), "_assetReference", AssetReference("skin"));
        Wake(*layers.back());
    }
    SetField(parallax, "_images", layers);
    // The layers were put in after the parallax was woken, so Init() is called again before
    // loading.
    parallax.Init();
    parallax.Load();
    EXPECT_TRUE(parallax.IsLoading());
    world.Run(0.2);
    // Two layers raise the count by one, from 1 to 2: the event comes once for the whole set.
    EXPECT_EQ(std::pair(ready, parallax.IsLoading()), std::pair(2, false));
    EXPECT_EQ(layers[1]->ShownAsset(), texture);

    parallax.Unload();
    // A layer that cannot be loaded still counts as finished, otherwise the parallax would stay
    // loading for good.
    SetField(*layers[0], "_assetReference", AssetReference("lost"));
    parallax.Load();
    world.Run(0.2);
    EXPECT_EQ(std::pair(ready, parallax.IsLoading()), std::pair(3, false)) << "without the layer that is missing";
}

// Makes OnPopulateMesh callable from the test, which builds the mesh by hand.
struct Shape : CustomMeshUIElement {
    using CustomMeshUIElement::OnPopulateMesh;
};

TEST_F(AsynchronousImageTest, ShapesFillTheirRectangleWithAMaterialOfTheirOwn) {
    Engine::MeshAsset mesh;
    mesh.vertices = {{0, 0, 0}, {0, 2, 0}, {4, 2, 0}};
    mesh.uv.resize(3);
    mesh.triangles = {0, 1, 2};
    Engine::Material material;
    material.name = "Glow";
    auto& shape = MakeWidget<Shape>();
    // Only the first value is switched on, so setting the second one later must leave no "_Unused"
    // in the material.
    SetField(shape, "_showFloatValue1", true);
    SetField(shape, "_matFloatValue1Name", std::string("_Power"));
    SetField(shape, "_matFloatValue2Name", std::string("_Unused"));
    shape.SetMesh(&mesh);
    shape.SetOriginalMaterial(&material);
    Wake(shape);
    // Takes x from the vertex at (0, 0) and y from the one at (4, 2). The mesh is stretched to a
    // rectangle of 100 by 100: its own origin gives 0 and 100, and ignoring that pivot centres it,
    // giving -50 and 50.
    const auto corners = [&] {
        Engine::UIMesh built;
        shape.OnPopulateMesh(built);
        return std::pair(built.vertices[0].position.x, built.vertices[2].position.y);
    };
    EXPECT_EQ(corners(), std::pair(0.0f, 100.0f));
    SetField(shape, "_ignoreMeshPivot", true);
    EXPECT_EQ(corners(), std::pair(-50.0f, 50.0f));
    shape.SetNativeSize();
    EXPECT_EQ(shape.GetRectTransform().SizeDelta(), Engine::Vector2(4, 2));

    shape.SetMatFloatValue1(2);
    shape.SetMatFloatValue2(2);
    const Engine::Material* drawn = shape.MaterialForRendering();
    EXPECT_EQ(drawn->name, "Glow (Instance)");
    EXPECT_EQ(drawn->properties.GetFloat("_Power"), 2.0f);
    EXPECT_EQ(drawn->properties.GetFloat("_Unused"), std::nullopt);
    // The value went into the instance, so the material that was handed in stays untouched and can
    // be shared.
    EXPECT_EQ(material.properties.GetFloat("_Power"), std::nullopt);

    auto& canvas = Engine::SceneObject::Create("Page").AddComponent<Engine::Canvas>();
    SetField(shape, "_parentCanvas", &canvas);
    // While the parent canvas is off, a new value is held back: the drawn material keeps 2 through
    // a step and takes 3 on the step after the canvas is on again.
    canvas.SetEnabled(false);
    shape.SetMatFloatValue1(3);
    world.Step(0.1);
    EXPECT_EQ(drawn->properties.GetFloat("_Power"), 2.0f);
    canvas.SetEnabled(true);
    world.Step(0.1);
    EXPECT_EQ(drawn->properties.GetFloat("_Power"), 3.0f) << "what it missed while hidden";
}

} // namespace
