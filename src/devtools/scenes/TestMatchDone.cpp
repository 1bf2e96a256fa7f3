/*
 * Makes a complete match-done event from a TestMatchResultData asset, for showing result screens
 * without a match. Results builds the table of players and leaders, Rewards the gains, and
 * AccountAfter the account with those gains applied. GetTestMatchDoneEvent runs them in that
 * order, because the account is worked out from the finished rewards. Levels of heroes and weapons
 * are random, so two events from one asset can differ.
 */
#include "devtools/scenes/TestMatchDone.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/battle/PatchData.h"
#include "engine/base/Random.h"
#include "engine/reflect/Reflect.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/GameResultConfig.h"

namespace Utils {

using Made = TestMatchResultData;

REFLECT(Made::PatchInfo, Engine::NoBase, FIELD(patchId), FIELD(amount))
REFLECT(Made::RouletteTestElement, Engine::NoBase, FIELD(state), FIELD(chance), FIELD(chanceDelta),
        FIELD(premiumChanceDelta), FIELD(energyRecoveryTimeout), FIELD(energy), FIELD(softCurrencyReward))
REFLECT(Made::Leader, Engine::NoBase, FIELD(name), FIELD(hero), FIELD(heroSkin), FIELD(hat), FIELD(primaryWeapon),
        FIELD(collectibleWeaponId), FIELD(primaryWeaponSkinId), FIELD(primaryWeaponModules), FIELD(secondaryWeapon),
        FIELD(secondaryWeaponSkinId), FIELD(primaryAbility), FIELD(secondaryAbility), FIELD(avatarId),
        FIELD(avatarFrameLevel), FIELD(avatarFrameGrade))
REFLECT(TestMatchResultData, Engine::ConfigAsset, FIELD(matchType), FIELD(accountSoftCurrency),
        FIELD(accountHardCurrency), FIELD(accountRating), FIELD(accountExperience), FIELD(ratingDelta),
        FIELD(rewardsNumber), FIELD(experienceMultiplier), FIELD(currencyMultiplier), FIELD(hasCompetitionRewards),
        FIELD(competitionId), FIELD(patches), FIELD(levelUpRewardsNumber), FIELD(elements), FIELD(leaders),
        FIELD(level))

namespace {

using Meta::KitReward, Meta::KitRewardType;

// Results reads leaders 0, 1 and 2 and spreads them over the players, so fewer than three cannot
// fill an event. More are allowed but not used.
const Data::ContentCheck leadersCheck(+[](const TestMatchResultData& data, std::string& message) {
    message = "three leaders are needed";
    return data.leaders.size() >= 3;
});

KitReward Reward(KitRewardType type, std::uint32_t amount) {
    KitReward reward;
    reward.type = type;
    reward.amount = amount;
    return reward;
}

std::uint8_t RandomLevel() {
    return static_cast<std::uint8_t>(Engine::Random::Looks().Range(2, 10));
}

Meta::PresetWeapon Weapon(Data::WeaponId id, Data::WeaponSkinId skinId) {
    Meta::PresetWeapon weapon;
    // The record keeps 16 bits of the id, so ids must stay below 65536. The same holds for heroes
    // and abilities.
    weapon.id = static_cast<std::uint16_t>(id.Value());
    weapon.level = RandomLevel();
    weapon.skinId = skinId;
    return weapon;
}

Meta::PresetAbility Ability(Data::AbilityId id) {
    return {.id = static_cast<std::uint16_t>(id.Value()), .upgrades = {{.id = 0, .level = 1}}};
}

Meta::RatingMatchResults::Leader ToLeader(const Made::Leader& source) {
    Meta::RatingMatchResults::Leader leader;
    // The name doubles as the id. Results gives the players made from this leader the same id,
    // which ties the two lists together.
    leader.playerId = source.name;
    leader.preset.hero = {.id = static_cast<std::uint16_t>(source.hero.Value()),
                          .level = RandomLevel(),
                          .skinId = source.heroSkin,
                          .hatId = source.hat};
    leader.preset.primaryWeapon = Weapon(source.primaryWeapon, source.primaryWeaponSkinId);
    leader.preset.primaryWeapon.collectibleId = source.collectibleWeaponId;
    leader.preset.primaryWeapon.moduleIds = source.primaryWeaponModules;
    leader.preset.secondaryWeapon = Weapon(source.secondaryWeapon, source.secondaryWeaponSkinId);
    leader.preset.firstAbility = Ability(source.primaryAbility);
    leader.preset.secondAbility = Ability(source.secondaryAbility);
    return leader;
}

Meta::RatingMatchResults Results(const TestMatchResultData& matchData) {
    Meta::RatingMatchResults results;
    results.levelId = matchData.level;
    for (std::size_t i = 0; i < 3; ++i)
        results.leaders.push_back(ToLeader(matchData.leaders.at(i)));
    // Ten players are made from three leaders in turn: leader 0 becomes players 0, 3, 6 and 9, so
    // names and ids repeat. The first five are Gang and the others Swat. Scores fall from 10 to 1,
    // which leaves the list sorted by score, while kills, deaths and assists rise from 0 to 9.
    for (std::uint8_t i = 0; i < 10; ++i) {
        const Made::Leader& source = matchData.leaders[i % 3];
        auto& player = results.players.emplace_back();
        player.playerId = player.name = source.name;
        player.avatarId = source.avatarId;
        player.avatarFrameLevel = source.avatarFrameLevel;
        player.avatarFrameGrade = source.avatarFrameGrade;
        player.team = i < 5 ? Meta::TeamId::Gang : Meta::TeamId::Swat;
        player.score = static_cast<std::uint16_t>(10 - i);
        player.kills = player.deaths = player.assists = i;
    }
    return results;
}

Meta::RouletteResult ToRouletteResult(const Made::RouletteTestElement& source) {
    // The asset gives chances in percent: 12.5 becomes 125000 and 100 becomes 1000000. The deltas
    // are signed, so -2.5 becomes -25000, but the chance itself goes into an unsigned number and
    // must not be negative.
    constexpr float unit = 10000; // millionths in a percent
    return {.state = source.state,
            .chance = static_cast<std::uint32_t>(source.chance * unit),
            .chanceDelta = static_cast<std::int32_t>(source.chanceDelta * unit),
            .premiumChanceDelta = static_cast<std::int32_t>(source.premiumChanceDelta * unit),
            .energy = static_cast<std::uint8_t>(source.energy),
            .energyRecoveryTimeout = source.energyRecoveryTimeout,
            .rewards = {Reward(KitRewardType::SoftCurrency, static_cast<std::uint32_t>(source.softCurrencyReward))}};
}

Meta::RatingMatchRewards Rewards(const TestMatchResultData& matchData) {
    Meta::RatingMatchRewards rewards;
    // A loss stops at the rating that the account has: with a rating of 30 and a delta of -50 it
    // becomes -30. AccountAfter relies on this, as its unsigned rating would wrap around below 0.
    rewards.ratingDelta = std::max(matchData.ratingDelta, -matchData.accountRating);
    // Counting from 1 makes each reward larger than the one before: with a currency multiplier of
    // 100, three rewards bring 100, 200 and 300. rewardsNumber must not be negative, since the
    // cast would turn -1 into over four billion rounds.
    for (std::uint32_t i = 1; i <= static_cast<std::uint32_t>(matchData.rewardsNumber); ++i)
        rewards.rewards.push_back({.reason = Meta::RatingMatchRewards::Reward::Reason::Winner3,
                                   .softCurrency = matchData.currencyMultiplier * i,
                                   .experience = matchData.experienceMultiplier * i});
    // Two level-ups reach levels 10 and 20 and bring 1000 and 2000 of soft currency.
    for (std::uint16_t i = 1; i <= matchData.levelUpRewardsNumber; ++i)
        rewards.levelupRewards.push_back(
            {.level = static_cast<std::uint16_t>(10 * i), .rewards = {Reward(KitRewardType::SoftCurrency, 1000u * i)}});
    for (const Made::PatchInfo& patch : matchData.patches)
        rewards.patchRewards.push_back({patch.patchId, static_cast<std::uint8_t>(patch.amount)});
    if (matchData.hasCompetitionRewards)
        rewards.competitionRewards.push_back({.competitionId = matchData.competitionId,
                                              .matchReward = Reward(KitRewardType::CompetitionPoints, 50),
                                              .positionReward = Reward(KitRewardType::CompetitionPoints, 25)});
    rewards.rouletteId = Game::GameResultConfig::Instance().rouletteId;
    for (const Made::RouletteTestElement& element : matchData.elements)
        rewards.rouletteResults.push_back(ToRouletteResult(element));
    return rewards;
}

// As it is after the match.
Meta::Account AccountAfter(const TestMatchResultData& matchData, const Meta::RatingMatchRewards& rewards) {
    // Currencies start from the amounts in the asset, and only patches and level-ups are added to
    // them. Experience is taken over as it stands, so the asset has to give the value that the
    // account ends with.
    Meta::Account account;
    account.playerId = Game::Account::Instance().PlayerId();
    account.name = "Tester";
    account.avatarId = Data::AvatarId(2);
    account.experience = static_cast<std::uint32_t>(matchData.accountExperience);
    account.rating = static_cast<std::uint32_t>(matchData.accountRating + rewards.ratingDelta);
    account.softCurrency = matchData.accountSoftCurrency;
    account.hardCurrency = matchData.accountHardCurrency;
    for (const Meta::PatchReward& reward : rewards.patchRewards) {
        // Dereferenced at once, so each patch in these rewards must have data;
        // GetTestMatchDoneEvent sees to that beforehand. A patch worth 10 of a currency with an
        // amount of 3 adds 30.
        const Game::PatchData& patch = *Game::PatchIdExtensions::GetData(reward.patchId);
        account.softCurrency += patch.softCurrencyReward * reward.amount;
        account.hardCurrency += patch.hardCurrencyReward * reward.amount;
        account.eventCurrency += patch.eventCurrencyReward * reward.amount;
    }
    // Amounts are added without a look at their type, which holds because Rewards gives only soft
    // currency for a level-up. Another type there would need a case of its own here.
    for (const auto& levelup : rewards.levelupRewards)
        for (const KitReward& reward : levelup.rewards)
            account.softCurrency += reward.amount;
    return account;
}

} // namespace

Meta::MatchDoneEvent TestMatchDoneEventCreator::GetTestMatchDoneEvent(const TestMatchResultData& matchData) {
    Meta::MatchDoneEvent match;
    match.matchType = matchData.matchType;
    match.ratingMatchResults = Results(matchData);
    match.ratingMatchRewards = Rewards(matchData);
    // Battle royale has its own rewards record, so the patches and the roulette are copied over
    // and one asset serves that mode as well.
    match.battleRoyaleRewards.patchRewards = match.ratingMatchRewards.patchRewards;
    match.battleRoyaleRewards.rouletteId = match.ratingMatchRewards.rouletteId;
    match.battleRoyaleRewards.rouletteResults = match.ratingMatchRewards.rouletteResults;
    // Has to come before AccountAfter, which reads the data of each patch that is left.
    std::erase_if(match.ratingMatchRewards.patchRewards,
                  [](const Meta::PatchReward& reward) { return !Game::PatchIdExtensions::GetData(reward.patchId); });
    match.account = AccountAfter(matchData, match.ratingMatchRewards);
    return match;
}

} // namespace Utils
