#include "core/text/RightToLeftLayout.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

using Engine::RectTransform;
using Engine::SceneObject;
using Engine::Vector2;

namespace {

TEST(RightToLeftLayoutTest, ElementsAreMirroredWhileArabicIsSpoken) {
    TestWorld world;
    SceneObject& panel = SceneObject::Create("Panel");
    auto& outer = panel.AddComponent<RectTransform>();
    auto& inner = SceneObject::Create("Icon", &panel.GetTransform()).AddComponent<RectTransform>();
    outer.SetAnchors({0, 0}, {0.25f, 1});
    inner.SetAnchoredPosition({10, 5});
    panel.AddComponent<Utils::HorizontalRectTransfornFlipper>();

    Game::TextsManager::SetLanguage(Meta::Language::Arabic);
    EXPECT_EQ(outer.AnchorMin(), Vector2(0.75f, 0));
    EXPECT_EQ(outer.AnchorMax(), Vector2(1, 1));
    EXPECT_EQ(inner.AnchoredPosition(), Vector2(-10, 5));

    // What comes meanwhile was never mirrored.
    auto& late = SceneObject::Create("Late", &panel.GetTransform()).AddComponent<RectTransform>();
    late.SetAnchoredPosition({3, 0});
    Game::TextsManager::SetLanguage(Meta::Language::English);
    EXPECT_EQ(outer.AnchorMax(), Vector2(0.25f, 1));
    EXPECT_EQ(inner.AnchoredPosition(), Vector2(10, 5));
    EXPECT_EQ(late.AnchoredPosition(), Vector2(3, 0));

    Utils::FlipElements elements({&inner});
    for (const bool flip : {true, true, false}) {
        elements.FlipAnchors(flip);
        EXPECT_EQ(inner.AnchoredPosition(), Vector2(flip ? -10 : 10, 5));
    }
}

} // namespace
