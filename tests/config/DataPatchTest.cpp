/*
 * Checks that data patches carry the whole configuration and that applying one succeeds completely
 * or changes nothing. Most tests write the current configuration to bytes, alter objects in
 * memory, apply a patch and compare the bytes again. Others build patches by hand, byte by byte,
 * to reach new records, unknown classes and damage. DataUpdateManager gives access to the patches:
 * ApplyPatch just applies one, HandleNewVersion also stores it with its digest, and TryApplySave
 * applies what was stored. The configuration is shared through singletons, so each test sets up
 * its own TestWorld before it touches them.
 */
#include "engine/TestWorld.h"

#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataPatchImpl.h"
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/DataUpdateManager.h"
#include "config/patch/PatchCodec.h"
#include "config/patch/PatchTables.h"
#include "config/settings/VersionsConfig.h"
#include "content/battle/GameplayConfig.h"
#include "content/cosmetics/AvatarData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/LanguageData.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/base/Bytes.h"
#include "engine/base/Format.h"
#include "engine/base/Gzip.h"
#include "engine/device/Preferences.h"
#include "progression/schedule/ScheduleConfig.h"
#include "session/MatchInfo.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <set>
#include <stdexcept>
#include <tuple>

using Game::DataPatchImpl;
using Game::DataUpdateManager;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

using Bytes = std::vector<std::uint8_t>;

// Uncompressed bytes of the configuration as it is now. Comparing two such results is how the
// tests tell whether anything changed.
Bytes Configuration() {
    return DataPatchImpl::Write(DataPatchImpl::MASTER_PATCH_SHA1);
}
// ApplyPatch and HandleNewVersion expect compressed data, so bodies built here go through this
// first.
Bytes Packed(const Bytes& body) {
    return Engine::Compress(body.data(), body.size());
}
// How a patch begins that fits any master configuration.
Bytes Start() {
    // The format number goes first, low byte first.
    const auto format = static_cast<std::uint32_t>(DataPatchImpl::FORMAT_VERSION);
    return {static_cast<std::uint8_t>(format), static_cast<std::uint8_t>(format >> 8), 0, 0, 0};
}
// Without any section, but with one object.
Bytes Body(const Bytes& object) {
    Bytes body = Start();
    // Each section that is left out takes one zero byte, and there are 95 of them. The hand-made
    // patches below rely on the same count: 37 + 1 + 57 and 29 + 1 + 65. A new section changes all
    // these numbers.
    body.resize(body.size() + 95);
    // The number of objects, as four bytes with the lowest first.
    body.insert(body.end(), {1, 0, 0, 0});
    body.insert(body.end(), object.begin(), object.end());
    return body;
}
// The id has to exist, because the result is dereferenced without a check.
Game::WeaponData& Weapon(int id) {
    return *Game::WeaponIdExtensions::GetData(Data::WeaponId(id));
}

TEST(DataPatchTest, PatchPutsTheWholeConfigurationBack) {
    TestWorld world;
    const Bytes shipped = Configuration();
    ASSERT_THAT(world.Errors(), IsEmpty());
    auto& collection = Game::WeaponsDataCollection::Instance();
    // Kept as an address: the patch has to lead back to the very same asset, not to an equal copy.
    const auto* asset = Weapon(1).asset;
    ASSERT_TRUE(asset);

    // Damages one thing of each sort: an emptied list, a reference to another asset, a changed id,
    // a shortened collection and a flag in a singleton.
    Weapon(1).upgrades.clear();
    Weapon(1).asset = Weapon(2).asset;
    Weapon(2).id = 77;
    collection.elements.resize(3);
    // The elements were changed directly, so lookups cached earlier no longer match them.
    collection.ResetCache();
    Game::GameplayConfig::Instance().isFriendlyFireEnabled = true;
    int raised = 0;
    DataUpdateManager::OnPatchApplied().Add([&raised] { ++raised; });
    ASSERT_TRUE(DataUpdateManager::dataPatch().ApplyPatch(Packed(shipped))) << testing::PrintToString(world.Errors());

    EXPECT_EQ(raised, 1);
    EXPECT_EQ(Weapon(1).asset, asset);
    EXPECT_EQ(Weapon(2).WeaponId().Value(), 2);
    EXPECT_FALSE(Game::GameplayConfig::Instance().isFriendlyFireEnabled);
    EXPECT_EQ(Configuration(), shipped);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST(DataPatchTest, EverythingThatPatchesOverwriteIsShipped) {
    TestWorld world;
    const auto sections = Game::PatchTables::ClassesOf(Game::PatchTables::Sections());
    // A null stands for a section whose class wasn't found, and the loop below would dereference
    // it.
    ASSERT_THAT(sections, Not(Contains(nullptr)));
    for (const Engine::Type* type : sections)
        if (type->IsA(Data::AbstractDataCollection::StaticType))
            EXPECT_TRUE(Data::AbstractDataCollection::GetInstanceByStorageType(*type)) << type->name;
        else
            EXPECT_TRUE(Utils::ScriptableSingletonsStorage::Instance().Find(*type)) << type->name;

    auto& objects = Utils::DataPatchObjectDatabase::Instance();
    objects.RefreshData();
    std::set<std::string_view> shipped;
    for (const Engine::ConfigAsset* asset : objects.GetConfigAssets([](const auto&) { return true; }))
        shipped.insert(asset->GetType().name);
    // The calendar leads to the very tab of an event instead, but newer configuration may have them.
    shipped.insert({"Game::ActivateDanceBattleEventScreenAction", "Game::ActivateEasterEventScreenAction"});
    // The table has empty names as well, and these need no asset.
    for (const std::string_view name : Game::PatchTables::Types())
        EXPECT_TRUE(name.empty() || shipped.contains(name)) << name;
}

// A patch of a server that has everything loaded fits a client that has just started, and the other way round.
TEST(DataPatchTest, PatchIsTheSameWhateverIsLoaded) {
    TestWorld world;
    const Bytes early = Configuration();
    Bytes late;
    {
        // A nested world with one more asset loaded. The bytes must not depend on that, or a patch
        // made by one process would name records differently from another.
        TestWorld other;
        ASSERT_TRUE(Engine::Assets::Load("ui/BannerRotation"));
        late = Configuration();
    }
    EXPECT_EQ(early, late);
    TestWorld third;
    EXPECT_TRUE(DataUpdateManager::dataPatch().ApplyPatch(Packed(late))) << testing::PrintToString(third.Errors());
}

// Screens and matches have pointers to records inside the configuration.
TEST(DataPatchTest, WhatAPatchReplacesOutlivesIt) {
    TestWorld world;
    const Bytes shipped = Configuration();
    const auto* upgrade = &Weapon(1).upgrades.at(0);
    const auto* other = &Weapon(2).upgrades.at(0);
    const int score = upgrade->gearScore;
    // Makes the list of weapon 1 differ from the patch, so that it gets replaced, while that of
    // weapon 2 stays equal. The old pointer must then still read score + 1, and the new list holds
    // score.
    Weapon(1).upgrades.at(0).gearScore = score + 1;

    ASSERT_TRUE(DataUpdateManager::dataPatch().ApplyPatch(Packed(shipped)));
    EXPECT_EQ(upgrade->gearScore, score + 1);
    EXPECT_EQ(Weapon(1).upgrades.at(0).gearScore, score);
    EXPECT_EQ(&Weapon(2).upgrades.at(0), other) << "a list that stays the same is left alone";
}

// What a player starts with is the same before and after.
TEST(DataPatchTest, LoadoutsOutliveAPatch) {
    TestWorld world;
    // Boils the presets of a generated match down to plain numbers, so that they can be compared
    // across the patch without holding on to records.
    const auto presets = [] {
        Game::MatchInfo match;
        match.Players.resize(1);
        std::vector<int> levels;
        const auto filled = Game::MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(match);
        for (const auto& preset : filled.Players[0].Presets)
            levels.insert(levels.end(), {preset.Hero.Level, preset.Hero.SkinId, preset.PrimaryWeapon.Level,
                                         preset.SecondaryWeapon.Level, preset.FirstAbility.Id});
        return levels;
    };
    const std::vector<int> before = presets();
    // Guards against comparing two results that were never filled.
    ASSERT_GT(before.at(0), 0);
    ASSERT_TRUE(DataUpdateManager::dataPatch().ApplyPatch(DataUpdateManager::dataPatch().Create()));
    EXPECT_EQ(presets(), before);
}

TEST(DataPatchTest, PatchBringsNewRecordsAndFillsThemLater) {
    TestWorld world;
    Bytes body = Start();
    const auto add = [&body](const Bytes& bytes) {
        body.insert(body.end(), bytes.begin(), bytes.end());
    };
    // The 37 sections before the avatar frames are left out.
    add(Bytes(37));
    // The avatar frames: one new record, named twice, and one that is missing.
    add({1, 0, 0, 3, 0, 0, 0, 1, 1, 12, 0, 0, 0, 20, 1, 1, 12, 0, 0, 0, 20, 1, 0});
    // The 57 sections after them are left out too.
    add(Bytes(57));
    // One object follows: number 12, class 90, a name of three letters, then the id 0x39, 5, 0, 0,
    // which is 0x0539 or 1337, and later the maximum level 10. The section above has already named
    // number 12, so the record has to exist before its contents are read.
    add({1, 0, 0, 0, 12, 0, 0, 0, 90, 3, 'n', 'e', 'w', 0x39, 5, 0, 0, 0, 10, 0, 0, 0, 3, 0, 0, 0, 0});
    ASSERT_TRUE(DataUpdateManager::dataPatch().ApplyPatch(Packed(body))) << testing::PrintToString(world.Errors());

    const auto* frame = Game::AvatarFrameDataIdExtensions::GetData(Data::AvatarFrameDataId(1337));
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->name, "new");
    EXPECT_EQ(frame->maxLevel, 10);
    // Both mentions of number 12 must give one and the same record, and the missing one stays as a
    // null element. The cast just matches the element type of the collection.
    auto* known = const_cast<Game::AvatarFrameData*>(frame);
    EXPECT_THAT(Game::AvatarFrameDataCollection::Instance().elements, ElementsAre(known, known, nullptr));
}

// The schedule is read before the collections, and names a record without its class.
TEST(DataPatchTest, WhatIsNewIsScheduledInOnePatchOrInTwo) {
    TestWorld world;
    auto& schedule = Game::ScheduleConfig::Instance().schedule;
    const auto isOfPass = [](const Game::Schedule::Entry& entry) {
        return entry.schedulable && entry.schedulable->GetType().IsA(Game::BattlePass::StaticType);
    };
    const auto entry = std::ranges::find_if(schedule, isOfPass);
    ASSERT_NE(entry, schedule.end());
    const auto* pass = entry->schedulable;
    // As if the pass was an asset that only the server has.
    const auto renumbered = [pass](Bytes bytes) {
        // Replaces each occurrence of the pass's number by 12, which the client doesn't know, so
        // the pass looks new to it. The search runs over raw bytes at any offset and goes on
        // behind each replacement. The bytes are taken by value, so the caller's stay as they are.
        const std::int32_t known = Utils::DataPatchObjectDatabase::Instance().GetObjectId(pass), strange = 12;
        const auto* number = reinterpret_cast<const std::uint8_t*>(&known);
        for (auto at = bytes.begin(); (at = std::search(at, bytes.end(), number, number + 4)) != bytes.end(); at += 4)
            std::memcpy(&*at, &strange, 4);
        return Packed(bytes);
    };
    const Bytes whole = renumbered(Configuration());
    Utils::PatchWriter entries(Utils::DataPatchObjectDatabase::Instance());
    // Writes the schedule alone, to build a patch that names the pass without bringing it.
    entries.WriteFields(Game::ScheduleConfig::StaticType, &Game::ScheduleConfig::Instance());
    Bytes entriesAlone = Start();
    entriesAlone.resize(entriesAlone.size() + 29);
    entriesAlone.push_back(1);
    entriesAlone.insert(entriesAlone.end(), entries.out.Bytes().begin(), entries.out.Bytes().end());
    // 65 more sections are left out, and the last four zero bytes say that no objects follow.
    entriesAlone.resize(entriesAlone.size() + 65 + 4);
    const Bytes withoutRecord = renumbered(entriesAlone);
    // From here on the pass is still in its collection but no longer scheduled. The patches made
    // above already hold the entry, so this has to come after them.
    std::erase_if(schedule, [pass](const auto& one) { return one.schedulable == pass; });
    const Bytes withoutEntry = renumbered(Configuration());

    // Everything at once, the record first and its entry later, and an entry that is taken away
    // and comes back.
    const std::vector<Bytes> ways[] = {{whole}, {withoutEntry, whole}, {whole, withoutEntry, whole}};
    for (const std::vector<Bytes>& patches : ways) {
        TestWorld client;
        const Bytes before = Configuration();
        // The entry names number 12 without a record for it, so the patch is refused as a whole
        // and the configuration stays byte for byte the same.
        EXPECT_FALSE(DataUpdateManager::dataPatch().ApplyPatch(withoutRecord));
        EXPECT_EQ(Configuration(), before);
        EXPECT_THAT(client.Errors(), ElementsAre(HasSubstr("record 12 is scheduled, but isn't there")));
        client.ForgetLog();
        for (const Bytes& patch : patches)
            EXPECT_TRUE(DataUpdateManager::dataPatch().ApplyPatch(patch));
        EXPECT_THAT(client.Errors(), IsEmpty());
        const auto& scheduled = Game::ScheduleConfig::Instance().schedule;
        const auto fresh = std::ranges::find_if(scheduled, isOfPass);
        ASSERT_NE(fresh, scheduled.end());
        // Names are compared because the client has made a record of its own. The schedule and the
        // collection must still share that one pointer.
        EXPECT_EQ(fresh->schedulable->name, pass->name);
        EXPECT_THAT(Game::BattlePassDataCollection::Instance().elements, Contains(fresh->schedulable));
    }
}

TEST(DataPatchTest, DamagedPatchChangesNothing) {
    TestWorld world;
    const Bytes shipped = Configuration();
    Weapon(1).grade = 9; // so that a patch that takes effect would show
    const Bytes before = Configuration();
    const std::string digest = DataUpdateManager::dataPatch().SavedSha1();

    std::vector<std::pair<Bytes, std::string>> cases;
    // Cuts the patch off at every twentieth of its length, starting with nothing at all. The
    // reason is left empty because it depends on where the cut falls.
    for (std::size_t share = 0; share < 20; ++share)
        cases.emplace_back(Bytes(shipped.begin(), shipped.begin() + static_cast<long>(shipped.size() * share / 20)),
                           "");
    const auto changed = [&](std::size_t at, std::uint8_t value) {
        Bytes bytes = shipped;
        bytes[at] = value;
        return bytes;
    };
    cases.emplace_back(changed(0, 1), "its format is ");
    cases.emplace_back(changed(6, 'x'), "it was made for another master configuration");
    // Number 5 is of class 96, which doesn't exist. The next case has the valid class 90, but its
    // number belongs to no known record and no section announces it as new.
    cases.emplace_back(Body({5, 0, 0, 0, 96, 0}), "object 5 is of unknown class 96");
    cases.emplace_back(Body({5, 0, 0, 0, 90, 0, 5, 0, 0, 0, 0, 10, 0, 0, 0, 3, 0, 0, 0, 0}),
                       "there is no Game::AvatarFrameData with the number 5");
    for (const auto& [bytes, reason] : cases) {
        world.ForgetLog();
        EXPECT_FALSE(DataUpdateManager::dataPatch().HandleNewVersion("new", Packed(bytes)));
        EXPECT_THAT(world.Errors(), Contains(HasSubstr("Error in applying patch patch: " + reason)));
        ASSERT_EQ(Configuration(), before);
    }
    // These bytes aren't compressed data at all, so this fails before any patch is read.
    EXPECT_FALSE(DataUpdateManager::dataPatch().HandleNewVersion("new", Bytes{1, 2, 3}));
    const Bytes packed = Packed(shipped);
    // Flips a single bit at about ten places of the compressed data, beginning at byte 20.
    for (std::size_t at = 20; at < packed.size(); at += packed.size() / 10) {
        Bytes damaged = packed;
        damaged[at] ^= 0x10;
        if (Engine::Decompress(damaged.data(), damaged.size(), 2 * shipped.size()) == shipped)
            continue; // it refers to the same bytes in another place
        EXPECT_FALSE(DataUpdateManager::dataPatch().HandleNewVersion("new", damaged)) << at;
        ASSERT_EQ(Configuration(), before);
    }
    // An object without a type is passed over, and so is what follows the last one.
    EXPECT_TRUE(DataUpdateManager::dataPatch().ApplyPatch(Packed(Body({5, 0, 0, 0, 255, 1, 'x', 0}))));
    // Nothing but the grade set above differs from the shipped data, and it must survive even the
    // patch that succeeds.
    EXPECT_EQ(Configuration(), before);
    // ApplyPatch alone doesn't touch the saved digest, and the refused versions must not have left
    // theirs.
    EXPECT_EQ(DataUpdateManager::dataPatch().SavedSha1(), digest);
}

TEST(DataPatchTest, StoredPatchIsAppliedAtTheNextStartOfTheSameBuild) {
    TestWorld world;
    Weapon(1).grade = 9;
    const Bytes patch = DataUpdateManager::dataPatch().Create();
    // The patch holds grade 9, so going back to 1 makes its effect visible.
    Weapon(1).grade = 1;
    ASSERT_TRUE(DataUpdateManager::dataPatch().HandleNewVersion("0123", patch));
    EXPECT_EQ(DataUpdateManager::dataPatch().SavedSha1(), "0123");

    // Stands in for a restart: memory has the old value again, and grade 9 can come from the
    // stored file alone.
    Weapon(1).grade = 1;
    DataUpdateManager::dataPatch().TryApplySave();
    EXPECT_EQ(Weapon(1).grade, 9);

    // With another content it counts no longer.
    const std::string key = Engine::Format("PREFS_GAME_VERSION_patch_{0}", DataPatchImpl::FORMAT_VERSION);
    const std::string contentKey = Engine::Format("PREFS_CONTENT_patch_{0}", DataPatchImpl::FORMAT_VERSION);
    EXPECT_EQ(Engine::Preferences::GetString(key), "2022011014");
    const std::string content = Engine::Preferences::GetString(contentKey);
    // Some builds store no digest of the content, and some store it behind the version.
    const std::tuple<std::string, std::string, bool> cases[] = {
        {"earlier", content, false},         {"2022011014", "", true},        {"2022011014", "other", false},
        {"2022011014-" + content, "", true}, {"2022011014-other", "", false}, {"2022011014", content, true}};
    // The stored file stays the same, and just the two preferences vary. A wrong version or
    // content makes the digest fall back to the shipped one. The last case has to be a good one,
    // since the part below needs the file to count as valid again.
    for (const auto& [version, digest, isGood] : cases) {
        Engine::Preferences::SetString(key, version);
        Engine::Preferences::SetString(contentKey, digest);
        EXPECT_EQ(DataUpdateManager::dataPatch().SavedSha1(),
                  isGood ? "0123" : Game::VersionsConfig::Instance().patchSha1)
            << version << " " << digest;
    }

    // A file that became unusable is forgotten, and so is its digest.
    const std::string rubbish = "rubbish";
    Engine::Storage::Write("patch.bin", rubbish.data(), rubbish.size());
    DataUpdateManager::dataPatch().TryApplySave();
    // The unusable file changes nothing in memory, so the grade is still the one from the earlier
    // patch.
    EXPECT_EQ(Weapon(1).grade, 9);
    EXPECT_EQ(DataUpdateManager::dataPatch().SavedSha1(), Game::VersionsConfig::Instance().patchSha1);
    EXPECT_FALSE(Engine::Storage::Exists("patch.bin"));
}

TEST(DataPatchTest, NeitherAFailingHandlerNorAFullDiskUndoesThePatch) {
    TestWorld world;
    Weapon(1).grade = 9;
    const Bytes patch = DataUpdateManager::dataPatch().Create();
    Weapon(1).grade = 1;
    bool isSecondCalled = false;
    // Handlers run in the order they were added, and an exception keeps the later ones from being
    // called. The patch is in effect by then and stays so.
    DataUpdateManager::OnPatchApplied().Add([] { throw std::runtime_error("no"); });
    DataUpdateManager::OnPatchApplied().Add([&] { isSecondCalled = true; });
    // Nothing can be written where a folder lies.
    std::filesystem::create_directories(Engine::Storage::Folder() + "/patch.bin/folder");

    EXPECT_TRUE(DataUpdateManager::dataPatch().HandleNewVersion("0123", patch));
    EXPECT_EQ(Weapon(1).grade, 9);
    EXPECT_FALSE(isSecondCalled);
    EXPECT_THAT(world.Errors(), Contains("Failed to process patch applied event\nno"));
    // The patch works for this run but couldn't be stored, so its digest must not be reported as
    // saved. Otherwise the next start would claim a patch it doesn't have.
    EXPECT_EQ(DataUpdateManager::dataPatch().SavedSha1(), Game::VersionsConfig::Instance().patchSha1);
}

TEST(DataPatchTest, TextPatchesReplaceTextsAndCanHoldTheDifferenceAlone) {
    TestWorld world;
    auto& patch = DataUpdateManager::localizationPatches(Meta::Language::English);
    const std::string key = "weapon_rifle_name";
    const std::int32_t hash = Game::LocalizationData(key).keyHash;
    Engine::ByteWriter body;
    // A text patch is a number of entries, then the hash of a key and its text for each.
    body.Write(std::int32_t{1});
    body.Write(hash);
    body.WriteText("Boomstick");
    const Bytes changed = Packed(body.Bytes());

    // Taken before any text is replaced, so it holds the shipped texts.
    const Bytes whole = patch.Create();
    const auto difference = patch.ExportDifferencePatch(whole);
    ASSERT_TRUE(difference);
    // Compared with itself nothing differs, and what is left is an entry count of zero in four
    // bytes.
    EXPECT_EQ(Engine::Decompress(difference->data(), difference->size(), 100), Bytes(4));
    // The other one has another text for the key, and none for the rest.
    const auto most = patch.ExportDifferencePatch(changed);
    EXPECT_EQ(most, whole);
    // Without a readable patch to compare with there is no difference to give.
    EXPECT_FALSE(patch.ExportDifferencePatch({1, 2}));

    Game::TextsManager::SetLanguage(Meta::Language::English);
    ASSERT_TRUE(patch.ApplyPatch(changed));
    EXPECT_EQ(Game::TextsManager::GetText(key), "Boomstick");
    // Announces two entries, but just two bytes follow, so the patch is refused.
    EXPECT_FALSE(patch.ApplyPatch(Packed({2, 0, 0, 0, 1, 2})));
}

} // namespace
