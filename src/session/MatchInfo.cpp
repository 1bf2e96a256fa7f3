/*
 * Makes up match documents on the device and turns a document's players into those of a battle. A
 * bare offline document gets its level and the given players, then opponents according to the
 * mission: bots in two teams, a battle royale's field in which each bot has a team by his place,
 * or nobody more. The battle modules of the level and of the event come last and adjust whoever is
 * in the list by then. The order matters, because bots are picked by the gear and named around the
 * names of those already there. A second path copies a finished document and swaps its loadouts
 * for configured ones.
 */
#include "session/MatchInfo.h"

#include "account/Account.h"
#include "battle/BattleManagerModule.h"
#include "battle/BattlePlayer.h"
#include "battle/royale/RoyaleGear.h"
#include "bots/AIConfig.h"
#include "config/ids/IdExtensions.h"
#include "config/settings/VersionsConfig.h"
#include "content/battle/BattleSettings.h"
#include "content/battle/LevelData.h"
#include "content/events/GameplayEventData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "core/startup/LaunchParams.h"
#include "core/util/RandomUtils.h"
#include "progression/EventData.h"
#include "progression/PresetsConfig.h"
#include "session/DataConverters.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

namespace Game {

using Utils::RandomUtils;

// PlayerData names no base and lists the fields it inherits from PlayerCard itself, so a field
// added to PlayerCard must be added here as well to be reflected. BannedHeroes is not listed, and
// whatever works by reflection passes it over.
REFLECT(PlayerData::Hero, Engine::NoBase, FIELD(Id), FIELD(Level), FIELD(Talents), FIELD(SkinId), FIELD(HatId))
REFLECT(PlayerData::Weapon, Engine::NoBase, FIELD(Id), FIELD(Level), FIELD(SkinId), FIELD(CollectibleId),
        FIELD(ModulesIds))
REFLECT(PlayerData::Ability::Upgrade, Engine::NoBase, FIELD(Id), FIELD(Level))
REFLECT(PlayerData::Ability, Engine::NoBase, FIELD(Id), FIELD(Upgrades))
REFLECT(PlayerData::Preset, Engine::NoBase, FIELD(Hero), FIELD(PrimaryWeapon), FIELD(SecondaryWeapon),
        FIELD(FirstAbility), FIELD(SecondAbility))
REFLECT(PlayerData::GameplayEventDataEntry, Engine::NoBase, FIELD(Type), FIELD(Id), FIELD(CompletedTauntsCount))
REFLECT(PlayerData::PatchCounter, Engine::NoBase, FIELD(Id), FIELD(Value))
REFLECT(PlayerData, Engine::NoBase, FIELD(PlayerId), FIELD(IsBot), FIELD(Team), FIELD(GroupIndex), FIELD(Tag),
        FIELD(TagColor), FIELD(Name), FIELD(CountryCode), FIELD(AvatarId), FIELD(AvatarFrameLevel),
        FIELD(AvatarFrameGrade), FIELD(FlagId), FIELD(Rating), FIELD(Experience), FIELD(ActivePreset), FIELD(Presets),
        FIELD(EquippedHeroEmotionIds), FIELD(AbilityDrop), FIELD(WeaponDrop), FIELD(GameplayEventData),
        FIELD(PatchCounters))

namespace {

// The level is an index from 0 that is held to the ends of the list: with 5 upgrades, level 7
// counts as 4 and level -1 as 0.
template <class Upgrades>
int GearScore(const Upgrades& upgrades, int level) {
    // With no upgrades the upper bound below would be -1, less than the lower one, which
    // std::clamp doesn't allow.
    if (upgrades.empty())
        return 0;
    return upgrades[std::clamp(level, 0, static_cast<int>(upgrades.size()) - 1)].gearScore;
}

// An id without data adds 0, so a hero of 300 with an unknown weapon scores 300. The secondary
// weapon and the abilities don't count.
int GearScore(const CharacterSpawnData::Hero& hero, const CharacterSpawnData::Weapon& weapon) {
    const HeroData* heroData = HeroIdExtensions::GetData(hero.id);
    const WeaponData* weaponData = WeaponIdExtensions::GetData(weapon.id);
    return (heroData ? GearScore(heroData->upgrades, hero.level) : 0) +
           (weaponData ? GearScore(weaponData->upgrades, weapon.level) : 0);
}

// The bots whose gear is nearest to the best of the players'.
std::vector<const AIConfig::BotData*> FindBots(const std::vector<PlayerData>& players, int count) {
    // The maximum runs over all presets of all players, not just the active ones. It stays 0 when
    // there are no players, and then the bots with the lowest score are the nearest.
    int best = 0;
    for (const PlayerData& player : players)
        for (const PlayerData::Preset& preset : player.Presets)
            best = std::max(best, GearScore(DataConverters::ToSpawnDataHero(preset.Hero),
                                            DataConverters::ToSpawnDataWeapon(preset.PrimaryWeapon)));
    std::vector<const AIConfig::BotData*> bots;
    // These are pointers into the configuration's own vector, so they hold only as long as nobody
    // adds or removes bots there.
    for (const AIConfig::BotData& bot : AIConfig::Instance().bots)
        bots.push_back(&bot);
    // Equal ones stay as they are listed, in one array.
    std::sort(bots.begin(), bots.end(), [&](const auto* a, const auto* b) {
        // The distance counts in both directions: with a best score of 500, a bot of 450 comes
        // before one of 560.
        const int distance = std::abs(best - GearScore(a->hero, a->primaryWeapon));
        const int other = std::abs(best - GearScore(b->hero, b->primaryWeapon));
        return distance != other ? distance < other : a < b;
    });
    // When fewer bots are configured than asked for, the shorter list is returned as it is;
    // AddBots may draw the same one again.
    if (static_cast<int>(bots.size()) > count)
        bots.resize(static_cast<std::size_t>(count));
    return bots;
}

// Those that nobody in the match has yet.
std::vector<std::string> FreeBotNames(const MatchInfo& match) {
    // This is a copy, so the names struck out here stay in the configuration for the next match.
    std::vector<std::string> names = AIConfig::Instance().BotNames();
    for (const PlayerData& player : match.Players)
        AIConfig::RemoveName(names, player.Name);
    AIConfig::RemoveName(names, Account::Instance().Name()); // his clan's tag may stand before it there
    return names;
}

// Fills the match up to playersCount. The team follows from the place in the list, not from how
// full the teams are: after 3 players the next bot has index 3 and goes to SWAT, the one after it
// has index 4 and goes to GANG.
void AddBots(MatchInfo& match, int playersCount) {
    const AIConfig& config = AIConfig::Instance();
    const std::vector<const AIConfig::BotData*> bots = FindBots(match.Players, playersCount);
    std::vector<std::string> names = FreeBotNames(match);
    // Without configured bots the loop ends at once and leaves the match short, so that PickRandom
    // is never asked to draw from an empty list here.
    while (!bots.empty() && static_cast<int>(match.Players.size()) < playersCount) {
        const std::size_t index = match.Players.size();
        const auto bot = config.GenerateRandomBotPlayer(*RandomUtils::PickRandom(bots), names,
                                                        index % 2 == 0 ? TeamId::GANG : TeamId::SWAT);
        // This must come before the conversion below, which copies the bot into the document. In
        // an empty match the first bot keeps its own rating, and the later ones take that of the
        // first entry.
        if (!match.Players.empty())
            bot->rating = match.Players.front().Rating; // it plays as well as the player does
        match.Players.push_back(DataConverters::ToPlayerData(*bot));
        match.Players.back().GroupIndex = static_cast<std::uint8_t>(index);
        std::erase(names, bot->name); // names are ids
    }
}

// Everybody has the same loadout, and finds things of his own.
void EquipForBattleRoyale(PlayerData& player, PlayerData::Preset preset, const BattleRoyaleData& data) {
    // The preset came by value, so the random skin set here stays with this player and doesn't
    // reach the loadout that the caller shares out.
    const HeroData* hero = HeroIdExtensions::GetData(Data::HeroId(preset.Hero.Id));
    if (hero && !hero->skins.empty())
        preset.Hero.SkinId = RandomUtils::PickRandom(hero->skins).Value();
    // One preset replaces whatever he had, so the active index has to go back to 0 with it: an old
    // 2 would point past the end.
    player.Presets = {preset};
    player.ActivePreset = 0;
    player.AbilityDrop = BattleRoyale::RollAbilities(data);
    // Without data of the hero the weapons are rolled as for a common one.
    player.WeaponDrop = BattleRoyale::RollWeaponsForFakeMatchInfo(data, hero ? hero->rarity : Meta::ItemRarity::Common);
}

// Unlike AddBots, this also equips the players who are already there, and it draws from all
// configured bots whatever their gear. An unknown battle royale is logged and leaves the match as
// it came.
void FillBattleRoyale(MatchInfo& match, int playersCount) {
    const BattleRoyaleData* data = BattleRoyaleIdExtensions::GetData(match.battleRoyaleId);
    if (!data) {
        Engine::Log::Error("There is no battle royale {0}", match.battleRoyaleId.Value());
        return;
    }
    const AIConfig& config = AIConfig::Instance();
    std::vector<std::string> names = FreeBotNames(match);
    // Asked for once before the loops, so that players and bots get the very same loadout.
    const PlayerData::Preset preset = BattleRoyale::GetPlayerPreset(*data);
    for (PlayerData& player : match.Players)
        EquipForBattleRoyale(player, preset, *data);
    while (std::ssize(match.Players) < playersCount) {
        const int index = static_cast<int>(match.Players.size());
        // The team is counted from A by the place in the list: the entry at index 3 gets the value
        // of A plus 3.
        const auto team = static_cast<TeamId>(index + static_cast<int>(TeamId::A));
        PlayerData player = DataConverters::ToPlayerData(
            *config.GenerateRandomBotPlayer(RandomUtils::PickRandom(config.bots), names, team));
        std::erase(names, player.Name);
        // The same bot may be drawn more than once, and the place keeps equal ids apart: bot at
        // index 3 and at index 4 become bot3 and bot4.
        player.PlayerId += std::to_string(index);
        player.GroupIndex = static_cast<std::uint8_t>(index - 1);
        EquipForBattleRoyale(player, preset, *data);
        match.Players.push_back(std::move(player));
    }
}

// Every other mission, Tutorial and Undefined included, becomes Custom. GenerateFakeMatchInfo
// chooses by this type how the match is filled.
Meta::MatchType MatchTypeOf(MissionType mission) {
    return mission == MissionType::ZombieMode     ? Meta::MatchType::Zombie
           : mission == MissionType::BattleRoyale ? Meta::MatchType::BattleRoyale
                                                  : Meta::MatchType::Custom;
}

} // namespace

// Keeps the document's order. Of 130 players the last 30 are left out, without an error.
BattleManager::Players MatchInfo::BattlePlayers() const {
    // No level has places for so many; a document that names more is damaged, and each would cost time and memory.
    constexpr std::size_t mostPlayers = 100;
    BattleManager::Players players;
    for (const PlayerData& player : Players | std::views::take(mostPlayers))
        players.push_back(DataConverters::ToPlayer(player));
    return players;
}

// Of several players with one id the first is found. The pointer leads into Players and holds only
// until that vector changes.
const PlayerData* MatchInfo::GetPlayerData(std::string_view playerId) const {
    const auto found = std::find_if(Players.begin(), Players.end(),
                                    [&](const PlayerData& player) { return player.PlayerId == playerId; });
    return found == Players.end() ? nullptr : &*found;
}

// The event is set only when the game runs without meta, otherwise its id stays at the default.
// The type stays at Rating and the level at 0 until the caller sets them.
MatchInfo MatchInfo::CreateOfflineMatchInfo() {
    const BattleSettings& config = BattleSettings::Instance();
    MatchInfo match;
    if (LaunchParams::WithoutMeta())
        match.matchEventId = config.OfflineMatchEventId();
    match.zombieModeId = config.OfflineZombieModeId();
    match.battleRoyaleId = config.OfflineBattleRoyaleId();
    match.GameVersion = VersionsConfig::gameVersion;
    return match;
}

// Each step needs the one before: the type decides who is added, bots are measured against the
// players copied first, and the modules see the full list. Without data of the level the type is
// Custom and the count is that of the given players, so no bot joins and only the event's modules
// can run.
MatchInfo MatchInfo::GenerateFakeMatchInfo(Data::LevelId levelId, const BattleManager::Players& players) {
    MatchInfo match = CreateOfflineMatchInfo();
    // The document keeps the low 8 bits, so 260 would be stored as 4. The lookup below uses the
    // full id.
    match.LevelId = static_cast<std::uint8_t>(levelId.Value());
    const LevelData* level = LevelIdExtensions::GetData(levelId);
    // A tutorial counts as Custom below, so if the id stayed, the offline event's modules would
    // adjust its players too.
    if (level && level->missionType == MissionType::Tutorial)
        match.matchEventId = {};
    match.matchType = MatchTypeOf(level ? level->missionType : MissionType::Undefined);
    const int playersCount = level ? level->MaxPlayersCount() : static_cast<int>(players.size());
    // Players beyond the level's places are dropped: of 6 given for a level of 4, the first 4
    // stay.
    for (int i = 0; i < std::min(static_cast<int>(players.size()), playersCount); ++i) {
        const BattleManager::Player& player = *players[i];
        PlayerData& data = match.Players.emplace_back(DataConverters::ToPlayerData(player));
        // The first preset's name, where there is one, goes before the player's own and replaces
        // what the conversion set.
        data.Name = player.presets.empty() ? player.name : player.presets[0].name;
        data.GroupIndex = static_cast<std::uint8_t>(i);
        if (match.matchType == Meta::MatchType::Zombie)
            data.Team = TeamId::GANG;
    }
    // A zombie match stays with the given players; the other types are filled towards
    // playersCount.
    if (match.matchType == Meta::MatchType::BattleRoyale)
        FillBattleRoyale(match, playersCount);
    else if (match.matchType != Meta::MatchType::Zombie)
        AddBots(match, playersCount);
    if (level)
        ModifyPlayerData(match, level->BattleModules());
    // The event's modules run after the level's, so they have the last word where both set the
    // same field.
    if (match.matchType == Meta::MatchType::Custom)
        if (const Game::GameplayEventData* event = EventData::FindGameplayEvent(match.matchEventId))
            ModifyPlayerData(match, event->BattleModules());
    return match;
}

// One player passes through all modules, in the order of the list, before the next one's turn. A
// module must not add or remove players, because that would break the loop over them.
void MatchInfo::ModifyPlayerData(MatchInfo& match, const std::vector<BattleManagerModuleBehaviour*>& modules) {
    for (PlayerData& player : match.Players)
        for (BattleManagerModuleBehaviour* module : modules)
            module->ModifyPlayerWithoutMeta(match, player);
}

// Only the presets are replaced. The number and order of the players stay, and
// MatchInfoExtensions::ToPlayed pairs them with the original by index. ActivePreset stays as well,
// although it now counts in the new list.
MatchInfo MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(const MatchInfo& match) {
    MatchInfo copy = match;
    // In a battle royale everybody has one loadout, the season's.
    if (match.matchType == Meta::MatchType::BattleRoyale)
        return copy;
    for (PlayerData& player : copy.Players)
        player.Presets = player.IsBot ? FakeBotPresets() : FakePlayerPresets();
    return copy;
}

std::vector<PlayerData::Preset> MatchInfo::FakePlayerPresets() {
    // Talents, collectibles, modules and upgrades of abilities aren't named below, so they stay
    // empty or 0.
    std::vector<PlayerData::Preset> presets;
    for (const PresetsConfig::DefaultPreset& preset : PresetsConfig::Instance().DefaultPresets())
        presets.push_back({.Hero = {.Id = preset.hero.Value(),
                                    .Level = preset.heroLevel,
                                    .SkinId = preset.heroSkin.Value(),
                                    .HatId = preset.heroHat.Value()},
                           .PrimaryWeapon = {.Id = preset.primaryWeapon.Value(),
                                             .Level = preset.primaryWeaponLevel,
                                             .SkinId = preset.primaryWeaponSkin.Value()},
                           .SecondaryWeapon = {.Id = preset.secondaryWeapon.Value(),
                                               .Level = preset.secondaryWeaponLevel,
                                               .SkinId = preset.secondaryWeaponSkin.Value()},
                           .FirstAbility = {.Id = preset.firstAbility.Value()},
                           .SecondAbility = {.Id = preset.secondAbility.Value()}});
    return presets;
}

// Without what only a player can have collected.
std::vector<PlayerData::Preset> MatchInfo::FakeBotPresets() {
    // There is one preset for each configured bot, in their order, so a bot in the match can be
    // given any of their heroes through ActivePreset.
    std::vector<PlayerData::Preset> presets;
    for (const AIConfig::BotData& bot : AIConfig::Instance().bots) {
        PlayerData::Preset& preset = presets.emplace_back();
        preset.Hero = DataConverters::ToPlayerDataHero(bot.hero);
        preset.Hero.Talents.clear();
        // Takes over id, level and skin alone, which leaves the collectible at 0 and the modules
        // empty.
        const auto plain = [](const CharacterSpawnData::Weapon& weapon) {
            return PlayerData::Weapon{.Id = weapon.id.Value(), .Level = weapon.level, .SkinId = weapon.skinId.Value()};
        };
        preset.PrimaryWeapon = plain(bot.primaryWeapon);
        preset.SecondaryWeapon = plain(bot.secondaryWeapon);
        preset.FirstAbility.Id = bot.firstAbility.id.Value();
        preset.SecondAbility.Id = bot.secondAbility.id.Value();
    }
    return presets;
}

} // namespace Game
