/*
 * Draws small pictures in hidden windows and compares the pixels read back, either with known
 * colours or with what a newly opened window makes of the same picture. The two comparing tests
 * build each picture from its number, so the window that has drawn all the earlier ones and the
 * fresh one get the same input, and a difference points to something kept between frames. Another
 * test goes through files instead: a picture and an atlas are written to a folder and loaded from
 * there as textures and sprites.
 */
#include "engine/TestWorld.h"

#include "engine/assets/Assets.h"
#include "engine/graphics/RenderTexture.h"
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
    // One row of two pixels, an opaque red one and a blue one with alpha 128. In the atlas "blue"
    // cuts out the second one; "all" names neither corner nor size and has to cover the whole 2 by
    // 1.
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
    // Asked before the broken file is loaded, so it speaks for the good files alone.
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
    // A black pixel above a white one, stretched over eight rows. The middle of the first row lies
    // at 0.5 / 8 * 2 = 0.125 texels, 0.375 above the middle of the black one. Smooth filtering
    // that repeats the texture would mix in 0.375 of the white, about 96 of 255; held at the edge,
    // the row stays 0.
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

// One after the other, with masks, a texture whose pixels change, and at last a dialog over all that.
Picture PictureNumber(int i, int side, const Texture& texture) {
    using enum Picture::Sheet::Use;
    const Rect all = {0, 0, static_cast<float>(side), static_cast<float>(side)};
    Picture picture;
    // Texture coordinates are divided by the width in both directions, which gives 0 to 1 only for
    // squares; every place passed below is one. The indexes are shifted by the vertices that are
    // already there, so that each sheet finds its own corners.
    const auto add = [&](const Rect& place, const Color& color, Picture::Sheet::Use use, int masks,
                         const Texture* shown = nullptr) {
        const auto first = static_cast<std::uint32_t>(picture.vertices.size());
        const auto index = static_cast<std::uint32_t>(picture.indexes.size());
        const Vector2 min = place.Min(), max = place.Max();
        for (const Vector2& corner : {min, Vector2{max.x, min.y}, max, Vector2{min.x, max.y}})
            picture.vertices.push_back({{corner.x, corner.y, 0}, color, (corner - min) / place.width});
        for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u})
            picture.indexes.push_back(first + corner);
        picture.sheets.push_back({.texture = shown,
                                  .clip = all,
                                  .firstIndex = index,
                                  .indexCount = 6,
                                  .maskDepth = static_cast<std::uint8_t>(masks),
                                  .use = use});
    };
    add(all, {0.2f, 0.4f, 0.6f, 1}, Show, 0);
    // The mask reaches from 4 to 18, and from number 3 on only to 14. It cuts the red square,
    // which would reach from 2 to 22.
    const float hole = i >= 3 ? 10.0f : 14.0f;
    add({4, 4, hole, hole}, Color::White(), BeginMask, 0);
    add({2, 2, 20, 20}, {1, 0, 0, 0.5f}, Show, 1);
    add({4, 4, hole, hole}, Color::White(), EndMask, 0);
    // Missing in number 4 only, so it has to vanish and come back.
    if (i != 4)
        add({15.5f, 8, 9, 9}, {0, 1, 0, 0.5f}, Show, 0, &texture);
    if (i >= 7)
        picture.sheets.push_back(
            {.clip = all, .firstIndex = static_cast<std::uint32_t>(picture.indexes.size()), .use = Blur, .blur = 0.1f});
    // Whole-number division moves this square one pixel every second time. So 8 and 9 are the same
    // picture, while 2 and 3 differ only in the mask.
    add({static_cast<float>(i / 2), 20, 6, 6}, {1, 1, 0, 1}, Show, 0);
    return picture;
}

// A picture that follows another one is drawn only where it differs, and must look as if it were the first.
TEST(WindowTest, WhatHasChangedIsDrawnAsInANewWindow) {
    if (__has_feature(address_sanitizer))
        GTEST_SKIP() << "it takes what graphics drivers keep for leaks";
    TestWorld world;
    constexpr int side = 32, count = 14;
    const Image before = {1, 2, {0, 0, 0, 255, 255, 255, 255, 255}}, after = {1, 2, {255, 0, 0, 255, 255, 255, 0, 255}};
    std::vector<Image> drawn;
    {
        const auto window = Window::OpenHidden(side, side);
        ASSERT_TRUE(window);
        Texture texture(before);
        for (int i = 0; i < count; ++i) {
            // The same Texture gets other pixels, so the pointer in the sheet doesn't tell that
            // anything has changed.
            if (i == 6)
                texture.SetPixels(after);
            window->Draw(PictureNumber(i, side, texture));
            drawn.push_back(window->Read());
        }
    }
    for (int i = 0; i < count; ++i) {
        const auto window = Window::OpenHidden(side, side);
        const Texture texture(i >= 6 ? after : before);
        window->Draw(PictureNumber(i, side, texture));
        EXPECT_EQ(drawn[static_cast<std::size_t>(i)].pixels, window->Read().pixels) << i;
    }
}

// A camera's picture of things that move, come and go; it is put away for a while, and then shown elsewhere.
TEST(WindowTest, WhatMovesBeforeACameraIsDrawnAsInANewWindow) {
    if (__has_feature(address_sanitizer))
        GTEST_SKIP() << "it takes what graphics drivers keep for leaks";
    TestWorld world;
    constexpr int side = 64, count = 12;
    const auto take = [](RenderTexture& texture, int i) {
        // Nothing is emptied here: the comparison holds only if Begin hands out a picture without
        // the solids of the round before.
        Picture& picture = texture.Begin();
        picture.background = {0, 0, 0, 0};
        const auto add = [&](float x, float y, const Color& color) {
            picture.solids.push_back({Shape::Box, Matrix4::Place({x, y, 0}, {}, {0.3f, 0.4f, 0.01f}), color});
        };
        add(0.1f * static_cast<float>(i % 7) - 0.3f, 0.05f * static_cast<float>(i), {1, 0.5f, 0, 1});
        add(-0.6f, -0.5f, i == 3 ? Color::White() : Color{0, 0.5f, 0, 0.5f});
        if (i == 5)
            add(0.5f, -0.5f, {0, 0, 1, 1});
    };
    const auto show = [](const RenderTexture& texture, int i) {
        Picture picture;
        const float left = i < 10 ? 4 : 9;
        for (const Vector2 corner : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 1}})
            picture.vertices.push_back({{left + corner.x * 40, 8 + corner.y * 50, 0}, Color::White(), corner});
        picture.indexes = {0, 1, 2, 0, 2, 3};
        // At 7 the clip ends at x = 2 while the picture starts at 4, and at 8 there is no sheet,
        // so it can't be seen. The boxes move on meanwhile: at 9 the orange one must appear at x =
        // -0.1, not at 0.3 where number 6 showed it.
        const Rect clip{0, 0, i == 7 ? 2.0f : side, side};
        if (i != 8)
            picture.sheets.push_back({.texture = &texture, .clip = clip, .indexCount = 6});
        return picture;
    };
    const auto window = Window::OpenHidden(side, side);
    ASSERT_TRUE(window);
    RenderTexture texture(30, 40);
    std::vector<Image> drawn;
    for (int i = 0; i < count; ++i) {
        take(texture, i);
        window->Draw(show(texture, i));
        drawn.push_back(window->Read());
    }
    for (int i = 0; i < count; ++i) {
        const auto other = Window::OpenHidden(side, side);
        RenderTexture again(30, 40);
        take(again, i);
        other->Draw(show(again, i));
        EXPECT_EQ(drawn[static_cast<std::size_t>(i)].pixels, other->Read().pixels) << i;
    }
}

// Bars one beside the other: whoever stands in a crowd is told from the next one by the line around him, and the
// player's own line is seen over whoever covers him.
TEST(WindowTest, LinesAroundFiguresSetThemApart) {
    if (__has_feature(address_sanitizer))
        GTEST_SKIP() << "it takes what graphics drivers keep for leaks";
    TestWorld world;
    constexpr int side = 40;
    const Color orange{1, 0.5f, 0, 1}, white = Color::White(), grey{0.2f, 0.2f, 0.2f, 1};
    const auto bar = [](float middle, float width, float depth, const Color& color) {
        return Picture::Solid{Shape::Box, Matrix4::Place({middle, 0, depth}, {}, {width, 2, 0.01f}), color};
    };
    Picture picture;
    picture.eye = {0, 0, -100};
    picture.hasShadows = false;
    // The eye is at z = -100, so a smaller depth is nearer. The last bar, 0.9 wide at depth 0,
    // covers the one at 0.2 that gets the white rim.
    picture.figures = {bar(0, 2, 0.6f, grey), bar(-0.5f, 0.4f, 0, grey), bar(0.5f, 0.4f, 0.2f, grey),
                       bar(0.5f, 0.9f, 0, grey)};
    picture.outlines = {bar(-0.5f, 0.6f, 0, orange)};
    picture.rimmed = {bar(0.5f, 0.4f, 0.2f, {1, 1, 1, 0})};
    picture.rims = {bar(0.5f, 0.6f, 0.2f, white)};
    const auto window = Window::OpenHidden(side, side);
    ASSERT_TRUE(window);
    window->Draw(picture);
    Image drawn = window->Read();
    const auto isShownAt = [&](float x, const Color& color) {
        // From -1..1 to 0..40: x = -0.75 is column 5, taken in the middle row.
        const auto column = static_cast<std::size_t>((x + 1) / 2 * side);
        const std::uint8_t* pixel = &drawn.pixels[(side / 2 * side + column) * 4];
        return std::abs(pixel[0] - 255 * color.r) < 3 && std::abs(pixel[1] - 255 * color.g) < 3 &&
               std::abs(pixel[2] - 255 * color.b) < 3;
    };
    // The figure reaches from -0.7 to -0.3 and its line from -0.8 to -0.2, so -0.75 meets the line
    // alone. At 0.75 the nearer grey bar lies in front, and the rim must show all the same.
    EXPECT_TRUE(isShownAt(-0.75f, orange));
    EXPECT_FALSE(isShownAt(-0.5f, orange)) << "the figure itself is left free";
    EXPECT_TRUE(isShownAt(0.75f, white));
    EXPECT_FALSE(isShownAt(0.5f, white));

    // Whoever is seen through a wall seems to stand behind it: only his line lies on it.
    picture.figures.clear();
    picture.outlines.clear();
    picture.rimmed.clear();
    picture.rims.clear();
    // The wall reaches from -1 to 0 and is nearer than both figures; the right half has none.
    picture.solids = {bar(-0.5f, 1, -0.2f, grey)};
    picture.silhouettes = {bar(-0.5f, 0.4f, 0.6f, {1, 0.5f, 0, 0}), bar(0.5f, 0.4f, 0.6f, {1, 0.5f, 0, 0})};
    picture.hiddenOutlines = {bar(-0.5f, 0.6f, 0.6f, orange), bar(0.5f, 0.6f, 0.6f, orange)};
    window->Draw(picture);
    // isShownAt holds drawn by reference, so from here on it looks at the new picture.
    drawn = window->Read();
    EXPECT_TRUE(isShownAt(-0.75f, orange));
    EXPECT_FALSE(isShownAt(-0.5f, orange));
    EXPECT_FALSE(isShownAt(0.75f, orange)) << "nothing hides him there";
}

} // namespace
