/*
 * Checks and exports the configuration of an event in which the dead drop collectibles and hats
 * change the drops. Two content checks look at a loaded event: one runs the validators for hats,
 * bot hats and drops in that order, the other insists on enabled default drops. A validator that
 * fails leaves its reason in message and returns false. For the server, ExportData adds to the
 * base record just the hat ids and the spread of hats among bots.
 */
#include "content/events/GameplayEventHatKillConfirmData.h"

#include "config/model/ContentCheck.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

REFLECT(GameplayEventHatKillConfirmData::FloatingTextConfig, Engine::NoBase, FIELD(_displayFloatingText),
        FIELD(_floatingTextSize))
REFLECT(GameplayEventHatKillConfirmData::GameModeDropsModificaticationConfig::TeamDropData, Engine::NoBase,
        FIELD(_collectibleItemId), FIELD(_pickupScore), FIELD(_pickupDelay), FIELD(_pickupDelayKilledByOther))
REFLECT(GameplayEventHatKillConfirmData::GameModeDropsModificaticationConfig, Engine::NoBase, FIELD(_isEnabled),
        FIELD(_allyDropData), FIELD(_enemyDropData))
REFLECT(GameplayEventHatKillConfirmData::HatConfig, Engine::NoBase, FIELD(_hatId), FIELD(_isPremium),
        FIELD(_pickupScoreMultiplier), FIELD(_dropsConfig))
REFLECT(GameplayEventHatKillConfirmData::BotHatDistributionData, Engine::NoBase, FIELD(_hatId), FIELD(_maxBotsAmount),
        FIELD(_weight))
REFLECT(GameplayEventHatKillConfirmData, GameplayEventData, FIELD(_floatingTextSettings), FIELD(_defaultDropConfig),
        FIELD(_eventHatsConfig), FIELD(_botHatsDistributionData))

namespace {

// The first later entry with the same hat, or the end.
template <class Entry>
std::size_t FindSameHat(const std::vector<Entry>& list, std::size_t index) {
    // Looks only forward, so a pair is found from its earlier member: for hats 5, 7, 5 index 0
    // gives 2, while index 1 runs to 3, the size.
    std::size_t other = index + 1;
    while (other < list.size() && list[other].HatId() != list[index].HatId())
        ++other;
    return other;
}

template <class Entry>
bool ValidateHatIsUnique(const std::vector<Entry>& list, std::size_t index, std::string_view name,
                         std::string& message) {
    const std::size_t other = FindSameHat(list, index);
    if (other == list.size())
        return true;
    message = Engine::Format("{0} has duplicate hat ids at [{1}] and [{2}]", name, index, other);
    return false;
}

} // namespace

const GameplayEventHatKillConfirmData::HatConfig* GameplayEventHatKillConfirmData::BestHat() const {
    // Of equal multipliers the first wins, and an empty list gives end(), which is tested before
    // best is read. Multipliers 1, 1.5, 1.5 give the second hat; 0.5 and 1 give null. The pointer
    // leads into _eventHatsConfig and lasts only as long as that vector is left unchanged.
    const auto best = std::ranges::max_element(_eventHatsConfig, {}, &HatConfig::PickupScoreMultiplier);
    return best != _eventHatsConfig.end() && best->PickupScoreMultiplier() > 1 ? &*best : nullptr;
}

bool GameplayEventHatKillConfirmData::GameModeDropsModificaticationConfig::TeamDropData::Validate(
    std::string& message) const {
    // The first broken rule decides the text. Success writes an empty string, which also wipes
    // what message held before. Zero passes for the score and both delays.
    message = !_collectibleItemId.IsValidValue() ? "CollectibleItemId has invalid value"
              : _pickupScore < 0                 ? "PickupScore cannot be negative"
              : _pickupDelay < 0                 ? "PickupDelay cannot be negative"
              : _pickupDelayKilledByOther < 0    ? "PickupDelayKilledByOther cannot be negative"
                                                 : "";
    return message.empty();
}

bool GameplayEventHatKillConfirmData::ValidateEventHats(std::string& message) const {
    if (_eventHatsConfig.empty()) {
        message = "eventHatsConfig cannot be empty";
        return false;
    }
    for (std::size_t i = 0; i < _eventHatsConfig.size(); ++i)
        if (!ValidateHatIsUnique(_eventHatsConfig, i, "eventHatsConfig", message))
            return false;
    return true;
}

bool GameplayEventHatKillConfirmData::ValidateBotHats(std::string& message) const {
    // Bots can only get hats that the event lists. An empty distribution never enters the loop and
    // passes.
    for (std::size_t i = 0; i < _botHatsDistributionData.size(); ++i) {
        const Data::HatId hat = _botHatsDistributionData[i].HatId();
        if (std::ranges::find(_eventHatsConfig, hat, &HatConfig::HatId) == _eventHatsConfig.end()) {
            message = "botHatsDistributionData contains hat not listed in _eventHatsConfig";
            return false;
        }
        if (!ValidateHatIsUnique(_botHatsDistributionData, i, "botHatsDistributionData", message))
            return false;
    }
    return true;
}

bool GameplayEventHatKillConfirmData::ValidateDrops(std::string& message) const {
    // A disabled set of drops passes unread, and all_of stops at the first bad hat, so message
    // keeps that hat's reason.
    return _defaultDropConfig.Validate(message) && std::ranges::all_of(_eventHatsConfig, [&](const HatConfig& hat) {
               return hat.DropsConfig().Validate(message);
           });
}

Engine::Json GameplayEventHatKillConfirmData::ExportData() const {
    Engine::Json hats = Engine::Json::Array();
    for (const HatConfig& hat : _eventHatsConfig)
        hats.Add(hat.HatId().Value());
    Engine::Json bots = Engine::Json::Array();
    for (const BotHatDistributionData& data : _botHatsDistributionData) {
        Engine::Json& entry = bots.Add(Engine::Json::Object());
        entry.Set("hat_id", data.HatId().Value());
        entry.Set("max_bots_amount", data.MaxBotsAmount());
        entry.Set("weight", data.Weight());
    }
    Engine::Json json = GameplayEventData::ExportData();
    json.Set("hat_ids", std::move(hats));
    json.Set("bot_hats_distribution", std::move(bots));
    return json;
}

namespace {

const Data::ContentCheck hatsCheck(+[](const GameplayEventHatKillConfirmData& event, std::string& message) {
    // The chain must stop at the first failure: ValidateDrops can overwrite message with an empty
    // string, and the earlier reason would be lost.
    return event.ValidateEventHats(message) && event.ValidateBotHats(message) && event.ValidateDrops(message);
});
const Data::ContentCheck otherHatsCheck(+[](const GameplayEventHatKillConfirmData& event, std::string& message) {
    // Set before the test, so message is filled on success too; only the returned bool tells the
    // outcome. The check is needed beside the one above because ValidateDrops accepts a disabled
    // default.
    message = "whoever wears none of the event's hats leaves nothing: _defaultDropConfig must be enabled";
    return event.DefaultDropConfig().IsEnabled();
});

} // namespace

} // namespace Game
