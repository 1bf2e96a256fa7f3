#include "account/Account.h"

#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"
#include "progression/quests/QuestsPoolData.h"
#include "shop/Offers.h"
#include "shop/ProductPlacement.h"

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

bool Account::HasReadyQuests(QuestType type) const {
    return std::ranges::any_of(_quests, [&](const Quest& quest) {
        const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance()->GetQuestsPool(quest.id);
        return quest.ready && pool && pool->Type() == type;
    });
}

std::vector<QuestData*> Account::GetQuestsByType(QuestType type, bool clearTempData) const {
    std::vector<QuestData*> result;
    for (const Quest& quest : _quests) {
        QuestsPoolData* pool = QuestsPoolsDataCollection::Instance()->GetQuestsPool(quest.id);
        if (!pool || pool->Type() != type || pool->Feature() == QuestsPoolData::FeatureType::BattleRoyale)
            continue;
        QuestData* data = pool->GetQuest(quest.id);
        if (clearTempData)
            data->isAnalyticsSent = false;
        const auto firstActive =
            std::ranges::find_if(pool->Quests(), [&](const QuestData& other) { return HasQuest(other.id); });
        if (!pool->ShowOnlyFirstActiveQuest() || &*firstActive == data)
            result.push_back(data);
    }
    return result;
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

void Account::UpdateHasEventKitInfo() {
    _hasEventKits = std::ranges::any_of(
        ProductPlacementCollection::Instance()->GetItems(), [](const Game::ProductPlacement* placement) {
            return placement->TabId() == UI::ShopScreenTab::Type::EventKits && placement->Enabled();
        });
}

std::optional<int> Account::GetOfferTimeout(Data::PPID id) const {
    const Offer* offer = GetOffer(id);
    return offer ? std::optional(offer->ExpirationTimeout()) : std::nullopt;
}

const ProductPlacementModifier* Account::GetOfferActiveModifier(Data::PPID id) const {
    const Offer* offer = GetOffer(id);
    const Game::Offer* data = offer && offer->ExpirationTimeout() > 0 ? OfferIdExtensions::GetData(offer->id) : nullptr;
    return data && static_cast<std::size_t>(offer->bindingIndex) < data->bindings.size()
               ? ProductPlacementModifierCollection::Instance()->GetItem<ProductPlacementModifier>(
                     data->bindings[static_cast<std::size_t>(offer->bindingIndex)].modifierId)
               : nullptr;
}

bool Account::CheckOffersExpiration() {
    if (!_offers.RemoveIf([](const Offer& offer) { return offer.id.IsValidValue() && offer.ExpirationTimeout() < 1; }))
        return false;
    Update();
    return true;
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
