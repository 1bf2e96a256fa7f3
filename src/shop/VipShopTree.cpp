#include "shop/VipShopTree.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "shop/ItemsList.h"
#include "shop/VipShopData.h"
#include "shop/products/Kits.h"

#include <algorithm>

namespace Game {

REFLECT(VipShopTreeNode::VipShopNodeId, Engine::NoBase, FIELD(id), FIELD(vipShopId))
REFLECT(VipShopTreeNode, Engine::NoBase, FIELD(id), FIELD(vipShopId), FIELD(nameLocalizationKey),
        FIELD(alternativeNameLocalizationKey), FIELD(cardDescriptionParams), FIELD(alternativeCardDescriptionParams),
        FIELD(kitId), FIELD(alternativeKitId), FIELD(kitItemsListId), FIELD(alternativeKitItemsListId),
        FIELD(kitTemplateId), FIELD(alternativeKitTemplateId), FIELD(price), FIELD(showArrows), FIELD(dependencyType),
        FIELD(kitDependencies), FIELD(nodeDependencies), FIELD(descriptionParams), FIELD(hasDescription),
        FIELD(applyDescriptionToAlternativeReward), FIELD(descriptionLocalizationKey), FIELD(hasCustomUnlockCondition),
        FIELD(customUnlockConditionLocalizationKey))
REFLECT(VipShopTree, Engine::NoBase, FIELD(_dependencyType), FIELD(_nodes), FIELD(_kitOpeningData))

namespace {

Data::KitItemsListId ListOf(Data::KitId id) {
    const Kit* kit = KitIdExtensions::GetData(id);
    return kit ? kit->KitItemsListId() : Data::KitItemsListId();
}

bool IsPurchased(const VipShopTreeNode& node) {
    return Account::Instance().IsVipShopTreeNodePurchased(node.vipShopId, node.Key());
}

// The last node that gives something of these kinds.
template <class Id>
std::pair<int, int> FindReward(const std::vector<VipShopTreeNode>& nodes, Id Item::* id,
                               std::initializer_list<Meta::KitRewardType> types) {
    std::pair<int, int> found;
    for (const VipShopTreeNode& node : nodes)
        if (const ItemsList* list = KitItemsListIdExtensions::GetData(node.KitItemsListId())) {
            const auto item = std::ranges::find_if(list->items, [&](const Item& one) {
                return (one.*id).IsValidValue() && std::ranges::find(types, one.type) != types.end();
            });
            if (item != list->items.end())
                found = {((*item).*id).Value(), node.id};
        }
    return found;
}

} // namespace

std::string VipShopTreeNodePurchaseData::PurchaseableDebugName() const {
    const ItemsList* list = KitItemsListIdExtensions::GetData(node->kitItemsListId);
    return list ? list->name : std::string();
}

std::string VipShopTreeNodePurchaseData::PurchasableName() const {
    return node->NameLocalizationKey();
}

std::string VipShopTreeNodePurchaseData::NotEnoughCurrencyDialogString() const {
    return TextsManager::GetText(node->NameLocalizationKey());
}

const VipShopTreeNode* VipShopTreeNode::VipShopNodeId::GetData() const {
    const VipShopData* shop = VipShopIdExtensions::GetData(vipShopId);
    return shop ? shop->VipShopTree().GetNode(id) : nullptr;
}

bool VipShopTreeNode::IsKitBased() const {
    const VipShopData* shop = VipShopIdExtensions::GetData(vipShopId);
    return !shop || shop->VipShopTree().IsKitBased();
}

bool VipShopTreeNode::IsAlternativeReward() const {
    return IsKitBased() ? alternativeKitId.IsValidValue() && ItemsList::IsUseless(ListOf(kitId))
                        : alternativeKitItemsListId.IsValidValue() && ItemsList::IsUseless(kitItemsListId);
}

Data::KitId VipShopTreeNode::KitId() const {
    const bool isMain = !alternativeKitId.IsValidValue() || !ItemsList::IsUseless(ListOf(kitId)) ||
                        Account::Instance().WasProductPlacementPurchased(Data::PPID(kitId.Value()));
    return isMain ? kitId : alternativeKitId;
}

Data::KitItemsListId VipShopTreeNode::KitItemsListId() const {
    const bool isAlternative = IsAlternativeReward();
    if (IsKitBased())
        return ListOf(isAlternative ? alternativeKitId : kitId);
    return isAlternative ? alternativeKitItemsListId : kitItemsListId;
}

int VipShopTreeNode::Price() const {
    if (!IsKitBased())
        return price;
    const Kit* kit = KitIdExtensions::GetData(kitId);
    return kit ? kit->BasePrice().Value() : 0;
}

VipShopTreeNodePurchaseData VipShopTreeNode::GetPurchaseData() const {
    VipShopTreeNodePurchaseData data;
    data.basePrice = Game::Price(Meta::Currency::Vip, price);
    data.purchaseMessageDialogColor = UIConfig::Instance()->whiteColor;
    data.node = this;
    if (const VipShopData* shop = VipShopIdExtensions::GetData(vipShopId)) {
        data.kitOpeningScreenData = &shop->VipShopTree().KitOpeningData();
        // The shop's own, since this may be a copy that goes before the player has answered.
        if (const VipShopTreeNode* own = shop->VipShopTree().GetNode(Key()))
            data.node = own;
    }
    return data;
}

const VipShopTreeNode* VipShopTree::GetNode(int key) const {
    const auto found = std::ranges::find(
        _nodes, key, [this](const VipShopTreeNode& node) { return IsKitBased() ? node.kitId.Value() : node.id; });
    return found == _nodes.end() ? nullptr : &*found;
}

bool VipShopTree::IsAllDependenciesPurchased(const VipShopTreeNode* node) const {
    if (!node || IsPurchased(*node))
        return false;
    std::vector<int> keys;
    if (IsKitBased())
        std::ranges::transform(node->kitDependencies, std::back_inserter(keys), &Data::KitId::Value);
    else
        std::ranges::transform(node->nodeDependencies, std::back_inserter(keys), &VipShopTreeNode::VipShopNodeId::id);
    if (std::ranges::any_of(keys, [this](int key) { return !GetNode(key); }))
        return false;
    const auto isPurchased = [this](int key) {
        return IsPurchased(*GetNode(key));
    };
    return node->dependencyType == VipShopTreeNode::DependencyType::All ? std::ranges::all_of(keys, isPurchased)
                                                                        : std::ranges::any_of(keys, isPurchased);
}

bool VipShopTree::IsAvailableToPurchase(const VipShopTreeNode* node, std::int64_t currency) const {
    return IsAllDependenciesPurchased(node) && currency >= node->Price();
}

std::vector<const VipShopTreeNode*> VipShopTree::GetAllAvailableToPurchaseNodes(std::int64_t currency) const {
    std::vector<const VipShopTreeNode*> available;
    for (const VipShopTreeNode& node : _nodes)
        if (IsAvailableToPurchase(&node, currency))
            available.push_back(&node);
    return available;
}

bool VipShopTree::HasAnyKitToBuy(std::int64_t eventCurrency) const {
    return std::ranges::any_of(_nodes, [eventCurrency](const VipShopTreeNode& node) {
        const Kit* kit = KitIdExtensions::GetData(node.KitId());
        if (!kit || Account::Instance().WasProductPlacementPurchased(kit->ProductPlacementId()))
            return false;
        const Game::Price& price = Game::Price::GetActualPrice(kit->BasePrice(), kit->SalePrice());
        return price.type == Meta::Currency::Event && price.Value() <= eventCurrency;
    });
}

VipShopTree::Found VipShopTree::FindHero() const {
    return FindReward(_nodes, &Item::heroId, {Meta::KitRewardType::Hero, Meta::KitRewardType::HeroShards});
}

VipShopTree::Found VipShopTree::FindAbility() const {
    return FindReward(_nodes, &Item::abilityId, {Meta::KitRewardType::Ability});
}

Engine::Json VipShopTree::ExportData() const {
    Engine::Json nodes = Engine::Json::Array();
    for (const VipShopTreeNode& node : _nodes) {
        std::vector<int> dependencies;
        for (const VipShopTreeNode::VipShopNodeId& dependency : node.nodeDependencies)
            dependencies.push_back(dependency.id);
        nodes.Add(IsKitBased() ? Data::ExportRecord({{"kit_id", node.kitId},
                                                     {"alternative_kit_id", node.alternativeKitId},
                                                     {"dependency_kit_ids", node.kitDependencies},
                                                     {"dependency_type", node.dependencyType}})
                               : Data::ExportRecord({{"node_id", node.id},
                                                     {"dependency_node_ids", dependencies},
                                                     {"dependency_type", node.dependencyType},
                                                     {"items_list_id", node.kitItemsListId},
                                                     {"alternative_list_id", node.alternativeKitItemsListId},
                                                     {"price", node.price}}));
    }
    return Data::ExportRecord({{"type", IsKitBased() ? "kit_tree" : "node_tree"}, {"nodes", nodes}});
}

} // namespace Game
