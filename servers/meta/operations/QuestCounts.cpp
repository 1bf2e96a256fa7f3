/*
 * Counts what a player does towards his quests. Each way in, be it a match, a purchase or a
 * claimed reward, ends in CountEach, which asks a callback how much every counter of an unfinished
 * quest gains, then updates progress and readiness and lets quests that wait for ready ones count
 * in turn. For a match the callback is PlayersMatch, which reads the match document from one
 * player's view. CountReached is different: it compares with what the account has already, so it
 * can be repeated without counting twice. A ready quest stays in the account until CountCompleted
 * removes it.
 */
#include "servers/meta/operations/QuestCounts.h"

#include "config/ids/IdExtensions.h"
#include "content/weapons/WeaponData.h"
#include "meta/MatchDoneExtensions.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"
#include "progression/EventData.h"
#include "progression/quests/QuestsPoolData.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/operations/Goods.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <map>
#include <string>
#include <tuple>
#include <vector>

using namespace Game;
using Engine::Json;

namespace {

// Returned in place of a count, so no real count may be negative.
constexpr int brokenOff = -1; // a series begins anew

const QuestsPoolsDataCollection& Pools() {
    return QuestsPoolsDataCollection::Instance();
}

// The event to which a quest belongs; null for one that is always there.
const EventData* EventOf(int questId) {
    // Goes from the quest to its pool and on to the first event that lists this pool. Null is also
    // the answer for an unknown quest, or if no event lists the pool.
    const QuestsPoolData* pool = Pools().GetQuestsPool(questId);
    if (!pool || pool->Feature() != QuestsPoolData::FeatureType::Event)
        return nullptr;
    for (const EventData* event : EventDataCollection::Instance().GetItems())
        if (Contains(event->QuestsPoolIds(), pool->QuestsPoolId()))
            return event;
    return nullptr;
}

// Whether a quest that asks for others means this one. An event asks for its own.
bool IsAskedFor(int questId, const auto& asked, int byQuestId) {
    // Two quests outside of events both have null as their event and so fit together. A quest
    // without a pool has no type and fits only where any type will do.
    const QuestsPoolData* pool = Pools().GetQuestsPool(questId);
    return (asked.questId == 0 || asked.questId == questId) &&
           (asked.type == QuestType::Tutorial || (pool && asked.type == pool->Type())) && // the first stands for any
           EventOf(questId) == EventOf(byQuestId);
}

// Whether a quest counts this one once its reward was claimed.
bool CountsClaimed(const Meta::Account::Quest& quest, const QuestCounter& counter, int claimedId) {
    // A pool is compared by its id alone; the event matters only for counters that ask for a quest
    // or a type.
    const QuestsPoolData* pool = Pools().GetQuestsPool(claimedId);
    if (counter.type == QuestCounter::Type::QuestsFromPoolCompleted)
        return pool && counter.questsFromPoolCompletedModifier.questsPoolId == pool->QuestsPoolId();
    return counter.type == QuestCounter::Type::QuestCompleted &&
           IsAskedFor(claimedId, counter.questCompletedModifier, quest.id);
}

// Has each quest that isn't ready add what all its counters say together.
void CountEach(ServedPlayer& player,
               const std::function<int(const Meta::Account::Quest&, const QuestCounter&)>& count) {
    // The callback must not add or remove quests, as the loop is walking through them. Quests
    // without a record are passed over and keep their progress.
    std::vector<int> ready;
    for (Meta::Account::Quest& quest : player.account.quests) {
        const QuestData* data = Pools().GetQuest(quest.id);
        if (!data || quest.ready)
            continue;
        int sum = 0;
        for (const QuestCounter& counter : data->counters) {
            const int more = count(quest, counter);
            // Only what was gathered before is dropped; what the other counters of this quest add
            // now still counts.
            if (more == brokenOff)
                quest.progress = 0;
            else
                sum += more;
        }
        // Within one match the best result stands: 3 and then 4 give 4, not 7. Otherwise they add
        // up.
        quest.progress = data->duringOneMatch ? std::max(quest.progress, static_cast<std::uint32_t>(sum))
                                              : quest.progress + static_cast<std::uint32_t>(sum);
        // Asked even if nothing was added, so a quest whose goal has become lower gets ready at
        // the next count of any kind.
        quest.ready = static_cast<int>(quest.progress) >= data->GoalCounter();
        if (quest.ready)
            ready.push_back(quest.id);
    }
    // Done after the loop, so that every quest has first counted the event itself. Each ready
    // quest counts by its own call: if two get ready together, one that waits for two gains 1 and
    // 1. This ends, because a ready quest is passed over from then on and can't get ready twice.
    for (const int id : ready)
        CountEach(player, [id](const Meta::Account::Quest& quest, const QuestCounter& counter) {
            return counter.type == QuestCounter::Type::QuestReady &&
                   IsAskedFor(id, counter.questReadyModifier, quest.id);
        });
}

Data::WeaponClass ClassOf(Data::WeaponId id) {
    // An unknown weapon, or an item that is none, gets the default class.
    const WeaponData* weapon = WeaponIdExtensions::GetData(id);
    return weapon ? weapon->classType : Data::WeaponClass();
}

bool Has(const Json& record, const char* key, auto id) {
    // An id that isn't valid asks for nothing, so it fits every record. An empty list below does
    // the same.
    return !id.IsValidValue() || record[key].AsInt() == id.Value();
}

bool HasOne(const Json& record, const char* key, const auto& ids) {
    return ids.empty() || std::ranges::any_of(ids, [&](auto id) { return record[key].AsInt() == id.Value(); });
}

// What a match was for one of its players.
class PlayersMatch {
public:
    PlayersMatch(ServedPlayer& owner, const Progress::PlayedMatch& played) : _owner(owner), _played(played) {
        // Lives are taken from the first round. If he isn't in it, _player stays null and Lifes()
        // is empty.
        for (const Json& player : played.document["rounds"][std::size_t{0}]["players"].Items())
            if (player["player_id"].AsString() == played.row.playerId)
                _player = &player;
        // Sorts the history once, so that each counter looks only through entries of its type. He
        // may appear in different roles; targetId isn't among them, so being hit by somebody else
        // is no deed of his.
        for (const Json& entry : played.document["battle_history"].Items())
            for (const char* who : {"killerId", "assistantId", "playerId", "holderId"})
                if (entry[who].AsString() == played.row.playerId)
                    _deeds[entry["type"].AsString()].push_back(&entry);
    }

    int Count(const Meta::Account::Quest& quest, const QuestCounter& counter) const {
        using enum QuestCounter::Type;
        // Yes or no becomes 1 or 0 here, which counts matches, while other cases count deeds,
        // seconds or distance. Although the method is const, KillWithEachPreset changes what the
        // owner has stored.
        switch (counter.type) {
        case AccountLevelNext:
            return _played.newLevels;
        case DivisionNext:
            return _played.newDivisions;
        case KillWithEachPreset:
            return KillsWithEachHero(quest, counter.killWithEachPresetModifier.killsCount);
        case MutualKill:
            return MutualKills();
        case Kill:
            return Kills(counter.killModifier);
        case Assist:
            return Deeds("assist",
                         [&](const Json& deed) { return Has(deed, "assistantHeroId", counter.assistModifier.heroId); });
        case OnlineMatchFinished:
            return Finished(counter.onlineMatchFinishedModifier);
        case OnlineMatchKills: {
            const auto& asked = counter.onlineMatchKillsModifier;
            const int kills = Kills({.damageType = asked.damageType,
                                     .heroId = asked.heroId,
                                     .moneyCase = asked.moneyCase,
                                     .enemyWeaponClass = asked.enemyWeaponClass,
                                     .enemyHeroId = asked.enemyHeroId,
                                     .enemyMoneyCase = asked.enemyMoneyCase,
                                     .zombie = asked.zombie,
                                     .levelId = asked.levelId},
                                    asked.weaponClass);
            // The match counts as one however many kills there are: with 5 asked for, 7 give 1.
            // The level is asked for again, since kills of zombies are counted without it, and
            // since a minimum of 0 is met by no kills on any level.
            const bool isDone = kills >= asked.minKills && (_played.hasWon || !asked.win) &&
                                _played.squadSize >= asked.minSquadSize && IsOn(asked.levelId);
            // Without a streak a failed match adds nothing; with one it also takes the progress
            // gathered so far.
            return isDone ? 1 : asked.streak ? brokenOff : 0;
        }
        case GameAction:
            return Deeds("game_action", [&](const Json& deed) {
                return deed["gameActionType"].AsInt() == static_cast<int>(counter.gameActionModifier.type) &&
                       Has(deed, "controllableType", counter.gameActionModifier.controllableType);
            });
        case EnterControllable:
            return Deeds("enter_controllable", [&](const Json& deed) {
                return Has(deed, "controllableType", counter.enterControllableModifier.type);
            });
        case MoneyCaseHoldTime:
            return MoneyCaseSeconds(counter.moneyCaseHoldTimeModifier);
        case MatchLeader:
            return IsLeader(counter.matchLeaderModifier.metric);
        case DistanceTravelled:
            return Sum(counter.distanceTravelledModifier.type ==
                               QuestCounter::DistanceTravelledModifier::TravelType::Driving
                           ? "distance_travelled_driving"
                           : "distance_travelled_walking");
        case RiseUpAlly:
            return Sum("cures");
        case CompleteZombieBoss:
            return ZombieKills(counter.completeZombieBossModifier.zombieId);
        case LaunchRoulette:
            return _played.wonCircles >= counter.launchRouletteModifier.successRingsCountThreshold;
        case FindEasterBunny:
            return Deeds("easter_bunny_found", [](const Json&) { return true; });
        case EarnPatch:
            return Patches(counter.earnPatchModifier.patchId);
        case CollectItem:
            return Deeds("collect_item", [&](const Json& deed) {
                const auto& relations = counter.characterRelationsTypes;
                // A counter that doesn't ask for the first in the match takes the first as well as
                // later ones.
                return (deed["firstInMatch"].AsBool() || !counter.isFirstInMatch) &&
                       HasOne(deed, "collectibleItemId", counter.collectibleItems) &&
                       (relations.empty() || std::ranges::any_of(relations, [&](auto relation) {
                            return deed["relationType"].AsInt() == static_cast<int>(relation);
                        }));
            });
        case FinishOnMinPosition: {
            const auto place = _played.document["places"][_played.row.playerId].AsInt();
            // Without the first check, a place of 0 would be better than any limit.
            return place > 0 && place <= counter.finishOnPositionModifier.minPosition;
        }
        case ZombieModeLevelPassed: {
            const auto floors = static_cast<int>(_played.document["completed_waves"].AsInt());
            const int wanted = counter.zombieModeLevelPassedModifier.level;
            // With a wanted level the match counts once: 7 waves give 1 if 5 are wanted. Without
            // one each wave counts, so they give 7.
            return wanted > 0 ? floors >= wanted : floors;
        }
        case BattleRoyaleBoxesOpened:
            return Deeds("battle_royale_box_opened", [&](const Json& deed) {
                return Has(deed, "boxType", counter.battleRoyaleBoxesOpenedModifier.boxType);
            });
        default:
            return 0; // nothing that happens in matches
        }
    }

private:
    int Deeds(const std::string& type, const std::function<bool(const Json&)>& counts) const {
        // Looked up with find, as the map can't be extended in a const method. The predicate runs
        // exactly once for each deed of the type, on which MoneyCaseSeconds relies.
        const auto deeds = _deeds.find(type);
        return deeds == _deeds.end() ? 0 : static_cast<int>(std::ranges::count_if(deeds->second, [&](const Json* deed) {
            return counts(*deed);
        }));
    }

    int Kills(const QuestCounter::KillModifier& asked, Data::WeaponClass weaponClass = {}) const {
        // Only the kind of zombie and the damage type matter then; the other wishes of the
        // modifier aren't looked at.
        if (asked.zombie) // these are too many for the history
            return ZombieKills(asked.zombieId, asked.damageType);
        return Deeds("kill", [&](const Json& kill) -> bool {
            // Eliminating himself doesn't count. The flags work in one direction: where a money
            // case or smoke isn't asked for, a kill with it counts too.
            return kill["targetId"].AsString() != _played.row.playerId &&
                   (asked.damageType == DamageType::None ||
                    kill["damageType"].AsInt() == static_cast<int>(asked.damageType)) &&
                   Has(kill, "killerHeroId", asked.heroId) && HasOne(kill, "killerHatId", asked.hatIds) &&
                   Has(kill, "targetHeroId", asked.enemyHeroId) && HasOne(kill, "targetHatId", asked.enemyHatIds) &&
                   Has(kill, "killerWeaponClass", weaponClass) &&
                   Has(kill, "targetWeaponClass", asked.enemyWeaponClass) &&
                   HasOne(kill, "targetControllableType", asked.enemyControllableTypes) &&
                   (kill["killerMoneyCase"].AsBool() || !asked.moneyCase) &&
                   (kill["targetMoneyCase"].AsBool() || !asked.enemyMoneyCase) &&
                   (kill["isTargetInSmoke"].AsBool() || !asked.targetIsInSmoke) && IsOn(asked.levelId);
        });
    }

    // So many by each hero, in one match or in all since the quest began. His weapons aren't asked for: online he gets
    // others.
    int KillsWithEachHero(const Meta::Account::Quest& quest, int wanted) const {
        // What each hero has is kept with the player between matches, in rows by quest and hero. A
        // quest without progress starts anew, so rows left from an earlier time are removed first;
        // otherwise they would use up the share of their heroes.
        auto& all = _owner.progress.heroKills;
        if (quest.progress == 0)
            std::erase_if(all, [&](const auto& known) { return known.quest == quest.id; });
        int sum = 0;
        for (const Json& life : Lifes()) {
            const auto hero = static_cast<std::int32_t>(life["preset"]["hero"]["id"].AsInt());
            auto known = std::ranges::find_if(
                all, [&](const auto& other) { return other.quest == quest.id && other.hero == hero; });
            if (known == all.end())
                known = all.insert(all.end(), {.quest = quest.id, .hero = hero});
            // A hero gives no more than his share. With 3 wanted, 2 known and 4 in this life, 1 is
            // added and his later kills add 0, so a goal of 9 needs three heroes.
            const int more = std::min(static_cast<int>(life["total_kills"].AsInt()), wanted - known->kills);
            known->kills += more;
            sum += more;
        }
        return sum;
    }

    // Two who eliminate each other nearly at once, such as by what the first had thrown before.
    int MutualKills() const {
        constexpr std::int64_t apart = 2'000; // milliseconds
        // For each of his kills, searches the whole history for one in which that target
        // eliminates him, earlier or later. Kills at 10'000 and 11'800 belong together, at 10'000
        // and 12'001 they don't. Several answers to one kill still count once.
        return Deeds("kill", [&](const Json& kill) {
            return std::ranges::any_of(_played.document["battle_history"].Items(), [&](const Json& other) {
                // A kill without a killer has no name to compare.
                return other["type"].AsString() == "kill" && other["killerId"].IsString() &&
                       other["killerId"].AsString() == kill["targetId"].AsString() &&
                       other["targetId"].AsString() == _played.row.playerId &&
                       std::abs(other["time"].AsInt() - kill["time"].AsInt()) <= apart;
            });
        });
    }

    int Finished(const QuestCounter::OnlineMatchFinishedModifier& asked) const {
        // Each part is looked for in all lives separately, so the hero may be from one life and
        // the weapon from another.
        const auto wore = [&](const char* part, const char* key, auto id) {
            return !id.IsValidValue() || std::ranges::any_of(Lifes(), [&](const Json& life) {
                return life["preset"][part][key].AsInt() == id.Value();
            });
        };
        const auto carried = [&](const char* part, Data::WeaponClass weaponClass) {
            return !weaponClass.IsValidValue() || std::ranges::any_of(Lifes(), [&](const Json& life) {
                // The class comes from the configuration by the weapon's id, unlike in the
                // history, where entries bring the class along.
                return ClassOf(Data::WeaponId(static_cast<int>(life["preset"][part]["id"].AsInt()))) == weaponClass;
            });
        };
        const bool isDone =
            (_played.hasWon || !asked.win) && _played.row.score >= asked.minScore &&
            _played.squadSize >= asked.minSquadSize && IsOn(asked.levelId) && wore("hero", "id", asked.heroId) &&
            wore("hero", "skin_id", asked.heroSkinId) && carried("primary_weapon", asked.primaryWeaponClass) &&
            carried("secondary_weapon", asked.secondaryWeaponClass) &&
            (wore("first_ability", "id", asked.abilityId) || wore("second_ability", "id", asked.abilityId));
        return isDone ? 1 : asked.streak ? brokenOff : 0;
    }

    int MoneyCaseSeconds(const QuestCounter::MoneyCaseHoldTimeModifier& asked) const {
        std::int64_t sum = 0;
        // Used as a loop over the deeds: the sum grows inside the predicate and the returned
        // number is of no interest. Milliseconds are added before dividing, so 1'500 and 1'700
        // give 3 seconds, where single holds would give 1 and 1.
        Deeds("money_case_held", [&](const Json& deed) {
            if (Has(deed, "holderHeroId", asked.heroId) && Has(deed, "holderHeroSkinId", asked.heroSkinId) &&
                Has(deed, "holderPrimaryWeaponClass", asked.primaryWeaponClass) &&
                Has(deed, "holderSecondaryWeaponClass", asked.secondaryWeaponClass) &&
                (Has(deed, "holderFirstAbilityId", asked.abilityId) ||
                 Has(deed, "holderSecondAbilityId", asked.abilityId)) &&
                IsOn(asked.levelId))
                sum += deed["duration"].AsInt();
            return true;
        });
        return static_cast<int>(sum / 1000);
    }

    // The best of his team, or by one metric the best of all.
    bool IsLeader(QuestCounter::LeaderMetricType metric) const {
        using Row = Meta::RatingMatchResults::Player;
        using enum QuestCounter::LeaderMetricType;
        // Otherwise all would be equal with nothing, and everybody a leader.
        if (_played.row.score + _played.row.kills + _played.row.assists == 0)
            return false; // among zombies nobody has any
        if (const auto place = _played.document["places"][_played.row.playerId].AsInt(); place > 0)
            return place == 1; // the others on the island may still fight
        // In a team of one he would lead without doing anything, so he is compared with everybody.
        // TotalKills, Assists and MVP are compared with everybody in any case, the other metrics
        // within the team.
        const bool isAlone = std::ranges::count(_played.results.players, _played.row.team, &Row::team) == 1;
        const bool isOfAll = isAlone || metric == TotalKills || metric == Assists || metric == MVP;
        // All branches need the same tuple type as StandingOf, hence the constant members, which
        // are equal for everybody and decide nothing.
        const auto valueOf = [&](const Row& row) {
            return metric == TotalKills ? std::tuple(false, int{row.kills}, 0, 0, 0)
                   : metric == Assists  ? std::tuple(false, int{row.assists}, 0, 0, 0)
                                        : MatchDoneExtensions::StandingOf(_played.results, row);
        };
        // Equal values don't take the lead away: two with 9 kills each both lead. He himself is in
        // the list and passes for the same reason.
        return std::ranges::all_of(_played.results.players, [&](const Row& other) {
            return (!isOfAll && other.team != _played.row.team) || valueOf(other) <= valueOf(_played.row);
        });
    }

    int ZombieKills(Data::ZombieDataId zombie, DamageType by = DamageType::None) const {
        std::int64_t sum = 0;
        // Counts are nested by kind of zombie and then by damage type, both as keys of text, so
        // the numbers are turned into text to compare. Without a valid kind or with
        // DamageType::None everything on that level is added.
        for (const Json& life : Lifes())
            for (const auto& [kind, byDamage] : life["zombie_kills"].Members())
                if (!zombie.IsValidValue() || std::to_string(zombie.Value()) == kind)
                    for (const auto& [damage, count] : byDamage.Members())
                        if (by == DamageType::None || std::to_string(static_cast<int>(by)) == damage)
                            sum += count.AsInt();
        return static_cast<int>(sum);
    }

    int Patches(Data::PatchId patch) const {
        std::int64_t sum = 0;
        for (const Json& player : _played.document["player_patches"].Items())
            for (const Json& earned : player["patches"].Items())
                if (player["player_id"].AsString() == _played.row.playerId && Has(earned, "id", patch))
                    sum += earned["amount"].AsInt();
        return static_cast<int>(sum);
    }

    int Sum(const char* key) const {
        // Fractions are cut once for the match, not for each life: 2.6 and 2.7 give 5 instead of
        // 4.
        double sum = 0;
        for (const Json& life : Lifes())
            sum += life[key].AsDouble();
        return static_cast<int>(sum);
    }

    bool IsOn(Data::LevelId level) const { return Has(_played.document, "level_id", level); }
    const std::vector<Json>& Lifes() const {
        // The result is a reference, so the empty list has to outlive the call.
        static const std::vector<Json> none;
        return _player ? (*_player)["lifes"].Items() : none;
    }

    ServedPlayer& _owner;
    // The pointers below lead into this document, so it must stay unchanged as long as this object
    // is used.
    const Progress::PlayedMatch& _played;
    const Json* _player = nullptr;
    std::map<std::string, std::vector<const Json*>> _deeds; // by type
};

// A quest that names nothing means anything.
bool Fits(auto asked, auto id) {
    return !asked.IsValidValue() || asked == id;
}

} // namespace

void Progress::CountMatch(ServedPlayer& player, const PlayedMatch& played) {
    // Sorted once for all quests of the player.
    const PlayersMatch match(player, played);
    CountEach(player, [&](const Meta::Account::Quest& quest, const QuestCounter& counter) {
        return match.Count(quest, counter);
    });
    // After the match itself, as a level or division that it brought may fit quests that ask for a
    // state.
    CountReached(player);
}

void Progress::Count(ServedPlayer& player, QuestCounter::Type type, int times, const Condition& isMeant) {
    CountEach(player, [&](const Meta::Account::Quest&, const QuestCounter& counter) {
        // Without a condition every counter of the type is meant.
        return counter.type == type && (!isMeant || isMeant(counter)) ? times : 0;
    });
}

void Progress::CountBought(ServedPlayer& player, const QuestCounter::BuyItemModifier& item) {
    Count(player, QuestCounter::Type::BuyItem, 1, [&](const QuestCounter& counter) {
        const QuestCounter::BuyItemModifier& asked = counter.buyItemModifier;
        // All that a quest names must fit this one item. The class is worked out from the weapon,
        // so an item that is none fits only where no class is asked for.
        return Fits(asked.weaponClass, ClassOf(item.weaponId)) && Fits(asked.weaponId, item.weaponId) &&
               Fits(asked.heroId, item.heroId) && Fits(asked.abilityId, item.abilityId) &&
               Fits(asked.productPlacementId, item.productPlacementId) &&
               (asked.level == -1 || asked.level == item.level);
    });
}

void Progress::CountUpgraded(ServedPlayer& player, QuestCounter::ItemUpgradedModifier::ItemType type) {
    using enum QuestCounter::ItemUpgradedModifier::ItemType;
    Count(player, QuestCounter::Type::ItemUpgraded, 1, [type](const QuestCounter& counter) {
        const auto asked = counter.itemUpgradedModifier.itemType;
        // Weapon stands for both slots, while a quest for one of them takes only that one.
        return asked == type || (asked == Weapon && (type == PrimaryWeapon || type == SecondaryWeapon));
    });
}

void Progress::CountEquipped(ServedPlayer& player, const Meta::AccountPreset& loadout) {
    Count(player, QuestCounter::Type::EquipmentChanged, 1, [&](const QuestCounter& counter) {
        const QuestCounter::EquipmentChangedModifier& asked = counter.equipmentChangedModifier;
        // Everything must be in this one loadout at the same time; only the ability may be in
        // either slot.
        return Fits(asked.primaryWeaponClass, ClassOf(loadout.primaryWeaponId)) &&
               Fits(asked.secondaryWeaponClass, ClassOf(loadout.secondaryWeaponId)) &&
               Fits(asked.heroId, loadout.heroId) &&
               (Fits(asked.abilityId, loadout.firstAbilityId) || Fits(asked.abilityId, loadout.secondAbilityId));
    });
}

void Progress::CountRequest(ServedPlayer& player, Meta::RequestType type) {
    Count(player, QuestCounter::Type::MetaRequestSent, 1, [type](const QuestCounter& counter) {
        // Both enumerations must use the same numbers, as one is cast to the other.
        return static_cast<Meta::RequestType>(counter.metaRequestSentModifier.type) == type;
    });
}

// What somebody has reached also counts for a quest that comes later.
void Progress::CountReached(ServedPlayer& player) {
    const auto reached = [&](const Meta::Account::Quest& quest, const QuestCounter& counter) -> int {
        using enum QuestCounter::Type;
        using Request = QuestCounter::MetaRequestSentModifier::RequestType;
        switch (counter.type) {
        case AccountLevelReached:
            // The whole level, not a gain; the difference to the quest's progress is taken at the
            // end.
            return Goods::LevelOf(player.account);
        case DivisionReached:
            return Goods::DivisionOf(player.account) >= counter.divisionReachedModifier.division;
        case ClanJoined:
            return player.clan != nullptr;
        case MetaRequestSent: // a second name costs something
            return counter.metaRequestSentModifier.type == Request::ChangeName && player.account.nameChanges > 0;
        case QuestCompleted:
        case QuestsFromPoolCompleted: // of an event that a newer configuration took away and another brought back
            // Goes through all that he has ever claimed and that is still in the list, so only
            // quests of events may do this. Others gain from CountCompleted alone, at the moment
            // of claiming.
            return EventOf(quest.id) ? static_cast<int>(std::ranges::count_if(
                                           player.account.completedQuestIds,
                                           [&](int id) { return CountsClaimed(quest, counter, id); }))
                                     : 0;
        default:
            return 0;
        }
    };
    CountEach(player, [&](const Meta::Account::Quest& quest, const QuestCounter& counter) {
        // Adds only what is lacking: at level 12 a progress of 9 gains 3, and the next call gains
        // 0. If the state is below the progress, nothing is taken away.
        return std::max(0, reached(quest, counter) - static_cast<int>(quest.progress));
    });
}

void Progress::CountCompleted(ServedPlayer& player, std::uint16_t questId) {
    // Removed first, so that the quest can't count its own claim. The id comes by value and stays
    // valid even if it was read from the row that goes away here.
    std::erase_if(player.account.quests, [&](const Meta::Account::Quest& quest) { return quest.id == questId; });
    // Kept for CountReached, which finds the claim here later, also for quests that he doesn't
    // have yet.
    player.account.completedQuestIds.push_back(questId);
    CountEach(player, [&](const Meta::Account::Quest& quest, const QuestCounter& counter) {
        return CountsClaimed(quest, counter, questId);
    });
}
