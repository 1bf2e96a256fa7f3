/*
 * Registers the fields of the records that describe a match, its server session, the queue and a
 * tournament series. Several records work as tagged unions: a selector such as state, type or
 * matchType is listed ahead of the fields it switches on or off. They have Engine::NoBase as base,
 * being parts of messages and not messages themselves.
 */
#include "meta/messages/MatchRecords.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// A Hat entry is just type and id, since competedTauntsCount belongs to DanceCombo. Further down,
// MatchmakingInfo varies with state: Queue adds queueInfo, Placing adds matchInfo, Match adds
// matchInfo and matchSession, BadGroupMembers adds reason and members, and other states send state
// alone. QueueInfo nests a second decision, leaving out the wait estimate for Zombie, and secret
// unless the type is Custom or Tournament. MatchInfo, by contrast, lists secret unconditionally.
REFLECT(MatchInfo::Player::GameplayEventData, Engine::NoBase, FIELD(type), FIELD(id),
        FIELD(competedTauntsCount, WHEN(self.type == Type::DanceCombo)))
REFLECT(MatchInfo::Player, Engine::NoBase, FIELD(playerId), FIELD(isBot), FIELD(team), FIELD(groupIndex), FIELD(tag),
        FIELD(tagColor), FIELD(name), FIELD(countryCode), FIELD(avatarId), FIELD(avatarFrameLevel),
        FIELD(avatarFrameGrade), FIELD(flagId), FIELD(rating), FIELD(experience), FIELD(activePreset), FIELD(presets),
        FIELD(equippedEmotions), FIELD(abilityDrop), FIELD(weaponDrop), FIELD(gameplayEventData))
REFLECT(MatchInfo, Engine::NoBase, FIELD(matchId), FIELD(matchType), FIELD(secret), FIELD(eventId), FIELD(levelId),
        FIELD(region), FIELD(players), FIELD(zombieModeId, WHEN(self.matchType == MatchType::Zombie)),
        FIELD(battleRoyaleId, WHEN(self.matchType == MatchType::BattleRoyale)))
REFLECT(MatchSession, Engine::NoBase, FIELD(playerSessionId), FIELD(host), FIELD(port), FIELD(proxyHost),
        FIELD(proxyPort))
REFLECT(QueueInfo, Engine::NoBase, FIELD(matchType), FIELD(elapsedSeconds),
        FIELD(estimatedWaitSeconds, WHEN(self.matchType != MatchType::Zombie)),
        FIELD(secret, WHEN(self.matchType == MatchType::Custom || self.matchType == MatchType::Tournament)))
REFLECT(MatchmakingInfo::BadGroupMember, Engine::NoBase, FIELD(playerId), FIELD(tag), FIELD(name))
REFLECT(MatchmakingInfo, Engine::NoBase, FIELD(state), FIELD(queueInfo, WHEN(self.state == ResponseType::Queue)),
        FIELD(matchInfo, WHEN(self.state == ResponseType::Placing || self.state == ResponseType::Match)),
        FIELD(matchSession, WHEN(self.state == ResponseType::Match)),
        FIELD(reason, WHEN(self.state == ResponseType::BadGroupMembers)),
        FIELD(members, WHEN(self.state == ResponseType::BadGroupMembers)))
REFLECT(TournamentMatchChoice, Engine::NoBase, FIELD(chooser), FIELD(type),
        FIELD(levelId, WHEN(self.type == TournamentMatchChoiceType::Level)),
        FIELD(side, WHEN(self.type == TournamentMatchChoiceType::Side)),
        FIELD(heroId, WHEN(self.type == TournamentMatchChoiceType::HeroBan)),
        FIELD(abilityId, WHEN(self.type == TournamentMatchChoiceType::AbilityBan)),
        FIELD(weaponClassFilter, WHEN(self.type == TournamentMatchChoiceType::WeaponClassFilterBan)))
REFLECT(TournamentMatch, Engine::NoBase, FIELD(choices), FIELD(winner))
REFLECT(TournamentMatchSeries, Engine::NoBase, FIELD(teamALeader), FIELD(teamBLeader), FIELD(matches), FIELD(version))

} // namespace Meta
