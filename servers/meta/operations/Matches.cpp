/*
 * Chooses the level for a group of people and puts together the match they play there. ChooseLevel
 * prefers what they haven't played for longest, and Make then notes the level in their histories,
 * takes the running event and seasons, and seats the players. People come first, then inhabitants
 * and bots fill the places left, shared out so that the teams are even in number and close in
 * rating. Battle royale takes a path of its own through Castaways, with generated loadouts and no
 * such sharing.
 */
#include "servers/meta/operations/Matches.h"

#include "battle/BattlePlayer.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/BattleSettings.h"
#include "content/battle/LevelData.h"
#include "content/battle/ZombieModeData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "content/events/GameplayEventHatKillConfirmData.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/EventData.h"
#include "progression/PresetsConfig.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/data/Names.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Days.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Opponents.h"
#include "servers/meta/operations/Tournaments.h"
#include "session/MatchInfoExtensions.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <limits>
#include <map>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;
using Game::LevelData;
using Game::MissionType;

namespace {

// Presets carry ids in 16 bits, so an id above 65535 would lose its upper part here.
std::uint16_t Id16(auto id) {
    return static_cast<std::uint16_t>(id.Value());
}

// A weapon he doesn't own still gets into the loadout, with its id and the default level and skin.
// The lookup adds no record to the account.
PresetWeapon WeaponOf(Account& account, Data::WeaponId id) {
    PresetWeapon weapon;
    weapon.id = Id16(id);
    if (const Account::Weapon* owned = Goods::FindWeapon(account, id)) {
        weapon.level = owned->level;
        weapon.skinId = owned->skinId;
        weapon.collectibleId = owned->collectibleId;
    }
    for (const Account::Module& module : account.modules)
        if (module.weaponId == id)
            weapon.moduleIds.push_back(module.id);
    return weapon;
}

// Without a record of the ability the list of upgrades stays empty.
PresetAbility AbilityOf(Account& account, Data::AbilityId id) {
    PresetAbility ability;
    ability.id = Id16(id);
    if (const Account::Ability* owned = Goods::Find(account.abilities, id))
        for (const Account::Ability::Upgrade& upgrade : owned->upgrades)
            ability.upgrades.push_back({upgrade.id, upgrade.level});
    return ability;
}

// The dances of the event's days so far with how far he has come in each, or those of its hats that he has.
std::vector<MatchInfo::Player::GameplayEventData> EventDataOf(ServedPlayer& player, Data::EventId event) {
    using enum MatchInfo::Player::GameplayEventData::Type;
    std::vector<MatchInfo::Player::GameplayEventData> entries;
    // For an event without rules both casts below give null, and the list comes back empty.
    const auto* rules = Game::EventData::FindGameplayEvent(event);
    if (const auto* hats = dynamic_cast<const Game::GameplayEventHatKillConfirmData*>(rules))
        for (const auto& hat : hats->EventHatsConfig())
            if (Goods::HasHat(player, hat.HatId()))
                entries.push_back({.type = Hat, .id = Data::GameplayEventId(hat.HatId().Value())});
    const auto* floor = dynamic_cast<const Game::GameplayEventDanceFloorData*>(rules);
    if (!floor)
        return entries;
    // On day 2 of the event the combos of the first two days are listed, and later ones stay out.
    for (const auto& day : floor->Days() | std::views::take(Calendar::DayOf(event)))
        for (const auto& combo : day.combos) {
            const auto& known = player.account.gameplayEventData;
            const auto progress =
                std::ranges::find(known, static_cast<std::uint16_t>(combo.id), &Account::GameplayEventData::comboId);
            // A combo he hasn't begun is sent as well, with a count of 0.
            entries.push_back(
                {.type = DanceCombo,
                 .id = Data::GameplayEventId(combo.id),
                 .competedTauntsCount = progress == known.end() ? std::uint8_t{0} : progress->competedTauntsCount});
        }
    return entries;
}

// Fills in who he is and leaves loadout, team and the bot flag alone. Castaways relies on that
// when it puts an inhabitant's name on a generated bot.
void Introduce(MatchInfo::Player& fighter, const ServedPlayer& player) {
    const AccountInfo info = player.Info();
    fighter.playerId = info.playerId;
    fighter.tag = info.tag;
    fighter.tagColor = info.tagColor;
    fighter.name = info.name;
    fighter.countryCode = info.countryCode;
    fighter.avatarId = info.avatarId;
    fighter.avatarFrameLevel = info.avatarFrameLevel;
    fighter.avatarFrameGrade = info.avatarFrameGrade;
    if (player.clan)
        fighter.flagId = player.clan->clan.clanInfo.flagId;
    fighter.rating = info.rating;
    fighter.experience = static_cast<std::int32_t>(info.experience);
}

// Only looks are copied. Level and talents stay as they are in the preset, which keeps the
// season's loadout intact on the island.
void Dress(PresetHero& hero, const Account::Hero& own) {
    hero.skinId = own.skinId;
    hero.hatId = own.hatId;
}

MatchInfo::Player Fighter(ServedPlayer& player, Data::EventId event) {
    // A copy cut down to the configured levels: heroes, weapons and abilities below are read from
    // it, and the player's own account keeps what he has.
    Account account = Goods::WithinLevels(player.account);
    MatchInfo::Player fighter;
    Introduce(fighter, player);
    fighter.isBot = player.isInhabitant;
    fighter.activePreset = account.activePreset;
    const auto& defaults = Game::PresetsConfig::Instance().DefaultPresets();
    for (const AccountPreset& preset : account.presets) {
        PlayerPreset& loadout = fighter.presets.emplace_back();
        loadout.hero.id = Id16(preset.heroId);
        if (const Account::Hero* hero = Goods::Find(account.heroes, preset.heroId)) {
            loadout.hero.level = hero->level;
            loadout.hero.talents = hero->talents;
            Dress(loadout.hero, *hero);
        }
        // He gets the same weapons there as everybody with this hero, in the finish that he chose for them.
        const auto given = std::ranges::find(defaults, preset.heroId, &Game::PresetsConfig::DefaultPreset::hero);
        const bool isGiven = given != defaults.end();
        // Only the id is given. Level, skin and modules come from his account, so a given weapon
        // that he lacks has the defaults. A hero without a default preset keeps the weapons of the
        // player's preset, and abilities are his choice in either case.
        loadout.primaryWeapon = WeaponOf(account, isGiven ? given->primaryWeapon : preset.primaryWeaponId);
        loadout.secondaryWeapon = WeaponOf(account, isGiven ? given->secondaryWeapon : preset.secondaryWeaponId);
        loadout.firstAbility = AbilityOf(account, preset.firstAbilityId);
        loadout.secondAbility = AbilityOf(account, preset.secondAbilityId);
    }
    for (const std::uint16_t emotion : account.equippedEmotions)
        fighter.equippedEmotions.emplace_back(emotion);
    fighter.gameplayEventData = EventDataOf(player, event);
    return fighter;
}

bool Fits(const LevelData& level, MatchType type) {
    if (!level.HasRules())
        return false;
    const bool isSpecial =
        level.missionType == MissionType::ZombieMode || level.missionType == MissionType::BattleRoyale;
    // Zombie and battle royale take just the levels of their mission. The other types share one
    // rule: an ordinary level that is enabled for the matchmaker and can be played online.
    return type == MatchType::Zombie ? level.missionType == MissionType::ZombieMode
           : type == MatchType::BattleRoyale
               ? level.missionType == MissionType::BattleRoyale
               : !isSpecial && level.enabledInMatchmaker && level.HasNetworkTypeFlag(LevelData::NetworkType::Online);
}

// A level may be for one group of a test.
bool IsFor(const LevelData& level, const ServedPlayer& player) {
    // A level outside of tests is for everybody. In the one test named here a player with a group
    // needs the level of that group; otherwise the level itself tells whether its group is on.
    const bool hasGroup = level.abTestId == ABTestId::RouletteChargeLabel && player.abTestGroup != ABTestGroup::None;
    return !level.usedInABTest || (hasGroup ? player.abTestGroup == level.abTestGroup : level.IsInABTestGroup());
}

// For a whole squad in one team.
bool HasRoom(const LevelData& level, const std::vector<ServedPlayer*>& people) {
    // A squad may take up at most half of the places. With 8 places a squad of 4 fits, as 2 * 4
    // isn't above 8, but one of 5 doesn't. Levels without sides and players without a group aren't
    // held to this.
    return !Game::HasSides(level.missionType) || std::ranges::none_of(people, [&](const ServedPlayer* player) {
        return !player->groupId.empty() &&
               2 * std::ranges::count(people, player->groupId, &ServedPlayer::groupId) > level.MaxPlayersCount();
    });
}

// A level that a test wants brings its own kind of match.
MatchType TypeOn(const LevelData& level, MatchType wanted) {
    // The level decides. A zombie match wanted on an ordinary level becomes a rating match, while
    // a tournament or custom match there stays what it is.
    return level.missionType == MissionType::ZombieMode                       ? MatchType::Zombie
           : level.missionType == MissionType::BattleRoyale                   ? MatchType::BattleRoyale
           : wanted == MatchType::Zombie || wanted == MatchType::BattleRoyale ? MatchType::Rating
                                                                              : wanted;
}

// Who takes the places that are left of so many. Beyond them there are only nameless bots.
std::vector<ServedPlayer*> InhabitantsFor(const std::vector<ServedPlayer*>& people, std::size_t count) {
    // The sizes are unsigned, so the comparison has to come before the subtraction. For 10 places
    // and 3 people 7 inhabitants are asked for.
    return count <= people.size() ? std::vector<ServedPlayer*>()
                                  : Inhabitants::FindForMatch(people, count - people.size());
}

// The team of each of them, so that both teams get as many players and about the same average rating: two change places
// as long as that brings the teams nearer to each other.
std::vector<int> ShareOut(const std::vector<MatchInfo::Player>& others, const std::size_t (&inTeam)[2],
                          const std::uint64_t (&ratingOf)[2]) {
    std::vector<int> teams;
    std::size_t size[2] = {inTeam[0], inTeam[1]};
    double ratings[2] = {static_cast<double>(ratingOf[0]), static_cast<double>(ratingOf[1])};
    for (const MatchInfo::Player& other : others) {
        // The next one goes to the smaller team, and to the first on a tie. From 3 against 1,
        // three others go to teams 1, 1 and 0, which makes 4 against 3.
        teams.push_back(size[1] < size[0]);
        ++size[teams.back()];
        ratings[teams.back()] += other.rating;
    }
    // With so much more in the first team and less in the second.
    const auto difference = [&](double moved) {
        // A swap leaves the sizes as they are, so only the sums of the ratings shift.
        return std::abs((ratings[0] + moved) / static_cast<double>(size[0]) -
                        (ratings[1] - moved) / static_cast<double>(size[1]));
    };
    // The exchange sets isBest for the coming pass, and finding a better swap clears it again. The
    // loop thus ends after the first pass that finds none, and it does end, since each swap makes
    // the difference strictly smaller.
    for (bool isBest = false; !std::exchange(isBest, true);) {
        std::size_t best[2] = {0, 0};
        double least = difference(0), gain = 0;
        for (std::size_t first = 0; first < others.size(); ++first)
            for (std::size_t second = 0; second < others.size(); ++second) {
                // What the first team gains by the swap. With 1000 and 1200 against 400 and 600,
                // swapping 1000 for 400 gives -600: the sums 2200 and 1000 both become 1600.
                const double moved =
                    static_cast<double>(others[second].rating) - static_cast<double>(others[first].rating);
                // Only the others change places. People stay where they are, and count through the
                // sizes and sums passed in.
                if (teams[first] != 0 || teams[second] != 1 || difference(moved) >= least)
                    continue;
                best[0] = first;
                best[1] = second;
                least = difference(gain = moved);
                isBest = false;
            }
        // Just the best swap of the pass is made. Without one the gain is 0, and the sums below
        // don't change.
        if (!isBest)
            std::swap(teams[best[0]], teams[best[1]]);
        ratings[0] += gain;
        ratings[1] -= gain;
    }
    return teams;
}

// On the island everybody stands alone with the season's loadout. Bots take the other places.
std::vector<MatchInfo::Player> Castaways(const LevelData& level, const std::vector<ServedPlayer*>& people,
                                         Data::EventId event) {
    Game::BattleManager::Players places;
    for (std::size_t i = 0; i < people.size(); ++i) {
        places.push_back(Game::BattleManager::Player::CreateLocalPlayer(
            static_cast<Game::TeamId>(static_cast<std::size_t>(Game::TeamId::A) + i), {}));
        for (auto& preset : places.back()->presets)
            preset.name = people[i]->account.name; // no bot gets it
    }
    // The loops below take the first entries for the people, in the same order, and the rest for
    // bots.
    std::vector<MatchInfo::Player> players =
        Game::MatchInfoExtensions::Convert(Game::MatchInfo::GenerateFakeMatchInfo(level.LevelId(), places)).players;
    for (std::size_t i = 0; i < people.size(); ++i) {
        // Person, rating and event data are his own. Loadout, drops, team and group index are
        // taken over from the generated player in his place.
        MatchInfo::Player fighter = Fighter(*people[i], event);
        fighter.presets = players[i].presets;
        for (PlayerPreset& preset : fighter.presets)
            if (const Account::Hero* own = Goods::Find(people[i]->account.heroes, Data::HeroId(preset.hero.id)))
                Dress(preset.hero, *own);
        // His own index counts in his own presets, which have just been replaced.
        fighter.activePreset = 0;
        fighter.abilityDrop = players[i].abilityDrop;
        fighter.weaponDrop = players[i].weaponDrop;
        fighter.team = players[i].team;
        fighter.groupIndex = players[i].groupIndex;
        players[i] = std::move(fighter);
    }
    std::size_t place = people.size();
    // These places keep the generated loadout and team, and get only the inhabitant's name, face
    // and rating.
    for (ServedPlayer* inhabitant : InhabitantsFor(people, players.size()))
        Introduce(players[place++], *inhabitant);
    return players;
}

// Since one of them was last at such a level.
template <class Condition>
std::size_t MatchesSince(const std::vector<ServedPlayer*>& people, Condition isSuch) {
    // The greatest value stands for "not yet played by any of them", so such a level wins in
    // ChooseLevel.
    std::size_t matches = std::numeric_limits<std::size_t>::max();
    for (const ServedPlayer* player : people) {
        const std::vector<std::int32_t>& played = player->progress.playedLevels;
        const auto last = std::ranges::find_if(
            played, [&](int id) { return isSuch(Game::LevelIdExtensions::GetData(Data::LevelId(id))); });
        // The latest level is at position 0. With 7, 3, 5 in the list, level 3 gives 1. The
        // smallest value among the people counts, so one who was there lately is enough to hold a
        // level back.
        if (last != played.end())
            matches = std::min(matches, static_cast<std::size_t>(last - played.begin()));
    }
    return matches;
}

void Remember(ServedPlayer& player, const LevelData& level) {
    std::vector<std::int32_t>& played = player.progress.playedLevels;
    // Erasing first keeps a level in the list once at most. The list therefore can't outgrow the
    // number of different levels, and positions count levels, not matches.
    std::erase(played, level.id);
    played.insert(played.begin(), level.id);
}

} // namespace

bool Matches::IsPlayed(const LevelData& level) {
    // Three types are enough, because Fits treats the remaining ones like a rating match.
    return Fits(level, MatchType::Rating) || Fits(level, MatchType::Zombie) || Fits(level, MatchType::BattleRoyale);
}

const LevelData* Matches::ChooseLevel(const ServedTown& server, MatchType type, const std::string& secret,
                                      const std::vector<ServedPlayer*>& people) {
    // The secret must belong to a settled tournament. If its choices include no level, the usual
    // selection below takes over.
    if (type == MatchType::Tournament)
        for (const TournamentMatchChoice& choice : Tournaments::FindSettled(server, secret)->choices)
            if (choice.type == TournamentMatchChoiceType::Level)
                return Game::LevelIdExtensions::GetData(choice.levelId);
    std::vector<const LevelData*> levels;
    for (const LevelData* level : Game::LevelsDataCollection::Instance().GetItems())
        if (level->LevelId() == server.nextLevel)
            return level;
        else if (Fits(*level, type) && HasRoom(*level, people) &&
                 std::ranges::all_of(people, [level](const ServedPlayer* player) { return IsFor(*level, *player); }))
            levels.push_back(level);
    const auto isTooSmall = [&](const LevelData* level) {
        return level->MaxPlayersCount() < std::ssize(people);
    };
    // Levels with too few places go only if a bigger one remains. Otherwise they stay, as a small
    // level is better than none.
    if (!std::ranges::all_of(levels, isTooSmall))
        std::erase_if(levels, isTooSmall);
    const auto rest = [&](const LevelData* level) {
        const auto hasItsMode = [level](const LevelData* played) {
            // The history may hold a level for which there is no data.
            return played && played->missionType == level->missionType;
        };
        const auto isIt = [level](const LevelData* played) {
            return played == level;
        };
        // Pairs compare by the mode first and by the level second. If one mode was last played 0
        // levels ago and another 3, a level of the second is taken, even if the first mode has one
        // that nobody has played.
        return std::pair(MatchesSince(people, hasItsMode), MatchesSince(people, isIt));
    };
    // Among equals the first in the configuration's order is taken. Null means that no level suits
    // these people.
    return levels.empty() ? nullptr : *std::ranges::max_element(levels, {}, rest);
}

namespace {

// The event and the seasons that are on.
void FollowSchedule(MatchInfo& match) {
    // What is gathered brings lanterns as badges, so nothing lies about where these aren't paid.
    const bool paysBadges = match.matchType == MatchType::Rating || match.matchType == MatchType::BattleRoyale;
    // The first running event with usable rules is taken; once the id is valid, later ones are
    // passed over.
    for (const auto* entry : Calendar::Running<Game::EventData>()) {
        const Data::EventId event(entry->schedulable->id);
        const Game::GameplayEventData* rules = Game::EventData::FindGameplayEvent(event);
        if (!match.eventId.IsValidValue() && rules &&
            (paysBadges || !dynamic_cast<const Game::GameplayEventHatKillConfirmData*>(rules)))
            match.eventId = event;
    }
    match.zombieModeId = Game::BattleSettings::Instance().OfflineZombieModeId(); // between the seasons
    match.battleRoyaleId = Game::BattleSettings::Instance().OfflineBattleRoyaleId();
    if (const auto* season = Game::ScheduleConfig::Instance().GetCurrentData<Game::ZombieModeData>().first)
        match.zombieModeId = season->ZombieModeId();
    if (const auto* season = Game::ScheduleConfig::Instance().GetCurrentData<Game::BattleRoyaleData>().first)
        match.battleRoyaleId = season->BattleRoyaleDataId();
}

// Whoever fills the places that people leave free: inhabitants, then bots.
std::vector<MatchInfo::Player> OthersFor(const MatchInfo& match, const LevelData& level,
                                         const std::vector<ServedPlayer*>& people) {
    static constexpr const char* names[] = {"Arlo", "Bex",  "Corin", "Dara", "Elio", "Finn", "Gwen", "Hob",
                                            "Iggy", "Jory", "Kaja",  "Lorn", "Mika", "Nils", "Orla", "Pim"};
    const auto count = static_cast<std::size_t>(level.MaxPlayersCount());
    // Bots are modelled on the first player, so at least one must be in the match before this is
    // called.
    const MatchInfo::Player& first = match.players.front();
    const auto& faces = Game::AvatarsDataCollection::Instance().GetItems();
    // An avatar that isn't in the list gives the list's size, which the remainder below turns into
    // a start at the first face.
    const auto ownFace =
        static_cast<std::size_t>(std::ranges::find(faces, first.avatarId, &Game::AvatarData::AvatarId) - faces.begin());
    // No inhabitant goes to the zombies: he would come back with a defeat each time.
    std::vector<MatchInfo::Player> others;
    for (ServedPlayer* inhabitant : InhabitantsFor(people, match.matchType == MatchType::Zombie ? 0 : count))
        others.push_back(Fighter(*inhabitant, {}));
    const auto isTaken = [&](const std::string& name) {
        const auto foldedName = [](const MatchInfo::Player& player) {
            return Names::Fold(player.name);
        };
        // Both sides are folded, so names that differ only in what folding evens out count as the
        // same.
        const std::string wanted = Names::Fold(name);
        return std::ranges::count(match.players, wanted, foldedName) + std::ranges::count(others, wanted, foldedName) >
               0;
    };
    while (people.size() + others.size() < count) {
        const std::size_t place = people.size() + others.size();
        std::string name;
        // Starts at the name for his place and goes on until one is free. Place 3 tries Dara, then
        // Elio; after 16 taken names it comes round to "Dara 2".
        for (std::size_t own = place; name.empty() || isTaken(name); ++own) {
            const std::size_t round = (own - place) / std::size(names); // where there are more players than names
            name = names[own % std::size(names)] + (round > 0 ? " " + std::to_string(round + 1) : "");
        }
        MatchInfo::Player& bot = others.emplace_back();
        bot.playerId = "bot" + std::to_string(place);
        bot.isBot = true;
        bot.rating = first.rating; // it plays as well as he does
        bot.experience = first.experience;
        bot.name = name;
        bot.presets = first.presets;
        // Steps on from the first player's face by the place: with 10 faces, face 8 and place 3
        // give 11 % 10 = 1. An empty list would leave nothing to divide by.
        if (!faces.empty())
            bot.avatarId = faces[(ownFace + place) % faces.size()]->AvatarId();
    }
    return others;
}

} // namespace

MatchInfo Matches::Make(ServedTown& server, const LevelData& level, MatchType wanted, const std::string& secret,
                        const std::vector<ServedPlayer*>& people) {
    const MatchType type = TypeOn(level, wanted);
    MatchInfo match;
    match.matchId = server.NewId("match");
    match.matchType = type;
    match.secret = secret;
    match.levelId = static_cast<std::uint8_t>(level.id);
    match.region = "here";
    // Inhabitants aren't given a history here, just the people for whom the level was chosen.
    for (ServedPlayer* player : people)
        Remember(*player, level);
    // Needs the match type set above, and has to come before the players are made, as their event
    // data depends on the event found here.
    FollowSchedule(match);
    if (type == MatchType::BattleRoyale) {
        match.players = Castaways(level, people, match.eventId);
        return match;
    }
    std::size_t inTeam[2] = {0, 0};
    std::uint64_t ratingOf[2] = {0, 0};
    std::map<std::string, int> teamOfGroup;
    std::map<std::string, std::uint8_t> indexOfGroup;
    // The team passed in, 0 or 1, is for the tallies that keep the sides even. What the fighter
    // gets as his team depends on the type: against zombies everybody is on the same side.
    const auto add = [&](MatchInfo::Player fighter, int team) {
        ++inTeam[team];
        ratingOf[team] += fighter.rating;
        // Who watches a match among friends sees that side as his own: there stands whoever came first.
        const TeamId watched = team == 0 ? TeamId::Swat : TeamId::Gang;
        fighter.team = type == MatchType::Zombie   ? TeamId::Gang
                       : type == MatchType::Custom ? watched
                                                   : static_cast<TeamId>(team);
        fighter.groupIndex = static_cast<std::uint8_t>(match.players.size());
        match.players.push_back(std::move(fighter));
    };
    const auto smaller = [&] {
        return inTeam[1] < inTeam[0] ? 1 : 0;
    };
    for (ServedPlayer* player : people) {
        // The first of a group settles the team, and try_emplace keeps it for the others. A squad
        // of two and then a loner get 0, 0 and 1, although the second would have gone to 1 alone.
        const int team =
            player->groupId.empty() ? smaller() : teamOfGroup.try_emplace(player->groupId, smaller()).first->second;
        add(Fighter(*player, match.eventId), team);
        // The add above gave him his own position as index. A group shares that of its first
        // member: if the third and fifth player belong together, both have 2.
        std::uint8_t& index = match.players.back().groupIndex;
        if (!player->groupId.empty())
            index = indexOfGroup.try_emplace(player->groupId, index).first->second;
    }
    // People must be seated by now, since the others fill what they leave and the tallies passed
    // on below must include them.
    std::vector<MatchInfo::Player> others = OthersFor(match, level, people);
    const std::vector<int> teams = ShareOut(others, inTeam, ratingOf);
    for (std::size_t i = 0; i < others.size(); ++i)
        add(std::move(others[i]), teams[i]);
    // Replaces the sides given by add: the third player gets A + 2. The group indices stay.
    if (level.missionType == MissionType::Undefined) // everybody for himself
        for (std::size_t i = 0; i < match.players.size(); ++i)
            match.players[i].team = static_cast<TeamId>(static_cast<std::size_t>(TeamId::A) + i);
    // Comes last, when players and teams are complete.
    if (type == MatchType::Tournament)
        Tournaments::Prepare(match, server.tournaments[secret]);
    return match;
}
