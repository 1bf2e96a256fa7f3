/*
 * Drives an image wrapper and a texture loader through requests that overlap, fail, come up empty
 * or outlive their owner. Calls only start a load; answers come when the test world steps, unless
 * the asset is still held from before, in which case they come within the call. The wrapper tests
 * read a log of what the target was told to do, the texture tests read the properties of the
 * renderers. Both rely on the assets that the shared fixture registers under keys such as "hat",
 * "flag" and "skin".
 */
#include "core/assets/AssetReferenceWrapper.h"
#include "config/patch/DataUpdateManager.h"
#include "core/assets/AssetFixture.h"
#include "core/assets/AsynchronousTextureLoader.h"
#include "engine/graphics/Material.h"

using namespace Game;
using namespace Game::Addressables;
using Engine::AssetReference;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Plays every role the wrapper talks to, so calls to the group and the spinner land in one string
// and their order can be compared.
struct Image : Engine::Component, IImageTarget, ICanvasGroup, ILoadingSpinner {
    Engine::Sprite* ShownAsset() const override { return sprite; }
    void ShowAsset(Engine::Sprite* asset) override { sprite = asset; }
    void SetActive(bool on, bool immediately, bool) override {
        seen += on ? (immediately ? "shown " : "fades in ") : "hidden ";
    }
    bool IsBusy() const override { return false; }
    void Show() override { seen += "waits "; }
    void Hide() override { seen += "ready "; }

    Engine::Sprite* sprite = nullptr;
    std::string seen;
};

struct AssetReferenceWrapperTest : AssetFixture {
    // Forgets earlier calls first, so that seen holds just what this step caused.
    void Step(double seconds = 0.015) {
        image.seen.clear();
        world.Step(seconds);
    }

    Image& image = Engine::SceneObject::Create("Image").AddComponent<Image>();
    std::vector<std::string> answers;
    std::unique_ptr<AssetReferenceWrapper> wrapper = AssetReferenceWrapper::CreateDefaultImageWrapper(
        &image, {}, &image, &image, &image,
        [this](const AssetReference& reference, ResourceLoadingResult result, Engine::Sprite*) {
            answers.push_back(reference.AssetGuid() + " " + std::string(Engine::EnumName(result)));
        });
};

TEST_F(AssetReferenceWrapperTest, ImageShowsOnlyTheNewestAssetAndFadesInWhenSlow) {
    // The repeated "hat" adds nothing to the log: two references give two "hidden waits " pairs,
    // not three.
    wrapper->SetAssetReference(AssetReference("flag"));
    wrapper->SetAssetReference(AssetReference("hat"));
    wrapper->SetAssetReference(AssetReference("hat"));
    EXPECT_EQ(image.seen, "hidden waits hidden waits ");
    // One long frame of 0.2 s makes the load count as slow, so the sprite fades in instead of
    // appearing at once.
    Step(0.2);
    // The overtaken request is still answered, with a result that tells it apart from a success,
    // and its sprite is not shown.
    EXPECT_THAT(answers, ElementsAre("flag LoadedAndImmediatelyUnloaded", "hat Success"));
    EXPECT_EQ(image.sprite, hat);
    EXPECT_EQ(image.seen, "fades in ready ");

    image.seen.clear();
    // "flag" was given up less than the unload delay ago and is still in memory, so waiting and
    // showing both happen inside this call and without a fade.
    wrapper->SetAssetReference(AssetReference("flag"));
    EXPECT_EQ(image.seen, "hidden waits shown ready ");
    wrapper->Dispose();
    EXPECT_EQ(image.sprite, nullptr);
    // Releases are delayed; after 1.1 s both assets must have been given back.
    world.Run(1.1);
    EXPECT_THAT(GameResources::Instance()->GenerateAssetReferencesUsageString(), HasSubstr("in use: 0"));
    EXPECT_THAT(world.Errors(), IsEmpty());
}

// With nothing to load there is no wait and no answer, but a sprite that came from elsewhere is
// removed all the same.
TEST_F(AssetReferenceWrapperTest, EmptyReferenceClearsWhatTheImageShowedBefore) {
    image.sprite = hat;
    wrapper->SetAssetReference({});
    EXPECT_EQ(image.sprite, nullptr);
    EXPECT_EQ(image.seen, "hidden ");
    EXPECT_THAT(answers, IsEmpty());
}

// The request outlives the wrapper that made it: its end must reach neither the image nor the
// callback, and the asset must still be released.
TEST_F(AssetReferenceWrapperTest, WrapperMayGoWhileItsAssetLoads) {
    wrapper->SetAssetReference(AssetReference("hat"));
    wrapper.reset();
    world.Run(1.2);
    EXPECT_THAT(answers, IsEmpty());
    EXPECT_EQ(image.sprite, nullptr);
    EXPECT_THAT(GameResources::Instance()->GenerateAssetReferencesUsageString(), HasSubstr("in use: 0"));
}

TEST_F(AssetReferenceWrapperTest, DiagnosticsFollowTheDeviceSettingsWhileTheGameRuns) {
    AddressablesAnalyzer& analyzer = AddressablesAnalyzer::Instance();
    EXPECT_EQ(wrapper->InstanceId(), 0u);
    Configure("_unloadDelay", 0.0f);
    auto& config = AddressablesConfig::Instance();
    // The settings are a structure inside the config, so two lookups are chained: field.In gives
    // the address of the structure, and the inner field's In gives the address of the value within
    // it.
    const Engine::Field& field = *AddressablesConfig::StaticType.FindField("_analyzerLogSettings");
    const Engine::Type& settings = *field.type;
    *static_cast<bool*>(settings.FindField("_accumulateLogData")->In(field.In(&config))) = true;
    *static_cast<AddressablesAnalyzer::LogLevel*>(settings.FindField("_logLevel")->In(field.In(&config))) =
        AddressablesAnalyzer::LogLevel::Warning;
    // Writing the fields alone is not enough; the analyzer takes up the settings when a patch is
    // reported as applied.
    DataUpdateManager::OnPatchApplied().Raise();

    wrapper->SetAssetReference(AssetReference("hat"));
    world.Step();
    // Wrapper ids count from 0 and request ids from 1, which is why the log line below reads "0:
    // ... assigned 1 request id".
    EXPECT_THAT(analyzer.Wrappers().at(0), HasSubstr("Image"));
    EXPECT_EQ(analyzer.RequestsByWrapper().at(0).size(), 1u);
    EXPECT_EQ(analyzer.ReportsByRequest().at(AsyncRequestId{1}).back().operationType,
              AddressablesAnalyzer::OperationType::LoadingFinished);
    EXPECT_THAT(world.Warnings(),
                Contains("[ADDRESSABLES][AsyncRequestIdAssing] 0: GameResources::LoadObject - assigned 1 request id"));

    *static_cast<bool*>(settings.FindField("_accumulateLogData")->In(field.In(&config))) = false;
    // Switching accumulation off also drops the reports gathered so far.
    DataUpdateManager::OnPatchApplied().Raise();
    EXPECT_THAT(analyzer.ReportsByRequest(), IsEmpty());
}

struct TextureLoaderTest : AssetFixture {
    TextureLoaderTest() {
        // One renderer has a texture under this name in its material, the other has none, so a
        // default to return to exists for the first alone.
        plain.properties.SetTexture("_SkinTex", &bare);
        shown.sharedMaterial = &plain;
        other.sharedMaterial = &Engine::ConfigAsset::Create<Engine::Material>();
    }

    Engine::Texture* Shown(const Engine::Renderer& renderer) {
        return renderer.CurrentProperties().GetTexture("_SkinTex");
    }

    Engine::Texture& bare = Asset<Engine::Texture>("bare");
    Engine::Material& plain = Engine::ConfigAsset::Create<Engine::Material>();
    Engine::Renderer& shown = Engine::SceneObject::Create("Body").AddComponent<Engine::Renderer>();
    Engine::Renderer& other = Engine::SceneObject::Create("Glass").AddComponent<Engine::Renderer>();
};

TEST_F(TextureLoaderTest, SkinIsPutOnAndTakenOffAgain) {
    AsynchronousTextureLoader loader(ShaderFieldName::_SkinTex, {&shown, &other}, AssetReference("missing", "part"));
    std::vector<ResourceLoadingResult> results;
    loader.OnTextureLoadingFinished.Add([&](std::string_view, ResourceLoadingResult result, Engine::Texture*,
                                            const auto&) { results.push_back(result); });
    // A failed load leaves the texture of the material in view.
    loader.Load(&shown);
    EXPECT_TRUE(loader.IsTextureLoading());
    world.Step();
    EXPECT_FALSE(loader.IsTextureLoading());
    EXPECT_EQ(Shown(shown), &bare);

    loader.SetTextureReference(AssetReference("empty"));
    loader.Load(&shown);
    // The reference changes while "empty" is still loading, so that request ends as
    // LoadedAndImmediatelyUnloaded and "skin" wins.
    loader.SetTextureReference(AssetReference("skin"));
    loader.Load(&shown);
    world.Step();
    EXPECT_THAT(results,
                ElementsAre(ResourceLoadingResult::Failure, ResourceLoadingResult::LoadedAndImmediatelyUnloaded,
                            ResourceLoadingResult::Success));
    EXPECT_EQ(loader.LoadedTexture(), texture);
    EXPECT_EQ(Shown(shown), texture);
    EXPECT_EQ(Shown(other), nullptr);
    // The skin lies on the renderer; the material, which other renderers may share, keeps its own
    // texture.
    EXPECT_EQ(plain.properties.GetTexture("_SkinTex"), &bare);

    loader.RestoreDefaultVisuals();
    EXPECT_EQ(Shown(shown), &bare);
    // Restoring also brings back the reference given at construction. The comparison holds
    // although that one named a part as well.
    EXPECT_EQ(loader.TextureReference(), AssetReference("missing"));
}

} // namespace
