#include "account/AccountModel.h"

#include "config/ids/IdExtensions.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/PatchData.h"
#include "meta/CheatType.h"
#include "progression/MarathonData.h"
#include "progression/passes/PassInfo.h"
#include "progression/passes/RewardPassData.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/VipShopData.h"
#include "shop/offers/Offers.h"
#include "shop/products/ProductPlacement.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <ctime>
#include <numeric>

namespace Game {

namespace {

// The first record with the value, or null.
template <class Record, class Key, class Value>
const Record* Find(const std::vector<Record>& records, Key key, const Value& value) {
    const auto found = std::ranges::find(records, value, key);
    return found == records.end() ? nullptr : &*found;
}

} // namespace

std::string AccountModel::FormattedName() const {
    const Clan& clan = Clan::Instance();
    return clan.IsEmpty() ? ClansConfig::FixString(_name)
                          : ClansConfig::FormatName(_name, clan.ClanInfo().tag,
                                                    ClansConfig::Instance().GetTagColor(clan.ClanInfo().tagColor));
}

struct AccountModel::PassViews {
    BattlePassInfo battlePass;
    ClanPassInfo clanPass;
    std::unordered_map<Data::RewardPassDataId, RewardPassInfo> rewardPasses;
};

AccountModel::AccountModel() : _passViews(std::make_unique<PassViews>()) {}

AccountModel::~AccountModel() = default;

std::string AccountModel::InstallTime() const {
    if (_installTimestamp == 0) // before the first login
        return {};
    const std::time_t time = _installTimestamp;
    std::tm utc{};
    gmtime_r(&time, &utc);
    char text[64];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%S.0000000Z", &utc)};
}

int AccountModel::TotalDeaths() const {
    return std::accumulate(_weaponStats.begin(), _weaponStats.end(), 0,
                           [](int sum, const WeaponStats& stats) { return sum + stats.deaths; });
}

int AccountModel::ZombieModePassesCount() const {
    return _zombieModePassesCount > 0 ? _zombieModePassesCount : SecondsUntilNewPass() < 1 ? 1 : 0;
}

bool AccountModel::TakeMark(bool& mark, bool update) {
    if (!std::exchange(mark, false))
        return false;
    if (update)
        Update();
    return true;
}

void AccountModel::SavePreviousQuests() {
    _previousQuests = {_quests.begin(), _quests.end()};
}

AccountModel::Quest AccountModel::GetQuest(QuestId id) const {
    const Quest* quest = _quests.Find(id);
    return quest ? *quest : Quest{.id = id, .isClaimed = IsQuestCompleted(id)};
}

bool AccountModel::HasReadyQuests(QuestType type) const {
    return std::ranges::any_of(_quests, [&](const Quest& quest) {
        const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(quest.id);
        return quest.ready && pool && pool->Type() == type;
    });
}

std::vector<QuestData*> AccountModel::GetQuestsByType(QuestType type, bool clearTempData) const {
    std::vector<QuestData*> result;
    for (const Quest& quest : _quests) {
        QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(quest.id);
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

std::vector<QuestData*> AccountModel::GetBattleRoyaleQuests() const {
    std::vector<QuestData*> result;
    const auto* season = ScheduleConfig::Instance().GetCurrentInstance<BattleRoyaleData>();
    if (!season)
        return result;
    for (const Data::QuestsPoolId id : season->QuestsPoolIds())
        if (QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetItem(id))
            for (QuestData& quest : pool->Quests())
                if (HasQuest(quest.id) && !IsQuestClaimed(quest.id))
                    result.push_back(&quest);
    return result;
}

int AccountModel::GetPatchesCountInGroup(Data::PatchGroupId groupId) const {
    int count = 0;
    for (const PatchData* data : PatchesDataCollection::Instance().GetItems())
        if (data->groupId == groupId)
            count += GetPatchesCount(data->PatchId());
    return count;
}

bool AccountModel::HasNewPatches(Data::PatchGroupId groupId) const {
    return std::ranges::any_of(PatchesDataCollection::Instance().GetItems(), [&](const PatchData* data) {
        return data->groupId == groupId && IsNewPatch(data->PatchId());
    });
}

Data::HeroId AccountModel::GetDailyRewardHeroId(int day) const {
    const DailyRewardHero* entry = Find(_dailyRewardHeroes, &DailyRewardHero::day, day);
    return entry ? entry->heroId : Data::HeroId();
}

const AccountModel::Marathon* AccountModel::TryToGetMarathon(Data::MarathonId id) const {
    return _activeMarathon && _activeMarathon->marathonId == id ? &*_activeMarathon : nullptr;
}

const AccountModel::Marathon* AccountModel::TryToGetReadyToShowMarathon() const {
    const MarathonData* data = _activeMarathon ? MarathonIdExtensions::GetData(_activeMarathon->marathonId) : nullptr;
    return data && data->IsActive() &&
                   static_cast<std::size_t>(_activeMarathon->claimedRewardsCount) < data->Rewards().size() &&
                   _activeMarathon->RewardRemainingTime() == 0
               ? &*_activeMarathon
               : nullptr;
}

const BattlePassInfo* AccountModel::GetBattlePassInfo() const {
    return _passViews->battlePass.Actualize(_currentBattlePass);
}

const ClanPassInfo* AccountModel::GetClanPassInfo() const {
    return _passViews->clanPass.Actualize(_currentClanPass);
}

const RewardPassInfo* AccountModel::GetRewardPassInfo(Data::RewardPassDataId id) const {
    const RewardPass* pass = Find(_rewardPasses, &RewardPass::id, id);
    return pass ? _passViews->rewardPasses[id].Actualize(*pass) : nullptr;
}

const RewardPassInfo* AccountModel::GetAnyRewardPassInfo() const {
    const auto& all = RewardPassDataCollection::Instance().GetItems();
    return all.empty() ? nullptr : GetRewardPassInfo(all.front()->RewardPassDataId());
}

Data::PPID AccountModel::GetFirstAvailableKit() const {
    const auto found =
        std::ranges::find_if(_kits, [](const ProductPlacement& kit) { return kit.count > 0 && kit.id.GetSource(); });
    return found == _kits.end() ? Data::PPID() : found->id;
}

bool AccountModel::HasEventKits() const {
    return std::ranges::any_of(ProductPlacementCollection::Instance().GetItems(),
                               [](const Game::ProductPlacement* placement) {
                                   return placement->TabId() == UI::ShopTab::EventKits && placement->Enabled();
                               });
}

bool AccountModel::IsVipShopTreeNodePurchased(Data::VipShopId id, int nodeKey) const {
    const VipShopData* shop = VipShopIdExtensions::GetData(id);
    if (!shop || !shop->VipShopTree().IsKitBased())
        return GetVipShop(id).IsNodePurchased(nodeKey);
    const VipShopTreeNode* node = shop->VipShopTree().GetNode(nodeKey);
    return node && WasProductPlacementPurchased(Data::PPID(node->KitId().Value()));
}

std::int64_t AccountModel::VipCurrency() const {
    const VipShopData& shop = VipShopData::CurrentInstance();
    return shop.IsValid() ? GetVipShop(shop.VipShopId()).currency : 0;
}

std::optional<int> AccountModel::GetOfferTimeout(Data::PPID id) const {
    const Offer* offer = GetOffer(id);
    return offer ? std::optional(offer->ExpirationTimeout()) : std::nullopt;
}

const ProductPlacementModifier* AccountModel::GetOfferActiveModifier(Data::PPID id) const {
    const Offer* offer = GetOffer(id);
    const Game::Offer* data = offer && offer->ExpirationTimeout() > 0 ? OfferIdExtensions::GetData(offer->id) : nullptr;
    return data && static_cast<std::size_t>(offer->bindingIndex) < data->bindings.size()
               ? ProductPlacementModifierCollection::Instance().GetItem<ProductPlacementModifier>(
                     data->bindings[static_cast<std::size_t>(offer->bindingIndex)].modifierId)
               : nullptr;
}

bool AccountModel::CheckOffersExpiration() {
    if (!_offers.RemoveIf([](const Offer& offer) { return offer.id.IsValidValue() && offer.ExpirationTimeout() < 1; }))
        return false;
    Update();
    return true;
}

const AccountModel::GachaKit* AccountModel::GetGachaKit(Data::GachaKitId id) const {
    return Find(_gachaKits, &GachaKit::gachaKitId, id);
}

const AccountModel::RewardSquare* AccountModel::GetRewardSquare(Data::RewardSquareDataId id) const {
    return Find(_rewardSquares, &RewardSquare::id, id.Value());
}

const AccountModel::GoodsSet::FreeGoods* AccountModel::GetFreeGoods(Data::PPID goodsSetId, int id) const {
    const GoodsSet* set = Find(_goodsSets, &GoodsSet::id, goodsSetId);
    return set ? Find(set->freeGoods, &GoodsSet::FreeGoods::id, id) : nullptr;
}

void AccountModel::HandleCheatCommand(Meta::CheatType type) {
    if (type == Meta::CheatType::SetRating)
        _rating = _maxClaimedRatingReward = 9999;
}

void AccountModel::SetRatingRewardNotNew(int ratingRewardIndex) {
    const auto found = std::ranges::find(_newRatingRewardIndexes, ratingRewardIndex);
    if (found != _newRatingRewardIndexes.end())
        _newRatingRewardIndexes.erase(found);
}

} // namespace Game
