/*
 * Opens boxes on the reward screen and checks that the Equip button names exactly the things that
 * its press puts on. A table pairs the contents of a box with the expected label; each thing
 * brings its reward and a question to the account that tells whether it is in use. The
 * parametrised test grants the goods on the server, shows them, presses the button and then
 * compares label and account for every thing. Two more tests cover claimed boxes that wait in the
 * inbox and a press that the server refuses.
 */
#include "account/Account.h"
#include "account/KitReward.h"
#include "content/look/KitOpeningVisual.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "servers/meta/operations/Rewards.h"
#include "ui/Menus.h"
#include "ui/ServedMenus.h"

using namespace Game;
using testing::Contains, testing::Not;

namespace {

// A thing of each kind, for the hero and the weapon of a new account.
struct Thing {
    // Must be spelled as on the button, markup included: the test looks for it inside Box::named
    // and takes a match to mean that the thing is expected to be on.
    std::string name;
    Meta::KitReward reward;
    std::function<bool(const Account&, const AccountPreset&)> isOn;
};

const Thing hat{"Top Hat",
                {.type = Meta::KitRewardType::Hat, .hatId = Data::HatId(3)},
                [](const Account& account, const AccountPreset& preset) {
                    return account.GetSelectedHeroHat(preset.heroId) == Data::HatId(3);
                }};
const Thing outfit{"Harbour Master",
                   {.type = Meta::KitRewardType::HeroSkin, .heroSkinId = Data::HeroSkinId(7)},
                   [](const Account& account, const AccountPreset& preset) {
                       return account.GetSelectedHeroSkin(preset.heroId) == Data::HeroSkinId(7);
                   }};
const Thing weapon{"<color=#FFFFFFFF>Postmaster</color>",
                   {.type = Meta::KitRewardType::Weapon, .amount = 1, .weaponId = Data::WeaponId(11)},
                   [](const Account&, const AccountPreset& preset) {
                       return preset.primaryWeaponId == Data::WeaponId(11);
                   }};
const Thing finish{"Neon Rain",
                   {.type = Meta::KitRewardType::WeaponSkin, .weaponSkinId = Data::WeaponSkinId(3)},
                   [](const Account& account, const AccountPreset& preset) {
                       return account.GetSelectedWeaponSkin(preset.primaryWeaponId) == Data::WeaponSkinId(3);
                   }};
const Thing plainFinish{"Brass Band",
                        {.type = Meta::KitRewardType::WeaponSkin, .weaponSkinId = Data::WeaponSkinId(1)},
                        [](const Account& account, const AccountPreset& preset) {
                            return account.GetSelectedWeaponSkin(preset.primaryWeaponId) == Data::WeaponSkinId(1);
                        }};
const Thing ability{"Ability",
                    {.type = Meta::KitRewardType::Ability, .amount = 1, .abilityId = Data::AbilityId(9)},
                    [](const Account&, const AccountPreset& preset) {
                        // Either slot counts, so a box that doesn't name the ability must leave it
                        // out of both.
                        return preset.firstAbilityId == Data::AbilityId(9) ||
                               preset.secondAbilityId == Data::AbilityId(9);
                    }};
const Thing taunt{"Taunt",
                  {.type = Meta::KitRewardType::Emotion, .emotionId = Data::HeroEmotionId(6)},
                  [](const Account&, const AccountPreset&) {
                      return false;
                  }};
const Thing picture{"Avatar",
                    {.type = Meta::KitRewardType::Avatar, .avatarId = Data::AvatarId(3)},
                    [](const Account& account, const AccountPreset&) {
                        return account.AvatarCurrent() == Data::AvatarId(3);
                    }};
// Whole with these, unless it takes more.
Thing Shards(Thing thing, Meta::KitRewardType type, std::uint8_t count) {
    // The argument is a copy, so the constant it came from keeps its own reward. Id and question
    // stay the same: 200 shards must end with the outfit worn, 1 shard must leave it off and the
    // label empty.
    thing.reward.type = type;
    thing.reward.weaponClass = Data::WeaponClass(3);
    thing.reward.shards = count;
    return thing;
}

struct Box {
    const char* name;
    std::vector<Thing> things;
    std::string named; // on the button; empty without one
};

// Has to stay below the things it copies, because such objects are initialised in the order in
// which the file defines them. A thing missing from its label must not be put on: of the two
// finishes Neon Rain is worn and Brass Band isn't.
const Box boxes[] = {
    {"Hat", {hat}, "Top Hat (Castor)"},
    {"Outfit", {outfit}, "Harbour Master (Castor)"},
    {"Weapon", {weapon}, weapon.name + " (Castor)"},
    {"Finish", {finish}, "Neon Rain (Castor)"},
    {"Ability", {ability}, ""},
    {"Taunt", {taunt}, ""},
    {"Picture", {picture}, "Avatar"},
    {"HatAndFinish", {hat, finish}, "Top Hat, Neon Rain (Castor)"},
    {"HatAndOutfit", {hat, outfit}, "Top Hat, Harbour Master (Castor)"},
    {"WeaponAndFinish", {weapon, finish}, weapon.name + ", Neon Rain (Castor)"},
    {"WeaponAndAbility", {weapon, ability}, weapon.name + " (Castor)"},
    {"TwoFinishes", {plainFinish, finish}, "Neon Rain (Castor)"},
    {"FinishAndTaunt", {finish, taunt}, "Neon Rain (Castor)"},
    {"FinishAndPicture", {finish, picture}, "Neon Rain (Castor)"},
    {"LastShardsOfOutfit", {Shards(outfit, Meta::KitRewardType::HeroSkinShards, 200)}, "Harbour Master (Castor)"},
    {"LastShardsOfFinish", {Shards(finish, Meta::KitRewardType::WeaponSkinShards, 200)}, "Neon Rain (Castor)"},
    {"LastShardsOfPicture", {Shards(picture, Meta::KitRewardType::AvatarShards, 200)}, "Avatar"},
    {"FirstShardsOfOutfit", {Shards(outfit, Meta::KitRewardType::HeroSkinShards, 1)}, ""},
};

struct KitOpeningScreenTest : ServedMenus, testing::WithParamInterface<Box> {};

TEST_P(KitOpeningScreenTest, EquipPutsOnWhatItNames) {
    const auto& [name, things, named] = GetParam();
    std::vector<KitReward> rewards;
    for (const Thing& thing : things) {
        rewards.emplace_back(thing.reward);
        // The screen is handed its rewards separately, to show them; without the grant the player
        // would own nothing that he could equip.
        Goods::Grant(*player, thing.reward);
    }
    Served().matchesCount = 20; // before, nobody is told of looks
    Tell();
    UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), rewards, {});
    Settle();
    Click("KitOpeningScreen/Skip");
    world.Run(0.5);
    if (named.empty()) {
        EXPECT_THAT(Texts(), Not(Contains("Equip")));
    } else {
        EXPECT_THAT(Texts("KitOpeningScreen/Equip"), Contains(named));
        Click("KitOpeningScreen/Equip");
        EXPECT_TRUE(UI::AlertManager::GetAlerts<UI::HatAlert>().empty()) << "he wears it";
        // An alert must stay exactly when a finish was won and not put on. With TwoFinishes, Brass
        // Band isn't in the label, so none_of is false and an alert has to remain; with Finish it
        // is true and there must be none.
        EXPECT_EQ(UI::AlertManager::GetAlerts<UI::WeaponSkinAlert>().empty(),
                  std::ranges::none_of(things, [&named](const Thing& thing) {
                      return thing.reward.type == Meta::KitRewardType::WeaponSkin &&
                             named.find(thing.name) == std::string::npos;
                  }));
    }
    const Account& account = Account::Instance();
    // Checked both ways, named things on and unnamed ones off; an empty label matches none. For
    // WeaponAndFinish the finish is asked of the preset's primary weapon, which by then has to be
    // weapon 11.
    for (const Thing& thing : things)
        EXPECT_EQ(thing.isOn(account, account.GetPreset(account.ActivePreset())),
                  named.find(thing.name) != std::string::npos)
            << thing.name;
}

// GoogleTest builds test names from these, so each must be unique and made of letters, digits or
// underscores.
INSTANTIATE_TEST_SUITE_P(, KitOpeningScreenTest, testing::ValuesIn(boxes),
                         [](const auto& info) { return std::string(info.param.name); });

// The game may end before: each of several that one press has claimed.
TEST_F(ServedMenus, WhatIsInABoxIsInTheInboxUntilItHasBeenSeen) {
    Served().rating = 900;
    Tell();
    UIManager::Instance()->ActivateRatingTablesScreen(0, -1, nullptr);
    Settle();
    Click("Claim");
    ASSERT_EQ(Screen(), "KitOpeningScreen");
    // A reference to the live inbox, so the last check sees it emptied once the rewards have been
    // seen.
    std::vector<Meta::InboxMessage>& letters = player->Inbox(Meta::InboxType::Event);
    EXPECT_EQ(letters.size(), server.Count<Meta::ClaimRatingRewardRequest>());
    SeeRewards();
    EXPECT_TRUE(letters.empty());
}

TEST_F(ServedMenus, WhoCouldNotPutOnAGiftCanTryAgain) {
    Goods::Grant(*player, hat.reward);
    Tell();
    UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), {KitReward(hat.reward)}, {});
    Settle();
    Click("KitOpeningScreen/Skip");
    world.Run(0.5);
    // Holds for one request: the second press on the same button has to go through.
    server.Refuse<Meta::ChangeHatRequest>(Meta::ChangeHatRequest::ResponseType::NoHat);
    Click("KitOpeningScreen/Equip");
    Click("OK");
    EXPECT_THAT(Texts(), Not(Contains("Equipped")));
    Click("KitOpeningScreen/Equip");
    EXPECT_THAT(Texts(), Contains("Equipped"));
}

} // namespace
