/*
 * Drives the client's account, friend, group and clan actions against a test server and checks
 * that both sides end up agreeing. A request goes through Do, which starts the action, lets client
 * and server settle, and then compares the callback's word, the server's request count, the two
 * accounts and the log. The tests are long chains: what one request buys, joins or unlocks is what
 * a later one equips, leaves or upgrades, so the order of the steps matters. Where a request needs
 * a state that play would take long to reach, the test writes it straight into the server's data.
 * GoogleTest builds a new fixture for each test, so the chains do not lean on one another.
 */
#include "account/AccountActions.h"
#include "account/Passes.h"
#include "analytics/EventLog.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "engine/base/Format.h"
#include "engine/json/FieldsJson.h"
#include "meta/MessageTypes.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/LeaderboardMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/PassMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/ProgressionConfigs.h"
#include "progression/passes/PassInfo.h"
#include "progression/quests/QuestsPoolData.h"
#include "servers/meta/data/ServedClan.h"
#include "shop/ItemsList.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Kits.h"
#include "shop/products/PassProducts.h"
#include "social/FriendRequests.h"
#include "social/GroupRequests.h"
#include "social/clan/ClanRequests.h"
#include "ui/ServedMenus.h"

using namespace Game;
using Meta::Currency;

namespace {

// Fit for every callback of an operation.
struct Heard {
    // Takes any number of arguments of any type and ignores them, so one object serves callbacks
    // with different signatures. It can be const because it writes through the pointer and leaves
    // its own members alone.
    template <class... Values>
    void operator()(const Values&...) const {
        *said = word;
    }
    // Points at a string local to Do, so the callback has to come before Do returns. Copies of a
    // Heard share this string, and the last one called decides what it holds.
    std::string* said;
    const char* word;
};

// What the client sends, in an order in which each works. Each is heard by its caller, and what the client then knows
// of the account is what the server knows.
struct EveryRequestTest : EventLog, ServedMenus {
    using Act = std::function<void(Heard done, Heard refused)>;

    // The lambda goes to the base class, which is built before the members declared here, so it
    // must not rely on hero, weapon or the player pointers. The constructor body runs after the
    // members have their initial values and can use hero.
    EveryRequestTest()
        : ServedMenus([](AccountServer& server) {
              // Gives new accounts enough for the long chains: a million of each currency, 500
              // intels in each of five rarities, and the flags that the reward and ad requests
              // depend on. Lowering these numbers can make a purchase late in a chain fail.
              server.onNewAccount = [](Meta::Account& account) {
                  account.softCurrency = account.hardCurrency = account.eventCurrency = 1'000'000;
                  account.experience = 10'000'000;
                  account.rating = 3000;
                  account.instantRewardAvailable = account.rouletteRewardAvailable = true;
                  account.zombieMode.passAdAvailable = true;
                  for (const auto rarity :
                       {Meta::ItemRarity::Common, Meta::ItemRarity::Uncommon, Meta::ItemRarity::Rare,
                        Meta::ItemRarity::Epic, Meta::ItemRarity::Legendary})
                      account.intels.push_back({rarity, 500});
              };
          }) {
        // The two players answer invitations differently. The tests expect friendly to be a friend
        // or clan member soon after being invited, while an invitation to shy stays open long
        // enough to be cancelled.
        friendly = &server.AddPlayer("Friendly");
        friendly->isInhabitant = true;
        shy = &server.AddPlayer("Shy");
        // These gifts are needed later: the shards pay for the hero's next level, and the skin and
        // the collectible weapon are put on in OfLoadoutsAndLooks without being bought there.
        server.Give(server.Player(),
                    {{.type = Meta::KitRewardType::Hero, .heroId = hero},
                     {.type = Meta::KitRewardType::HeroShards, .heroId = hero, .heroShards = 500},
                     {.type = Meta::KitRewardType::HeroSkin, .heroSkinId = Data::HeroSkinId(8)},
                     {.type = Meta::KitRewardType::CollectibleWeapon, .collectibleId = Data::CollectibleWeaponId(1)}});
        // The gifts have to arrive before the log is emptied, or the first Do would count anything
        // logged during the setup against its own request.
        Settle();
        world.ForgetLog();
        Listen();
    }

    // Runs one action and checks its whole effect. The request is named as in Meta::RequestType,
    // and act must pass on the two callbacks it is given. The ASSERT inside leaves only Do, so
    // after an unknown name the test goes on with its next step.
    void Do(const char* request, const Act& act) {
        SCOPED_TRACE(request);
        const auto type = Engine::TypeOf<Meta::RequestType>::value->EnumValue(request);
        ASSERT_TRUE(type);
        // Only the difference is checked later, so a test can send the same type several times, as
        // OfFriendsSquadAndInbox does with SendGroupInvite.
        const int before = server.Count(static_cast<Meta::RequestType>(*type));
        // The starting word tells a callback that never came from one that reported a refusal.
        std::string said = "nothing";
        act({&said, "done"}, {&said, "refused"});
        // The answer may come after act has returned, so everything has to settle before said, the
        // count and the accounts are read.
        Settle();
        EXPECT_EQ(said, "done");
        // Exactly one more request must have arrived. An action that calls done without asking the
        // server fails here, and so does one that sends its request twice.
        EXPECT_EQ(server.Count(static_cast<Meta::RequestType>(*type)), before + 1);
        EXPECT_TRUE(AccountServer::Essence(account.GetData()) == AccountServer::Essence(AccountServer::Told(*player)))
            << "The client knows another account than the server";
        EXPECT_THAT(world.Errors(), testing::IsEmpty());
        EXPECT_THAT(world.Warnings(), testing::IsEmpty());
        // The log is emptied at the end and not at the start, so whatever is logged between two
        // calls of Do counts against the second.
        world.ForgetLog();
    }

    const Data::HeroId hero{2}; // in no loadout
    const Data::WeaponId weapon{2};
    // The client side under test is a shared instance, held by reference, so the tests and the
    // code they call work on the same account.
    AccountActions& account = AccountActions::Instance();
    ServedPlayer *friendly = nullptr, *shy = nullptr;
};

TEST_F(EveryRequestTest, TheServerAnswersAll) {
    // Starts at 1, so the value 0 is not asked about. Values without a name are gaps in the enum
    // and are skipped. A request type that gets a name but no handler fails here, with that name
    // in the message.
    for (int type = 1; type < Engine::EnumReach<Meta::RequestType>; ++type)
        if (const auto name = Engine::EnumName(static_cast<Meta::RequestType>(type)); !name.empty())
            EXPECT_TRUE(server.Handles(static_cast<Meta::RequestType>(type))) << name;
}

TEST_F(EveryRequestTest, OfLoadoutsAndLooks) {
    // Generic because it is used both for weapon levels and for ability upgrade levels. The
    // actions take prices as unsigned 32-bit numbers.
    const auto price = [](const auto& level) {
        return static_cast<std::uint32_t>(level.softPrice);
    };
    const auto& levels = WeaponIdExtensions::GetData(weapon)->upgrades;
    Do("BuyItemLevel", [&](auto done, auto refused) {
        // The current level serves as the index of the level to buy: at level 0 the price comes
        // from entry 0.
        account.BuyWeapon(weapon, Currency::Soft, price(levels[account.GetWeaponLevel(weapon)]), done, refused);
    });
    Do("UnlockShardedItemLevel", [&](auto done, auto refused) {
        const auto& data = *HeroIdExtensions::GetData(hero);
        const int level = account.GetHeroLevel(hero);
        // The shards are read at the current level, while the level asked for is one higher: at
        // level 1 the cost is that of entry 1 and the request names level 2. The cost has to fit
        // in the 500 shards from the constructor.
        account.UnlockHero(hero,
                           static_cast<std::uint32_t>(data.upgrades[static_cast<std::size_t>(level)].requiredShards),
                           level + 1, done, refused);
    });
    const AbilityData* locked = nullptr;
    for (const auto all = AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable);
         const AbilityData* ability : all)
        if (!account.GetAbility(ability->AbilityId()).isUnlocked && !ability->upgrades.empty() && !locked)
            locked = ability;
    ASSERT_TRUE(locked);
    Do("BuyAbility", [&](auto done, auto refused) {
        account.BuyAbility(locked->AbilityId(), locked->price.type, static_cast<std::uint32_t>(locked->price.Value()),
                           done, refused);
    });
    // Works only after BuyAbility has unlocked the ability. It asks for level 1 of the first
    // upgrade, whose price is entry 0 of its levels.
    Do("UpgradeAbility", [&](auto done, auto refused) {
        const AbilityData::Upgrade& upgrade = locked->upgrades[0];
        account.UpgradeAbility(locked->AbilityId(), upgrade.id, 1, Currency::Soft, price(upgrade.levels[0]), done,
                               refused);
    });
    EXPECT_EQ(Count("BuyAbility"), 1);
    // Besides the account, the logged events are checked: the ability and its upgrade both stand
    // at 1, and the price was in soft currency.
    EXPECT_EQ(Values("UpgradeAbility", {"abilityLevel", "upgradeLevel", "priceType"}), R"(1 1 "Soft")");
    EXPECT_EQ(Values("CurrencySpent", {"itemTypeName"}), R"("AbilityUpgrade")");
    Do("BuyHat", [&](auto done, auto refused) {
        account.BuyHat(Data::HatId(2), Currency::Soft, 1500, false, false, done, refused);
    });
    // The hat has to be owned, so this follows BuyHat. The check after it reads the client's view
    // of the hero.
    Do("ChangeHat", [&](auto done, auto refused) { account.ChangeHat(hero, Data::HatId(2), done, refused); });
    EXPECT_EQ(account.GetHero(hero).hatId, Data::HatId(2));
    const HeroEmotionData* emotion = nullptr;
    for (const auto all = HeroEmotionsDataCollection::Instance().GetItems(); const HeroEmotionData* data : all)
        if (!account.GetHeroEmotion(data->HeroEmotionId()).isUnlocked && data->BasePrice().IsVirtual())
            emotion = data;
    ASSERT_TRUE(emotion);
    Do("BuyEmotion", [&](auto done, auto refused) {
        account.BuyHeroEmotion(emotion->HeroEmotionId(), emotion->BasePrice().type,
                               static_cast<std::uint32_t>(emotion->BasePrice().Value()), false, false, done, refused);
    });
    Do("EquipEmotion",
       [&](auto done, auto refused) { account.EquipHeroEmotion(emotion->HeroEmotionId(), 1, done, refused); });
    Do("ChangeHeroSkin",
       [&](auto done, auto refused) { account.ChangeHeroSkin(Data::HeroSkinId(8), hero, done, refused); });
    EXPECT_EQ(account.GetHero(hero).skinId, Data::HeroSkinId(8));
    Do("ChangeWeaponSkin",
       [&](auto done, auto refused) { account.ChangeWeaponSkin(weapon, Data::WeaponSkinId(), done, refused); });
    Do("ChangeAvatar", [&](auto done, auto refused) { account.ChangeAvatar(Data::AvatarId(1), done, refused); });
    // Uses weapon 1 and not the fixture's weapon. The collectible is the one given in the
    // constructor.
    Do("ChangeCollectibleWeapon", [&](auto done, auto refused) {
        account.ChangeWeaponCollectibleId(Data::WeaponId(1), Data::CollectibleWeaponId(1), done, refused);
    });
    // The module is bought, mounted and unmounted in turn, so the check of the mounted weapon has
    // to stand between the last two steps. The price comes from the configuration and is paid from
    // the fixture's intels.
    Do("BuyModuleForIntel", [&](auto done, auto refused) {
        account.BuyModuleForIntel(Data::ModuleId(1), ModulesConfig::Instance().weaponModulePriceValueInIntels, done,
                                  refused);
    });
    Do("MountModule", [&](auto done, auto refused) {
        account.MountWeaponModule(Data::ModuleId(1), Data::WeaponId(1), done, refused);
    });
    EXPECT_EQ(account.WeaponModuleMountedWeaponId(Data::ModuleId(1)), Data::WeaponId(1));
    Do("UnmountModule", [&](auto done, auto refused) {
        account.UnmountWeaponModule(Data::ModuleId(1), Data::WeaponId(1), done, refused);
    });
    Do("BuyTalentNodeForIntel",
       [&](auto done, auto refused) { account.BuyTalentNodeForIntel(hero, 0, done, refused); });
    Do("ChangeTalents", [&](auto done, auto refused) { account.ChangeTalents(hero, {1}, done, refused); });
    // The braces make a vector with the single element 1. Parentheses would make one element of
    // value 0.
    EXPECT_EQ(account.GetHero(hero).talents, std::vector{1});
}

TEST_F(EveryRequestTest, OfShopRewardsAndProfile) {
    const auto& shop = ProductPlacementCollection::Instance();
    // Turns purchase data into an action for Do. The data is copied into the returned lambda,
    // because the argument may be a temporary that is gone by the time Do calls it. The account is
    // captured by reference, which spares the lambda a capture of this.
    const auto buy = [&](const auto& purchase) {
        return [&account = account, purchase](auto done, auto refused) {
            account.BuyProductPlacement(purchase, done, refused);
        };
    };
    for (const auto all = shop.GetItems<Kit>(); const Kit* kit : all)
        if (kit->EnabledForMeta() && !ItemsList::IsUseless(kit->KitItemsListId())) // others only come with something
            Do("BuyKit", buy(kit->GetPurchaseData()));
    for (const auto all = shop.GetItems<HeroShards>(); HeroShards * shards : all)
        if (!account.IsHeroUseless(shards->heroId))
            Do("BuyHeroShards", buy(shards->Sets()[0].GetPurchaseData()));
    for (const auto all = shop.GetItems<ComboCurrencyPack>(); ComboCurrencyPack * pack : all)
        Do("BuyComboCurrencyPack", buy(pack->GetCurrencyPack(Meta::ComboCurrencyVariant::First).GetPurchaseData()));

    // Both pointers are dereferenced unchecked, so the account must have a battle pass with a
    // points product at this moment.
    const BattlePassPoints& levels = *account.GetBattlePassInfo()->passData->pointsProductPlacement;
    Do("BuyBattlePassPoints", buy(levels.GetPurchaseData()));

    Do("ClaimPeriodicReward", [&](auto done, auto refused) { account.ClaimPeriodicReward(done, refused); });
    EXPECT_EQ(Values("ClaimPeriodicReward", {"claimedPeriodicRewards"}), "1");
    EXPECT_EQ(Values("CurrencyEarned", {"currencyType", "sourceType"}), R"("Soft" "Premium")")
        << "what the club pass adds";
    Do("UpdateQuests", [&](auto done, auto refused) { account.UpdateQuests(done, refused); });
    // Guards the uses of quests[0] below. UpdateQuests has to come first to supply the quests.
    ASSERT_FALSE(Served().quests.empty());
    // Lets rewards in these three currencies be doubled. It has to happen before the quest is
    // claimed, because ClaimAdDoubledReward follows that claim and needs something to double.
    for (QuestsPoolData* pool : QuestsPoolsDataCollection::Instance().GetItems<QuestsPoolData>())
        Engine::FromJson(Engine::Json::Parse(R"({"_rewardDoublerSettings": {"_allowedToDoubleRewardTypes":
                                                 ["SoftCurrency", "HardCurrency", "EventCurrency"]}})"),
                         *pool);
    // Sets the first quest ready without playing for it. The change is made behind the client's
    // back, so Tell passes it on before the claim.
    Served().quests[0].ready = true;
    Tell();
    Do("ClaimQuestReward",
       [&](auto done, auto refused) { account.ClaimQuestReward(Served().quests[0].id, done, refused); });
    Do("ClaimAdDoubledReward", [&](auto done, auto refused) { account.ClaimAdDoubledRewards(done, refused); });
    // For actions that hand their response to the caller and leave it to the caller to take in the
    // account. Without Init the client would keep the old account and the comparison in Do would
    // fail. done is copied, since the response can arrive after the enclosing lambda has returned.
    const auto takeIn = [&](Heard done) {
        return [&account = account, done](const auto& response) {
            account.Init(response->account, true);
            done();
        };
    };
    Do("ClaimInstantAdsReward",
       [&](auto done, auto refused) { account.ClaimInstantVideoAdsReward(takeIn(done), refused); });
    Do("ClaimVideoAdsReward", [&](auto done, auto refused) { account.ClaimVideoAdsReward({}, done, refused); });
    // No Tell is needed here: the response to the next request carries the account, and takeIn
    // brings the client up to date.
    server.Player().account.randomAdsKitCounter = 4; // one more brings the crate
    Do("RegisterRandomAdsKitView",
       [&](auto done, auto refused) { account.RegisterRandomAdsKitView(takeIn(done), refused); });
    Do("ClaimRandomAdsKitReward", [&](auto done, auto refused) { account.ClaimRandomAdsKitReward(done, refused); });
    EXPECT_EQ(Count("RandomAdsClaim"), 1);
    Do("ViewZombieAd",
       [&](auto done, auto refused) { account.RegisterZombieSpeedUpPassAdsView(takeIn(done), refused); });
    Do("ClaimHeroShardsAdsReward",
       [&](auto done, auto refused) { account.ClaimHeroShardsAdsReward(hero, done, refused); });
    // The code is stored in capitals and sent in small letters with a leading space, so this also
    // checks that neither difference matters.
    server.promocodes["SPRING"] = {{.type = Meta::KitRewardType::SoftCurrency, .amount = 100}};
    Do("ActivatePromocode", [&](auto done, auto refused) { account.ActivatePromocode(" spring", done, refused); });

    Do("ChangeName", [&](auto done, auto refused) { account.ChangeName("Ilka", done, refused); });
    EXPECT_EQ(account.Name(), "Ilka");
    Do("UpdateCountryCode", [&](auto done, auto refused) { account.UpdateCountryCode("DE", done, refused); });
    Do("GetTopLeaderboard", [&](auto done, auto refused) { account.GetLeaderboard("DE", done, refused); });
    Do("GetTopPosition", [&](auto done, auto refused) { account.GetTopPosition({}, done, refused); });
    Do("GetZombieModeLeaderboard",
       [&](auto done, auto refused) { account.GetZombieModeSquadsLeaderboard(done, refused); });
    Do("BuyZombiePass", [&](auto done, auto refused) {
        account.BuyZombieModePass(ZombieModeConfig::Instance().passHardCurrencyPrice, Currency::Hard, done, refused);
    });
    std::string code;
    // Catches the code from the letter instead of sending it. The hook writes to a local of this
    // test, and each new letter replaces the code before it, so a code has to be used before the
    // next letter goes out.
    server.sendLetter = [&code](const std::string&, const std::string& sent) {
        code = sent;
    };
    Do("StartEmailRegistration",
       [&](auto done, auto refused) { account.StartEmailRegistration("a@example", "en", done, refused); });
    Do("CompleteEmailRegistration", [&](auto done, auto refused) {
        account.CompleteEmailRegistration("a@example", code, true, "en", done, refused);
    });
    // Gives another player an address, so that the sign-in asks for an account other than the one
    // just registered.
    shy->email = "b@example";
    Do("StartEmailAuth", [&](auto done, auto refused) { account.StartEmailAuth("b@example", "en", done, refused); });
    Do("CompleteEmailAuth",
       [&](auto done, auto refused) { account.CompleteEmailAuth("b@example", code, "en", done, refused); });
    Do("UpdateRegionPriorities", [&](auto done, auto refused) {
        // This action reports through one callback with a bool, which is mapped onto the two
        // words. Capturing by value matters: done and refused are parameters of the outer lambda
        // and may be gone when the answer comes.
        account.UpdateRegionPriorities({{"north", 1}}, true, [=](bool isDone) { isDone ? done() : refused(); });
    });
    EXPECT_TRUE(account.UseManualMatchmakingRegions());
}

TEST_F(EveryRequestTest, OfFriendsSquadAndInbox) {
    FriendRequests& friends = FriendRequests::Instance();
    Do("SearchPlayers", [&](auto done, auto refused) { friends.SearchPlayers("Shy", done, refused); });
    Do("SendFriendInvite",
       [&](auto done, auto refused) { friends.SendFriendInvite(friendly->account.playerId, done, refused); });
    // Shy starts without friends and with an invitation to the player already waiting. ListFriends
    // then brings it to the client, so it has to run before the invitation is answered.
    shy->friends.clear();
    server.Player().inviters = {shy->account.playerId};
    Do("ListFriends", [&](auto done, auto refused) { friends.ListFriends(done, refused); });
    EXPECT_TRUE(friends.IsAlreadyFriend(friendly->account.playerId));
    Do("RespondToFriendInvite",
       [&](auto done, auto refused) { friends.RespondToFriendInvite(shy->account.playerId, true, done, refused); });
    Do("RemoveFriend", [&](auto done, auto refused) { friends.RemoveFriend(shy->account.playerId, done, refused); });
    EXPECT_FALSE(friends.IsAlreadyFriend(shy->account.playerId));

    GroupRequests& group = GroupRequests::Instance();
    Do("SendGroupInvite",
       [&](auto done, auto refused) { group.SendGroupInvite(friendly->account.playerId, {}, done, refused); });
    EXPECT_TRUE(group.IsGroupActive());
    // The last member is friendly, who joined through the invitation just sent. Groups().begin()
    // is this group as long as the server holds no other.
    server.Groups().begin()->second.members.back().isReady = false; // or the search would begin
    Do("ChangeGroupReadyStatus", [&](auto done, auto refused) { group.SwitchLocalPlayerIsReadyStatus(done, refused); });
    Do("SendGroupInvite",
       [&](auto done, auto refused) { group.SendGroupInvite(shy->account.playerId, {}, done, refused); });
    // Needs the invitation to shy to be still open, which is why it goes to shy and not to
    // friendly.
    Do("CancelGroupInvite", [&](auto done, auto refused) {
        group.CancelGroupInvite(group.Info()->groupId, shy->account.playerId, done, refused);
    });
    // Leadership passes to friendly first, so LeaveGroup is tried by a player who is no longer the
    // leader.
    Do("ChangeGroupLeader",
       [&](auto done, auto refused) { group.ChangeGroupLeader(friendly->account.playerId, done, refused); });
    EXPECT_EQ(group.LeaderId(), friendly->account.playerId);
    Do("LeaveGroup", [&](auto done, auto refused) { group.LeaveGroup(done, refused); });
    EXPECT_FALSE(group.IsGroupActive());
    // Founds a group again, since the player has just left the first one. Kicking its one other
    // member is then expected to end the group.
    Do("SendGroupInvite",
       [&](auto done, auto refused) { group.SendGroupInvite(friendly->account.playerId, {}, done, refused); });
    Do("KickGroupMember",
       [&](auto done, auto refused) { group.KickGroupMember(friendly->account.playerId, done, refused); });
    EXPECT_FALSE(group.IsGroupActive());

    // Put into the server's inbox directly. The id is what the claim below uses to name the
    // message.
    Meta::InboxMessage gift;
    gift.id = "gift";
    gift.type = Meta::InboxMessage::Type::Gift;
    gift.rewards = {{.type = Meta::KitRewardType::SoftCurrency, .amount = 7}};
    server.SendMail(server.Player(), Meta::InboxType::Gift, gift);
    Do("GetInboxMessages", [&](auto done, auto refused) { account.GetInboxMessages({}, "", "", done, refused); });
    using Transition = Meta::InboxMessageStateTransition;
    Do("UpdateInboxMessageState", [&](auto done, auto refused) {
        account.UpdateInboxMessageState(
            Meta::InboxType::Gift, "gift", Transition::ClaimReward,
            [&, done](const auto&, const Meta::Account& after) {
                account.Init(after, true);
                done();
            },
            refused);
    });
    // Deletes by type, after the reward has been claimed. The check that follows looks at the
    // server's inbox and not at the client's copy.
    Do("UpdateInboxMessagesStateByType", [&](auto done, auto refused) {
        account.UpdateInboxMessagesStateByType(Meta::InboxType::Gift, Transition::Delete, done, refused);
    });
    EXPECT_TRUE(server.Player().Inbox(Meta::InboxType::Gift).empty());
}

TEST_F(EveryRequestTest, OfClans) {
    ClanRequests& clan = ClanRequests::Instance();
    // A reference into the server's data. It is still needed after several requests, so the clan
    // must stay where it is until the player has joined it.
    const auto& other = server.AddClan(*shy, "Others", "OTH").clan.clanInfo;
    Do("SearchClans", [&](auto done, auto refused) { clan.SearchClans("", "Oth", done, refused); });
    Do("GetClanRecommendations", [&](auto done, auto refused) { clan.GetClanRecommendations("", done, refused); });
    Do("GetClanLeaderboard", [&](auto done, auto refused) { clan.GetClanLeaderboard("", done, refused); });
    Do("GetClanInfo", [&](auto done, auto refused) { clan.GetClanInfo(other.clanId, done, refused); });
    Do("JoinClan", [&](auto done, auto refused) { clan.JoinClan(other.clanId, done, refused); });
    EXPECT_EQ(clan.ClanInfo().name, "Others");
    // The player leaves before founding a clan, in which the next steps need the role of leader.
    Do("LeaveClan", [&](auto done, auto refused) { clan.LeaveClan(false, done, refused); });
    EXPECT_TRUE(clan.IsEmpty());

    Clan::ClanSignature signature{.country = "DE", .name = "Owls", .tag = "OWL", .iconId = Data::ClanIconId(1)};
    Do("CreateClan", [&](auto done, auto refused) { clan.CreateClan(signature, done, refused); });
    EXPECT_EQ(clan.Role(), Meta::ClanMemberRole::Leader);
    // The same signature is sent again with a message added, and the attribute in the request says
    // that the message is what changes.
    signature.message = "Welcome";
    Do("UpdateClan", [&](auto done, auto refused) {
        clan.UpdateClan(Meta::UpdateClanRequest::Attribute::Message, signature, done, refused);
    });
    // Friendly has to be a member before the role can be changed and the member kicked. After the
    // kick the player is alone in the clan.
    Do("SendClanInvite",
       [&](auto done, auto refused) { clan.SendClanInvite(friendly->account.playerId, done, refused); });
    EXPECT_TRUE(clan.IsClanMember(friendly->account.playerId));
    Do("ChangeClanMemberRole", [&](auto done, auto refused) {
        clan.ChangeClanMemberRank(friendly->account.playerId, Meta::ClanMemberRole::Advanced, done, refused);
    });
    Do("KickClanMember",
       [&](auto done, auto refused) { clan.KickClanMember(friendly->account.playerId, done, refused); });
    EXPECT_EQ(clan.ClanInfo().members.size(), 1u);

    // Written on the server only, so the client has to fetch the clan again to see it. This fetch
    // and the one for the missions do not go through Do, so anything they log counts against the
    // next request.
    server.Player().clan->clan.clanCurrency = 1'000'000;
    clan.GetMyClan(true);
    Settle();
    EXPECT_EQ(clan.ClanCurrency(), 1'000'000);
    clan.GetMyClanMissions(true);
    Settle();
    ASSERT_FALSE(clan.Missions().empty());
    // Copied as a number, because the list of missions may be replaced by the answers to later
    // requests.
    const int mission = clan.Missions()[0].id;
    Do("SendHeroesToClanMission",
       [&](auto done, auto refused) { clan.SendHeroesToClanMission({hero}, mission, done, refused); });
    Do("WakeUpHero", [&](auto done, auto refused) { clan.WakeUpHero(hero, done, refused); });
    // The same hero is sent a second time after being woken, so that TakeHeroesFromClanMissions
    // finds it on the mission.
    Do("SendHeroesToClanMission",
       [&](auto done, auto refused) { clan.SendHeroesToClanMission({hero}, mission, done, refused); });
    // Progress large enough to finish the mission without waiting. The client's first mission and
    // the server's first must be the same one, or the claim below would name a mission that is not
    // finished.
    server.Player().clan->clan.missions[0].progress = 1'000'000;
    Do("TakeHeroesFromClanMissions", [&](auto done, auto refused) {
        // Maps the mission's id to the heroes to take back. The cast is written out because an int
        // that is not a constant may not be narrowed to 16 bits inside braces.
        clan.TakeHeroFromClanMission({{static_cast<std::uint16_t>(mission), {hero}}}, done, refused);
    });
    Do("ClaimClanMissionReward", [&](auto done, auto refused) { clan.ClaimClanMissionReward(mission, done, refused); });
    Do("DonateToIncreaseClanCapacity",
       [&](auto done, auto refused) { clan.DonateToIncreaseClanCapacity(25, Currency::Soft, 500, done, refused); });
    Do("BuyClanCapacityIncrease",
       [&](auto done, auto refused) { clan.BuyClanCapacityIncrease(25, 1000, done, refused); });
    Do("BuyClanMissionSlot", [&](auto done, auto refused) { clan.BuyClanMissionSlot(1, 0, done, refused); });
    Do("BuyClanTagColor", [&](auto done, auto refused) { clan.BuyClanTagColor(1, 800, done, refused); });
    // Reads the id before the purchase, so the request does not depend on the list staying as it
    // is. The shop must offer at least one item, since front() is called without a check.
    const int offered = clan.GetClanShopItems().front()->id;
    Do("BuyClanShopItem", [&](auto done, auto refused) { clan.BuyClanShopItem(offered, false, done, refused); });
    // The same action as before, but its second argument is true, and the server is expected to
    // receive a different type of request.
    Do("BuyEliteClanShopItem", [&](auto done, auto refused) { clan.BuyClanShopItem(3202, true, done, refused); });

    // The sale goes through its steps in turn, and the gift is claimed last, once CreateClanSale
    // has set up sale 1.
    Do("RequestClanSale", [&](auto done, auto refused) { clan.RequestClanSale(done, refused); });
    Do("CreateClanSale", [&](auto done, auto refused) { clan.CreateClanSale(Data::ClanSaleId(1), done, refused); });
    Do("GetClanSaleState", [&](auto done, auto refused) { clan.GetClanSaleState(done, refused); });
    Do("ClaimClanSaleGift", [&](auto done, auto refused) { clan.ClaimClanSaleGift(done, refused); });
}

} // namespace
