/*
 * Works out what an advertisement adds to opened rewards and what its button says, and gives these
 * rules to the server's copy of the configuration. BonusFor picks the rewards of allowed kinds by
 * way of ContainsAnyKitRewardType, then returns either those same rewards or one sum of soft
 * currency. Localization goes by the same _rewardType, so the button's text and the bonus agree.
 */
#include "shop/RewardDoublerSettings.h"

#include "config/model/Export.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "progression/quests/QuestsPoolData.h"

#include <algorithm>
#include <set>

namespace Game {

REFLECT(RewardDoublerSettings, Engine::NoBase, FIELD(_allowedOnActiveClubPassSubscription), FIELD(_rewardType),
        FIELD(_localizationKey), FIELD(_alternativeRewardLocalizationKey), FIELD(_analyticsKey),
        FIELD(_allowedToDoubleRewardTypes), FIELD(_softCurrencyValue))

std::string RewardDoublerSettings::Localization() const {
    // Only the alternative text is a format: it takes the amount, already formatted as soft
    // currency.
    return _rewardType == RewardType::DoubleRewards
               ? TextsManager::GetText(_localizationKey)
               : TextsManager::GetTextFormat(_alternativeRewardLocalizationKey,
                                             UIConfig::FormatSoftCurrency(_softCurrencyValue));
}

bool RewardDoublerSettings::ContainsAnyKitRewardType(const std::vector<Meta::KitRewardType>& rewards) const {
    // If either list is empty nothing is found, so a doubler without allowed kinds is offered for
    // no rewards.
    return std::find_first_of(rewards.begin(), rewards.end(), _allowedToDoubleRewardTypes.begin(),
                              _allowedToDoubleRewardTypes.end()) != rewards.end();
}

std::vector<Meta::KitReward> RewardDoublerSettings::BonusFor(const std::vector<Meta::KitReward>& rewards) const {
    std::vector<Meta::KitReward> bonus;
    // Collects only what is added, not the total. With SoftCurrency allowed and Hat not, 100 coins
    // and a hat give a bonus of 100 coins.
    for (const Meta::KitReward& reward : rewards)
        if (ContainsAnyKitRewardType({reward.type}))
            bonus.push_back(reward);
    // However many rewards matched, they become one fixed sum. Without a match the bonus stays
    // empty, so the sum isn't given for nothing.
    if (_rewardType == RewardType::GiveAlternativeReward && !bonus.empty())
        bonus = {{.type = Meta::KitRewardType::SoftCurrency, .amount = static_cast<std::uint32_t>(_softCurrencyValue)}};
    return bonus;
}

bool RewardDoublerSettings::ValidateAllowedToDoubleRewardTypes(std::string& message) const {
    std::set<Meta::KitRewardType> seen;
    // Stops at the first bad entry and leaves its message. A good entry goes on by continue, past
    // the return below.
    for (const Meta::KitRewardType type : _allowedToDoubleRewardTypes) {
        if (type == Meta::KitRewardType::ItemsList)
            message = "ItemsList  is not supported";
        else if (!seen.insert(type).second)
            message = "Set can't contain doubled entries";
        else
            continue;
        return false;
    }
    return true;
}

Engine::Json RewardDoublerSettings::ExportData() const {
    return Data::ExportRecord({{"reward_type", _rewardType},
                               {"allowed_to_double_reward_types", _allowedToDoubleRewardTypes},
                               {"allowed_on_active_club_pass", _allowedOnActiveClubPassSubscription},
                               {"soft_currency", _softCurrencyValue}});
}

namespace {

const Data::ServerCopy doublersCopy("quest_reward_doublers", [] {
    Engine::Json list = Engine::Json::Array();
    for (const QuestsPoolData* pool : QuestsPoolsDataCollection::Instance().GetItems<QuestsPoolData>())
        list.Add(Data::ExportRecord({{"id", pool->id}}, pool->RewardDoublerSettings().ExportData()));
    return list;
});

} // namespace

} // namespace Game
