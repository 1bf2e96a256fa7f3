/*
 * Checks the pictures of heroes, weapons, hats and modules that the interface shows in its images.
 * A test makes an element with a view, gives it a scene type and the data to show, lets the menus
 * settle or the world run, and then examines the texture: its size, its version and the list of
 * shapes drawn into it. Shape counts serve to tell one content from another, versions to tell
 * whether anything was drawn again, and the number of allocated textures to find pictures that
 * weren't given back.
 */
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "core/assets/RenderTextureManager.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "ui/Menus.h"
#include "ui/options/OptionsScreen.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/preview/RenderSceneInteractions.h"
#include "ui/preview/RenderViews.h"
#include "ui/preview/StaticRenderers.h"

using namespace Game;
using namespace Game::UI;
using Engine::RenderTexture;

namespace {

// The shipped previews, shown in images of a test's own.
struct Previews : OfflineMenus {
    // An element with an image, and a component that fills it.
    template <class View>
    View& Make(float width = 200, float height = 100) {
        // The element hangs below the interface's own transform and gets its size before the view
        // is added. On the screen as it is at first, 200 by 100 also gives a texture of 200 by
        // 100.
        const auto* prototype = Engine::Assets::LoadTemplate("templates/ui/Preview");
        Engine::SceneObject& element = Engine::Instantiate(*prototype, &UIManager::Instance()->GetTransform());
        element.GetComponent<Engine::RectTransform>()->SetSizeDelta({width, height});
        return element.AddComponent<View>();
    }

    // The cast isn't checked, so the image must hold a render texture or nothing. Nothing stays
    // null, which is how the tests see that a picture has been released.
    static const RenderTexture* Shown(const Engine::Component& view) {
        return static_cast<const RenderTexture*>(view.GetComponent<Engine::RawImage>()->GetTexture());
    }
    // The start screen behind has pictures of its own.
    std::size_t Pictures() const { return RenderTextureManager::allocatedTextures().size() - _picturesBefore; }
    // How much of it a picture has.
    static std::size_t Shapes(const Engine::Component& view) {
        const RenderTexture* texture = Shown(view);
        return texture && texture->Drawn() ? texture->Drawn()->solids.size() : 0;
    }
    static RenderWeaponDisplayData Rifle(std::vector<Data::ModuleId> modules = {}) {
        return {.id = 1, .modules = std::move(modules)};
    }
    static RenderCharacterDisplayData Hero(int skin, int weapon = 0, int hat = 0) {
        RenderCharacterDisplayData data;
        data.character.heroSkinId = Data::HeroSkinId(skin);
        data.character.weaponId = Data::WeaponId(weapon);
        data.character.hatId = Data::HatId(hat);
        data.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
        return data;
    }

private:
    // Set after the base class has been constructed, so it includes what the start screen has
    // allocated by then. The difference is unsigned: if fewer were left than at the start, it
    // would wrap to a huge number.
    std::size_t _picturesBefore = RenderTextureManager::allocatedTextures().size();
};

TEST_F(Previews, ACardDrawsItsOperatorOnceAndAgainOnlyWhenHeChanges) {
    auto& card = Make<StaticOperatorRenderer>();
    // Returns the version of the picture, which stays the same unless it is drawn again. Showing
    // hat 4 twice must therefore give the same number.
    const auto show = [&](int hat) {
        card.SetData(HeroIdExtensions::GetData(Data::HeroId(1)), nullptr, HatIdExtensions::GetData(Data::HatId(hat)),
                     true);
        Settle();
        return Shown(card)->Version();
    };
    const std::uint32_t first = show(4);
    EXPECT_EQ(Shown(card)->Width(), 200);
    EXPECT_EQ(Shown(card)->Height(), 100);
    EXPECT_GT(Shapes(card), 50u);
    EXPECT_EQ(show(4), first);
    const std::size_t shapes = Shapes(card);
    show(3);
    EXPECT_NE(Shapes(card), shapes) << "another hat";
    Engine::Device::Info().screenWidth *= 2;
    Engine::Device::Info().screenHeight *= 2;
    world.Run(1);
    EXPECT_EQ(Shown(card)->Width(), 400) << "as sharp as the larger window";
    card.Disable();
    EXPECT_EQ(Shown(card), nullptr);
    EXPECT_EQ(Pictures(), 0u);
}

TEST_F(Previews, ATextureIsNeverLargerThanAskedFor) {
    const Engine::Vector2 reference = RenderTextureManager::referenceResolution();
    // On the reference screen the texture has the size asked for, and on one twice as large it
    // still has, as that is the limit. On half the screen it shrinks, but to 281 by 140 rather
    // than 256 by 128, about 0.55 of each side.
    for (const auto& [screen, width, height] : {std::tuple(1.0f, 512, 256), {0.5f, 281, 140}, {2.0f, 512, 256}}) {
        Engine::Device::Info().screenWidth = static_cast<int>(reference.x * screen);
        Engine::Device::Info().screenHeight = static_cast<int>(reference.y * screen);
        Engine::RenderTexture& texture = RenderTextureManager::GetTexture(512, 256);
        EXPECT_EQ(std::pair(texture.Width(), texture.Height()), std::pair(width, height)) << screen;
        RenderTextureManager::ReleaseTexture(texture);
    }
}

TEST_F(Previews, AHeroWhoHoldsHisOwnWeaponIsBuiltOnceForAllHisPictures) {
    auto& view = Make<StaticRenderView>();
    RenderCharacterDisplayData hero = Hero(1);
    // No weapon is given, so the fallback puts his own into his hands. Without the animation his
    // pose stays the same, and the heights of all shapes can be compared exactly between two
    // drawings, along with the number of heroes built.
    hero.options.weaponDisplayFallback = RenderCharacterDisplayOptions::EWeaponDisplayType::Primary;
    hero.options.animation.isDynamic = false;
    const auto draw = [&] {
        view.Prepare(ERenderSceneType::Static_SingleCharacterDefaultFullBody, hero);
        Settle();
        std::vector<float> heights;
        for (const auto& solid : Shown(view)->Drawn()->solids)
            heights.push_back(solid.place.m[13]);
        return std::pair(heights, Engine::Scenes::FindObjects<UILeader>(true).size());
    };
    const auto first = draw();
    EXPECT_GT(first.first.size(), 50u);
    EXPECT_EQ(draw(), first);
}

TEST_F(Previews, AnOutlineSurroundsOnlyWhoHasOne) {
    auto& view = Make<StaticRenderView>();
    RenderCharacterDisplayData hero = Hero(1, 1, 1);
    const auto linesWith = [&](int preset) {
        hero.options.outlinePresetId = Data::RenderEntityOutlinePresetId(preset);
        view.Prepare(ERenderSceneType::Static_SingleCharacterDefaultFullBody, hero);
        Settle();
        return Shown(view)->Drawn()->outlines.size();
    };
    // The outlined picture has to come first: the second one reuses the hat and the weapon, and
    // would show an outline that was left on them.
    EXPECT_GT(linesWith(1), 50u);
    EXPECT_EQ(linesWith(0), 0u) << "his hat and weapon are used again";
}

TEST_F(Previews, OnlyTheAnswerToTheNewestRequestIsShown) {
    auto& view = Make<StaticRenderView>();
    view.Prepare(ERenderSceneType::Static_SingleWeaponDefault, Rifle());
    // Asked for before the first picture is ready. Only the hat may appear, and its small number
    // of shapes tells it from the rifle. The same goes for a release right after a request:
    // nothing may arrive later.
    view.Prepare(ERenderSceneType::Static_SingleHatDefault, RenderHatDisplayData{Data::HatId(1)});
    Settle();
    EXPECT_LT(Shapes(view), 8u) << "the hat";
    EXPECT_EQ(Pictures(), 1u);
    view.Prepare(ERenderSceneType::Static_SingleWeaponDefault, Rifle());
    view.Release();
    Settle();
    EXPECT_EQ(Shown(view), nullptr);
    EXPECT_EQ(Pictures(), 0u);
}

TEST_F(Previews, WeaponsAreDrawnOnceWithTheirModules) {
    auto& plain = Make<WeaponsRenderView>();
    auto& fitted = Make<WeaponsRenderView>();
    plain.Prepare(ERenderSceneType::Dynamic_SingleWeaponDefault, Rifle());
    fitted.Prepare(ERenderSceneType::Dynamic_SingleWeaponDefault, Rifle({Data::ModuleId(1)}));
    Settle();
    EXPECT_GT(Shapes(fitted), Shapes(plain)) << "a suppressor";
    // Although the scene is a dynamic one, a weapon is drawn once: a second later the version is
    // the same. Only the larger window calls for a new picture.
    const std::uint32_t drawn = Shown(plain)->Version();
    world.Run(1);
    EXPECT_EQ(Shown(plain)->Version(), drawn);
    Engine::Device::Info().screenWidth *= 2;
    Engine::Device::Info().screenHeight *= 2;
    world.Run(1);
    EXPECT_EQ(Shown(plain)->Width(), 400) << "as sharp as the larger window";
}

TEST_F(Previews, LiveHeroesOfOneSceneEachHaveTheirOwnPicture) {
    auto& armed = Make<CharactersRenderView>();
    auto& unarmed = Make<CharactersRenderView>();
    armed.Prepare(ERenderSceneType::Dynamic_SingleCharacterDefaultFullBody, Hero(1, 1));
    world.Run(0.1);
    unarmed.Prepare(ERenderSceneType::Dynamic_SingleCharacterDefaultFullBody, Hero(1));
    // Disabled before it was ever drawn, in the scene that the armed hero uses too. That one must
    // still get his picture.
    unarmed.SetEnabled(false);
    world.Run(0.1);
    EXPECT_GT(Shapes(armed), 0u) << "one that isn't drawn yet leaves the others alone";
    unarmed.SetEnabled(true);
    world.Run(0.5);
    EXPECT_GT(Shapes(armed), Shapes(unarmed));
    // Element 13 of the matrix is the height of the shape's position. The texture is asked anew at
    // each call, so two calls with time between them show whether he moves.
    const auto head = [&] {
        return Shown(unarmed)->Drawn()->solids[1].place.m[13];
    };
    const float before = head();
    world.Run(0.5);
    EXPECT_NE(head(), before) << "he breathes";
    EXPECT_EQ(Shown(unarmed)->Width(), 200);
    Engine::Device::Info().screenWidth *= 2;
    Engine::Device::Info().screenHeight *= 2;
    world.Run(0.1);
    EXPECT_EQ(Shown(unarmed)->Width(), 400) << "as sharp as the window, also when it grows";
    // The window has been doubled, so a height of 300 becomes 600 in the texture.
    unarmed.GetComponent<Engine::RectTransform>()->SetSizeDelta({100, 300});
    world.Run(0.1);
    EXPECT_EQ(Shown(unarmed)->Height(), 600) << "nobody is stretched when the layout changes";
    armed.Release();
    unarmed.Release();
    EXPECT_EQ(Pictures(), 0u);
}

// Nothing around him hides where his picture ends.
TEST_F(Previews, WhoPerformsATauntIsSeenFromHisBootsToHisFlag) {
    using enum ERenderSceneType;
    const HeroEmotionData& wave = *HeroEmotionIdExtensions::GetData(Data::HeroEmotionId(4));
    RenderCharacterDisplayData hero = Hero(1);
    hero.options.animation = {true, wave.UIAnimationPoseName()};
    // Set after the line above, which replaces the whole animation and would drop these
    // properties.
    hero.options.animation.specialAnimationProps = wave.SpecialAnimationProps();
    hero.SetOptionalTransformSettings(wave.RenderTransformSettings());
    auto& view = Make<CharactersRenderView>(200, 200);
    for (const ERenderSceneType scene : {Dynamic_EmotionPreview, Dynamic_OfferOneTaunt, Static_OfferOneTaunt}) {
        view.Prepare(scene, hero);
        Settle();
        float lowest = 0, highest = 0; // the picture ends at 1
        // Twenty looks at intervals of 0.1 follow the taunt for 2 in all, as a single one could
        // miss the moment when he reaches highest or lowest.
        for (int i = 0; i < 20; ++i) {
            world.Run(0.1);
            for (const auto& solid : Shown(view)->Drawn()->solids) {
                const auto& seen = (Shown(view)->Drawn()->view * solid.place).m;
                // Half the height that a turned box of unit size covers: the vertical shares of
                // its three axes, added without their signs and halved. Dividing by element 15
                // accounts for the distance. With a centre at 3, a half of 1 and a divisor of 5,
                // the box reaches from 0.4 to 0.8, where the picture ends at -1 and 1.
                const float half = (std::abs(seen[1]) + std::abs(seen[5]) + std::abs(seen[9])) / 2;
                lowest = std::min(lowest, (seen[13] - half) / seen[15]);
                highest = std::max(highest, (seen[13] + half) / seen[15]);
            }
        }
        EXPECT_GT(lowest, -1) << Engine::EnumName(scene);
        EXPECT_LT(highest, 1) << Engine::EnumName(scene);
        // The picture is 2 high in this measure, so he has to fill more than three quarters of it.
        EXPECT_GT(highest - lowest, 1.5f) << Engine::EnumName(scene) << ": he is to be large";
    }
}

TEST_F(Previews, EveryKindOfPreviewHasItsScene) {
    auto& view = Make<StaticRenderView>();
    for (int value = 1; value <= 501; ++value) {
        const auto type = static_cast<ERenderSceneType>(value);
        const std::string_view name = Engine::EnumName(type);
        // The lobby's scene is for three at once: see ZombieModeScreenTest.
        if (name.empty() || type == ERenderSceneType::Dynamic_ZombieLobbyHeroes)
            continue;
        // The number of a scene tells what it shows: heroes below 200, modules from 300 to 399, a
        // hat at 401 and the rifle for the rest. A new scene outside these ranges would be given
        // the rifle. One view serves them all, so it also has to change from one kind to another.
        if (value < 200)
            view.Prepare(type, Hero(2, 2));
        else if (value / 100 == 3)
            view.Prepare(type, RenderModuleDisplayData{Data::ModuleId(3)});
        else if (value == 401)
            view.Prepare(type, RenderHatDisplayData{Data::HatId(2)});
        else
            view.Prepare(type, Rifle());
        Settle();
        EXPECT_GT(Shapes(view), 0u) << name;
    }
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(Previews, LeavingAScreenClearsThem) {
    auto& view = Make<CharactersRenderView>();
    view.Prepare(ERenderSceneType::Dynamic_OperatorSelection, Hero(3));
    world.Run(0.1);
    auto* turn =
        RenderCaptureManager::Instance()->GetSceneInteractionsController<RenderSceneInteractionsCharacterRotate>(
            ERenderSceneType::Dynamic_OperatorSelection);
    ASSERT_TRUE(turn);
    turn->ProcessDrag(30);
    // The drag turns him 10 back past zero, and the angle is kept within a circle: 350, not -10.
    EXPECT_FLOAT_EQ(turn->CircleAngle(), 350);
    EXPECT_TRUE(RenderCaptureManager::Instance()->IsAnyDynamicSceneActive());
    auto* poses = RenderCaptureManager::Instance()->GetSceneDisplayController<CharactersRenderSceneDisplayController>(
        ERenderSceneType::Dynamic_OperatorSelection);
    EXPECT_TRUE(poses->IsCharacterIndexValid(0));
    view.Release();
    // The controller outlives the view's picture, but the place of the released hero must no
    // longer count as valid.
    EXPECT_FALSE(poses->IsCharacterIndexValid(0));
    Open<UI::OptionsScreen>();
    Settle();
    EXPECT_FALSE(RenderCaptureManager::Instance()->IsAnyDynamicSceneActive());
}

} // namespace
