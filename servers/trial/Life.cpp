/*
 * Drives an account server through days, scheduled events and matches by sending it the requests
 * of a handful of players. The constructor cuts the server off from battles and letters and picks
 * the visitors; PassDays and PassEvents then move the clock with PassTo and let Act claim and buy,
 * while Play takes one visitor through a match. The requests are built from the game's own data,
 * record by record, and Copy::At notes the current step before the work on it begins. The
 * visitors, the day count and the mark that the loadout was bought last from one call to the next.
 */
#include "servers/trial/Life.h"

#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/LevelData.h"
#include "content/battle/PatchData.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "engine/base/Format.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/LeaderboardMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/PassMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "meta/messages/SessionMessages.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/passes/RewardPassData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/battle/Battles.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Matches.h"
#include "servers/meta/operations/Matchmaking.h"
#include "servers/meta/operations/Products.h"
#include "servers/trial/Copy.h"
#include "shop/VipShopData.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/EliteClanPass.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Intel.h"
#include "shop/products/KitSet.h"
#include "shop/products/Kits.h"
#include "shop/products/PassProducts.h"
#include "shop/products/RewardSquareData.h"
#include "shop/products/StarterKit.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/ClanSaleData.h"
#include "social/clan/ClanShopItemData.h"

#include <cmath>
#include <limits>
#include <set>

using namespace Meta;

namespace {

constexpr double hour = 3'600, day = 24 * hour;
// A 32-bit int holds about twenty-one times this, so there is room for rewards to be added on top
// of it.
constexpr int plenty = 100'000'000;

// The records of a kind, one after the other, so that it is known with which the copy ended.
template <class Record, class Collection, class Call>
void ForEach(const char* what, const Collection& collection, Call call) {
    // The loop walks a vector of its own, so the list stays as it was even if a call changes the
    // collection. The step is noted before the call; afterwards it would name the record before
    // the one that failed.
    for (Record* record : std::vector(collection.template GetItems<Record>())) {
        Copy::At(Engine::Format("{0} {1} {2}", what, record->id, record->name));
        call(*record);
    }
}

// Keeps the low 8 bits, as the requests carry narrow numbers: 255 stays, 256 becomes 0. Loops that
// count up with it need a bound of their own.
std::uint8_t Byte(auto number) {
    return static_cast<std::uint8_t>(number);
}
// The same for 16 bits: 65,535 stays and 65,536 becomes 0.
std::uint16_t Short(auto number) {
    return static_cast<std::uint16_t>(number);
}

// Enough of everything, also of what takes weeks.
void GiveEverything(ServedPlayer& player) {
    Account& account = player.account;
    account.softCurrency = account.hardCurrency = account.eventCurrency = plenty;
    // Only raised: a total that is already above 100,000 stays as it is.
    account.totalEventCurrency = std::max<std::int64_t>(account.totalEventCurrency, 100'000);
    account.experience = 10'000'000;
    account.rating = 6'000;
    // ClaimReady skips the stops up to this number. At 0, with the rating at 6,000, it asks for
    // each stop from 1 to 6,000 again.
    account.maxClaimedRatingReward = 0;
    // Cleared first, so that there is one entry for each rarity listed here and not a second one
    // beside an old one.
    account.intels.clear();
    for (const auto rarity :
         {ItemRarity::Common, ItemRarity::Uncommon, ItemRarity::Rare, ItemRarity::Epic, ItemRarity::Legendary})
        account.intels.push_back({rarity, 60'000});
    account.instantRewardAvailable = account.rouletteRewardAvailable = account.zombieMode.passAdAvailable = true;
    account.secondsUntilPeriodicReward = account.secondsUntilDailyReward = account.secondsUntilHeroShardsReward = 0;
    account.secondsUntilRandomAdsKitReward = 0;
    account.battlePass.progress = 60'000;
    account.clanPass.progress = 60'000;
    for (Account::RewardPass& pass : account.rewardPasses)
        pass.progress = 60'000;
    for (Account::VipShop& shop : account.vipShops)
        shop.vipCurrency = shop.spendingCurrency = 1'000'000;
    for (Account::Event& event : account.events)
        event.bonusCurrencyProgress += 100'000;
    if (account.activePiggyBank)
        if (const auto* bank = Game::PiggyBankIdExtensions::GetData(account.activePiggyBank->id)) {
            account.activePiggyBank->progress = Short(bank->Capacity());
            account.activePiggyBank->timestamp = static_cast<std::uint32_t>(player.server.Now() + day);
        }
    for (Account::Quest& quest : account.quests)
        quest.ready = true;
    // Added to what he has, for each competition he is in: after three rounds of buying that makes
    // 30,000 points more.
    for (auto& [competition, own] : player.competitions)
        own.points += 10'000;
}

// --- What is bought

// Of what he lacks: to be bought before he has everything.
void BuyStarterKits(Visitor& visitor) {
    Account& account = visitor.Own();
    account.softCurrency = account.hardCurrency = account.eventCurrency = plenty;
    ForEach<Game::StarterKit>("buying kit", Game::ProductPlacementCollection::Instance(),
                              [&](const Game::StarterKit& kit) {
                                  const Goods::KitChoices choices = Goods::ChoicesOf(visitor.Player(), kit);
                                  // Takes the first of the offered choices. If a kit has no such
                                  // choice, or the list is empty, the field of the request keeps
                                  // its default; calling front() on an empty list would be
                                  // undefined.
                                  const auto choose = [](const auto& from, auto& chosen) {
                                      if (from && !from->empty())
                                          chosen = from->front();
                                  };
                                  BuyCustomKitRequest request;
                                  request.productPlacementId = kit.ProductPlacementId();
                                  choose(choices.heroes, request.heroId);
                                  choose(choices.weapons, request.weaponId);
                                  choose(choices.weaponSkins, request.weaponSkinId);
                                  choose(choices.avatars, request.avatarId);
                                  visitor.Buys(request, kit.BasePrice(), kit.SalePrice());
                              });
}

// Goes through the shop's collection once for each kind of product, as each kind has its own
// request. Where a product has sets or goods inside, each of them is bought by itself, with its
// own quantity and price.
void BuyPlacements(Visitor& visitor) {
    const auto& shop = Game::ProductPlacementCollection::Instance();
    ForEach<Game::Kit>("buying kit", shop, [&](const Game::Kit& kit) {
        BuyKitRequest request;
        request.kitId = kit.ProductPlacementId();
        visitor.Buys(request, kit.BasePrice(), kit.SalePrice());
    });
    ForEach<Game::RewardPassKit>("buying pass", shop, [&](const Game::RewardPassKit& kit) {
        BuyRewardPassKitRequest request;
        request.productPlacementId = kit.ProductPlacementId();
        visitor.Buys(request, kit.BasePrice(), kit.SalePrice());
    });
    ForEach<Game::GachaKitData>("drawing from", shop, [&](const Game::GachaKitData& kit) {
        BuyGachaKitRequest request;
        request.gachaKitId = kit.GachaKitId();
        // The draw at the free price is asked for once, before the paid ones.
        visitor.Buys(request, kit.freePrice);
        // The loop has no count of its own; it repeats the paid draw until Buys returns false.
        // Whatever replaces the condition must still become false at some point, or the copy runs
        // into its time limit.
        while (visitor.Buys(request, kit.BasePrice(), kit.SalePrice())) {
        }
    });
    ForEach<Game::KitSet>("buying kits", shop, [&](Game::KitSet& kits) {
        // A copy of the sets is walked, so the loop doesn't depend on the list in the shop staying
        // the same during the purchases.
        for (const Game::KitSet::Set& set : std::vector(kits.Sets())) {
            BuyKitSetRequest request;
            request.productPlacementId = kits.ProductPlacementId();
            request.amount = Short(set.quantity);
            visitor.Buys(request, set.basePrice, set.salePrice);
        }
    });
    ForEach<Game::HeroShards>("buying shards", shop, [&](Game::HeroShards& shards) {
        for (const Game::HeroShards::Set& set : shards.Sets()) {
            BuyHeroShardsRequest request;
            request.heroId = shards.heroId;
            request.amount = Short(set.quantity);
            visitor.Buys(request, set.basePrice, set.salePrice);
        }
    });
    ForEach<Game::Intel>("buying plans", shop, [&](const Game::Intel& plans) {
        for (const Game::IntelSet& set : std::vector(plans.Sets())) {
            BuyIntelsRequest request;
            request.rarity = set.rarity;
            request.amount = Short(set.quantity);
            visitor.Buys(request, set.ActualPrice());
            // The price of the set is then offered again through the conversion, which asks for
            // one plan of that rarity, whatever the quantity of the set was.
            ConvertIntelsRequest convert;
            convert.desiredIntels = {set.rarity, 1};
            convert.softCurrencyToSpent = static_cast<std::uint32_t>(set.ActualPrice().Value());
            visitor.Succeeds(convert);
        }
    });
    ForEach<Game::ComboCurrencyPack>("buying currency", shop, [&](Game::ComboCurrencyPack& packs) {
        // Each pack is bought in its three variants. The price depends on the variant, so it is
        // worked out anew in each turn, from the base and the sale price, and sent along in the
        // request.
        for (const auto choice :
             {ComboCurrencyVariant::First, ComboCurrencyVariant::Second, ComboCurrencyVariant::Both}) {
            const auto pack = packs.GetCurrencyPack(choice);
            BuyComboCurrencyPackRequest request;
            request.packId = packs.ProductPlacementId();
            request.choice = choice;
            request.currency = packs.currencyType;
            request.price =
                static_cast<std::uint32_t>(Game::Price::GetActualPrice(pack.basePrice, pack.salePrice).Value());
            visitor.Succeeds(request);
        }
    });
    ForEach<Game::PiggyBankData>("buying piggy bank", shop, [&](const Game::PiggyBankData& bank) {
        BuyPiggyBankRequest request;
        request.piggyBankId = bank.ProductPlacementId();
        visitor.Buys(request, bank.BasePrice(), bank.SalePrice());
    });
    ForEach<Game::GoodsSetData>("buying goods", shop, [&](const Game::GoodsSetData& set) {
        for (const Game::GoodsSetData::Goods& goods : set.GetGoods()) {
            BuyGoodsRequest request;
            request.goodsSetId = set.ProductPlacementId();
            request.goodsId = Byte(goods.id);
            visitor.Buys(request, goods.price);
            // The same goods are then given to his friends at the same price. The constructor of
            // Life made the newcomer the only friend of the collector, so the gift has one
            // recipient.
            GiftGoodsRequest gift;
            gift.goodsSetId = request.goodsSetId;
            gift.goodsId = request.goodsId;
            gift.recipientPlayerIds = visitor.Player().friends;
            visitor.Buys(gift, goods.price);
        }
    });
    ForEach<Game::SalePass>("claiming", shop, [&](const Game::SalePass& pass) {
        ClaimSalePassRequest request;
        request.productPlacementId = pass.ProductPlacementId();
        visitor.Succeeds(request);
    });
    ForEach<Game::BonusProduct>("claiming", shop, [&](const Game::BonusProduct& bonus) {
        ClaimBonusRequest request;
        request.productPlacementId = bonus.ProductPlacementId();
        visitor.Succeeds(request);
    });
}

// Raises heroes, weapons and abilities step by step and buys modules, hats, taunts and the zombie
// pass. Act lets this run once in the life of a Life, whereas the other purchases are repeated.
void BuyLoadout(Visitor& visitor) {
    ForEach<Game::HeroData>("raising hero", Game::HeroesDataCollection::Instance(), [&](const Game::HeroData& hero) {
        // One request serves all levels of the hero: its level grows by one in each turn, so the
        // upgrades are asked for in rising order. Made inside the loop, it would ask for the same
        // level each time.
        UnlockShardedItemLevelRequest request;
        request.itemId = hero.HeroId();
        // Set anew for each hero, before his first upgrade, so that the shards spent on one don't
        // matter to the next.
        Goods::Of(visitor.Own().heroes, hero.HeroId()).shards = 60'000;
        for (const auto& level : hero.upgrades) {
            request.level = Byte(request.level + 1);
            request.requiredShards = static_cast<std::uint32_t>(level.requiredShards);
            visitor.Succeeds(request);
        }
        const auto* tree = Game::TalentTreeIdExtensions::GetData(hero.TalentTree());
        // Without a tree the loop doesn't start. Nodes are asked for by index, from 0 up, and an
        // index without a node is passed over, so the index sent always belongs to a node that
        // exists.
        for (int i = 0; tree && i < tree->NodesCount(); ++i)
            if (const Game::TalentNode* node = tree->GetNode(i)) {
                BuyTalentNodeForIntelRequest talent;
                talent.heroId = hero.HeroId();
                talent.nodeIndex = Byte(i);
                talent.rarity = node->Rarity();
                talent.price = static_cast<std::uint32_t>(node->PriceInIntels());
                visitor.Succeeds(talent);
            }
    });
    ForEach<Game::WeaponData>("buying weapon", Game::WeaponsDataCollection::Instance(),
                              [&](const Game::WeaponData& weapon) {
                                  // Here too the level counts up in one request. The price comes
                                  // from the same entry of the upgrades, so level and price move
                                  // on together.
                                  BuyItemLevelRequest request;
                                  request.itemId = weapon.WeaponId();
                                  request.priceType = Currency::Soft;
                                  for (const auto& level : weapon.upgrades) {
                                      request.level = Byte(request.level + 1);
                                      request.price = level.softPrice;
                                      visitor.Succeeds(request);
                                  }
                              });
    ForEach<Game::AbilityData>("buying ability", Game::AbilitiesDataCollection::Instance(),
                               [&](const Game::AbilityData& ability) {
                                   BuyAbilityRequest request;
                                   request.abilityId = ability.AbilityId();
                                   visitor.Buys(request, ability.price);
                                   for (const Game::AbilityData::Upgrade& upgrade : ability.upgrades) {
                                       // Made anew for each upgrade, so that its level starts
                                       // again from the default. An ability with two upgrades of
                                       // three levels gets six requests, three for each, after the
                                       // purchase of the ability itself.
                                       UpgradeAbilityRequest raise;
                                       raise.abilityId = ability.AbilityId();
                                       raise.upgradeId = Byte(upgrade.id);
                                       raise.priceType = Currency::Soft;
                                       for (const auto& level : upgrade.levels) {
                                           raise.level = Byte(raise.level + 1);
                                           raise.price = static_cast<std::uint32_t>(level.softPrice);
                                           visitor.Succeeds(raise);
                                       }
                                   }
                               });
    ForEach<Game::ModuleData>(
        "buying module", Game::ModulesDataCollection::Instance(), [&](const Game::ModuleData& module) {
            BuyModuleForIntelRequest request;
            request.moduleId = module.ModuleId();
            // The price is one number from the configuration, the same for each module, and not
            // part of the module's own data.
            request.price = static_cast<std::uint32_t>(Game::ModulesConfig::Instance().weaponModulePriceValueInIntels);
            visitor.Succeeds(request);
        });
    ForEach<Game::HatData>("buying hat", Game::HatsDataCollection::Instance(), [&](const Game::HatData& hat) {
        BuyHatRequest request;
        request.hatId = hat.HatId();
        visitor.Buys(request, hat.BasePrice(), hat.SalePrice());
    });
    ForEach<Game::HeroEmotionData>("buying taunt", Game::HeroEmotionsDataCollection::Instance(),
                                   [&](const Game::HeroEmotionData& emotion) {
                                       BuyEmotionRequest request;
                                       request.emotionId = emotion.HeroEmotionId();
                                       visitor.Buys(request, emotion.BasePrice(), emotion.SalePrice());
                                   });
    BuyZombiePassRequest zombies;
    zombies.priceType = Currency::Hard;
    zombies.price = static_cast<std::uint32_t>(Game::ZombieModeConfig::Instance().passHardCurrencyPrice);
    visitor.Succeeds(zombies);
}

void BuyFromTrees(Visitor& visitor) {
    ForEach<Game::RewardSquareData>("the square", Game::RewardSquareDataCollection::Instance(),
                                    [&](const Game::RewardSquareData& square) {
                                        // The cells are asked for in the order in which the square
                                        // lists them. If a cell depends on another, it is this
                                        // order that decides whether it can be had.
                                        for (const auto& cell : square.RewardCells()) {
                                            BuyRewardSquareNodeRequest request;
                                            request.rewardSquareId = Short(square.id);
                                            request.nodeId = Short(cell.Id());
                                            visitor.Buys(request, cell.ActualPrice());
                                        }
                                    });
    ForEach<Game::VipShopData>("the shop", Game::VipShopDataCollection::Instance(), [&](const Game::VipShopData& shop) {
        // Asked for before the nodes, with the rate that the shop's data gives, so that what is
        // converted is there when the nodes are bought.
        ClaimVipCurrencyRewardRequest claim;
        claim.rateValue = Short(shop.SpendingCurrencyToVipConversion().Value());
        visitor.Succeeds(claim);
        for (const Game::VipShopTreeNode& node : shop.VipShopTree().Nodes()) {
            BuyVipTreeNodeRequest request;
            request.vipShopId = shop.VipShopId();
            request.nodeId = Byte(node.id);
            request.price = static_cast<std::uint32_t>(node.price);
            visitor.Succeeds(request);
        }
    });
}

// --- What is claimed

void ClaimPasses(Visitor& visitor) {
    if (const auto* pass = Game::BattlePassIdExtensions::GetData(visitor.Own().battlePass.id)) {
        Copy::At(Engine::Format("the battle pass {0}", pass->id));
        // The premium half is bought before the levels are gone through, since the loop below asks
        // for premium rewards too. A pass without a product is not bought, but its levels are
        // claimed all the same.
        BuyPremiumBattlePassRequest elite;
        elite.battlePassId = pass->BattlePassId();
        if (pass->productPlacement)
            visitor.Buys(elite, pass->productPlacement->price);
        BuyBattlePassPointsRequest points;
        points.battlePassId = pass->BattlePassId();
        if (pass->pointsProductPlacement)
            visitor.Buys(points, pass->pointsProductPlacement->price);
        // The ordinary levels come first, then the extra cycle; pointers let one loop walk both
        // lists without copying them. Each level gives two requests, so 50 levels and a cycle of 5
        // make 110.
        for (const auto* levels : {&pass->levels, &pass->extraLevelCycle})
            for (const auto& level : *levels)
                for (const auto type : {ClaimBattlePassRewardRequest::RewardType::Default,
                                        ClaimBattlePassRewardRequest::RewardType::Premium}) {
                    ClaimBattlePassRewardRequest request;
                    request.battlePassId = pass->BattlePassId();
                    request.levelId = Byte(level.id);
                    request.rewardType = type;
                    visitor.Succeeds(request);
                }
    }
    if (const auto* pass = Game::ClanPassIdExtensions::GetData(visitor.Own().clanPass.id)) {
        using Claim = ClaimClanPassRewardRequest;
        Copy::At(Engine::Format("the clan pass {0}", pass->id));
        BuyPremiumClanPassRequest elite;
        elite.clanPassId = pass->ClanPassId();
        if (pass->productPlacement)
            visitor.Buys(elite, pass->productPlacement->price);
        // The type of the level picks the list and also goes into the request, so both must change
        // together. The order is ordinary levels before extra ones, and for each level the default
        // half before the elite one.
        for (const auto type : {Claim::LevelType::Default, Claim::LevelType::Extra})
            for (const auto& level : type == Claim::LevelType::Default ? pass->levels : pass->extraLevelCycle)
                for (const auto half : {Claim::RewardType::Default, Claim::RewardType::Elite}) {
                    Claim request;
                    request.clanPassId = pass->ClanPassId();
                    request.levelType = type;
                    request.levelId = Byte(level.id);
                    request.rewardType = half;
                    visitor.Succeeds(request);
                }
    }
    // A copy is walked, as the claims change the account that the passes belong to. Rows are the
    // outer loop: with 2 rows and 30 levels, the first 30 requests are for the first row.
    for (const Account::RewardPass& owned : std::vector(visitor.Own().rewardPasses))
        if (const auto* pass = Game::RewardPassDataIdExtensions::GetData(owned.id)) {
            Copy::At(Engine::Format("the reward pass {0}", pass->id));
            for (const auto& row : pass->rows)
                for (const auto& level : pass->levels) {
                    ClaimRewardPassRewardRequest request;
                    request.rewardPassId = owned.id;
                    request.rowId = Byte(row.id);
                    request.levelId = Short(level.id);
                    visitor.Succeeds(request);
                }
        }
}

void ClaimDances(Visitor& visitor) {
    ForEach<Game::GameplayEventDanceFloorData>(
        "dancing for", Game::GameplayEventsDataCollection::Instance(), [&](const auto& event) {
            for (const auto* combo : event.GetAllCombos()) {
                ClaimGameplayEventRewardsRequest request;
                request.gameplayEventId = Data::GameplayEventId(event.id);
                request.comboId = Byte(combo->id);
                // The dance itself doesn't take place: the account is told that as many taunts
                // were completed as the combo has. The list is replaced for each combo, so it
                // holds just the one that is claimed next.
                visitor.Own().gameplayEventData = {
                    {.comboId = request.comboId, .competedTauntsCount = Byte(combo->taunts.size())}};
                visitor.Succeeds(request);
            }
        });
}

void ClaimForAdvertisements(Visitor& visitor) {
    Copy::At("the rewards for advertisements");
    for (const auto type :
         {ClaimVideoAdsRewardRequest::RouletteType::Rating, ClaimVideoAdsRewardRequest::RouletteType::BattleRoyale}) {
        // Both wheels use this one mark. GiveEverything sets it once, so it is set again here
        // before each of the two requests.
        visitor.Own().rouletteRewardAvailable = true;
        ClaimVideoAdsRewardRequest wheels;
        wheels.rouletteType = type;
        visitor.Ask(wheels);
    }
    visitor.Succeeds(ClaimInstantAdsRewardRequest());
    visitor.Ask(ClaimAdDoubledRewardRequest());
    // Registers views until one doesn't succeed, at most 10. The condition does the work, which is
    // why the body is empty, and the kit is claimed only after the loop.
    for (int i = 0; i < 10 && visitor.Succeeds(RegisterRandomAdsKitViewRequest()); ++i) {
    }
    visitor.Succeeds(ClaimRandomAdsKitRewardRequest());
    visitor.Succeeds(ViewZombieAdRequest());
    ClaimLevelupAdsRewardRequest level;
    level.level = Short(Goods::LevelOf(visitor.Own()));
    visitor.Succeeds(level);
    // With no heroes there is no first one to take, and front() on an empty list would be
    // undefined.
    if (!visitor.Own().heroes.empty()) {
        ClaimHeroShardsAdsRewardRequest shards;
        shards.heroId = visitor.Own().heroes.front().id;
        visitor.Succeeds(shards);
    }
}

// Walks a copy of the quests, because a change can replace entries in the account's own list. The
// ids are thus those from before the first change.
void ChangeQuests(Visitor& visitor) {
    for (const Account::Quest& quest : std::vector(visitor.Own().quests)) {
        Copy::At(Engine::Format("changing quest {0}", quest.id));
        // Reset in each turn, so that the wait after one change doesn't hold up the next.
        visitor.Own().periodicQuestChangeTimeout = 0;
        ChangePeriodicQuestRequest request;
        request.questId = quest.id;
        visitor.Ask(request);
    }
}

// Asks for what an account can have at this moment. Act calls it for each visitor, and a second
// time for the collector once GiveEverything has made his quests ready and raised his rating.
void ClaimReady(Visitor& visitor) {
    Copy::At("the daily rewards");
    visitor.Ask(UpdateQuestsRequest());
    visitor.Ask(ClaimDailyRewardRequest());
    visitor.Ask(ClaimPeriodicRewardRequest());
    visitor.Ask(ClaimFreeZombieAvatarRequest());
    visitor.Ask(ClaimZombieModeLeaderboardRewardRequest());
    visitor.Ask(ClaimEventCurrencyBonusRequest());
    // The id is read from the marathon, so there has to be one.
    if (visitor.Own().activeMarathon) {
        ClaimMarathonRewardsRequest marathon;
        marathon.marathonId = visitor.Own().activeMarathon->id;
        visitor.Succeeds(marathon);
    }
    for (const Account::Quest& quest : std::vector(visitor.Own().quests)) {
        Copy::At(Engine::Format("quest {0}", quest.id));
        ClaimQuestRewardRequest request;
        request.questId = quest.id;
        visitor.Succeeds(request);
    }
    for (const Game::RatingReward& stop : std::vector(Game::RatingProgressionConfig::Instance().rewardsLine)) {
        // Passes over what is out of reach or was claimed before. With a rating of 1,200 and 800
        // as the highest claimed, the stop at 1,000 is asked for, while those at 800 and 1,300 are
        // not. Both numbers are read again in each turn, as a claim may move them.
        if (stop.requiredRating > static_cast<int>(visitor.Own().rating) ||
            stop.requiredRating <= visitor.Own().maxClaimedRatingReward)
            continue;
        Copy::At(Engine::Format("the reward for rating {0}", stop.requiredRating));
        ClaimRatingRewardRequest request;
        request.rating = Short(stop.requiredRating);
        visitor.Succeeds(request);
    }
    for (const CompetitionState& state : visitor.Ask(CheckCompetitionStatesRequest()).competitionStateChangedEvents) {
        Copy::At(Engine::Format("competition {0}", state.competitionId.Value()));
        // The table is asked for in each competition reported, also in one without a completed
        // milestone.
        GetCompetitionLeaderboardRequest table;
        table.competitionId = state.competitionId;
        visitor.Ask(table);
        for (const std::uint8_t milestone : state.completedMilestoneIds) {
            ClaimCompetitionMilestoneRewardRequest request;
            request.competitionId = state.competitionId;
            request.milestoneId = milestone;
            visitor.Succeeds(request);
        }
    }
    // A copy again, since claiming a result can take it off the player's list. Version and
    // position are sent as the result states them.
    for (const CompetitionFinished& result : std::vector(visitor.Player().finishedCompetitions)) {
        ClaimCompetitionRewardRequest request;
        request.competitionId = result.competitionId;
        request.scheduleVersion = result.scheduleVersion;
        request.position = Short(result.position);
        visitor.Succeeds(request);
    }
    // For each inbox the rewards are claimed before the messages are deleted. The other way round
    // they would be gone before they were fetched. Three inboxes and two acts make six requests.
    for (const InboxType inbox : {InboxType::Note, InboxType::Event, InboxType::Gift})
        for (const auto act : {InboxMessageStateTransition::ClaimReward, InboxMessageStateTransition::Delete}) {
            Copy::At("the inbox");
            UpdateInboxMessagesStateByTypeRequest request;
            request.inboxType = inbox;
            request.messageStateTransitionType = act;
            visitor.Succeeds(request);
        }
}

// All who have nothing to do go to one mission, and the reward of each that is done is fetched.
void WorkForClan(Visitor& visitor) {
    const ServedPlayer& player = visitor.Player();
    if (!player.clan)
        return;
    Copy::At("the clan's missions");
    visitor.Ask(GetMyClanMissionsRequest());
    SendHeroesToClanMissionRequest work;
    for (const ClanMission& mission : player.clan->MissionsFor(player)) {
        // Rests on the order of the states: whatever comes before Ready is still open for work.
        // Each such mission overwrites the one before, so the last of them gets the heroes.
        if (mission.state < ClanMission::State::Ready)
            work.missionId = mission.id;
        ClaimClanMissionRewardRequest claim;
        claim.missionId = mission.id;
        if (mission.state == ClanMission::State::Ready)
            visitor.Succeeds(claim);
    }
    // Looked at after the claims, so the heroes are judged by the state that these have left.
    // Heroes at level 0 are left out, as are those already on a mission.
    for (const Account::Hero& hero : player.account.heroes)
        if (hero.level > 0 && hero.missionId == 0)
            work.heroIds.push_back(hero.id);
    // An id of 0 means that no open mission was found. Nothing is sent then, nor without an idle
    // hero.
    if (work.missionId != 0 && !work.heroIds.empty())
        visitor.Succeeds(work);
}

// Needs a player with a clan, as the pointer isn't checked here; LiveInClan does that before the
// call. The clan is held by reference, so the loops below see what each purchase has changed.
void BuyForClan(Visitor& visitor) {
    Clan& clan = visitor.Player().clan->clan;
    clan.clanCurrency = plenty;
    ForEach<Game::ClanShopItemData>("the clan's", Game::ClanShopItemDataCollection::Instance(),
                                    [&](const Game::ClanShopItemData& item) {
                                        BuyClanShopItemRequest request;
                                        BuyEliteClanShopItemRequest elite;
                                        elite.itemId = request.itemId = Data::ClanShopItemDataId(item.id);
                                        // The elite purchase is tried only if the ordinary one
                                        // doesn't succeed, so an item is not bought in both ways.
                                        if (!visitor.Succeeds(request))
                                            visitor.Succeeds(elite);
                                    });
    Copy::At("the clan's places and missions");
    // Asks for the level after the clan's present one until a request fails. The bound keeps Byte
    // from starting over: at 254 the request is for 255 and the loop ends, where one more turn
    // would ask for 256, which becomes 0.
    for (BuyClanCapacityIncreaseRequest request; request.shopCapacityLevel < 255;) {
        request.shopCapacityLevel = Byte(clan.shopCapacityLevel + 1);
        if (!visitor.Succeeds(request))
            break;
    }
    // The same way up for the slots. The number comes from the clan and not from the last request,
    // so it moves on only if the purchase has really changed the clan.
    for (BuyClanMissionSlotRequest request; request.slot < 255;) {
        request.slot = Byte(clan.missionSlotsCount + 1);
        if (!visitor.Succeeds(request))
            break;
    }
    // And for the colors of the tag, where the next number is the next color.
    for (BuyClanTagColorRequest request; request.color < 255;) {
        request.color = Byte(clan.clanInfo.tagColor + 1);
        if (!visitor.Succeeds(request))
            break;
    }
    DonateToIncreaseClanCapacityRequest donation;
    // Unlike the loops above, this names the level that the clan has now, not the one after it.
    donation.donationCapacityLevel = clan.donationCapacityLevel;
    visitor.Succeeds(donation);
}

// Does nothing for a player without a clan, which can happen if no clan had a place for the
// collector.
void LiveInClan(Visitor& visitor) {
    if (!visitor.Player().clan)
        return;
    BuyForClan(visitor);
    Copy::At("the clan's sale");
    visitor.Ask(RequestClanSaleRequest());
    // Without a sale at the server's present time there is nothing to create, buy or fetch.
    // Otherwise the order matters: the sale is created first, then its kits are bought, and the
    // gift is asked for last.
    if (const auto* sale = Game::ScheduleConfig::Instance().GetCurrentInstance<Game::ClanSaleData>()) {
        CreateClanSaleRequest create;
        create.clanSaleId = Short(sale->id);
        visitor.Ask(create);
        // A sale names its kits by id; one that the shop doesn't know as a clan sale kit is passed
        // over.
        for (const auto& sold : sale->Sales())
            if (const auto* kit = Game::ProductPlacementCollection::Instance().GetItem<Game::ClanSaleKit>(
                    Data::PPID(sold.clanSaleKitId).Value())) {
                BuyClanSaleKitRequest buy;
                buy.productPlacementId = kit->ProductPlacementId();
                visitor.Buys(buy, kit->BasePrice(), kit->SalePrice());
            }
        visitor.Ask(ClaimClanSaleGiftRequest());
    }
}

// Nobody is busy or waits for anything that the copy hasn't got.
void Free(AccountServer& server) {
    // Cleared together with the marks on the players below, so that nobody is held by a match that
    // no longer exists.
    server.Matches().clear();
    for (ServedPlayer& player : server.Players()) {
        player.busyUntil = 0;
        player.search.reset();
        server.Closed(player.connection);
    }
}

} // namespace

// Prepares the server before the first visitor is made, then picks up to five known players, a
// newcomer and a collector, so there are between two and seven visitors. The order counts: Act
// takes the collector from the back and PlayEachMode takes whoever is at the front.
Life::Life(AccountServer& server) : _server(server) {
    constexpr std::size_t mostComeBack = 5;
    Copy::At("the logins");
    Free(server);
    server.isForTests = true; // real money counts
    server.sendLetter = nullptr;
    server.searchSeconds = 0;
    server.hasRoom = nullptr;
    // Each match gets a session at a host that isn't there, so a match can be made without a
    // battle being opened anywhere.
    server.openBattle = [](const MatchInfo&) {
        return MatchSession{.host = "nowhere"};
    };
    for (ServedPlayer& player : server.Players())
        if (!player.devices.empty() && _visitors.size() < mostComeBack) {
            // The player gets one more device with a made-up name, and the visitor is made with
            // that same name, so the two must stay alike. The entry has to be there before the
            // visitor is.
            const std::string device = "visitor " + player.account.playerId;
            player.devices[AccountServer::DeviceWithoutSecret(device)] = 1;
            _visitors.emplace_back(server, device);
        }
    _visitors.emplace_back(server, "newcomer");
    Visitor& newcomer = _visitors.back();
    _visitors.emplace_back(server, "collector");
    ServedPlayer& collector = _visitors.back().Player();
    collector.friends = {newcomer.Own().playerId};
    // Joins the first clan that has a place free; after that the first condition fails and the
    // remaining clans are passed over.
    for (const auto& clan : server.Clans())
        if (!collector.clan && clan->clan.clanInfo.members.size() < clan->clan.clanInfo.capacity) {
            server.JoinClan(collector, *clan);
            // The role is set for each member, so the collector ends up as the one leader, whoever
            // led the clan before.
            for (ClanMember& member : clan->clan.clanInfo.members) // he buys for it
                member.role = member.info.playerId == collector.account.playerId ? ClanMemberRole::Leader
                                                                                 : ClanMemberRole::Advanced;
        }
}

// One round of play. Each visitor logs in, claims and works for his clan; only if buys is set does
// the collector, the last of them, go on to change quests and to shop.
void Life::Act(bool buys) {
    for (Visitor& visitor : _visitors) {
        visitor.LogIn();
        ClaimReady(visitor);
        WorkForClan(visitor);
    }
    if (!buys)
        return;
    Visitor& collector = _visitors.back();
    ChangeQuests(collector);
    BuyStarterKits(collector);
    // Stands between two groups: the starter kits above need an account that still lacks things,
    // and the claims below need the progress, the rating and the marks that are set here.
    GiveEverything(collector.Player());
    ClaimReady(collector);
    ClaimPasses(collector);
    ClaimDances(collector);
    ClaimForAdvertisements(collector);
    BuyPlacements(collector);
    BuyFromTrees(collector);
    // Exchange returns the old value and sets the mark at once, so the loadout is bought in the
    // first round of buying and left out in later ones.
    if (!std::exchange(_isEquipped, true))
        BuyLoadout(collector);
    LiveInClan(collector);
}

// Takes a moment on the server's clock, not a span, and hands Advance the difference; the callers
// pass moments that are still ahead. What is measured is processor time, so a busy machine doesn't
// count against the server. More than 4 seconds end the copy, as Fail doesn't return.
void Life::PassTo(double moment) {
    const std::clock_t start = std::clock();
    _server.Advance(moment - _server.Now());
    if (std::clock() - start > 4 * CLOCKS_PER_SEC)
        Copy::Fail("nobody is answered for seconds");
}

// Takes a visitor from matchmaking to the result of a match on the given level. What happens in
// between is up to fight: PassDays passes one that does nothing, PlayEachMode one that steps a
// real battle.
void Life::Play(Visitor& visitor, Data::LevelId level, const Engine::Function<void()>& fight) {
    const auto* data = Game::LevelIdExtensions::GetData(level);
    Copy::At(Engine::Format("a match on level {0} {1}", level.Value(), data->name));
    // Has to be set before the search, which is where the match is made.
    _server.nextLevel = level;
    visitor.Ask(StartMatchmakingRequest());
    Matchmaking::FindMatches(_server);
    const ServedMatch* match = _server.MatchOf(visitor.Player());
    if (!match)
        return;
    // Copied before the fight, because match points into the server's own state, which may change
    // meanwhile, while the result below still needs the info.
    const MatchInfo info = match->info;
    fight();
    // Even days are won and odd ones lost, so both results come up: day 0 is a win, day 1 a loss.
    // The number of floors is the highest that a byte holds, 255.
    Visitor::Deeds deeds{.hasWon = _day % 2 == 0, .floors = std::numeric_limits<std::uint8_t>::max()};
    // Two of each badge that the data has, so that the result names them all.
    for (const auto* badge : Game::PatchesDataCollection::Instance().GetItems())
        deeds.badges.emplace_back(badge->id, 2);
    _server.FinishMatch(visitor.ResultOf(info, deeds));
}

// Moves the server on by a day at a time, with a round of claims and one match on each. The levels
// are sorted out once, before the first day, as the list doesn't depend on the day.
void Life::PassDays(int days) {
    constexpr std::size_t pause = 15; // days, in which the collector would only get the same again
    const auto levels = Game::LevelsDataCollection::Instance().GetItems();
    std::vector<Data::LevelId> played;
    for (const Game::LevelData* level : levels)
        if (Matches::IsPlayed(*level))
            played.push_back(level->LevelId());
    // The count i belongs to this call, while _day goes on across calls. A second call therefore
    // continues with the next visitor, level and buying day instead of starting over.
    for (int i = 0; i < days; ++i, ++_day) {
        Copy::At(Engine::Format("day {0}", _day + 1));
        PassTo(_server.Now() + day);
        // Buys on days 0, 15, 30 and so on; on the others only the claims and the clan's work are
        // done.
        Act(_day % pause == 0);
        // Visitor and level take turns by the day: with 7 visitors and 10 levels, day 12 has
        // visitor 5 on level 2, both counted from 0. Without a level there is no match, and the
        // division by zero is avoided.
        if (!played.empty())
            Play(_visitors[_day % _visitors.size()], played[_day % played.size()], [] {});
    }
}

// Visits the moments at which the schedule changes something, instead of each day. The set sorts
// them, as the clock only moves forward, and merges equal ones, so two events with the same start
// cost one stop.
void Life::PassEvents() {
    constexpr double year = 366 * day;
    std::set<double> moments;
    const double now = _server.Now();
    // Each entry gives two moments, half a day after its start and one second after its end. For
    // one that runs from day 10 to day 12 these are day 10.5 and just past day 12. Those gone by,
    // or a year or more ahead, are dropped.
    for (const Game::Schedule::Entry& entry : Game::ScheduleConfig::Instance().schedule)
        for (const double moment : {entry.StartTimestamp() + day / 2, entry.EndTimestamp() + 1.0})
            if (moment > now && moment < now + year)
                moments.insert(moment);
    for (const double moment : moments)
        if (moment > _server.Now()) {
            // Counted from the start of this call and cut to whole days: 10.5 is shown as day 10.
            Copy::At(Engine::Format("day {0} from now", static_cast<int>((moment - now) / day)));
            PassTo(moment);
            Act(true);
        }
}

// Plays one real battle for each type of mission, on the first level of that type that is played.
void Life::PlayEachMode() {
    constexpr double seconds = 15;
    std::set<Game::MissionType> played;
    // The order of the two conditions matters: insert notes the type, so a level that isn't played
    // must be turned away before it, or it would use up its type. A second level of a noted type
    // gets false and is skipped.
    for (const Game::LevelData* level : Game::LevelsDataCollection::Instance().GetItems())
        if (Matches::IsPlayed(*level) && played.insert(level->missionType).second) {
            // Made before Play, as the match is found in there and the fight then takes the newest
            // battle from it. It lives for one turn of the loop, so each mode begins with battles
            // of its own.
            Battles battles(_server);
            Play(_visitors.front(), level->LevelId(), [&] {
                battles.Newest().Begin();
                // These are seconds of the battle's own time, stepped through without waiting: at
                // a step of 0.02 it would take about 750 steps. The match is then finished by
                // Play, whether or not the battle has come to an end.
                for (double left = seconds; left > 0; left -= Engine::World::FixedDeltaTime)
                    battles.Step();
            });
        }
}
