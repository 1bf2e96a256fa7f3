#include "engine/TestWorld.h"

#include "engine/assets/Assets.h"
#include "engine/graphics/Sprite.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/Window.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace Engine;

namespace {

TEST(TextureTest, PictureFilesBecomeTexturesThatSpritesCutUp) {
    TestWorld world;
    const auto folder = std::filesystem::temp_directory_path() / ("textures" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    Assets::SetFolder(folder.string());
    const Image image{2, 1, {255, 0, 0, 255, 0, 0, 255, 128}};
    ASSERT_TRUE(WritePng(image, (folder / "flags.png").string()));
    std::ofstream(folder / "icons.json") << R"({ "class": "Engine::SpriteAtlas", "sprites": [
        { "name": "all", "texture": "flags" },
        { "name": "blue", "texture": "flags", "corner": [1, 0], "size": [1, 1] }] })";
    std::ofstream(folder / "broken.png") << "no picture";

    const auto* atlas = Assets::Load<SpriteAtlas>("icons");
    ASSERT_TRUE(atlas);
    EXPECT_EQ(atlas->GetSprite("all")->texture->Pixels().pixels, image.pixels);
    EXPECT_EQ(atlas->GetSprite("all")->Size(), (Vector2{2, 1}));
    EXPECT_EQ(atlas->GetSprite("blue")->Size(), (Vector2{1, 1}));
    EXPECT_EQ(atlas->GetSprite("red"), nullptr);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
    EXPECT_EQ(Assets::Load("broken"), nullptr);
    std::filesystem::remove_all(folder);
}

// As above a hero whose picture ends at his belt.
TEST(TextureTest, WhatIsAtTheLowerEdgeDoesNotShineThroughAtTheUpperOne) {
    if (__has_feature(address_sanitizer))
        GTEST_SKIP() << "it takes what graphics drivers keep for leaks";
    TestWorld world;
    const auto window = Window::OpenHidden(4, 8);
    ASSERT_TRUE(window);
    const Texture texture({1, 2, {0, 0, 0, 255, 255, 255, 255, 255}});
    Picture picture;
    for (const Vector2 corner : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 1}})
        picture.vertices.push_back({{corner.x * 4, corner.y * 8, 0}, Color::White(), corner});
    picture.indexes = {0, 1, 2, 0, 2, 3};
    picture.sheets.push_back({.texture = &texture, .clip = {0, 0, 4, 8}, .indexCount = 6});
    window->Draw(picture);
    const std::vector<std::uint8_t> pixels = window->Read().pixels;
    EXPECT_EQ(pixels.front(), 0);
    EXPECT_EQ(pixels[pixels.size() - 4], 255);
}

} // namespace
