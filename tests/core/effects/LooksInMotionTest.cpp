/*
 * Checks two effects that change a renderer over time or by position: a transition of a shader
 * number and a line bent along three points. Both are set up through their reflected fields, by
 * JSON or by name, as stored data would do it. The world is then run, and the result is read from
 * the renderer.
 */
#include "core/effects/BezierCurve3PointLineRenderer.h"
#include "core/effects/MaterialTransitions.h"
#include "engine/TestWorld.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Material.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/SceneObject.h"
#include "ui/widgets/Widgets.h"

#include <gtest/gtest.h>

using namespace Game;
using Engine::FromJson, Engine::Json, Engine::SceneObject, Engine::Vector3;

TEST(MaterialTransitionsTest, ANumberMovesAndComesBackToWhatItWas) {
    TestWorld world;
    Engine::Material material;
    FromJson(Json::Parse(R"({"properties": {"floats": [{"name": "_AlphaPower", "value": 0.8}]}})"), material);
    // Fields left out of the JSON keep their defaults, so the first transition heads for 0.
    MaterialParameterTransitionData out, back;
    FromJson(Json::Parse(R"({"_transitionDuration": 1, "_shaderParameterName": "_AlphaPower"})"), out);
    FromJson(Json::Parse(R"({"_transitionDuration": 1, "_shaderParameterName": "_AlphaPower",
                             "_restorePreviousShaderParameterValue": true, "_shaderParameterValue": 1})"),
             back);
    SceneObject& object = SceneObject::Create("Lamp");
    auto& renderer = object.AddComponent<Engine::Renderer>();
    renderer.OverrideColor("_Color", {1, 0, 0, 1});
    auto& processor = object.AddComponent<MaterialParametersTransitionProcessor>();
    const auto strength = [&] {
        // A number that is not there reads as -1 and cannot pass for a finished fade to 0.
        return renderer.CurrentProperties().GetFloat("_AlphaPower").value_or(-1);
    };

    processor.Initialize(material);
    processor.StartTransition(out);
    world.Run(0.5);
    // Half of the way from 0.8 to 0 after half of the duration.
    EXPECT_NEAR(strength(), 0.4f, 0.02f);
    // Starts anew at about 0.4, which also becomes the value to be restored later.
    processor.StartTransition(out); // from where it is
    world.Run(1.1);
    EXPECT_EQ(strength(), 0);
    processor.StartTransition(back);
    world.Run(1.1);
    // Restoring wins over the given value of 1, and it leads to 0.4, where the latest transition
    // began, not to the 0.8 of the material.
    EXPECT_NEAR(strength(), 0.4f, 0.02f);
    EXPECT_EQ(material.properties.GetFloat("_AlphaPower"), 0.8f) << "others have the material, too";
}

TEST(BezierCurveTest, ALineLeavesTowardsTheSecondPointAndEndsAtTheThird) {
    TestWorld world;
    SceneObject& object = SceneObject::Create("Beam");
    auto& line = object.AddComponent<Engine::LineRenderer>();
    const auto point = [&](const char* name, const Vector3& position) {
        SceneObject& made = SceneObject::Create(name, &object.GetTransform());
        made.GetTransform().SetPosition(position);
        return &made.GetTransform();
    };
    auto& curve = object.AddComponent<BezierCurve3PointLineRenderer>();
    SetField(curve, "point1", point("From", {0, 0, 0}));
    SetField(curve, "point2", point("Over", {0, 0, 4}));
    SetField(curve, "point3", point("To", {4, 0, 4}));
    SetField(curve, "lineRenderer", &line);
    world.Step();
    // Thirteen positions make twelve segments, so index 6 is the middle of the curve.
    ASSERT_EQ(line.Positions().size(), 13u);
    EXPECT_EQ(line.Positions().front(), Vector3(0, 0, 0));
    // At t = 0.5 the points weigh 0.25, 0.5 and 0.25: x = 0.25 * 4 = 1 and z = 0.5 * 4 + 0.25 * 4
    // = 3. The second point pulls the line but is not on it.
    EXPECT_EQ(line.Positions()[6], Vector3(1, 0, 3));
    EXPECT_EQ(line.Positions().back(), Vector3(4, 0, 4));
}
