#include "account/AccountActions.h"
#include "account/LoadoutActions.h"
#include "account/Passes.h"
#include "account/StoredPresets.h"
#include "battle/BattlePlayer.h"
#include "battle_net/CheatCommand.h"
#include "battle_net/MemoryNetwork.h"
#include "bots/AIConfig.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/Health.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/LevelData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponData.h"
#include "engine/base/Bytes.h"
#include "engine/graphics/Lighting.h"
#include "engine/input/Input.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/Scene.h"
#include "meta/MessageTypes.h"
#include "meta/Wire.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/EventData.h"
#include "progression/GameResultConfig.h"
#include "progression/MarathonData.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/PresetsConfig.h"
#include "progression/RateMeConfig.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/competitions/Competitions.h"
#include "progression/passes/PassInfo.h"
#include "progression/passes/RewardPassData.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/battle/Battles.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/Ledger.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Matches.h"
#include "servers/meta/operations/Matchmaking.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/Refresh.h"
#include "servers/meta/operations/Rewards.h"
#include "servers/meta/operations/Squads.h"
#include "servers/meta/operations/Wheels.h"
#include "session/ClientManager.h"
#include "session/MatchInfoExtensions.h"
#include "shop/RouletteData.h"
#include "shop/VipShopData.h"
#include "shop/products/CurrencyPacks.h"
#include "social/GroupRequests.h"
#include "social/clan/ClanRequests.h"
#include "ui/ServedMenus.h"
#include "ui/battle/SpectatorManager.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/loadout/CharacterAbilitiesView.h"
#include "ui/shop/RewardLook.h"
#include "ui/social/MergeAccount.h"

#include <map>
#include <set>
#include <utility>

using namespace Game;
using testing::ElementsAre;
using ClientState = ClientManager::ClientState;

namespace {

struct AccountServerTest : ServedMenus {
    // Somebody else has played on this device, too.
    ServedPlayer& AskWhoPlays() {
        ServedPlayer& other = server.AddPlayer("Barn");
        other.devices = player->devices;
        UI::WhoPlaysMessage::Watch();
        world.Run(3);
        EXPECT_NE(Popup(), "WhoPlaysMessage"); // a newcomer who did nothing isn't worth a question
        EXPECT_TRUE(Goods::Pay(other.account, Meta::Currency::Soft, 700));
        UIManager::Instance()->ActivateStartScreen(); // it is still opening when the answer comes
        UI::WhoPlaysMessage::Watch();
        EXPECT_TRUE(RunUntil([] { return Popup() == "WhoPlaysMessage"; }, 5)) << Popup();
        Settle();
        return other;
    }

    AccountActions& account = AccountActions::Instance();
};

TEST(ServedRecordsTest, EveryFieldThatItReadsOfRecordsIsThere) {
    for (const Goods::ReadField& read : Goods::ReadFields()) {
        const Engine::Field* field = read.record->FindField(read.name);
        EXPECT_TRUE(field && field->type == read.type) << read.record->name << " has no such " << read.name;
    }
}

TEST_F(AccountServerTest, WhatThePlayerBuysWearsAndClaimsIsKept) {
    EXPECT_EQ(account.SoftCurrency(), 10'000);
    const Data::HatId helmet(2);
    const Data::HeroId maren(2); // in no loadout: the heroes of these wear what the configuration says
    server.Give(server.Player(), {{.type = Meta::KitRewardType::Hero, .heroId = maren}});
    bool isBought = false;
    account.BuyHat(helmet, Meta::Currency::Soft, 1500, false, false, [&] { isBought = true; });
    Settle();
    EXPECT_TRUE(isBought);
    account.ChangeHat(maren, helmet);
    account.ClaimPeriodicReward();
    Settle();
    EXPECT_EQ(Goods::Find(Served().heroes, maren)->hatId, helmet);
    EXPECT_EQ(account.SoftCurrency(), 10'000 - 1500 + 100);
    EXPECT_EQ(account.GetHero(maren).hatId, helmet);
}

TEST_F(AccountServerTest, ShardsOfARarityGoToWhatIsStillToBeCollected) {
    const Data::KitItemsListId box(14);
    const Data::WeaponSkinId neon(3); // the only epic one
    for (int i = 0; i < 60; ++i)
        server.Give(*player, Goods::Draw(*player, {box}));
    Settle();
    for (const Data::WeaponClass weaponClass : DisplayOrderConfig::Instance().weaponClasses)
        EXPECT_TRUE(account.IsWeaponSkinUnlocked(neon, weaponClass)) << weaponClass.Value();
    EXPECT_TRUE(account.IsWeaponSkinUseless(neon));
    for (const Meta::KitReward& reward : Goods::Draw(*player, {box}))
        EXPECT_NE(reward.type, Meta::KitRewardType::WeaponSkinShards);
}

// From the first one on until he has all that they can give.
TEST_F(AccountServerTest, ACrateHoldsAsMuchAndSomethingAsRareAsTheShopSays) {
    using Meta::ItemRarity;
    const auto rarityOf = [](const Meta::KitReward& reward) {
        return UI::RewardLook::Of(KitReward(reward)).rarity;
    };
    for (const auto& [id, rarity, count] : {std::tuple(12, ItemRarity::Rare, 3u), std::tuple(13, ItemRarity::Epic, 5u),
                                            std::tuple(14, ItemRarity::Legendary, 5u)})
        for (int i = 0; i < 500; ++i) {
            const std::vector<Meta::KitReward> rewards = Goods::Draw(*player, {Data::KitItemsListId(id)});
            ASSERT_EQ(rewards.size(), count) << id << ", number " << i;
            ASSERT_GE(rarityOf(std::ranges::max(rewards, {}, rarityOf)), rarity) << id << ", number " << i;
            for (const Meta::KitReward& reward : rewards)
                Goods::Grant(*player, reward);
        }
}

TEST_F(AccountServerTest, WhoPlaysForYearsLosesNothing) {
    using Meta::ItemRarity;
    Meta::KitReward intels;
    intels.type = Meta::KitRewardType::Intels;
    intels.rarity = ItemRarity::Rare;
    intels.amount = 30'000;
    for (int i = 0; i < 3; ++i)
        server.Give(*player, {intels});
    Served().rating = 40'000;
    Tell();
    EXPECT_EQ(account.GetIntelCount(ItemRarity::Rare), 65'535);
    EXPECT_TRUE(PlayerProgressionConfig::Instance().GetDivisionIconSet(account.Rating()).isCup);
}

TEST_F(AccountServerTest, HeroesWithoutAnotherLevelGetNoShards) {
    constexpr int seventh = 6; // day of the calendar
    const Data::HeroId bolt(3);
    const auto finish = [this](const HeroData& hero) {
        Goods::Of(Served().heroes, hero.HeroId()).level = static_cast<std::uint8_t>(hero.upgrades.size());
        Progress::Refresh(*player);
        Tell();
    };
    // Each answer may bring a newer configuration, so records aren't kept.
    const auto isMoneyInPass = [this] {
        return BattlePassIdExtensions::GetData(Served().battlePass.id)->levels[1].basicReward.IsAlternative();
    };
    EXPECT_EQ(account.GetDailyRewardHeroId(seventh), bolt);
    EXPECT_FALSE(isMoneyInPass());
    finish(*HeroIdExtensions::GetData(bolt));
    EXPECT_TRUE(account.GetDailyRewardHeroId(seventh).IsValidValue());
    EXPECT_NE(account.GetDailyRewardHeroId(seventh), bolt);
    EXPECT_TRUE(isMoneyInPass());
    std::vector<Data::HeroId> all;
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        all.push_back(hero->HeroId());
    for (const Data::HeroId id : all)
        finish(*HeroIdExtensions::GetData(id));
    EXPECT_FALSE(account.GetDailyRewardHeroId(seventh).IsValidValue());
}

TEST_F(AccountServerTest, RefusalDelayAndSilence) {
    std::vector<std::string> said;
    const auto buy = [&] {
        account.BuyHat(
            Data::HatId(2), Meta::Currency::Soft, 1500, false, false, [&] { said.push_back("bought"); },
            [&](auto reason) { said.push_back(reason ? "refused" : "no answer"); });
        Settle();
    };
    using Request = Meta::BuyHatRequest;
    server.Refuse<Request>(Meta::BuyResult::PurchaseUnavailable);
    buy();
    EXPECT_THAT(said, ElementsAre("refused"));
    server.Drop<Request>();
    buy();
    EXPECT_EQ(said.size(), 1u);
    EXPECT_TRUE(RunUntil([&] { return said.size() == 2; }, 20)) << "The client doesn't wait forever";
    EXPECT_THAT(said.back(), "no answer");
    EXPECT_TRUE(RunUntil([] { return Meta::ServerConnection::Instance()->IsAuthed(); }, 20)) << "and comes back";
    server.Stall<Request>();
    buy();
    EXPECT_EQ(said.size(), 2u);
    server.Release();
    Settle();
    EXPECT_THAT(said, ElementsAre("refused", "no answer", "bought"));
    EXPECT_EQ(account.SoftCurrency(), 8'500);
}

// It comes with the refusal of an outdated price.
TEST_F(AccountServerTest, APatchLeavesTheLoadoutsAsTheyAre) {
    const auto levels = [&] {
        std::vector<int> levels;
        for (const auto& preset : account.Presets())
            for (const int level : {account.GetHeroLevel(preset.heroId), account.GetWeaponLevel(preset.primaryWeaponId),
                                    account.GetWeaponLevel(preset.secondaryWeaponId)})
                levels.push_back(level);
        return levels;
    };
    const std::vector<int> before = levels();
    EXPECT_THAT(before, testing::Each(testing::Gt(0)));
    account.BuyHat(Data::HatId(2), Meta::Currency::Soft, 1, false, false);
    Settle();
    Tell();
    EXPECT_EQ(levels(), before);
}

TEST_F(AccountServerTest, AHatThatWasHisForATimeIsTakenOff) {
    constexpr Data::HatId hat(2);
    constexpr Data::HeroId hero(2);
    Served().hats.push_back({.id = hat, .timeoutFound = true, .secondsUntilExpiredHat = 100});
    account.ChangeHat(hero, hat);
    Settle();
    Advance(50);
    EXPECT_EQ(account.GetSelectedHeroHat(hero), hat);
    Advance(60);
    EXPECT_FALSE(account.GetSelectedHeroHat(hero).IsValidValue());
    EXPECT_FALSE(account.IsHatUnlocked(hat));
}

TEST_F(AccountServerTest, AHeroTakesOffWhatIsNoLongerForHim) {
    constexpr int outfit = 7, endedHat = 3;
    for (const int hat : {2, endedHat})
        Goods::Grant(*player, {.type = Meta::KitRewardType::Hat, .hatId = Data::HatId(hat)});
    Served().heroes.front().skinId = Data::HeroSkinId(outfit);
    Tell();
    ASSERT_EQ(account.GetSelectedHeroSkin(Data::HeroId(1)).Value(), outfit);
    account.ChangeHat(Data::HeroId(1), Data::HatId(2));
    account.ChangeHat(Data::HeroId(2), Data::HatId(2));
    account.ChangeHat(Data::HeroId(3), Data::HatId(endedHat));
    Settle();
    ASSERT_TRUE(account.GetSelectedHeroHat(Data::HeroId(3)).IsValidValue());
    auto& excluded = HatIdExtensions::GetData(Data::HatId(2))->excludedHeroes;
    excluded = {Data::HeroId(1)};
    std::erase_if(HeroSkinsDataCollection::Instance().elements, [](const auto* skin) { return skin->id == outfit; });
    std::erase_if(HatsDataCollection::Instance().elements, [](const auto* hat) { return hat->id == endedHat; });
    ASSERT_TRUE(server.Configure({.sha1 = "looks", .data = DataUpdateManager::dataPatch().Create()}));
    EXPECT_TRUE(RunUntil([&] { return !account.GetSelectedHeroHat(Data::HeroId(1)).IsValidValue(); }, 30));
    EXPECT_EQ(account.GetSelectedHeroSkin(Data::HeroId(1)), Data::HeroSkinId(1)) << "or nobody would see him";
    EXPECT_EQ(account.GetSelectedHeroHat(Data::HeroId(2)), Data::HatId(2));
    EXPECT_FALSE(account.GetSelectedHeroHat(Data::HeroId(3)).IsValidValue());
}

TEST_F(AccountServerTest, LevelsCountAsFarAsTheConfigurationHasThem) {
    const Data::AbilityId grenade = Served().presets.front().firstAbilityId;
    const auto owned = [&]() -> auto& {
        return Goods::Of(Served().abilities, grenade).upgrades;
    };
    owned() = {{.id = 1, .level = 3}, {.id = 2, .level = 1}};
    Served().heroes.front().level = 5;
    Tell();
    ASSERT_EQ(account.GetAbilitySummaryLevel(grenade), 4);
    auto& upgrades = AbilityIdExtensions::GetData(grenade)->upgrades;
    upgrades.resize(1);
    upgrades.front().levels.resize(2);
    HeroIdExtensions::GetData(Served().heroes.front().id)->upgrades.resize(4);
    ASSERT_TRUE(server.Configure({.sha1 = "levels", .data = DataUpdateManager::dataPatch().Create()}));
    EXPECT_TRUE(RunUntil([&] { return account.GetAbilitySummaryLevel(grenade) == 2; }, 30));
    EXPECT_EQ(account.GetHeroLevel(Served().heroes.front().id), 4);
    const Meta::MatchInfo match =
        Matches::Make(server, *LevelIdExtensions::GetData(Data::LevelId(1)), Meta::MatchType::Rating, {}, {player});
    const auto fighter = std::ranges::find(match.players, account.PlayerId(), &Meta::MatchInfo::Player::playerId);
    EXPECT_EQ(fighter->presets.front().firstAbility.upgrades.at(0).level, 2) << "or it would do nothing";
    EXPECT_EQ(owned().front().level, 3) << "he has paid for it";
}

TEST_F(AccountServerTest, WhatIsBeyondTheConfigurationStaysWithoutBeingInTheWay) {
    const auto& frame = *AvatarFrameDataCollection::Instance().GetItems().front();
    Goods::Of(Served().avatarFrames, frame.AvatarFrameDataId()).level = static_cast<std::uint8_t>(frame.maxLevel + 2);
    const BattlePass& pass = *account.GetBattlePassInfo()->passData;
    for (std::size_t id = 1; id <= pass.levels.size(); ++id)
        Served().battlePass.claimedLevelIds.push_back(static_cast<std::uint8_t>(id));
    Served().battlePass.claimedLevelIds.push_back(200);
    Meta::Account::Hero& hero = Served().heroes.front();
    const HeroData& data = *HeroIdExtensions::GetData(hero.id);
    const auto nodes = static_cast<std::size_t>(TalentTreeIdExtensions::GetData(data.TalentTree())->NodesCount());
    hero.talents = std::vector<std::uint8_t>(nodes + 2);
    Tell();
    EXPECT_EQ(account.GetAvatarFrameLevel(frame.AvatarFrameDataId()), frame.maxLevel);
    EXPECT_TRUE(account.GetBattlePassInfo()->allBasicRewardsClaimed);
    ASSERT_EQ(account.GetHeroTalents(hero.id).size(), nodes);
    LoadoutActions::Instance().ChangeTalents(hero.id, std::vector(nodes, 1), {}, {});
    Settle();
    EXPECT_EQ(account.GetHeroTalents(hero.id), std::vector(nodes, 1));
    EXPECT_EQ(hero.talents.size(), nodes + 2) << "he has paid for them";
}

TEST_F(AccountServerTest, ALoadoutFollowsItsHeroToAnotherAbilityOfHisOwn) {
    const Data::HeroId sable(6);
    const Data::AbilityId vanish(4), newer(103);
    Goods::Of(Served().heroes, sable).level = 1;
    Tell();
    std::vector<AccountPreset> presets = account.Presets();
    presets[0].heroId = sable;
    presets[0].firstAbilityId = vanish;
    account.UpdatePresets(0, presets);
    AbilityIdExtensions::GetData(newer)->equipmentType = AbilityData::EquipmentType::IsUniqueHeroAbility;
    HeroIdExtensions::GetData(sable)->uniqueAbilityIds = {newer};
    HeroIdExtensions::GetData(presets[1].heroId)->abilityType = HeroData::AbilityType::SingleAbility;
    AbilityIdExtensions::GetData(presets[3].firstAbilityId)->equipmentType = AbilityData::EquipmentType::None;
    ASSERT_TRUE(server.Configure({.sha1 = "abilities", .data = DataUpdateManager::dataPatch().Create()}));
    EXPECT_TRUE(RunUntil([&] { return account.GetPreset(0).firstAbilityId == newer; }, 30));
    EXPECT_EQ(account.GetPreset(0).secondAbilityId, presets[0].secondAbilityId);
    EXPECT_FALSE(account.GetPreset(1).secondAbilityId.IsValidValue()) << "he has room for one now";
    EXPECT_NE(account.GetPreset(3).firstAbilityId, presets[3].firstAbilityId) << "nobody can choose it any more";
    StoredPresets::Restore(account);
    EXPECT_EQ(account.GetPreset(0).firstAbilityId, newer) << "the device still knows the old one";
}

// His hero and whatever else he chose stay.
TEST_F(AccountServerTest, ALoadoutLosesOnlyWhatNewerConfigurationLacks) {
    std::vector<AccountPreset> presets = account.Presets();
    const AccountPreset first = presets[0];
    presets[0] = presets[1];
    account.UpdatePresets(0, presets);
    std::erase_if(WeaponsDataCollection::Instance().elements,
                  [&](const auto* weapon) { return weapon->id == presets[0].primaryWeaponId.Value(); });
    ASSERT_TRUE(server.Configure({.sha1 = "weapons", .data = DataUpdateManager::dataPatch().Create()}));
    EXPECT_TRUE(RunUntil([&] { return account.GetPreset(0).primaryWeaponId == first.primaryWeaponId; }, 30));
    const auto keepsTheRest = [&] {
        const AccountPreset& now = account.GetPreset(0);
        return now.heroId == presets[0].heroId && now.secondaryWeaponId == presets[0].secondaryWeaponId &&
               now.firstAbilityId == presets[0].firstAbilityId;
    };
    EXPECT_TRUE(keepsTheRest());
    StoredPresets::Restore(account);
    EXPECT_TRUE(keepsTheRest()) << "also at the next start";
}

TEST_F(AccountServerTest, WhatWasEarnedWithAQuestThatNoLongerExistsIsPaid) {
    Meta::Account::Quest& done = Served().quests.front();
    done.ready = true;
    const std::uint16_t id = done.id;
    auto& quests = QuestsPoolsDataCollection::Instance().GetQuestsPool(id)->Quests();
    const auto all = quests;
    std::erase_if(quests, [id](const QuestData& quest) { return quest.id == id; });
    const std::vector<std::uint8_t> newest = DataUpdateManager::dataPatch().Create();
    quests = all;
    ASSERT_TRUE(server.Configure({.sha1 = "quests", .data = newest}));
    const auto& inbox = player->Inbox(Meta::InboxType::Event);
    ASSERT_FALSE(inbox.empty());
    EXPECT_FALSE(inbox.back().rewards.empty());
    EXPECT_EQ(std::ranges::count(Served().quests, id, &Meta::Account::Quest::id), 0);
}

TEST_F(AccountServerTest, WhatWasEarnedWithALevelThatNoLongerExistsIsPaid) {
    auto& levels = BattlePassIdExtensions::GetData(Served().battlePass.id)->levels;
    const auto all = levels;
    Meta::Account::BattlePass& own = Served().battlePass;
    own.progress = static_cast<std::uint16_t>(Progress::PointsForAll(all));
    for (const BattlePass::Level& level : all)
        own.claimedLevelIds.push_back(static_cast<std::uint8_t>(level.id));
    own.claimedLevelIds.pop_back();
    levels.pop_back();
    const std::vector<std::uint8_t> fewer = DataUpdateManager::dataPatch().Create();
    levels = all;
    const auto& inbox = player->Inbox(Meta::InboxType::Event);
    const std::size_t before = inbox.size();
    ASSERT_TRUE(server.Configure({.sha1 = "fewer", .data = fewer}));
    ASSERT_EQ(inbox.size(), before + 1);
    EXPECT_FALSE(inbox.back().rewards.empty());
    EXPECT_EQ(own.claimedLevelIds.size(), all.size()) << "should it come again";
}

TEST_F(AccountServerTest, AReachedStopOfTheRatingRoadIsPaidWhereItIsGoneAndNotWhereItWasMoved) {
    auto& road = RatingProgressionConfig::Instance().rewardsLine;
    const auto all = road;
    const auto first = std::ranges::find_if(road, &RatingReward::IsItemsListType);
    Served().rating = static_cast<std::uint32_t>(first->requiredRating) + 1;
    const auto& inbox = player->Inbox(Meta::InboxType::Event);
    const std::size_t before = inbox.size();
    ++first->requiredRating;
    const std::vector<std::uint8_t> moved = DataUpdateManager::dataPatch().Create();
    road.erase(first);
    const std::vector<std::uint8_t> fewer = DataUpdateManager::dataPatch().Create();
    road = all;
    ASSERT_TRUE(server.Configure({.sha1 = "moved", .data = moved}));
    EXPECT_EQ(inbox.size(), before);
    ASSERT_TRUE(server.Configure({.sha1 = "fewer", .data = fewer}));
    ASSERT_EQ(inbox.size(), before + 1);
    EXPECT_FALSE(inbox.back().rewards.empty());
}

// He has paid for the one, and fought for the other.
TEST_F(AccountServerTest, WhatNewerConfigurationTakesAwayForAWhileComesBackWithIt) {
    Meta::Account::BattlePass& pass = Served().battlePass;
    BattlePass& data = *BattlePassIdExtensions::GetData(pass.id);
    pass.isElite = true;
    pass.progress = 300;
    PiggyBankData& bank = *PiggyBankIdExtensions::GetData(Served().activePiggyBank->id);
    Served().activePiggyBank->progress = 8'900;
    const std::vector<std::uint8_t> usual = DataUpdateManager::dataPatch().Create();
    Meta::Account::RewardPass& cargo = Served().rewardPasses.at(0);
    cargo.progress = 150;
    RewardPassData& cargoData = *RewardPassDataIdExtensions::GetData(cargo.id);
    Meta::Account::VipShop& cabin = Served().vipShops.at(0);
    cabin.vipCurrency = 40;
    VipShopData& cabinData = *VipShopIdExtensions::GetData(cabin.id);
    Served().activeMarathon->claimedRewardsCount = 3;
    MarathonData& marathon = *MarathonIdExtensions::GetData(Served().activeMarathon->id);
    const int id = data.id;
    std::vector<std::pair<int*, int>> ids;
    for (int* one : {&data.id, &cargoData.id, &cabinData.id, &marathon.id})
        ids.emplace_back(one, std::exchange(*one, 99));
    Engine::FromJson(Engine::Json::Parse(R"({"_enableStatus": false})"), bank);
    const std::vector<std::uint8_t> odd = DataUpdateManager::dataPatch().Create();
    for (const auto& [one, former] : ids)
        *one = former;
    Engine::FromJson(Engine::Json::Parse(R"({"_enableStatus": true})"), bank);

    ASSERT_TRUE(server.Configure({.sha1 = "odd", .data = odd}));
    Progress::Refresh(*player);
    EXPECT_EQ(pass.id.Value(), 99);
    EXPECT_TRUE(pass.isElite);
    EXPECT_FALSE(Served().activePiggyBank);
    const auto goesOn = [&](int cargoId) {
        return cargo.id.Value() == cargoId && cargo.progress == 150 && cabin.vipCurrency == 40 &&
               Served().activeMarathon->claimedRewardsCount == 3;
    };
    EXPECT_TRUE(goesOn(99));
    ASSERT_TRUE(server.Configure({.sha1 = "usual", .data = usual}));
    Progress::Refresh(*player);
    EXPECT_EQ(pass.id.Value(), id);
    EXPECT_TRUE(pass.isElite);
    EXPECT_EQ(pass.progress, 300);
    EXPECT_TRUE(goesOn(cargoData.id));
    ASSERT_TRUE(Served().activePiggyBank);
    EXPECT_EQ(Served().activePiggyBank->progress, 8'900);
}

TEST_F(AccountServerTest, AnotherWayToAnEventsBonusMakesNobodyRich) {
    Meta::Account::Event& own = Served().events.at(0);
    EventData& event = *EventIdExtensions::GetData(own.id);
    Engine::FromJson(
        Engine::Json::Parse(
            R"({"_softCurrencyPurchaseBonusThreshold": 5000, "_hardCurrencyPurchaseBonusThreshold": 100})"),
        event);
    Progress::Refresh(*player);
    own.bonusCurrencyProgress = 4'900; // of 5,000 cash
    const auto patchFor = [&](const char* thresholds) {
        Engine::FromJson(Engine::Json::Parse(thresholds), event);
        return DataUpdateManager::dataPatch().Create();
    };
    const std::vector<std::uint8_t> none =
        patchFor(R"({"_softCurrencyPurchaseBonusThreshold": 0, "_hardCurrencyPurchaseBonusThreshold": 0})");
    const std::vector<std::uint8_t> forGoldAlone = patchFor(R"({"_hardCurrencyPurchaseBonusThreshold": 100})");
    patchFor(R"({"_softCurrencyPurchaseBonusThreshold": 5000})");
    ASSERT_TRUE(server.Configure({.sha1 = "none", .data = none}));
    EXPECT_EQ(Progress::TakeBonus(*player, event), 0);
    ASSERT_TRUE(server.Configure({.sha1 = "gold", .data = forGoldAlone}));
    EXPECT_EQ(Progress::TakeBonus(*player, event), 0);
    own.bonusCurrencyProgress += 2; // of 100 gold: he was near it
    EXPECT_EQ(Progress::TakeBonus(*player, event), event.PurchaseBonusValue());
}

TEST_F(AccountServerTest, TwoPlayersMeetInAClan) {
    ClanRequests::Instance().CreateClan({.country = "DE", .name = "Owls", .tag = "OWL", .iconId = Data::ClanIconId(1)});
    Settle();
    ServedGuest guest(*this);
    guest.On([&] {
        ClanRequests::Instance().JoinClan(player->clan->clan.clanInfo.clanId);
        guest.Settle();
        EXPECT_TRUE(Clan::Instance().IsClanMember(player->account.playerId));
        AccountActions::Instance().ChangeName("Barn");
        guest.Settle();
    });
    Clan::Instance().GetMyClan(true);
    Settle();
    const auto member = Clan::Instance().GetClanMember(guest.player->account.playerId);
    ASSERT_TRUE(member);
    EXPECT_EQ(member->info.name, "Barn");

    guest.JoinSquadOf(*this);
    EXPECT_TRUE(guest.On([] { return Group::Instance().IsGroupActive(); }));
    EXPECT_TRUE(Group::Instance().IsGroupActive());
    guest.player->account.hardCurrency = 1000;
    guest.On([&] {
        AccountActions::Instance().ChangeName("Bran");
        guest.Settle();
    });
    Settle();
    const auto mate = Group::Instance().GetGroupMember(guest.player->account.playerId);
    ASSERT_TRUE(mate);
    EXPECT_EQ(mate->accountInfo.name, "Bran");
    GroupRequests::Instance().KickGroupMember(guest.player->account.playerId);
    Settle();
    guest.On([&] {
        guest.Settle();
        EXPECT_FALSE(Group::Instance().IsGroupActive());
        EXPECT_EQ(Dialog(), "You are no longer in the squad.");
    });
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(AccountServerTest, ASquadReadsTheTagOfAMatesClanAsItIsNow) {
    ServedGuest leader(*this), mate(*this);
    server.JoinClan(*mate.player, server.AddClan(*leader.player, "Owls", "OWL"));
    mate.JoinSquadOf(*this);
    const auto read = [&] {
        Settle();
        return Group::Instance().GetGroupMember(mate.player->account.playerId)->accountInfo;
    };
    EXPECT_EQ(read().tag, "OWL");
    leader.player->clan->clan.hardCurrency = leader.player->clan->clan.clanCurrency = 1'000'000;
    const auto ask = [&](auto request) {
        leader.On([&] {
            Meta::ServerConnection::Ask(request, [](const auto&) {}, {});
            leader.Settle();
        });
    };
    Meta::BuyClanTagColorRequest color;
    color.color = 1;
    ask(color);
    EXPECT_EQ(read().tagColor, 1);
    Meta::KickClanMemberRequest kick;
    kick.memberId = mate.player->account.playerId;
    ask(kick);
    EXPECT_EQ(read().tag, "");
}

// With battle servers on a network in memory.
struct ServedMatchTest : AccountServerTest {
    ServedMatchTest() { network.Use(); }
    ~ServedMatchTest() override { ClientManager::Instance()->LeaveMatch(true); } // while there is a network

    template <class Condition>
    bool RunUntil(Condition condition, double seconds) {
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime) {
            network.Advance(15);
            battles.Step();
            world.Step();
        }
        return condition();
    }
    bool RunUntil(ClientState state, double seconds) {
        return RunUntil([&] { return ClientManager::Instance()->State() == state; }, seconds);
    }

    MemoryNetwork network{7};
    Battles battles{server, network.Choice()};
};

TEST_F(ServedMatchTest, FromThePlayButtonToTheReward) {
    Click("PlayButton");
    ASSERT_TRUE(RunUntil(ClientState::Playing, 30)) << Dialog() << testing::PrintToString(world.Errors());
    EXPECT_EQ(battles.Running(), 1u);
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(RunUntil(ClientState::WatchingGameResult, 30));
    RunUntil([] { return false; }, 2);
    EXPECT_THAT(Texts("GameScreen"), testing::Contains("VICTORY"));
    Click("Continue");
    EXPECT_EQ(Screen(), "RatingTablesScreen");
    EXPECT_GT(account.SoftCurrency(), 10'000);
    EXPECT_EQ(account.MatchesCount(), 1);
    EXPECT_EQ(AccountServer::Essence(account.GetData()), AccountServer::Essence(AccountServer::Told(*player)));
    const Data::CompetitionDataId regatta(1); // whose points were told several times at once
    EXPECT_GT(Competition::CompetitionsHelper::Instance()
                  .TryToGetActualCompetitionInfo(regatta)
                  ->CurrentMilestoneInfo()
                  ->progressPoints,
              0);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(ServedMatchTest, EachMatchOnTheIslandBeginsInItsOwnWay) {
    const Meta::MatchInfo match = Matches::Make(server, *LevelIdExtensions::GetData(Data::LevelId(37)),
                                                Meta::MatchType::BattleRoyale, "", {player});
    const auto start = [&] {
        server.openBattle(match);
        while (!battles.Newest().On([](BattleManager* battle) { return battle && !battle->GetPlayers().empty(); }))
            battles.Step();
        return battles.Newest().On(
            [](BattleManager* battle) { return battle->GetPlayers().front()->ActiveAvatar()->WorldPosition(); });
    };
    const Engine::Vector3 first = start();
    EXPECT_GT(Engine::Vector3::Distance(first, start()), 1);
}

TEST_F(AccountServerTest, WheelsShowTheChancesThatHold) {
    const RouletteData& wheels = *RouletteIdExtensions::GetData(GameResultConfig::Instance().rouletteId);
    for (const bool isSure : {true, false}) // a newcomer's first ones win
        for (const Meta::RouletteResult& wheel : Goods::SpinRoulette(*player, wheels, true))
            EXPECT_EQ(wheel.chance == 1'000'000, isSure);
}

TEST_F(AccountServerTest, WheelsPromiseWhatAPassBrings) {
    const RouletteData& wheels = *RouletteIdExtensions::GetData(GameResultConfig::Instance().rouletteId);
    server.winningCircles = 0;
    const auto miss = [&] {
        return Goods::SpinRoulette(*player, wheels, true).front();
    };
    const Meta::RouletteResult offer = miss();
    EXPECT_GT(offer.premiumChanceDelta, 0);
    Served().premiumStatus = Meta::Account::PremiumStatus::Active;
    const Meta::RouletteResult next = miss();
    EXPECT_EQ(next.chance - next.chanceDelta - next.premiumChanceDelta, offer.chance + offer.premiumChanceDelta);
}

TEST_F(AccountServerTest, WheelsGrowFasterForWhomTheLuckyWereWith) {
    const RouletteData& wheels = *RouletteIdExtensions::GetData(GameResultConfig::Instance().rouletteId);
    server.winningCircles = 0;
    const auto growth = [&] {
        return Goods::SpinRoulette(*player, wheels, false).front().chanceDelta;
    };
    const auto usual = growth();
    player->worn.hero.hatId = Data::HatId(3);
    EXPECT_EQ(growth(), usual * 12 / 10);
    std::set<std::int32_t> withTalents; // each time another one of each node
    player->worn.hero = {.id = 4};      // a match gives everybody the same hero, without talents
    for (std::uint8_t pick = 0; pick < 4; ++pick) {
        Goods::Of(Served().heroes, Data::HeroId(4)).talents = std::vector(12, pick);
        withTalents.insert(growth());
    }
    EXPECT_THAT(withTalents, ElementsAre(usual, usual * 11 / 10)) << "Ilka may have been a quartermaster";
}

TEST_F(AccountServerTest, WheelsThatHoldLessEnergyThanWasUsedAreReadyInTime) {
    const RouletteData& wheels = *RouletteIdExtensions::GetData(GameResultConfig::Instance().rouletteId);
    const RouletteData::Roulette& first = wheels.roulettes.front();
    Goods::SpinRoulette(*player, wheels, true);
    player->progress.wheels.front().usedEnergy = 3 * first.maxEnergy;
    const Meta::RouletteResult empty = Goods::SpinRoulette(*player, wheels, true).front();
    EXPECT_EQ(empty.state, Meta::RouletteResult::State::Ignore);
    Advance(empty.energyRecoveryTimeout * first.energyDecrement + 1);
    EXPECT_NE(Goods::SpinRoulette(*player, wheels, true).front().state, Meta::RouletteResult::State::Ignore);
}

TEST_F(AccountServerTest, AnAdvertisementTurnsTheWheelsOnceMoreAndTakesNoMatchWithCrates) {
    using enum Meta::RouletteResult::State;
    const RouletteData& wheels = *RouletteIdExtensions::GetData(GameResultConfig::Instance().rouletteId);
    server.winningCircles = wheels.roulettes.size();
    Meta::RouletteResult last;
    const auto watch = [&] {
        Served().rouletteRewardAvailable = true;
        std::vector<Meta::RouletteResult> results;
        account.ClaimVideoAdsReward(
            Meta::MatchType::Rating,
            [&](const Meta::ClaimVideoAdsRewardRequest::Response& response) { results = response.rouletteResults; });
        Settle();
        ASSERT_EQ(results.size(), wheels.roulettes.size());
        EXPECT_THAT(results, testing::Each(testing::Field(&Meta::RouletteResult::state, Success)));
        EXPECT_EQ(results.front().energy, last.energy);
    };
    last = Goods::SpinRoulette(*player, wheels, true).front();
    EXPECT_GT(last.energy, 0);
    watch();
    while (last.state == Success)
        last = Goods::SpinRoulette(*player, wheels, true).front();
    watch(); // they stand still otherwise
    EXPECT_EQ(Goods::SpinRoulette(*player, wheels, true).front().state, Ignore) << "it was only for that one";
}

// Newer configuration may lift what everybody has, and the next level is bought from there.
TEST_F(AccountServerTest, OlderAccountsGetWhatNewerConfigurationGivesToEverybody) {
    const PresetsConfig::DefaultPreset first = PresetsConfig::Instance().DefaultPresets().front();
    Served().heroes.clear();
    Goods::Weapon(Served(), first.primaryWeapon).level = 0;
    Served().heroSkins.push_back({.id = 7, .shards = 35});
    HeroSkinIdExtensions::GetData(Data::HeroSkinId(7))->requiredShards = 30;
    Progress::Refresh(*player);
    EXPECT_TRUE(Goods::Find(Served().heroSkins, std::uint16_t{7})->isUnlocked) << "it takes fewer shards now";
    EXPECT_EQ(Goods::Of(Served().heroes, first.hero).level, std::max(1, first.heroLevel));
    EXPECT_EQ(Goods::Weapon(Served(), first.primaryWeapon).level, std::max(1, first.primaryWeaponLevel));
}

TEST_F(AccountServerTest, FriendsWithTheSameHeroPlayDifferentOnes) {
    Meta::MatchInfo match;
    match.levelId = 1;
    match.matchType = Meta::MatchType::Rating;
    for (const Meta::TeamId team : {Meta::TeamId::Gang, Meta::TeamId::Gang, Meta::TeamId::Swat}) {
        Meta::MatchInfo::Player& player = match.players.emplace_back();
        player.playerId = std::to_string(match.players.size());
        player.team = team;
    }
    std::vector<int> heroes;
    for (const PlayerData& player : MatchInfoExtensions::ToPlayed(match).Players)
        heroes.push_back(player.Presets.at(static_cast<std::size_t>(player.ActivePreset)).Hero.Id);
    ASSERT_EQ(heroes.size(), 3u);
    EXPECT_NE(heroes[0], heroes[1]);
    EXPECT_EQ(heroes[0], heroes[2]);

    match.players[0].activePreset = 200; // a damaged document
    EXPECT_EQ(MatchInfoExtensions::ToPlayed(match).Players.size(), 3u);
}

// One after the other, and each types it in his way.
TEST_F(AccountServerTest, FriendsMeetByTheCodeOfAPrivateMatch) {
    server.openBattle = [](const Meta::MatchInfo&) {
        return Meta::MatchSession{.host = "nowhere"};
    };
    std::vector<ServedPlayer*> friends;
    for (const char* code : {"Harbour", "harbour "}) {
        friends.push_back(&server.AddPlayer(code));
        friends.back()->isInhabitant = true; // so he is there
        Meta::StartMatchmakingRequest search;
        search.matchType = Meta::MatchType::Custom;
        search.secret = code;
        const Meta::MatchmakingInfo queue = Matchmaking::Search(*friends.back(), search);
        EXPECT_EQ(queue.queueInfo.estimatedWaitSeconds, 120) << "he hears afterwards that somebody is there";
        server.Advance(friends.size() == 1 ? 50 : 10);
        EXPECT_FALSE(server.MatchOf(*friends.back()));
    }
    server.Advance(10);
    ASSERT_TRUE(server.MatchOf(*friends[0]));
    EXPECT_EQ(server.MatchOf(*friends[0]), server.MatchOf(*friends[1]));
}

struct PrivateSquadTest : AccountServerTest {
    PrivateSquadTest() {
        server.openBattle = [](const Meta::MatchInfo&) {
            return Meta::MatchSession{.host = "nowhere"};
        };
        squad.id = "squad";
        for (const char* name : {"Leader", "Ready", "Late", "Ready afterwards"}) {
            ServedPlayer& member = server.AddPlayer(name);
            member.connection = -1; // he is there
            member.groupId = squad.id;
            squad.members.push_back({.id = member.account.playerId, .isReady = member.account.name == "Ready"});
        }
        search.matchType = Meta::MatchType::Custom;
        search.secret = "harbour";
    }
    void PressReady(const char* name) {
        Meta::ChangeGroupReadyStatusRequest ready;
        ready.isReady = true;
        server.Answer(server.Player(name), ready);
    }

    ServedGroup& squad = server.Groups()["squad"];
    Meta::StartMatchmakingRequest search;
};

// Whoever has its code takes along who says then that he is ready; the others may enter it, too.
TEST_F(PrivateSquadTest, MeetsByItsCode) {
    using enum Meta::MatchmakingInfo::ResponseType;
    EXPECT_EQ(Matchmaking::Search(server.Player("Late"), search).state, Queue);
    EXPECT_TRUE(Squads::GroupOf(server.Player("Leader"))->members[1].isReady) << "he waits for the others";
    server.Advance(1);
    EXPECT_FALSE(server.Player("Ready").search) << "he was ready for another match";
    PressReady("Ready");
    EXPECT_TRUE(server.Player("Ready").search);
    EXPECT_FALSE(server.Player("Leader").search);
    EXPECT_EQ(Matchmaking::Search(server.Player("Leader"), search).state, Queue);
    server.Advance(15);
    PressReady("Ready afterwards");
    server.Advance(10);
    EXPECT_FALSE(server.MatchOf(server.Player("Leader"))) << "he reads first what match it is";
    EXPECT_EQ(Matchmaking::Search(server.Player("Leader"), search).queueInfo.estimatedWaitSeconds, 120);
    server.Advance(70);
    EXPECT_FALSE(server.MatchOf(server.Player("Leader"))) << "nobody is there against whom they could play";
    ServedPlayer& opponent = server.AddPlayer("Opponent");
    opponent.connection = -1;
    Matchmaking::Search(opponent, search);
    server.Advance(21);
    ASSERT_TRUE(server.MatchOf(server.Player("Leader")));
    for (const char* name : {"Ready", "Late", "Ready afterwards", "Opponent"})
        EXPECT_EQ(server.MatchOf(server.Player(name)), server.MatchOf(server.Player("Leader"))) << name;
    PressReady("Late"); // pressed while it was found
    EXPECT_EQ(std::ranges::count(squad.members, true, &ServedGroup::Member::isReady), 0);
}

TEST_F(PrivateSquadTest, WaitsForWhoeverIsThereUnlessHeHasAnotherCode) {
    for (const char* name : {"Late", "Ready afterwards"})
        server.Player(name).connection = 0;
    ServedPlayer& leader = server.Player("Leader");
    ServedPlayer& opponent = server.AddPlayer("Opponent");
    opponent.connection = -1;
    Matchmaking::Search(leader, search);
    server.Advance(300);
    Matchmaking::Search(opponent, search);
    server.Advance(300);
    EXPECT_FALSE(server.MatchOf(leader));
    EXPECT_EQ(Matchmaking::Search(leader, search).queueInfo.estimatedWaitSeconds, 0) << "nobody knows how long";
    Matchmaking::StopSearch(opponent);
    server.Advance(1);
    search.secret = "owls";
    Matchmaking::Search(server.Player("Ready"), search);
    server.Advance(100);
    EXPECT_FALSE(server.MatchOf(leader)) << "others have their time from now on";
    server.Advance(21);
    EXPECT_TRUE(server.MatchOf(leader));
}

TEST_F(PrivateSquadTest, BeginsForWhoeverWantsToWatchIt) {
    for (const char* name : {"Ready", "Late", "Ready afterwards"}) {
        Meta::SpectateMatchRequest watch;
        watch.secret = "Harbour ";
        server.Answer(server.Player(name), watch);
    }
    server.AddPlayer("Opponent").connection = -1;
    for (const char* name : {"Leader", "Opponent"})
        Matchmaking::Search(server.Player(name), search);
    server.Advance(21);
    EXPECT_TRUE(server.MatchOf(server.Player("Leader")));
}

TEST_F(PrivateSquadTest, LeavesThoseWhoAreReadyForZombies) {
    squad.type = Meta::GroupType::Zombie;
    Matchmaking::Search(server.Player("Leader"), search);
    server.Advance(1);
    EXPECT_TRUE(server.Player("Leader").search);
    EXPECT_FALSE(server.Player("Ready").search);
}

TEST_F(PrivateSquadTest, AsksWhoJustComesWhetherHeWantsToPlayIt) {
    Matchmaking::Search(server.Player("Late"), search);
    ServedPlayer& sam = server.AddPlayer("Sam");
    squad.invitees.push_back({.id = sam.account.playerId, .until = server.Now() + 60});
    Meta::RespondToGroupInviteRequest answer;
    answer.groupId = squad.id;
    answer.accept = true;
    server.Answer(sam, answer);
    EXPECT_EQ(sam.groupId, squad.id);
    EXPECT_FALSE(sam.search);
}

TEST_F(PrivateSquadTest, WhoIsReadyReadsThatHeWaitsForTheOneWithTheCode) {
    squad.members = {squad.members[1], squad.members[2]};
    server.Player("Late").search = ServedPlayer::Search{.type = Meta::MatchType::Custom};
    EXPECT_FALSE(Squads::GroupOf(server.Player("Ready"))->members[0].isReady);
}

TEST_F(PrivateSquadTest, WhomItsLeaderRemovesStillSearchesByHisOwnCode) {
    Matchmaking::Search(server.Player("Late"), search);
    server.Advance(1);
    PressReady("Ready");
    for (const char* name : {"Late", "Ready"}) {
        ServedPlayer& member = server.Player(name);
        Meta::KickGroupMemberRequest kick;
        kick.memberId = member.account.playerId;
        server.Answer(server.Player("Leader"), kick);
        EXPECT_EQ(member.groupId, "");
        EXPECT_EQ(member.search.has_value(), member.account.name == "Late") << name;
    }
}

TEST_F(PrivateSquadTest, WhoFollowedAMateGoesNowhereWithoutHim) {
    Matchmaking::Search(server.Player("Late"), search);
    server.Advance(1);
    PressReady("Ready");
    Matchmaking::Search(server.Player("Leader"), search);
    server.Player("Late").connection = 0;
    server.Player("Late").goneAt = server.Now();
    server.Advance(16);
    EXPECT_FALSE(server.Player("Ready").search);
    EXPECT_TRUE(server.Player("Leader").search) << "by his own code";
}

TEST_F(PrivateSquadTest, TakesNobodyToTheZombiesWhoWasAskedForTeamMatches) {
    server.Player("Leader").search = ServedPlayer::Search{.type = Meta::MatchType::Zombie};
    Matchmaking::JoinSearch(server.Player("Late"));
    EXPECT_FALSE(server.Player("Late").search);
}

TEST_F(PrivateSquadTest, StopsOnlyTheSearchThatItsMemberBegan) {
    Matchmaking::Search(server.Player("Leader"), search);
    for (const std::string& code : {search.secret, std::string("owls")}) {
        search.secret = code;
        server.Advance(1);
        Matchmaking::Search(server.Player("Late"), search);
        ASSERT_TRUE(server.Player("Late").search);
        server.Answer(server.Player("Late"), Meta::StopMatchmakingRequest());
        EXPECT_FALSE(server.Player("Late").search);
        EXPECT_TRUE(server.Player("Leader").search) << code;
    }
    PressReady("Ready");
    ASSERT_TRUE(server.Player("Ready").search) << "he has followed the leader";
    server.Answer(server.Player("Ready"), Meta::StopMatchmakingRequest());
    EXPECT_FALSE(server.Player("Ready").search);
    EXPECT_TRUE(server.Player("Leader").search);
}

TEST_F(AccountServerTest, NoBotIsCalledLikeAPlayer) {
    AddInhabitants(server);
    for (ServedPlayer& other : server.Players())
        if (other.isInhabitant)
            other.groupId = "elsewhere";
    AIConfig::Instance().botNames = "A\nB\nC\nD\nE\nF\nG\nH\nI\nJ\nK\nL\nM\nN\nRaven"; // one for each place
    using enum Meta::MatchType;
    for (const auto& [level, type, name] :
         {std::tuple(38, Zombie, "Bex"), {1, Rating, "Bex"}, {37, BattleRoyale, "Raven"}}) {
        Served().name = name;
        const Meta::MatchInfo match =
            Matches::Make(server, *LevelIdExtensions::GetData(Data::LevelId(level)), type, {}, {player});
        EXPECT_GT(match.players.size(), 1u);
        for (const Meta::MatchInfo::Player& fighter : match.players)
            EXPECT_EQ(std::ranges::count_if(server.Players(),
                                            [&](const auto& other) { return other.account.name == fighter.name; }),
                      fighter.isBot ? 0 : 1)
                << fighter.name;
    }
}

TEST_F(AccountServerTest, AWeaponHasItsOwnLooksInMatchesToo) {
    const Data::WeaponId rifle(1), mortar(12);
    const Data::WeaponSkinId finish(1), other(2);
    const Data::CollectibleWeaponId heirloom(1);
    Served().weaponSkins.push_back({Data::WeaponClass(3), {.id = 1, .isUnlocked = true}});
    Served().collectibles.push_back(1);
    Goods::Weapon(Served(), rifle).skinId = finish;
    Goods::Weapon(Served(), rifle).collectibleId = heirloom;
    Goods::Weapon(Served(), mortar) = {.id = mortar, .level = 1, .skinId = other};
    Served().presets[0].primaryWeaponId = mortar;
    Tell();
    const Meta::MatchInfo match =
        Matches::Make(server, *LevelIdExtensions::GetData(Data::LevelId(1)), Meta::MatchType::Rating, {}, {player});
    const MatchInfo played = MatchInfoExtensions::ToPlayed(match);
    const PlayerData::Weapon& given = played.GetPlayerData(Served().playerId)->Presets[0].PrimaryWeapon;
    EXPECT_EQ(given.Id, rifle.Value());
    EXPECT_EQ(given.SkinId, finish.Value());
    EXPECT_EQ(given.CollectibleId, heirloom.Value());
    const auto shown = UI::CharacterAbilitiesView::LookOf(Served().presets[0].heroId, 0);
    EXPECT_EQ(shown.weaponId, rifle);
    EXPECT_EQ(shown.weaponSkinId, finish);
    EXPECT_EQ(shown.weaponGeometryId, CollectibleWeaponIdExtensions::GetData(heirloom)->geometryId);
}

// Battle servers number what the loadouts hold.
TEST_F(AccountServerTest, AMatchHasTheConfiguredLoadoutsInTheirOrderAndTheHeroWhomHeChose) {
    std::swap(Served().presets[0], Served().presets[2]);
    Served().activePreset = 0;
    for (const Meta::MatchType type : {Meta::MatchType::Rating, Meta::MatchType::Tournament}) {
        Meta::MatchInfo match =
            Matches::Make(server, *LevelIdExtensions::GetData(Data::LevelId(1)), Meta::MatchType::Rating, {}, {player});
        match.matchType = type;
        for (Meta::MatchInfo::Player& one : match.players)
            if (type == Meta::MatchType::Tournament && one.playerId == Served().playerId)
                one.presets.pop_back(); // whose hero is banned
        const MatchInfo played = MatchInfoExtensions::ToPlayed(match);
        const PlayerData& own = *played.GetPlayerData(Served().playerId);
        const std::vector<PresetsConfig::DefaultPreset> given = PresetsConfig::Instance().DefaultPresets();
        ASSERT_EQ(own.Presets.size(), given.size());
        for (std::size_t i = 0; i < given.size(); ++i) {
            EXPECT_EQ(own.Presets[i].Hero.Id, given[i].hero.Value()) << i;
            EXPECT_EQ(own.Presets[i].FirstAbility.Id, given[i].firstAbility.Value()) << i;
        }
        EXPECT_EQ(own.Presets[static_cast<std::size_t>(own.ActivePreset)].Hero.Id, Served().presets[0].heroId.Value());
        EXPECT_EQ(own.BannedHeroes.size(), type == Meta::MatchType::Tournament ? 1u : 0u);
    }
}

TEST_F(ServedMatchTest, WhatAMatchBroughtAndBoughtOutlivesTheServer) {
    Ledger ledger(server);
    Click("PlayButton");
    ASSERT_TRUE(RunUntil(ClientState::Playing, 30)) << Dialog();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(RunUntil(ClientState::WatchingGameResult, 30));
    const int earned = account.SoftCurrency() - 10'000;
    EXPECT_GT(earned, 0);
    account.BuyHat(Data::HatId(2), Meta::Currency::Soft, 1500, false, false);
    ClanRequests::Instance().CreateClan({.country = "DE", .name = "Owls", .tag = "OWL", .iconId = Data::ClanIconId(1)});
    server.SendMail(*player, Meta::InboxType::Gift, {.id = "present", .type = Meta::InboxMessage::Type::Gift});
    player->friends.push_back(server.AddPlayer("Barn").account.playerId);
    Settle();
    const auto before = AccountServer::Essence(AccountServer::Told(*player));
    ASSERT_TRUE(ledger.Keep());

    AccountServer next;
    const Ledger read(next);
    next.Use();
    server.Disconnect(*player);
    const std::string name = Served().name;
    ASSERT_TRUE(RunUntil([&] { return next.Player(name).IsOnline(); }, 20));
    Settle();
    EXPECT_EQ(AccountServer::Essence(account.GetData()), before);
    const ServedPlayer& found = next.Player(name);
    ASSERT_TRUE(found.clan);
    EXPECT_EQ(found.clan->clan.clanInfo.name, "Owls");
    ASSERT_EQ(found.friends.size(), 1u);
    EXPECT_EQ(next.Player(found.friends[0]).account.name, "Barn");
    EXPECT_EQ(found.inboxes.at(Meta::InboxType::Gift).back().id, "present");
    EXPECT_FALSE(server.Find(next.AddPlayer("Cleo").account.playerId)) << "numbers aren't given twice";
}

TEST_F(ServedMatchTest, PeopleOfTheTownPlayWithHim) {
    AddInhabitants(server);
    GroupRequests::Instance().SendGroupInvite(server.Player("Quinn").account.playerId, Meta::GroupType::Default);
    Settle();
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Rating, {});
    ASSERT_TRUE(RunUntil(ClientState::Playing, 30)) << Dialog() << testing::PrintToString(world.Errors());
    RunUntil([] { return false; }, 5);
    battles.Newest().On([](BattleManager* battle) {
        EXPECT_EQ(std::ranges::count(battle->GetPlayers(), false, [](const auto& fighter) { return fighter->isBot; }),
                  1)
            << "only he sends his own input";
        battle->FinishBattle(TeamId::GANG);
    });
    ASSERT_TRUE(RunUntil(ClientState::WatchingGameResult, 30));
    EXPECT_EQ(server.Player("Quinn").account.matchesCount, 1u);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(ServedMatchTest, WhoGivesUpTakesHisMatesFromTheTownAlong) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    sam.isInhabitant = true;
    GroupRequests::Instance().SendGroupInvite(sam.account.playerId, Meta::GroupType::Default);
    Settle();
    Click("PlayButton");
    ASSERT_TRUE(RunUntil(ClientState::Playing, 30)) << Dialog();
    RunUntil([] { return false; }, 3);
    server.Answer(*player, Meta::StopMatchmakingRequest());
    ClientManager::Instance()->LeaveMatch();
    ASSERT_TRUE(RunUntil([] { return Screen() == "StartScreen" && !UIManager::Instance()->IsBusy(); }, 10));
    EXPECT_FALSE(server.MatchOf(sam));
    Click("PlayButton");
    EXPECT_TRUE(RunUntil([&] { return server.MatchOf(*player) && server.MatchOf(sam); }, 20)) << "at once";
}

TEST_F(ServedMatchTest, FromTheZombiesBackToTheirLobby) {
    Served().rating = 50; // no newcomer, who would be told how to play
    Tell();
    UIManager::Instance()->ActivateZombieModeScreen(false);
    Settle();
    Click("OK");
    Click("Play");
    ASSERT_TRUE(RunUntil(ClientState::Playing, 40)) << Dialog() << testing::PrintToString(world.Errors());
    for (const Character* character : BattleManager::Instance()->Characters())
        EXPECT_EQ(character->battleLogic->playerName.empty(), character->Team() == TeamId::ZOMBIE);
    for (const Meta::MatchInfo::Player& mate : server.MatchOf(*player)->info.players)
        EXPECT_EQ(mate.avatarId == Served().avatarId, mate.playerId == Served().playerId) << "each has his own face";
    EXPECT_TRUE(RunUntil(
        [&, hasHit = false]() mutable {
            battles.Newest().On([&](BattleManager* battle) {
                Character *own = nullptr, *zombie = nullptr;
                for (Character* character : battle->Characters())
                    if (character->battleLogic->playerId == Served().playerId)
                        own = character;
                    else if (character->Team() == TeamId::ZOMBIE && !character->Health()->IsDead)
                        zombie = character;
                if (own && zombie && !std::exchange(hasHit, true))
                    zombie->Health()->SetValue(0, {own, DamageType::Pistol});
            });
            return hasHit;
        },
        40));
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::ZOMBIE); });
    ASSERT_TRUE(RunUntil([] { return Screen() == "ZombieModeResultScreen"; }, 30)) << Screen();
    Settle();
    Click("ZombieModeResultScreen/Continue");
    EXPECT_EQ(Screen(), "ZombieModeScreen");
    for (const Engine::Sky* sky : Engine::Scenes::FindObjects<Engine::Sky>(true))
        EXPECT_EQ(sky->haze.a, 0) << "the heroes of the menu stand in no fog";
    EXPECT_EQ(account.ZombieModePassesCount(), 3) << "it was the free one";
    constexpr int eliminateZombies = 501, leadTheTeam = 3132;
    EXPECT_EQ(account.GetQuestProgress(eliminateZombies), 1);
    EXPECT_TRUE(account.HasQuest(leadTheTeam));
    EXPECT_EQ(account.GetQuestProgress(leadTheTeam), 0);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

// The servers of a single machine end with the game.
TEST_F(ServedMatchTest, FloorsClearedBeforeTheGameWasClosedArePaid) {
    const auto cash = Served().softCurrency;
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Zombie, {});
    ASSERT_TRUE(RunUntil(ClientState::Playing, 40)) << Dialog() << testing::PrintToString(world.Errors());
    battles.Newest().On([](BattleManager* battle) {
        for (int i = 0; i < 2; ++i) // ends the fight, then the way down
            battle->HandleCheatMessage(CheatCommand::EndZombieWave, battle->Characters().front());
    });
    server.Disconnect(*player);
    battles.EndZombies();
    EXPECT_EQ(battles.Running(), 0u);
    EXPECT_FALSE(server.MatchOf(*player));
    EXPECT_GT(Served().softCurrency, cash);
    EXPECT_EQ(Served().winsCount, 0u);
    EXPECT_EQ(player->inboxes.at(Meta::InboxType::Event).back().type, Meta::InboxMessage::Type::NotSeenRewards);

    Ledger(server).Keep();
    AccountServer tomorrow;
    const Ledger kept(tomorrow);
    const auto& missed = tomorrow.Find(Served().playerId)->missedResult;
    ASSERT_TRUE(missed) << "he is told when he comes back";
    EXPECT_GT(missed->zombieMatchResults.completedWaves, 0);
    EXPECT_FALSE(missed->rewards.empty());
}

TEST_F(ServedMatchTest, WhoClosesTheGameBeforeTheZombiesComeKeepsHisAttempt) {
    const Meta::Account::ZombieMode& mode = Served().zombieMode;
    const int attempts = mode.passes + (mode.secondsUntilFreePass == 0);
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Zombie, {});
    ASSERT_TRUE(RunUntil([&] { return server.MatchOf(*player); }, 20));
    server.Disconnect(*player);
    battles.EndZombies();
    EXPECT_EQ(mode.passes + (mode.secondsUntilFreePass == 0), attempts);
}

TEST_F(ServedMatchTest, FromALeftIslandThroughItsStandingsToTheStart) {
    Served().rating = 50;
    Tell();
    while (!ScheduleConfig::Instance().IsActive<BattleRoyaleCompetitionData>())
        Advance(86'400);
    UIManager::Instance()->PlayButtonClick(Meta::MatchType::BattleRoyale, {});
    ASSERT_TRUE(RunUntil(ClientState::Playing, 60)) << Screen() << Dialog() << testing::PrintToString(world.Errors());
    ClientManager& session = *ClientManager::Instance();
    session.LeaveMatch();
    Settle();
    EXPECT_EQ(Screen(), "CompetitionScreen");
    UIManager::Instance()->CurrentScreen()->OnBackButtonClicked();
    Settle();
    EXPECT_EQ(Screen(), "StartScreen");
    // He can still come back after a match against bots.
    EXPECT_EQ(session.State(), ClientState::IdleDuringMatch);
    session.EnterOfflineMatch(Data::LevelId(1), TeamId::GANG, false);
    ASSERT_TRUE(RunUntil(ClientState::Playing, 60)) << Screen() << Dialog();
    session.LeaveMatch();
    EXPECT_EQ(session.State(), ClientState::IdleDuringMatch);
    SpectatorManager::EnterSpectatorMode();
    Settle();
    Engine::Input::TellText("owls");
    Settle();
    Click("Buttons/Confirm");
    Settle();
    Click("Buttons/Ok");
    EXPECT_EQ(session.State(), ClientState::IdleDuringMatch) << "he gave up watching another one";
    session.EnterOfflineMatch(Data::LevelId(1), TeamId::GANG, false);
    ASSERT_TRUE(RunUntil(ClientState::Playing, 60)) << Screen() << Dialog();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::ZOMBIE); });
    ASSERT_TRUE(RunUntil([&] { return !server.MatchOf(*player); }, 60));
    Settle();
    EXPECT_EQ(session.State(), ClientState::Playing);
    session.LeaveMatch();
    EXPECT_EQ(session.State(), ClientState::Idle) << "it has ended meanwhile";
}

struct IslandTest : ServedMatchTest {
    explicit IslandTest(bool isOut = true) {
        Served().rating = 50;
        server.winningCircles = 0;
        Tell();
        while (!ScheduleConfig::Instance().IsActive<BattleRoyaleCompetitionData>())
            Advance(86'400);
        UIManager::Instance()->PlayButtonClick(Meta::MatchType::BattleRoyale, {});
        EXPECT_TRUE(RunUntil(ClientState::Playing, 60)) << Screen() << Dialog();
        if (isOut)
            Fell([own = account.PlayerId()](const std::string& id) { return id == own; });
    }
    template <class Condition>
    void Fell(Condition isMeant) {
        battles.Newest().On([isMeant](BattleManager* battle) {
            for (const auto& player : battle->GetPlayers())
                if (isMeant(player->id))
                    player->ActiveAvatar()->Health()->SetValue(0, {nullptr, DamageType::Pistol});
        });
    }
    void FellOthers() {
        Fell([own = account.PlayerId()](const std::string& id) { return id != own; });
    }
};

struct IslandWinnerTest : IslandTest {
    IslandWinnerTest() : IslandTest(false) {}
};

TEST_F(IslandWinnerTest, TheLastOneIsPaid) {
    const auto before = Served().softCurrency;
    battles.Newest().On([](BattleManager* battle) {
        for (const auto& player : battle->GetPlayers())
            player->stats.back().DistanceTravelledWalking = 100;
    });
    FellOthers();
    ASSERT_TRUE(RunUntil(ClientState::WatchingGameResult, 30)) << Screen() << Dialog();
    EXPECT_EQ(Served().softCurrency, before + 300);
}

TEST_F(IslandTest, WhoClosesTheGameBeforeHisResultSeesAllPlacesLater) {
    ASSERT_TRUE(RunUntil([&] { return player->missedResult != nullptr; }, 10));
    const std::size_t before = player->missedResult->battleRoyaleResults.players.size();
    server.Disconnect(*player);
    FellOthers();
    EXPECT_TRUE(RunUntil([&] { return battles.Running() == 0; }, 10));
    EXPECT_GT(player->missedResult->battleRoyaleResults.players.size(), before);
}

TEST_F(IslandTest, WhoIsOutHearsHisPlaceAtOnce) {
    ASSERT_TRUE(RunUntil(ClientState::WatchingGameResult, 30)) << Screen() << Dialog();
    EXPECT_EQ(battles.Running(), 1u);
    RunUntil([] { return false; }, 8); // the wheels turn
    EXPECT_THAT(Texts(), testing::Contains("Outlast seven others to earn cash"));
    Click("CONTINUE");
    EXPECT_EQ(Screen(), "BattleRoyaleResultScreen");
    Click("LanternNightWelcome/Close");
    const std::string othersGoOn = "The others fought on";
    EXPECT_THAT(Texts("BattleRoyaleResultScreen"), testing::IsSupersetOf({Served().name, othersGoOn}));
    Click("QuestBar/Button");
    EXPECT_EQ(Screen(), "QuestsScreen");
    FellOthers();
    RunUntil([] { return false; }, 2);
    Press(Engine::Key::Escape);
    EXPECT_EQ(Screen(), "BattleRoyaleResultScreen");
    EXPECT_THAT(Texts("BattleRoyaleResultScreen"), testing::Not(testing::Contains(othersGoOn)));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(IslandTest, WhoComesBackAfterItsDaysIsNotAskedToPlayItAgain) {
    ASSERT_TRUE(RunUntil(ClientState::WatchingGameResult, 30)) << Screen() << Dialog();
    while (ScheduleConfig::Instance().IsActive<BattleRoyaleCompetitionData>())
        Advance(86'400);
    RunUntil([] { return false; }, 8); // the wheels turn
    Click("CONTINUE");
    EXPECT_THAT(Texts("BattleRoyaleResultScreen/Play"), testing::ElementsAre("PLAY"));
}

TEST_F(ServedMatchTest, BeginsForWhoseLineBrokeWhenItWasFound) {
    server.searchSeconds = 60;
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Rating, {});
    Settle();
    ASSERT_TRUE(player->search) << Dialog();
    server.Disconnect(*player);
    player->goneAt = 0; // nobody has noticed it yet
    server.searchSeconds = 0;
    Matchmaking::FindMatches(server);
    ASSERT_TRUE(server.MatchOf(*player));
    EXPECT_TRUE(RunUntil(ClientState::Playing, 60)) << Screen() << Dialog();
}

// He leads a squad with a guest.
struct SquadTest : ServedMatchTest {
    SquadTest() {
        GroupRequests::Instance().SendGroupInvite(guest.player->account.playerId, Meta::GroupType::Default);
        Both(0.5);
        guest.On([&] {
            GroupRequests::Instance().RespondToGroupInvite(player->groupId, true);
            guest.Settle();
        });
        server.searchSeconds = 60;
    }
    void Both(double seconds) {
        for (double left = seconds; left > 0; left -= 0.15) {
            RunUntil([] { return false; }, 0.15);
            guest.On([&] { guest.RunUntil([] { return false; }, 0.15); });
        }
    }
    void LetGuestBeReady() {
        guest.On([&] {
            GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus();
            guest.Settle();
        });
    }
    void Search() {
        LetGuestBeReady();
        ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Rating, {});
        Both(1);
        ASSERT_TRUE(player->search && guest.player->search) << Dialog();
    }

    ServedGuest guest{*this};
};

TEST_F(SquadTest, PlaysTogetherThoughALineBreaksWhileItSearches) {
    for (ServedPlayer* whose : {player, guest.player}) {
        Search();
        server.Disconnect(*whose);
        Both(3);
        EXPECT_TRUE(player->search && guest.player->search);
        EXPECT_EQ(ClientManager::Instance()->State(), ClientState::SearchingMatch) << Dialog();
        guest.On([&] { EXPECT_EQ(ClientManager::Instance()->State(), ClientState::SearchingMatch) << Dialog(); });
        if (whose == guest.player)
            break;
        ClientManager::Instance()->TryLeaveMatch();
        Both(1);
        Click("Confirm");
        Both(1);
        ASSERT_FALSE(player->search || guest.player->search) << Dialog();
    }
    server.searchSeconds = 0;
    Both(1);
    const ServedMatch* match = server.MatchOf(*player);
    ASSERT_TRUE(match);
    EXPECT_EQ(match, server.MatchOf(*guest.player));
    EXPECT_TRUE(RunUntil(ClientState::Playing, 30)) << Dialog();
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(SquadTest, WhoseMatesPlayWithoutHimReadsWhy) {
    Search();
    for (int i = 0; i < 2; ++i)
        server.Drop<Meta::AuthRequest>();
    server.Disconnect(*player);
    server.Advance(20); // longer than they wait for him
    server.searchSeconds = 0;
    Both(1);
    ASSERT_TRUE(server.MatchOf(*guest.player));
    ASSERT_TRUE(RunUntil(ClientState::Idle, 40));
    Both(1);
    EXPECT_THAT(Dialog(), testing::HasSubstr("connection"));
}

TEST_F(SquadTest, WhoseLineStaysBrokenIsToldWhileItSearches) {
    Search();
    server.Disconnect(*player);
    for (int i = 0; i < 20; ++i)
        server.Drop<Meta::AuthRequest>();
    ASSERT_TRUE(RunUntil(ClientState::Idle, 60));
    Both(1);
    EXPECT_THAT(Dialog(), testing::HasSubstr("connection"));
}

TEST_F(SquadTest, PlaysOnInAMatchThatAMateHasGivenUp) {
    Search();
    server.searchSeconds = 0;
    ASSERT_TRUE(RunUntil(ClientState::Playing, 30)) << Dialog();
    RunUntil([] { return false; }, 3);
    server.Answer(*guest.player, Meta::StopMatchmakingRequest());
    EXPECT_FALSE(server.MatchOf(*guest.player));
    ClientManager::Instance()->LeaveMatch();
    ASSERT_TRUE(RunUntil([] { return Screen() == "StartScreen" && !UIManager::Instance()->IsBusy(); }, 10));
    Click("PlayButton");
    ASSERT_TRUE(RunUntil(ClientState::Playing, 30)) << Dialog();
    RunUntil([] { return false; }, 2);
    EXPECT_THAT(world.Errors(), testing::IsEmpty()) << "his hero still stands there";
}

TEST_F(SquadTest, GoesOnWithoutWhomStaysAwayAndTakesHimBack) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    sam.isInhabitant = true; // and always ready
    GroupRequests::Instance().SendGroupInvite(sam.account.playerId, Meta::GroupType::Default);
    Both(1);
    LetGuestBeReady();
    server.Disconnect(*player);
    server.Advance(20);
    EXPECT_FALSE(guest.player->search) << "the button says that it waits for him";
    EXPECT_EQ(server.FindGroup(player->groupId)->members.front().id, guest.player->account.playerId);
    server.Advance(45);
    EXPECT_FALSE(guest.player->search) << "he decides anew whether he plays without him";
    guest.Settle();
    LetGuestBeReady();
    server.Advance(1);
    EXPECT_TRUE(guest.player->search);
    EXPECT_EQ(player->groupId, "");
    ASSERT_TRUE(RunUntil([&] { return player->IsOnline(); }, 30));
    Both(2);
    Click("GroupInvite/Accept");
    EXPECT_TRUE(Group::Instance().IsGroupActive());
    Both(1);
    EXPECT_TRUE(player->search) << "he comes along";
    EXPECT_EQ(ClientManager::Instance()->State(), ClientState::SearchingMatch) << Dialog();
}

TEST_F(SquadTest, WhoComesIsNotTakenAlongToTheIsland) {
    Squads::LeaveGroup(*guest.player);
    player->search = ServedPlayer::Search{.type = Meta::MatchType::BattleRoyale};
    Meta::SendGroupInviteRequest invite;
    invite.inviteeId = guest.player->account.playerId;
    server.Answer(*player, invite);
    Meta::RespondToGroupInviteRequest accept;
    accept.groupId = player->groupId;
    accept.accept = true;
    ASSERT_EQ(server.Answer(*guest.player, accept).result, Meta::RespondToGroupInviteRequest::ResponseType::Success);
    EXPECT_FALSE(guest.player->search);
}

TEST_F(SquadTest, DoesNotPlayOnceItsLastMateHasLeft) {
    Squads::LeaveGroup(*player);
    server.Advance(10);
    EXPECT_FALSE(guest.player->search);
    EXPECT_FALSE(Squads::GroupOf(*guest.player)->leader.isReady);
}

TEST_F(SquadTest, WhoComesBackAfterTheSearchIsInTheMenu) {
    Search();
    guest.player->search.reset(); // while nobody could tell him
    server.Disconnect(*guest.player);
    Both(3);
    guest.On([&] {
        EXPECT_TRUE(guest.player->IsOnline());
        EXPECT_EQ(ClientManager::Instance()->State(), ClientState::Idle);
        EXPECT_EQ(Screen(), "StartScreen");
    });
}

struct LoginsTest : AccountServerTest {
    ServedPlayer* LogIn(const std::string& device, std::string_view wanted = {}) {
        const auto close = [this](int code, const auto&) {
            codes.push_back(code);
        };
        return &server.LogIn(server.Open({.send = [](const auto&) {}, .close = close}), device, wanted);
    }
    std::vector<int> codes;
};

TEST_F(LoginsTest, WhoseLineBreaksComesBackAsHimself) {
    ServedPlayer *first = LogIn("shared"), *second = LogIn("shared");
    server.Disconnect(*first);
    server.Disconnect(*second);
    EXPECT_EQ(LogIn("shared", first->account.playerId), first);
    EXPECT_EQ(LogIn("shared"), second);
    EXPECT_EQ(LogIn("shared", first->account.playerId), first) << "before the end of his old line was noticed";
    EXPECT_NE(LogIn("shared"), first) << "he is there";
    const int line = second->connection;
    server.Disconnect(*second);
    Engine::ByteWriter ping;
    ping.Write(static_cast<std::uint16_t>(Meta::RequestType::Ping));
    ping.Write(std::uint32_t{1});
    EXPECT_NO_THROW(server.Receive(line, ping.Bytes())) << "it was on its way";
    EXPECT_THAT(server.OthersHere(*first), testing::Contains(second));
}

TEST_F(LoginsTest, OfTwoWindowsThatAskWhoPlaysEachMayBeTheOther) {
    ServedPlayer *left = LogIn("shared"), *right = LogIn("shared");
    EXPECT_THAT(server.OthersHere(*left), testing::IsEmpty());
    left->account.matchesCount = right->account.matchesCount = 1;
    right->isUndecided = true;
    ASSERT_THAT(server.OthersHere(*left), ElementsAre(right));
    EXPECT_EQ(LogIn("shared", right->account.playerId), right);
    EXPECT_THAT(codes, ElementsAre(4000)) << "and is asked anew";
    EXPECT_THAT(server.OthersHere(*left), testing::IsEmpty()) << "he has chosen";

    server.Disconnect(*left);
    server.Disconnect(*right); // the last one who played
    ASSERT_EQ(LogIn("shared", left->account.playerId), left);
    left->isUndecided = true;
    server.Disconnect(*left);
    EXPECT_EQ(LogIn("shared"), right) << "the other one was only proposed";
}

TEST_F(LoginsTest, AnAccountIsAtHomeOnSeveralDevices) {
    ServedPlayer *veteran = LogIn("old"), *newcomer = LogIn("new");
    server.HandOver(*newcomer, *veteran);
    server.Disconnect(*newcomer);
    codes.clear();
    EXPECT_EQ(LogIn("new"), veteran);
    EXPECT_THAT(codes, ElementsAre(4000)) << "the old device hears why";
    EXPECT_EQ(LogIn("old"), veteran);
    EXPECT_EQ(LogIn("new", newcomer->account.playerId), newcomer) << "nobody's account is lost";
}

// Names and ids can be known by others.
TEST_F(LoginsTest, OnlyTheSecretOfADeviceOpensItsAccounts) {
    const auto ask = [this](const std::string& secret, const std::string& user) {
        Meta::AuthRequest login;
        login.deviceId = "known";
        login.credentialType = Meta::AuthRequest::CredentialType::OrsantaReconnectToken;
        login.userId = user;
        login.reconnectToken = secret;
        Engine::ByteWriter frame;
        frame.Write(static_cast<std::uint16_t>(login.Type()));
        frame.Write(std::uint32_t{1});
        Meta::Wire::Write(frame, login);
        std::string id;
        const int line = server.Open({.send =
                                          [&id](const std::vector<std::uint8_t>& answer) {
                                              Engine::ByteReader reader(answer);
                                              reader.Read<std::uint16_t>();
                                              reader.Read<std::uint32_t>();
                                              Meta::AuthRequest::Response response;
                                              Meta::Wire::Read(reader, response);
                                              if (id.empty())
                                                  id = response.account->playerId;
                                          },
                                      .close =
                                          [](int, const auto&) {
                                          }});
        server.Receive(line, frame.Bytes());
        server.Closed(line);
        return id;
    };
    ServedPlayer& early = server.AddPlayer("Early"); // from before devices had secrets
    early.devices[AccountServer::DeviceWithoutSecret("known")] = 1;
    const std::string id = early.account.playerId;
    EXPECT_EQ(ask("mine", ""), id);
    EXPECT_NE(ask("guessed", id), id);
    EXPECT_NE(ask("", id), id);
    EXPECT_EQ(ask("mine", id), id);
}

TEST_F(AccountServerTest, WhoOpensTheGameSaysWhoHeIs) {
    ServedPlayer& other = AskWhoPlays();
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG); // as one of his squad, which is no answer
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen" && !UIManager::Instance()->IsBusy(); }, 20));
    EXPECT_EQ(Popup(), "");
    ClientManager::Instance()->LeaveMatch();
    ASSERT_TRUE(RunUntil([] { return Popup() == "WhoPlaysMessage"; }, 20));
    Settle();
    Click("WhoPlaysMessage/Second");
    EXPECT_TRUE(RunUntil([] { return Account::Instance().Name() == "Barn"; }, 20));
    EXPECT_TRUE(other.IsOnline());
    EXPECT_FALSE(player->IsOnline());
}

TEST_F(AccountServerTest, AMatchWaitsOnlyForWhoLeftIt) {
    Meta::MatchReadyEvent match;
    match.matchInfo.levelId = 1;
    server.Push(*player, match);
    AskWhoPlays();
    EXPECT_THAT(Texts("PlayButton"), testing::Contains("RECONNECT"));
    Click("WhoPlaysMessage/Second");
    EXPECT_TRUE(RunUntil([] { return Account::Instance().Name() == "Barn"; }, 20));
    EXPECT_THAT(Texts("PlayButton"), testing::Not(testing::Contains("RECONNECT")));
}

TEST_F(AccountServerTest, WhoGoesOnAndOnStaysWhoHeIs) {
    AskWhoPlays();
    for (int i = 0; i < 2; ++i) { // the first press only shows where he is
        Press(Engine::Key::Return);
        world.Run(2);
    }
    EXPECT_EQ(Popup(), "");
    EXPECT_TRUE(player->IsOnline());
}

TEST_F(AccountServerTest, WhoHasBeenTakenByAnotherWindowMeanwhileIsLeftToIt) {
    ServedPlayer& other = AskWhoPlays();
    other.devices.clear(); // he is no longer offered here, as when another window plays him
    Click("WhoPlaysMessage/Second");
    world.Run(3);
    EXPECT_TRUE(player->IsOnline());
    EXPECT_FALSE(other.IsOnline());
    EXPECT_EQ(Dialog(), "Barn is already playing in another window.");
    Click("OK");
    EXPECT_EQ(Popup(), "WhoPlaysMessage") << "he is still asked";
    EXPECT_THAT(Texts("WhoPlaysMessage"), testing::Not(testing::Contains("Barn")));
}

TEST_F(AccountServerTest, TheSettingsLeadBackToWhoPlays) {
    Meta::ChangeNameRequest request;
    request.newName = player->account.name;
    ServedPlayer& other = server.AddPlayer("Barn");
    other.devices = player->devices;
    other.account.matchesCount = 1;
    UIManager::Instance()->ActivateOptionsScreen();
    Settle();
    Click("ACCOUNT");
    server.Stall<Meta::ListAccountsRequest>();
    Click("WHO IS PLAYING?");
    Press(Engine::Key::Escape);
    EXPECT_EQ(Screen(), "OptionsScreen") << "it would open over whatever he does by then";
    server.Release();
    Settle();
    server.Stall<Meta::AuthRequest>();
    Click("WhoPlaysMessage/Second");
    world.Run(2);
    EXPECT_EQ(Dialog(), "Changing the account…") << "he would begin a match as whom he was";
    server.Release();
    EXPECT_TRUE(RunUntil([] { return Account::Instance().Name() == "Barn"; }, 20));
    EXPECT_TRUE(RunUntil([] { return Screen() == "StartScreen"; }, 20)) << "which shows who he is";
    bool isTaken = false;
    Meta::ServerConnection::Ask(request, [&](Meta::ChangeNameRequest::Response& response) {
        isTaken = response.result == Meta::ChangeNameRequest::ResponseType::BannedPlayerName;
    });
    Settle();
    EXPECT_TRUE(isTaken) << "two cards that look the same";
}

// An inbox of whoever deletes nothing keeps what there was to get, and its pages begin with the newest.
TEST_F(AccountServerTest, AFullInboxLosesNothing) {
    const std::int64_t before = Served().softCurrency;
    for (int i = 0; i < 300; ++i)
        server.SendMail(
            *player, Meta::InboxType::Event,
            {.id = std::to_string(i), .rewards = {{.type = Meta::KitRewardType::SoftCurrency, .amount = 1}}});
    const auto& inbox = player->Inbox(Meta::InboxType::Event);
    EXPECT_EQ(Served().softCurrency - before + std::ssize(inbox), 300);
    Meta::GetInboxMessagesRequest request;
    request.inboxType = Meta::InboxType::Event;
    std::vector<std::string> ids;
    for (std::size_t last = 1; last != ids.size();) {
        last = ids.size();
        for (const Meta::InboxMessage& message : server.Answer(*player, request).messages)
            ids.push_back(message.id);
        request.lastMessageId = ids.back();
    }
    EXPECT_EQ(ids.size(), inbox.size());
    EXPECT_EQ(ids.front(), "299");
    request.lastMessageId = "deleted meanwhile";
    request.lastSortKey = inbox.back().sortKey;
    EXPECT_FALSE(server.Answer(*player, request).messages.empty()) << "what is older is still there";
}

TEST_F(AccountServerTest, WhoIsAskedToRateTheGameMayPutItOffAndIsPaidOnce) {
    using enum Meta::RateMeRequest::ResponseType;
    using enum Meta::RateMeRequest::EventType;
    const auto answer = [&](Meta::RateMeRequest::EventType event) {
        Meta::RateMeRequest request;
        request.rateMeEvent = event;
        return server.Answer(*player, request).result;
    };
    const RateMeConfig& config = RateMeConfig::Instance();
    const std::int64_t before = Served().softCurrency;
    EXPECT_TRUE(Account::Instance().CurrentRateMeData().isTimerInactive);
    EXPECT_EQ(answer(Postpone), Success);
    EXPECT_EQ(answer(Rate), TimeoutDidNotExpire);
    Advance(config.ShowDelay());
    Tell();
    EXPECT_TRUE(Account::Instance().CurrentRateMeData().isTimerInactive);
    EXPECT_EQ(answer(Rate), Success);
    EXPECT_EQ(answer(Feedback), LastVersion);
    EXPECT_EQ(Served().softCurrency, before + config.SoftRewardValue());
    server.Disconnect(*player);
    EXPECT_EQ(player->Inbox(Meta::InboxType::Event).size(), 1u) << "the answer may not have reached him";
}

TEST_F(AccountServerTest, WhoseLineBreaksOverWhatHePaysOrWatchesForFindsInHisInboxWhatItWas) {
    const auto isTold = [this](const auto& request) {
        EXPECT_TRUE(RunUntil([this] { return player->IsOnline(); }, 20));
        const std::size_t before = player->Inbox(Meta::InboxType::Event).size();
        server.Answer(*player, request);
        server.Disconnect(*player);
        return player->Inbox(Meta::InboxType::Event).size() == before + 1;
    };
    Served().intels = {{.rarity = Meta::ItemRarity::Common, .amount = 10}};
    Meta::ConvertIntelsRequest plans;
    plans.desiredIntels = {Meta::ItemRarity::Uncommon, 1};
    plans.intelsToSpent = {{Meta::ItemRarity::Common, 3}};
    EXPECT_TRUE(isTold(plans));
    Meta::BuyHatRequest hat;
    hat.hatId = Data::HatId(2);
    hat.currency = Meta::Currency::Soft;
    hat.price = 1500;
    EXPECT_TRUE(isTold(hat));
    EXPECT_TRUE(isTold(Meta::RegisterRandomAdsKitViewRequest()));
    Served().rouletteRewardAvailable = true;
    server.winningCircles = 1;
    EXPECT_TRUE(isTold(Meta::ClaimVideoAdsRewardRequest()));
}

TEST_F(AccountServerTest, WhoseLineBreaksReadsOfAnswersThatHaveNotReachedHim) {
    struct Case {
        bool isLost;
        Meta::InboxType inbox;
        std::function<void()> ask;
    };
    Served().hats.clear();
    const auto buyHat = [this] {
        account.BuyHat(Data::HatId(2), Meta::Currency::Soft, 1500, false, false);
    };
    const auto rename = [this] {
        account.ChangeName("Ilka", {}, {});
    };
    Served().nameChanges = 1; // the first is free
    using enum Meta::InboxType;
    for (const Case& c :
         {Case{false, Event, buyHat}, Case{true, Event, buyHat}, Case{false, Note, rename}, Case{true, Note, rename}}) {
        Served().hats.clear();
        Tell();
        const std::size_t before = player->Inbox(c.inbox).size();
        if (c.isLost) {
            server.Stall<Meta::BuyHatRequest>();
            server.Stall<Meta::ChangeNameRequest>();
        }
        c.ask();
        world.Run(3); // pings still arrive
        server.Disconnect(*player);
        EXPECT_EQ(player->Inbox(c.inbox).size(), before + c.isLost);
        server.StopInterfering();
        EXPECT_TRUE(RunUntil([this] { return player->IsOnline(); }, 20));
        Settle();
    }
}

TEST_F(AccountServerTest, NobodyPlaysTheSameModeTwiceInARow) {
    ServedPlayer& friendOfHis = server.AddPlayer("Finn");
    std::map<ServedPlayer*, MissionType> last;
    const std::vector<ServedPlayer*> together = {player, &friendOfHis}, alone = {player};
    for (const auto& people : {alone, together, together, alone, alone, together, {&friendOfHis}, together}) {
        const LevelData* level = Matches::ChooseLevel(server, Meta::MatchType::Rating, {}, people);
        Matches::Make(server, *level, Meta::MatchType::Rating, {}, people);
        for (ServedPlayer* one : people)
            EXPECT_NE(std::exchange(last[one], level->missionType), level->missionType) << one->account.name;
    }
}

TEST_F(AccountServerTest, LevelsAreForWhomTheConfigurationSays) {
    LetConfigurationRest(); // it changes here as it is
    player->abTestGroup = Meta::ABTestGroup::A;
    for (LevelData* level : LevelsDataCollection::Instance().GetItems())
        if (level->id == 1)
            level->abTestGroup = Meta::ABTestGroup::A;
        else if (level->id % 2 == 0)
            level->networkType = LevelData::NetworkType::Offline;
        else
            level->abTestGroup = Meta::ABTestGroup::B;
    for (LevelData* level : LevelsDataCollection::Instance().GetItems())
        level->usedInABTest = true;
    for (int i = 0; i < 3; ++i) {
        const LevelData* level = Matches::ChooseLevel(server, Meta::MatchType::Rating, {}, {player});
        ASSERT_TRUE(level);
        EXPECT_EQ(level->id, 1);
        Matches::Make(server, *level, Meta::MatchType::Rating, {}, {player});
    }
}

// The server has no battle server to offer: all others are bots, and the client tells the result.
TEST_F(AccountServerTest, AMatchThatTheClientDecides) {
    Click("PlayButton");
    ClientManager& session = *ClientManager::Instance();
    ASSERT_TRUE(RunUntil([&] { return session.State() == ClientState::Playing; }, 30)) << Dialog();
    BattleManager::Instance()->FinishBattle(TeamId::GANG);
    ASSERT_TRUE(RunUntil([&] { return session.State() == ClientState::WatchingGameResult; }, 30));
    EXPECT_EQ(server.Count<Meta::OfflineMatchResultsRequest>(), 1);
    EXPECT_EQ(account.MatchesCount(), 1);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

} // namespace
