#include "account/Account.h"

#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"

#include <algorithm>

namespace Game {

namespace {

// The first record with the value, or null.
template <class Record, class Key, class Value>
const Record* Find(const std::vector<Record>& records, Key key, const Value& value) {
    const auto found = std::ranges::find(records, value, key);
    return found == records.end() ? nullptr : &*found;
}

} // namespace

Account::Quest Account::GetQuest(QuestId id) const {
    const Quest* quest = _quests.Find(id);
    return quest ? *quest : Quest{.id = id, .isClaimed = IsQuestCompleted(id)};
}

int Account::GetPatchesCountInGroup(Data::PatchGroupId groupId) const {
    int count = 0;
    for (const PatchData* data : PatchesDataCollection::Instance()->GetItems())
        if (data->groupId == groupId)
            count += GetPatchesCount(data->PatchId());
    return count;
}

bool Account::HasNewPatches(Data::PatchGroupId groupId) const {
    return std::ranges::any_of(PatchesDataCollection::Instance()->GetItems(), [&](const PatchData* data) {
        return data->groupId == groupId && IsNewPatch(data->PatchId());
    });
}

Data::HeroId Account::GetDailyRewardHeroId(int day) const {
    const DailyRewardHero* entry = Find(_dailyRewardHeroes, &DailyRewardHero::day, day);
    return entry ? entry->heroId : Data::HeroId();
}

const Account::Marathon* Account::TryToGetMarathon(Data::MarathonId id) const {
    return _activeMarathon && _activeMarathon->marathonId == id ? &*_activeMarathon : nullptr;
}

Data::PPID Account::GetFirstAvailableKit() const {
    const auto found = std::ranges::find_if(_kits, [](const ProductPlacement& kit) {
        return kit.count > 0 && kit.id.GetSource();
    });
    return found == _kits.end() ? Data::PPID() : found->id;
}

const Account::GachaKit* Account::GetGachaKit(Data::GachaKitId id) const {
    return Find(_gachaKits, &GachaKit::gachaKitId, id);
}

const Account::RewardSquare* Account::GetRewardSquare(Data::RewardSquareDataId id) const {
    return Find(_rewardSquares, &RewardSquare::id, id.Value());
}

const Account::GoodsSet::FreeGoods* Account::GetFreeGoods(Data::PPID goodsSetId, int id) const {
    const GoodsSet* set = Find(_goodsSets, &GoodsSet::id, goodsSetId);
    return set ? Find(set->freeGoods, &GoodsSet::FreeGoods::id, id) : nullptr;
}

void Account::SetRatingRewardNotNew(int ratingRewardIndex) {
    const auto found = std::ranges::find(_newRatingRewardIndexes, ratingRewardIndex);
    if (found != _newRatingRewardIndexes.end())
        _newRatingRewardIndexes.erase(found);
}

} // namespace Game
