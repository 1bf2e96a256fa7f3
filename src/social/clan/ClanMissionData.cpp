/*
 * Looks up clan missions, computes how many points a hero brings to one, and checks the authored
 * data. A mission is found by its pool first and then within the pool, which works only because
 * ids are unique across pools; missionsCheck enforces that. The points combine the hero's own
 * value from an OvmListData, his level weighted by rarity, two numbers from ClansConfig and the
 * bonuses of his talents. Missing list entries fall back to the defaults of their record types, so
 * no lookup of a factor fails.
 */
#include "social/clan/ClanMissionData.h"

#include "account/Account.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/heroes/HeroData.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "social/clan/ClanMissionEfficiencyModificator.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <cmath>

DATA_ID_SOURCE(ClanMissionsPoolId, ClanMissionsPoolsDataCollection)
DATA_ID_SOURCE(OvmListId, OvmListsDataCollection)

namespace Game {

REFLECT(ClanMissionData::LevelBonusPowFactor, Engine::NoBase, FIELD(rarity), FIELD(levelBonusPowFactor))
REFLECT(ClanMissionData, Engine::NoBase, FIELD(_id), FIELD(_name, Engine::Needed), FIELD(_iconReference),
        FIELD(_progressPointsToComplete), FIELD(_minProgressPointsValue), FIELD(_maxProgressPointsValue),
        FIELD(_levelBonusPowFactors), FIELD(_clanReward), FIELD(_personalRewardType), FIELD(_personalRewardValue),
        FIELD(_ovmListId))
REFLECT(ClanMissionsPoolData, Data::AbstractData, FIELD(_price), FIELD(_defaultLevelBonusPowFactors),
        FIELD(_clanMissions, Engine::Needed))
REFLECT(ClanMissionsPoolsDataCollection, Data::AbstractDataCollection, FIELD(_poolLevels))
REFLECT(OvmListData::Ovm, Engine::NoBase, FIELD(_heroId), FIELD(_value))
REFLECT(OvmListData, Data::AbstractData, FIELD(_ovms))
REFLECT(OvmListsDataCollection, Data::AbstractDataCollection)

namespace {

// Looking a mission up by its own id must lead back to the same object. If two missions share id
// 5, the lookup can return only one of them, so the check fails at the other.
const Data::ContentCheck missionsCheck(+[](const ClanMissionsPoolsDataCollection& pools, std::string& message) {
    constexpr ClanMissionId greatest = 65535;
    for (const ClanMissionsPoolData* pool : pools.GetItems())
        for (const ClanMissionData& mission : pool->ClanMissions())
            if (mission.Id() <= 0 || mission.Id() > greatest || pools.GetClanMission(mission.Id()) != &mission) {
                message = Engine::Format("mission {0} needs a number of its own up to {1}", mission.Id(), greatest);
                return false;
            }
    // Reached only when the missions are in order; the message then comes from the check of the
    // levels.
    return pools.ValidatePoolLevels(message);
});
const Data::ContentCheck workCheck(+[](const ClanMissionData& mission, std::string& message) {
    message = "the mission asks for nothing";
    return mission.ProgressPointsToComplete() > 0;
});
const Data::ContentCheck heroesCheck(+[](const OvmListData& list, std::string& message) {
    return list.ValidateOvms(message);
});

} // namespace

// The first entry for the rarity wins. A rarity that isn't listed gets 1.0844, the default of the
// record, and not a neutral 1.
float ClanMissionData::LevelFactor(Meta::ItemRarity rarity) const {
    const auto found = std::ranges::find(_levelBonusPowFactors, rarity, &LevelBonusPowFactor::rarity);
    return found == _levelBonusPowFactors.end() ? LevelBonusPowFactor().levelBonusPowFactor
                                                : found->levelBonusPowFactor;
}

std::string ClanMissionData::EditorName() const {
    return Engine::Format("Id = {0}: {1}", _id, TextsManager::GetText(_name));
}

// Without a list each hero counts 1, the same as a hero who is missing from a list.
float ClanMissionData::GetHeroOvm(Data::HeroId heroId) const {
    const OvmListData* list = OvmListsDataCollection::Instance().GetItem(_ovmListId);
    return list ? list->GetOvm(heroId) : OvmListData::Ovm()._value;
}

float ClanMissionData::GetHeroProgressPower(const HeroData& hero) const {
    return GetHeroProgressPower(hero, hero.ActualAccountData().level,
                                Account::Instance().GetHeroTalents(hero.HeroId()));
}

// The level is weighted before the config's add factor and power apply: level 10 with a factor of
// 1.0844 enters as 10.844. The hero's own value and the talents then multiply the result. Level
// and talents are parameters so that a caller can ask about others than the hero has now.
float ClanMissionData::GetHeroProgressPower(const HeroData& hero, int heroLevel,
                                            const std::vector<int>& chosenTalents) const {
    const ClansConfig& config = ClansConfig::Instance();
    const float level = LevelFactor(hero.rarity) * static_cast<float>(heroLevel);
    // Bonuses are summed on top of 1 and not multiplied with each other: two talents of 0.5 give
    // 2, not 2.25. Modificators of other kinds are passed over.
    float talents = 1;
    for (const AbstractModificator* modificator : Account::GetTalentsModificators(hero.HeroId(), chosenTalents))
        if (const auto* efficiency = dynamic_cast<const ClanMissionEfficiencyModificator*>(modificator))
            talents += efficiency->Value();
    return GetHeroOvm(hero.HeroId()) *
           std::pow(level + config.clanMissionEfficiencyAddFactor, config.clanMissionEfficiencyPowFactor) * talents;
}

// With ends of 100 and 300, a power of 150 gives 0.25. Nothing is clamped: 350 gives 1.25 and 50
// gives -0.25. The two ends must differ.
float ClanMissionData::GetHeroProgressPowerNormalized(const HeroData& hero) const {
    return (GetHeroProgressPower(hero) - static_cast<float>(_minProgressPointsValue)) /
           static_cast<float>(_maxProgressPointsValue - _minProgressPointsValue);
}

// The pointer leads into the pool's own vector and holds only as long as that vector isn't
// changed.
const ClanMissionData* ClanMissionsPoolData::GetClanMission(ClanMissionId id) const {
    const auto found = std::ranges::find(_clanMissions, id, &ClanMissionData::Id);
    return found == _clanMissions.end() ? nullptr : &*found;
}

const ClanMissionData* ClanMissionsPoolsDataCollection::GetClanMission(ClanMissionId id) const {
    const ClanMissionsPoolData* pool = GetClanMissionsPool(id);
    return pool ? pool->GetClanMission(id) : nullptr;
}

std::vector<const ClanMissionData*>
ClanMissionsPoolsDataCollection::GetClanMissionsByOvmList(Data::OvmListId id) const {
    std::vector<const ClanMissionData*> missions;
    for (const ClanMissionsPoolData* pool : GetItems())
        for (const ClanMissionData& mission : pool->ClanMissions())
            if (mission.OvmListId() == id)
                missions.push_back(&mission);
    return missions;
}

// Compares sorted copies, because the order of _poolLevels is the number of the slot and must stay
// as it is. For pools A, B and C, the levels C, A, B pass, A, A, B are duplicates, and A, B miss
// one. Duplicates are looked for first, since they would also make the lists differ and get the
// vaguer message.
bool ClanMissionsPoolsDataCollection::ValidatePoolLevels(std::string& message) const {
    std::vector<ClanMissionsPoolData*> levels = _poolLevels;
    std::vector<ClanMissionsPoolData*> pools = GetItems();
    std::ranges::sort(levels);
    std::ranges::sort(pools);
    if (std::ranges::adjacent_find(levels) != levels.end())
        message = "List contains duplicates!";
    else if (levels != pools)
        message = "List misses some pools or contains invalid ones!";
    else
        return true;
    return false;
}

float OvmListData::GetOvm(Data::HeroId heroId) const {
    const auto found = std::ranges::find(_ovms, heroId, &Ovm::_heroId);
    return found == _ovms.end() ? Ovm()._value : found->_value;
}

// Gathers all mistakes into one message instead of stopping at the first. One pass goes over the
// playable heroes, to find those missing or repeated, the other over the entries, to find heroes
// who can't be played.
bool OvmListData::ValidateOvms(std::string& message) const {
    std::string mistakes;
    const auto expectOnce = [&](Data::HeroId hero, std::string_view otherwise) {
        const auto places = std::ranges::count(_ovms, hero, &Ovm::_heroId);
        if (places != 1)
            mistakes += Engine::Format(" Hero {0} {1}.", hero.Value(), places == 0 ? "is missing" : otherwise);
    };
    const std::vector<HeroData*>& heroes = HeroesDataCollection::Instance().GetPlayableOperators();
    for (const HeroData* hero : heroes)
        expectOnce(hero->HeroId(), "stands there more than once");
    for (const Ovm& ovm : _ovms)
        if (std::ranges::count(heroes, ovm._heroId, &HeroData::HeroId) == 0)
            mistakes += Engine::Format(" Hero {0} can't be played.", ovm._heroId.Value());
    // Written on success too, so the caller should read it only when the result is false.
    message = "The list is invalid:" + mistakes;
    return mistakes.empty();
}

} // namespace Game
