/*
 * Holds the list of fields that are read by name, and finds a reward's lists that way.
 */
#include "servers/meta/data/RecordFields.h"

#include "account/Rewards.h"

#include <vector>

namespace Goods {

std::vector<ReadField>& ReadFields() {
    // Made at the first call, so variables that fill it before main can come in whatever order.
    static std::vector<ReadField> fields; // complete once main runs
    return fields;
}

Data::KitItemsListId ListOf(const Game::Reward& reward, bool isAlternative) {
    using Description = Game::Reward::RewardDescription;
    return (isAlternative ? Field<Description, "_alternativeReward">(reward)
                          : Field<Description, "_baseReward">(reward))
        .rewardListId;
}

} // namespace Goods
