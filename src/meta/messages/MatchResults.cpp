/*
 * Registers the field tables of the end-of-match event and of the result and reward records it
 * carries. Members are listed in the order in which the header declares them, and nested records
 * come ahead of the record that holds them. The choice of parts is made in MatchDoneEvent's table,
 * where conditions on matchType decide which results and rewards belong to the message. The other
 * records here have no conditions, so a part that is present lists its whole set of members.
 * matchType stands ahead of the conditional members because their conditions read it.
 */
#include "meta/messages/MatchResults.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// In MatchDoneEvent at the end, a Rating match selects ratingMatchRewards and ratingMatchResults,
// while Custom and Tournament meet the condition of the results alone and so bring no reward part.
// Zombie selects the plain rewards list. The competition rewards come before the patch rewards in
// BattleRoyaleRewards but after them in RatingMatchRewards, so one table can't be copied from the
// other.
REFLECT(RatingMatchResults::Player, Engine::NoBase, FIELD(playerId), FIELD(tag), FIELD(tagColor), FIELD(name),
        FIELD(team), FIELD(countryCode), FIELD(avatarId), FIELD(avatarFrameLevel), FIELD(avatarFrameGrade),
        FIELD(rating), FIELD(experience), FIELD(score), FIELD(kills), FIELD(deaths), FIELD(assists),
        FIELD(moneyCaseScore))
REFLECT(RatingMatchResults::Leader, Engine::NoBase, FIELD(playerId), FIELD(metric), FIELD(preset))
REFLECT(RatingMatchResults, Engine::NoBase, FIELD(team), FIELD(winners), FIELD(gangScore), FIELD(swatScore),
        FIELD(levelId), FIELD(players), FIELD(leaders))
REFLECT(ZombieMatchResults::Player::KillsStat, Engine::NoBase, FIELD(zombieType), FIELD(kills))
REFLECT(ZombieMatchResults::Player, Engine::NoBase, FIELD(playerId), FIELD(tag), FIELD(tagColor), FIELD(name),
        FIELD(countryCode), FIELD(avatarId), FIELD(avatarFrameLevel), FIELD(avatarFrameGrade), FIELD(rating),
        FIELD(experience), FIELD(lootCount), FIELD(injures), FIELD(cures), FIELD(killsByZombieType))
REFLECT(ZombieMatchResults, Engine::NoBase, FIELD(completedWaves), FIELD(completedWaveTime), FIELD(lastWavePercent),
        FIELD(players))
REFLECT(BattleRoyaleResults::Player, Engine::NoBase, FIELD(playerId), FIELD(tag), FIELD(tagColor), FIELD(name),
        FIELD(countryCode), FIELD(avatarId), FIELD(avatarFrameLevel), FIELD(avatarFrameGrade), FIELD(rating),
        FIELD(experience), FIELD(position), FIELD(kills))
REFLECT(BattleRoyaleResults, Engine::NoBase, FIELD(position), FIELD(levelId), FIELD(players))
REFLECT(RatingMatchRewards::Reward, Engine::NoBase, FIELD(reason), FIELD(softCurrency), FIELD(experience))
REFLECT(RatingMatchRewards::LevelupReward, Engine::NoBase, FIELD(level), FIELD(rewards))
REFLECT(RatingMatchRewards, Engine::NoBase, FIELD(rewardsIgnored), FIELD(ratingDelta), FIELD(rewards),
        FIELD(levelupRewards), FIELD(ratingRewards), FIELD(patchRewards), FIELD(competitionRewards), FIELD(rouletteId),
        FIELD(rouletteResults))
REFLECT(BattleRoyaleRewards, Engine::NoBase, FIELD(rewardsIgnored), FIELD(competitionRewards), FIELD(patchRewards),
        FIELD(rouletteId), FIELD(rouletteResults))
REFLECT(MatchDoneEvent, AbstractEvent, FIELD(account), FIELD(matchId), FIELD(matchType), FIELD(secret),
        FIELD(matchRegion), FIELD(eventId), FIELD(matchTime),
        FIELD(battleRoyaleRewards, WHEN(self.matchType == MatchType::BattleRoyale)),
        FIELD(rewards, WHEN(self.matchType == MatchType::Zombie)),
        FIELD(ratingMatchRewards, WHEN(self.matchType == MatchType::Rating)),
        FIELD(zombieMatchResults, WHEN(self.matchType == MatchType::Zombie)),
        FIELD(battleRoyaleResults, WHEN(self.matchType == MatchType::BattleRoyale)),
        FIELD(ratingMatchResults, WHEN(self.matchType == MatchType::Rating || self.matchType == MatchType::Custom ||
                                       self.matchType == MatchType::Tournament)),
        FIELD(inboxMessageId))

} // namespace Meta
