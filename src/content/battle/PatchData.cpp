#include "content/battle/PatchData.h"

#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"

DATA_ID_SOURCE(PatchGroupId, PatchGroupsDataCollection)
DATA_ID_SOURCE(PatchId, PatchesDataCollection)

namespace Game {

REFLECT(PatchData, Data::AbstractData, FIELD(groupId), FIELD(counterId), FIELD(counterThresholdValue),
        FIELD(displayInCombatLog), FIELD(showAsMessageOnly), FIELD(softCurrencyReward), FIELD(hardCurrencyReward),
        FIELD(eventCurrencyReward), FIELD(competitionPointsReward), FIELD(isMultipliable), FIELD(isStackable),
        FIELD(zeroRewardPriceType), FIELD(visualType), FIELD(censoredType), FIELD(patchIcon), FIELD(censoredPatchIcon),
        FIELD(patchIconBack), FIELD(name), FIELD(description), FIELD(onRecieveMessageOverride))
REFLECT(PatchGroupData, Data::AbstractData, FIELD(name), FIELD(unit), FIELD(icon), FIELD(hidden),
        FIELD(messageOnRecieve))
REFLECT(PatchGroupsDataCollection, Data::AbstractDataCollection)
REFLECT(PatchesDataCollection, Data::AbstractDataCollection)

Engine::Sprite* PatchData::PatchIcon() const {
    return censoredType != CensorshipManager::ContentType::None && CensorshipManager::IsCensored(censoredType)
               ? censoredPatchIcon
               : patchIcon;
}

std::string PatchData::GetOnRecieveMessage() const {
    const PatchGroupData* group = PatchGroupIdExtensions::GetData(groupId);
    const std::string& key =
        !onRecieveMessageOverride.empty() || !group ? onRecieveMessageOverride : group->messageOnRecieve;
    return key.empty() ? std::string() : TextsManager::GetTextFormat(key, eventCurrencyReward);
}

std::string PatchData::GetRewardString(int count) const {
    if (softCurrencyReward < 1 && hardCurrencyReward < 1 && eventCurrencyReward < 1)
        switch (zeroRewardPriceType) {
        case Meta::Currency::Event:
            return UIConfig::FormatEventCurrency(0);
        case Meta::Currency::Hard:
            return UIConfig::FormatHardCurrency(0);
        case Meta::Currency::Soft:
            return UIConfig::FormatSoftCurrency(0);
        default:
            return {};
        }
    std::string text;
    const auto add = [&](std::string_view before, int reward, std::string (*format)(std::int64_t)) {
        if (reward >= 1)
            text.append(before).append(format(std::int64_t{count} * reward));
    };
    add("", softCurrencyReward, &UIConfig::FormatSoftCurrency);
    add(" ", hardCurrencyReward, &UIConfig::FormatHardCurrency);
    add(" ", eventCurrencyReward, &UIConfig::FormatEventCurrency);
    return text;
}

namespace {

const Data::ContentCheck patchCheck(+[](const PatchData& patch, std::string& message) {
    message = "the replacement for a censored icon is missing";
    return patch.ValidateCensoredIcon();
});

const Data::ContentCheck thresholdCheck(+[](const PatchData& patch, std::string& message) {
    message = "counterThresholdValue must be at least 1";
    return patch.counterThresholdValue >= 1;
});

const Data::ContentCheck eventPatchCheck(+[](const PatchData& patch, std::string& message) {
    message = "it is given for each of the event's points, so a match's rewards would list it hundreds of times";
    return patch.eventCurrencyReward == 0 || patch.isStackable;
});

} // namespace

} // namespace Game
