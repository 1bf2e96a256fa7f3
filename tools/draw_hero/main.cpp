// Draws a hero from his model, as the menus show him: a large picture, his portrait and a card for each of his outfits.
// They are written to content/ui/heroes/NAME*.png. It prints the sprites that make them known.

#include "../FinePicture.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/look/RenderDisplayData.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/SceneView.h"
#include "engine/graphics/Window.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/World.h"
#include "ui/preview/RenderSceneHelper.h"
#include "ui/preview/RenderScenes.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>

namespace {

using Engine::Image;

// What of him is seen, and how.
struct View {
    // Sizes of the finished picture. Draw opens window and texture Fineness times larger, and main
    // shrinks the result before writing it.
    int width, height;
    // The eye looks level, so Whole shows from 0.985 - 1.075 = -0.09 to 2.06 metres, measured
    // where the hero stands.
    float eyeHeight, seenHeight; // metres
    float aside;                 // metres to his left that the eye stands, as his weapon needs room there
    float turn;                  // degrees
    // Also decides about the rim light: Draw takes it away from the views without a weapon.
    bool isArmed;
};

constexpr View Whole{800, 1080, 0.985f, 2.15f, 0.06f, 0, true};
constexpr View Portrait{180, 180, 1.57f, 0.76f, 0, 0, false};
// main recognises this view by its address, so it has to be passed on as this very object and not
// as a copy.
constexpr View Card{128, 128, 1.52f, 0.9f, 0, 30, false};

// What is shown on black and on white tells how much of the ground is seen through it. Colours come multiplied by that.
Image ReadClear(Engine::Window& window, const Engine::RenderTexture& texture) {
    const auto showOn = [&](float ground) {
        const auto width = static_cast<float>(texture.Width()), height = static_cast<float>(texture.Height());
        Engine::Picture picture;
        picture.background = {ground, ground, ground, 1};
        for (const auto& [x, y] : {std::pair{0.0f, 0.0f}, {1.0f, 0.0f}, {1.0f, 1.0f}, {0.0f, 1.0f}})
            picture.vertices.push_back({{x * width, y * height, 0}, Engine::Color::White(), {x, y}});
        picture.indexes = {0, 1, 2, 0, 2, 3};
        picture.sheets.push_back({.texture = &texture, .clip = {0, 0, width, height}, .indexCount = 6});
        window.Draw(picture);
        return window.Read();
    };
    // A channel shows c on black and c + 255 * (1 - alpha) on white, so the difference is what
    // alpha lacks to 255. With 100 on black and 151 on white, 51 are missing and alpha is 204. The
    // colours of the black one are kept as they are, which leaves them multiplied by alpha.
    Image image = showOn(0);
    const Image onWhite = showOn(1);
    // One channel is enough, as both grounds are grey. Rounding may make the difference negative,
    // and without the max the sum could pass 255 and wrap to a clear pixel.
    for (std::size_t i = 0; i < image.pixels.size(); i += 4)
        image.pixels[i + 3] = static_cast<std::uint8_t>(255 - std::max(0, onWhite.pixels[i] - image.pixels[i]));
    return image;
}

// Lays a card with round corners behind what was drawn.
void AddGround(Image& image, unsigned color) {
    // Scaled by Fineness because the card is laid before the picture is shrunk.
    constexpr float margin = 2.0f * Fineness, radius = 18.0f * Fineness;
    // Taken from the width and used for both directions, so the image has to be square. For Card
    // it is 64 - 2 - 18 = 44, times Fineness.
    const float half = static_cast<float>(image.width) / 2 - margin - radius; // of the part without corners
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            // How far a pixel's centre lies beyond the straight part in one direction, 0 within
            // it.
            const auto outside = [&](int place) {
                const float fromMiddle = static_cast<float>(place) + 0.5f - static_cast<float>(image.width) / 2;
                return std::max(0.0f, std::abs(fromMiddle) - half);
            };
            std::uint8_t* pixel = &image.pixels[static_cast<std::size_t>((y * image.width + x) * 4)];
            // Along the sides one of the two is 0, which gives a straight edge; in the corners
            // both count and give a circle. What was drawn of the hero out there is cleared too.
            if (std::hypot(outside(x), outside(y)) > radius) {
                std::fill_n(pixel, 4, std::uint8_t{0});
                continue;
            }
            // The pixel is already multiplied by its alpha, so only the ground is weighted. A
            // channel of 100 with alpha 204 over 62 becomes 100 + 62 * 51 / 255 = 112.
            for (int channel = 0; channel < 3; ++channel) {
                const int ground = static_cast<int>(color >> (16 - 8 * channel) & 255);
                pixel[channel] = static_cast<std::uint8_t>(pixel[channel] + ground * (255 - pixel[3]) / 255);
            }
            // Has to follow the loop, which still reads the old alpha.
            pixel[3] = 255;
        }
}

// Null when he can't be shown.
std::unique_ptr<Image> Draw(Engine::World& world, Data::HeroSkinId outfit, const View& view) {
    const auto window = Engine::Window::OpenHidden(view.width * Fineness, view.height * Fineness);
    const auto* stage = Engine::Assets::LoadTemplate("templates/previews/StillHeroes");
    // Checked before anything is put into the world, so there is nothing to take away again.
    if (!window || !stage)
        return nullptr;
    Engine::SceneObject& scene = Engine::Instantiate(*stage);
    scene.GetTransform().Find("Stand")->SetLocalRotation(Engine::Quaternion::Euler(0, 180 + view.turn, 0));
    Game::UI::RenderCharacterDisplayData hero;
    hero.character.heroSkinId = outfit;
    if (view.isArmed)
        hero.options.weaponDisplayFallback = Game::UI::RenderCharacterDisplayOptions::EWeaponDisplayType::Primary;
    auto& people = *scene.GetComponent<Game::UI::CharactersRenderSceneStatic>();
    bool isThere = false;
    // The callback may come during a later step of the world, hence the loop that waits for it.
    people.SetupEntities({hero}, nullptr, [&](int) { isThere = true; }, Game::UI::UsageContext::Default);
    // The limit turns a hero who never gets ready into a null result instead of an endless wait.
    for (int patience = 1000; !isThere && patience > 0; --patience)
        world.Step(Engine::World::FixedDeltaTime);
    if (!isThere)
        return nullptr;
    people.Show(0);

    constexpr float distance = 5;
    Engine::SceneObject& eye = Engine::SceneObject::Create("Eye");
    eye.GetTransform().SetPosition({view.aside, view.eyeHeight, -distance});
    auto& camera = eye.AddComponent<Engine::Camera>();
    // Half the seen height over the distance is the tangent of half the angle. For Whole that is
    // 1.075 / 5 = 0.215, so about 24.3 degrees in all.
    camera.fieldOfView = 2 * std::atan(view.seenHeight / 2 / distance) * Engine::Mathf::RadToDeg;
    camera.cullingMask = Game::UI::RenderSceneHelper::ActiveLayerMask;
    camera.below = &scene.GetTransform();
    Engine::RenderTexture texture(view.width * Fineness, view.height * Fineness);
    Engine::Picture& picture = texture.Begin();
    camera.Draw(picture, static_cast<float>(view.width) / static_cast<float>(view.height));
    // Set after the camera has drawn, so that whatever it put there is replaced. ReadClear finds
    // the hero's outline only if the rest of the texture is clear.
    picture.background = {0, 0, 0, 0};
    if (!view.isArmed)
        picture.light.rim = {}; // small pictures lie on grounds of their own
    auto image = std::make_unique<Image>(ReadClear(*window, texture));
    // The next picture is drawn in the same world, so people, eye and scene of this one are
    // removed and the world makes a step before returning.
    people.ClearCompletely();
    Engine::Destroy(&eye);
    Engine::Destroy(&scene);
    world.Step(Engine::World::FixedDeltaTime);
    return image;
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 4 && argc != 5) {
        std::fprintf(stderr, "usage: draw_hero CONTENT_FOLDER HERO_ID NAME [COLOUR_OF_THE_CARDS]\n"
                             "such as: draw_hero content 6 Sable 3E4A69\n");
        return 2;
    }
    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Assets::SetFolder(argv[1]);
    const Game::HeroData* hero = Game::HeroIdExtensions::GetData(Data::HeroId(std::atoi(argv[2])));
    if (!hero || hero->skins.empty()) {
        std::fprintf(stderr, "There is no hero %s with outfits.\n", argv[2]);
        return 1;
    }
    const std::string name = argv[3];
    // Draws one view, writes it and prints its sprite. The line is printed only after the file was
    // written, so no sprite is announced without its texture.
    const auto write = [&](Data::HeroSkinId outfit, const View& view, const std::string& file, const char* atlas,
                           const std::string& sprite) {
        const auto image = Draw(world, outfit, view);
        if (!image)
            return false;
        // Only cards get a ground, and only if a colour was given. It is laid before Shrink, so
        // the round corners are cut at the finer size.
        if (argc == 5 && &view == &Card)
            AddGround(*image, static_cast<unsigned>(std::strtoul(argv[4], nullptr, 16)));
        if (!Engine::WritePng(Shrink(*image), std::string(argv[1]) + "/ui/heroes/" + file + ".png"))
            return false;
        std::printf("%s: { \"name\": \"%s\", \"texture\": \"ui/heroes/%s\" }\n", atlas, sprite.c_str(), file.c_str());
        return true;
    };
    // The first failure stops what follows: without the large picture the portrait isn't tried.
    bool isDone = write(hero->skins[0], Whole, name, "ui/HeroImages.json", name) &&
                  write(hero->skins[0], Portrait, name + "Portrait", "ui/Portraits.json", name);
    // Cards count from 1, so the first outfit of Sable becomes SableOutfit1. After a failure the
    // loop still runs on, but isDone keeps it from drawing.
    for (std::size_t i = 0; i < hero->skins.size(); ++i) {
        const std::string card = name + "Outfit" + std::to_string(i + 1);
        isDone = isDone && write(hero->skins[i], Card, card, "ui/Looks.json", card);
    }
    return isDone ? 0 : 1;
}
