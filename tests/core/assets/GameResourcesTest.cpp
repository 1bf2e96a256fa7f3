/*
 * Checks how requests for one asset share a single load and how its use is counted until the last
 * holder lets go. A request yields an id, its callback is answered during a later step or at once,
 * and Unload with that id gives the use back after a configurable delay. The tests follow the
 * count through the usage text and the order of the answers through a list. Further cases cover
 * refusals, failing callbacks, references to parts of an asset, and the queue that holds delayed
 * releases.
 */
#include "core/assets/AssetFixture.h"
#include "core/startup/LaunchConfig.h"

using namespace Game;
using Engine::AssetReference;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct GameResourcesTest : AssetFixture {
    // Id and reference belong together: Unload needs both, and it resets the id to none.
    struct Holder {
        AsyncRequestId id;
        AssetReference reference;
    };

    // Notes who was answered, and how.
    Holder Load(const std::string& who, const std::string& key) {
        Holder holder{{}, AssetReference(key)};
        loader.LoadSceneObject(holder.id, holder.reference,
                               [this, who](float, ResourceLoadingResult result, Engine::SceneObject* object) {
                                   // The name of the object is added only if there is one, so
                                   // "late Failure" also says that null was passed.
                                   answers.push_back(who + " " + std::string(Engine::EnumName(result)) +
                                                     (object ? " " + object->name : ""));
                               });
        return holder;
    }
    void Unload(Holder& holder) { loader.Unload(holder.id, holder.reference); }
    std::string Usage() { return loader.GenerateAssetReferencesUsageString(); }

    GameResources& loader = *GameResources::Instance();
    std::vector<std::string> answers;
    const std::string noUsage = "[ASSET REFERENCES USAGE DATA]Total assets in use: 0\n";
};

TEST_F(GameResourcesTest, ManyHoldersShareOneLoadAndTheLastOneReleasesIt) {
    // The first request starts the load and the other two join it. The joined ones are answered
    // first, in their order, and the starter last: b, c, a.
    Holder a = Load("a", "hat"), b = Load("b", "hat"), c = Load("c", "hat");
    EXPECT_THAT(answers, IsEmpty());
    // Given up before the load ends, b still gets an answer and still counts as a use until the
    // delay has passed.
    Unload(b);
    EXPECT_TRUE(b.id.IsNone());
    world.Step();
    EXPECT_THAT(answers, ElementsAre("b LoadedAndImmediatelyUnloaded", "c Success hat", "a Success hat"));
    EXPECT_THAT(Usage(), HasSubstr("hat is used 3 times"));
    world.Run(1.1);
    EXPECT_THAT(Usage(), HasSubstr("hat is used 2 times"));
    Unload(a);
    Unload(c);
    // The count goes 3, then 2 once b is released. At 0.9 s a and c are still waiting for release,
    // so d finds the asset loaded and is answered without a step.
    world.Run(0.9);
    Holder d = Load("d", "hat");
    EXPECT_EQ(answers.back(), "d Success hat");
    // Now 1.1 s after their Unload, a and c are gone, and d alone keeps the asset.
    world.Run(0.2);
    EXPECT_THAT(Usage(), HasSubstr("hat is used 1 times"));
    Unload(d);
    world.Run(1.1);
    EXPECT_EQ(Usage(), noUsage);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(GameResourcesTest, FailedRequestsTakeNothingFromOthers) {
    // No asset has this key yet, so the shared load fails for all three; the one that gave up is
    // told so rather than of the failure.
    Holder lost = Load("lost", "later"), late = Load("late", "later"), gone = Load("gone", "later");
    Unload(gone);
    world.Step();
    EXPECT_THAT(answers, ElementsAre("late Failure", "gone LoadedAndImmediatelyUnloaded", "lost Failure"));
    EXPECT_THAT(world.Errors(), Contains(HasSubstr("bad result (status is Failed, result is NULL)")));
    Configure("_unloadDelay", 0.0f);
    // From here on the key can be loaded, and a new request succeeds despite the earlier failure.
    Template("later");
    Holder good = Load("good", "later");
    world.Step();
    // Failed requests hold no use. Unloading them clears their ids but must leave the count of
    // good at 1.
    Unload(lost);
    Unload(late);
    EXPECT_TRUE(lost.id.IsNone());
    EXPECT_THAT(Usage(), HasSubstr("later is used 1 times"));
    // Two holders with the same id stand for one use; handing in both still ends at zero.
    Holder copy = good;
    Unload(good);
    Unload(copy);
    EXPECT_EQ(Usage(), noUsage);
}

TEST_F(GameResourcesTest, RefusedReferencesAnswerAtOnce) {
    // A refusal is answered inside the call and leaves no id, so there is nothing to unload.
    EXPECT_TRUE(Load("none", "").id.IsNone());
    EXPECT_THAT(world.Errors(), ElementsAre("Game resource load failed (SceneObject): asset reference is invalid"));
    // The whitelist matters once the launch parameters say that this is a server: "hat" is on it
    // and loads, "flag" is Restricted.
    Configure("_serverAssetsWhitelist", std::vector{AssetReference("hat")});
    auto& server = static_cast<LaunchParamsData&>(Engine::Assets::Keep(std::make_unique<LaunchParamsData>()));
    server.Data().server = true;
    LaunchParams::Init(server);
    Load("allowed", "hat");
    EXPECT_TRUE(Load("forbidden", "flag").id.IsNone());
    world.Step();
    // "forbidden" comes before "allowed" although it was asked later, because refusals do not wait
    // for the step.
    EXPECT_THAT(answers, ElementsAre("none Failure", "forbidden Restricted", "allowed Success hat"));
}

TEST_F(GameResourcesTest, CallbackThatFailsOrUnloadsLeavesTheOthersServed) {
    Configure("_unloadDelay", 0.0f);
    AsyncRequestId id;
    const AssetReference hatReference("hat");
    // A request without a callback is allowed and counts as a use like others.
    loader.LoadSceneObject(id, hatReference, {});
    AsyncRequestId second;
    loader.LoadSceneObject(second, hatReference, [&](float, ResourceLoadingResult, Engine::SceneObject*) {
        // Gives its own use back in the middle of the round of answers, then throws. The third
        // request must still be served, and the error is reported once.
        loader.Unload(second, hatReference);
        throw std::runtime_error("broken");
    });
    Load("third", "hat");
    world.Step();
    EXPECT_THAT(answers, ElementsAre("third Success hat"));
    EXPECT_THAT(world.Errors(), ElementsAre(HasSubstr("broken")));
    // Three requests less the one unloaded in its callback; with a delay of 0 the release is
    // already done.
    EXPECT_THAT(Usage(), HasSubstr("hat is used 2 times"));
}

TEST_F(GameResourcesTest, AssetsAreFoundWhereTheReferencePoints) {
    std::vector<const Engine::Object*> found;
    std::vector<ResourceLoadingResult> results;
    const auto note = [&](float, ResourceLoadingResult result, const Engine::Object* object) {
        found.push_back(object);
        results.push_back(result);
    };
    AsyncRequestId ids[8];
    loader.LoadSprite(ids[0], AssetReference("hat"), note);
    loader.LoadSprite(ids[1], AssetReference("icons", "gold"), note);
    loader.LoadSprite(ids[2], Engine::AssetReferenceAtlasedSprite("icons", "silver"), note);
    loader.LoadSprite(ids[3], Engine::AssetReferenceSprite("hatSprite", "x"), note);
    loader.LoadTexture(ids[4], AssetReference("skin"), note);
    loader.LoadTexture(ids[5], Engine::AssetReferenceTexture2D("paint"), note);
    // The key exists but yields no texture.
    loader.LoadTexture(ids[6], AssetReference("empty"), note);
    world.Step();
    // Asked after the step, so it is answered at once from the loaded asset and comes last in the
    // list.
    loader.LoadTextureFromAnySource(ids[7], AssetReference("hat"), note);
    const Engine::Object* gold = Engine::Assets::Load("gold");
    // The second request for the atlas was answered before the first one, which started the loading.
    EXPECT_THAT(found, ElementsAre(hat, nullptr, gold, hat, texture, texture, nullptr, texture));
    // Success with null is possible: the atlas was loaded but has no "silver". Callbacks have to
    // check the object as well as the result.
    EXPECT_THAT(results, testing::Each(ResourceLoadingResult::Success));
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(GameResourcesTest, ReleasesKeepTheirOrderWhenTheQueueGrows) {
    std::vector<AssetReference> references;
    // The list is complete before the queue is filled, because the queue hands back the addresses
    // of these entries and a growing vector would move them.
    for (int i = 0; i < 700; ++i)
        references.emplace_back(std::to_string(i));
    GameResources::UnloadQueue queue;
    std::size_t in = 0, out = 0;
    const auto take = [&] {
        EXPECT_EQ(queue.NextTimeValue(), static_cast<float>(out));
        EXPECT_EQ(queue.Dequeue(), &references[out++]);
    };
    for (; in < 200; ++in)
        queue.Enqueue(references[in], static_cast<float>(in));
    // Taking 150 out leaves 50, so the queue has to grow while its front is no longer the first
    // entry ever put in.
    while (out < 150)
        take();
    for (; in < 700; ++in)
        queue.Enqueue(references[in], static_cast<float>(in));
    // Freed places are used again: 50 held and 250 more fill the 300, one extension makes room for
    // 600, and the most ever held is 550.
    EXPECT_THAT(world.Warnings(), ElementsAre("Unload queue is too small (300), extending by 300"));
    while (out < 700)
        take();
    EXPECT_EQ(queue.GenerateStatusString(), "[UNLOAD QUEUE STATUS] unload queue is empty\n");
}

} // namespace
