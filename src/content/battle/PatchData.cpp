#include "content/battle/PatchData.h"

#include "config/model/ContentCheck.h"
#include "engine/graphics/Sprite.h"

namespace Game {

REFLECT(PatchData, Data::AbstractData, FIELD(groupId), FIELD(counterId), FIELD(counterThresholdValue),
        FIELD(displayInCombatLog), FIELD(showAsMessageOnly), FIELD(softCurrencyReward), FIELD(hardCurrencyReward),
        FIELD(eventCurrencyReward), FIELD(competitionPointsReward), FIELD(isMultipliable), FIELD(isStackable),
        FIELD(zeroRewardPriceType), FIELD(visualType), FIELD(censoredType), FIELD(patchIcon), FIELD(censoredPatchIcon),
        FIELD(patchIconBack), FIELD(name), FIELD(description), FIELD(onRecieveMessageOverride))
REFLECT(PatchesDataCollection, Data::AbstractDataCollection)

Engine::Sprite* PatchData::PatchIcon() const {
    return censoredType != CensorshipManager::ContentType::None && CensorshipManager::IsCensored(censoredType)
               ? censoredPatchIcon
               : patchIcon;
}

namespace {

const Data::ContentCheck iconCheck(+[](const PatchData& patch, std::string& message) {
    message = "the replacement for a censored icon is missing";
    return patch.ValidateCensoredIcon();
});

} // namespace

} // namespace Game
