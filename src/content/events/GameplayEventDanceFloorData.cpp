#include "content/events/GameplayEventDanceFloorData.h"

#include "account/Account.h"
#include "config/model/ContentCheck.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"

#include <unordered_set>

namespace Game {

REFLECT(GameplayEventDanceFloorData::DanceCombo::ComboElement, Engine::NoBase, FIELD(isHidden), FIELD(taunt))
REFLECT(GameplayEventDanceFloorData::DanceCombo, Engine::NoBase, FIELD(id), FIELD(taunts),
        FIELD(reward, Engine::Needed))
REFLECT(GameplayEventDanceFloorData::DanceDay, Engine::NoBase, FIELD(saleRewardIds), FIELD(combos, Engine::Needed))
REFLECT(GameplayEventDanceFloorData, GameplayEventData, FIELD(nextId), FIELD(_timeToDanceUncommonMs, Engine::Needed),
        FIELD(_timeToDanceRareMs, Engine::Needed), FIELD(_timeToDanceEpicMs, Engine::Needed),
        FIELD(_days, Engine::Needed), FIELD(_kitOpeningData))

const GameplayEventDanceFloorData::DanceCombo* GameplayEventDanceFloorData::GetCombo(int comboId) const {
    const auto [day, combo] = GetComboIndexes(comboId);
    return day < 0 ? nullptr : &_days[static_cast<std::size_t>(day)].combos[static_cast<std::size_t>(combo)];
}

std::vector<const GameplayEventDanceFloorData::DanceCombo*> GameplayEventDanceFloorData::GetAllCombos() const {
    std::vector<const DanceCombo*> all;
    for (const DanceDay& day : _days)
        for (const DanceCombo& combo : day.combos)
            all.push_back(&combo);
    return all;
}

std::pair<int, int> GameplayEventDanceFloorData::GetComboIndexes(int comboId) const {
    for (std::size_t day = 0; day < _days.size(); ++day)
        for (std::size_t combo = 0; combo < _days[day].combos.size(); ++combo)
            if (_days[day].combos[combo].id == comboId)
                return {static_cast<int>(day), static_cast<int>(combo)};
    return {-1, -1};
}

int GameplayEventDanceFloorData::GetTimerForEmotion(const HeroEmotionData* emotion) const {
    if (emotion && emotion->Rarity() == Meta::ItemRarity::Rare)
        return _timeToDanceRareMs;
    if (emotion && emotion->Rarity() == Meta::ItemRarity::Uncommon)
        return _timeToDanceUncommonMs;
    return _timeToDanceEpicMs;
}

bool GameplayEventDanceFloorData::HasReadyToClaimRewardsInDay(std::size_t dayIndex) const {
    for (const DanceCombo& combo : _days[dayIndex].combos) {
        const auto& progress = Account::Instance().GetGameplayEventDataByDanceComboId(combo.id);
        if (!progress.rewardIsClaimed && progress.completedTauntsCount >= static_cast<int>(combo.taunts.size()))
            return true;
    }
    return false;
}

void GameplayEventDanceFloorData::OnValidate() {
    // A new id must not be one that a later combo already has.
    std::unordered_set<int> all{COMBO_NONE_VALUE};
    for (const DanceCombo* combo : GetAllCombos())
        all.insert(combo->id);
    std::unordered_set<int> seen{COMBO_NONE_VALUE};
    for (DanceDay& day : _days)
        for (DanceCombo& combo : day.combos)
            if (!seen.insert(combo.id).second) {
                while (!all.insert(nextId).second)
                    ++nextId;
                combo.id = nextId++;
                seen.insert(combo.id);
            }
}

bool GameplayEventDanceFloorData::ValidateCombos(std::string& message) const {
    const auto& emotions = HeroEmotionsDataCollection::Instance();
    std::unordered_set<int> seen;
    for (const DanceCombo* combo : GetAllCombos()) {
        if (combo->id <= COMBO_NONE_VALUE || combo->id > DanceCombo::MaxId || !seen.insert(combo->id).second) {
            message = Engine::Format("combo id {0} is out of range or used twice", combo->id);
            return false;
        }
        for (const DanceCombo::ComboElement& element : combo->taunts) {
            const HeroEmotionData* emotion = emotions.GetItem(element.taunt);
            if (!emotion || !emotion->IsTaunt()) {
                message = Engine::Format("combo {0} asks for {1}, which is no taunt", combo->id, element.taunt.Value());
                return false;
            }
        }
        // Only a change of taunt counts as the next step.
        if (std::ranges::adjacent_find(combo->taunts, {}, &DanceCombo::ComboElement::taunt) != combo->taunts.end()) {
            message = Engine::Format("combo {0} has a taunt twice running, which nobody can dance", combo->id);
            return false;
        }
    }
    return true;
}

Engine::Json GameplayEventDanceFloorData::ExportData() const {
    Engine::Json days = Engine::Json::Array();
    for (const DanceDay& day : _days) {
        Engine::Json& combos = days.Add(Engine::Json::Array());
        for (const DanceCombo& combo : day.combos) {
            Engine::Json taunts = Engine::Json::Array();
            for (const DanceCombo::ComboElement& element : combo.taunts) {
                Engine::Json& taunt = taunts.Add(Engine::Json::Object());
                taunt.Set("id", element.taunt.Value());
                taunt.Set("is_hidden", element.isHidden);
            }
            Engine::Json& entry = combos.Add(Engine::Json::Object());
            entry.Set("id", combo.id);
            entry.Set("event_currency_reward", combo.reward);
            entry.Set("taunts", std::move(taunts));
        }
    }
    Engine::Json json = GameplayEventData::ExportData();
    json.Set("days", std::move(days));
    return json;
}

namespace {

const Data::ContentCheck combosCheck(+[](const GameplayEventDanceFloorData& event, std::string& message) {
    return event.ValidateCombos(message);
});
const Data::ContentCheck dayCheck(+[](const GameplayEventDanceFloorData::DanceDay& day, std::string& message) {
    message = Engine::Format("a day's page shows {0} combos", day.MaxCombos);
    return std::ssize(day.combos) <= day.MaxCombos;
});
const Data::ContentCheck lengthCheck(+[](const GameplayEventDanceFloorData::DanceCombo& combo, std::string& message) {
    message = Engine::Format("combo {0} needs 1 to {1} taunts", combo.id, combo.MaxTaunts);
    return !combo.taunts.empty() && std::ssize(combo.taunts) <= combo.MaxTaunts;
});

} // namespace

} // namespace Game
