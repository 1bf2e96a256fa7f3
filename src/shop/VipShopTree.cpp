/*
 * Works out what a node of a VIP shop's tree gives, what it costs and what must be bought before
 * it. Trees come in two kinds, and the tables kitNode and listNode hold what differs between them;
 * KindOf picks the one to ask. A node finds its table through the shop that vipShopId names, so
 * its answers depend on that shop being found. Purchases aren't kept here but read from the
 * Account at each call, so a node's reward can change from one call to the next, and the purchase
 * data notes which one was offered.
 */
#include "shop/VipShopTree.h"

#include "account/Account.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/look/UIConfig.h"
#include "shop/ItemsList.h"
#include "shop/ItemsListExtensions.h"
#include "shop/VipShopData.h"
#include "shop/products/KitSet.h"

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

// An unknown kit gives a default list id, so the tables below can pass on the result without a
// check of their own.
Data::KitItemsListId ListOf(Data::KitId id) {
    const Kit* kit = KitIdExtensions::GetData(id);
    return kit ? kit->KitItemsListId() : Data::KitItemsListId();
}

// What differs between the nodes of the two kinds of trees.
struct NodeKind {
    // Must be the same sort of number as the dependencies hold, since GetNode looks these up by
    // it: kit ids in a tree of kits, node ids in the other.
    int (*key)(const VipShopTreeNode& node);
    // Whether a second reward is set at all. Without one the main reward stays, even when the
    // player has no more use for it.
    bool (*hasAlternative)(const VipShopTreeNode& node);
    Data::KitItemsListId (*list)(const VipShopTreeNode& node);
    Data::KitItemsListId (*alternativeList)(const VipShopTreeNode& node);
    int (*price)(const VipShopTreeNode& node);
    std::vector<int> (*dependencies)(const VipShopTreeNode& node); // their keys
    Engine::Json (*exportData)(const VipShopTreeNode& node);
};

// KindOf hands out references to this table and to listNode, and IsAlternativeReward compares
// their addresses, so a copy of a table wouldn't be recognised.
constexpr NodeKind kitNode = {
    .key = [](const VipShopTreeNode& node) { return node.kitId.Value(); },
    .hasAlternative = [](const VipShopTreeNode& node) { return node.alternativeKitId.IsValidValue(); },
    .list = [](const VipShopTreeNode& node) { return ListOf(node.kitId); },
    .alternativeList = [](const VipShopTreeNode& node) { return ListOf(node.alternativeKitId); },
    .price =
        [](const VipShopTreeNode& node) {
            // The base price, without any sale; a kit that isn't found counts as 0.
            const Kit* kit = KitIdExtensions::GetData(node.kitId);
            return kit ? kit->BasePrice().Value() : 0;
        },
    .dependencies =
        [](const VipShopTreeNode& node) {
            std::vector<int> keys;
            std::ranges::transform(node.kitDependencies, std::back_inserter(keys), &Data::KitId::Value);
            return keys;
        },
    .exportData =
        [](const VipShopTreeNode& node) {
            return Data::ExportRecord({{"kit_id", node.kitId},
                                       {"alternative_kit_id", node.alternativeKitId},
                                       {"dependency_kit_ids", node.kitDependencies},
                                       {"dependency_type", node.dependencyType}});
        },
};

// Shared by the check of dependencies and by the export, so both see the same ids. The vipShopId
// of a dependency is dropped, which means that the id is looked up in the tree at hand: {3, 5}
// stands for nodes 3 and 5 of this tree.
std::vector<int> DependenciesOf(const VipShopTreeNode& node) {
    std::vector<int> keys;
    std::ranges::transform(node.nodeDependencies, std::back_inserter(keys), &VipShopTreeNode::VipShopNodeId::id);
    return keys;
}

constexpr NodeKind listNode = {
    .key = [](const VipShopTreeNode& node) { return node.id; },
    .hasAlternative = [](const VipShopTreeNode& node) { return node.alternativeKitItemsListId.IsValidValue(); },
    .list = [](const VipShopTreeNode& node) { return node.kitItemsListId; },
    .alternativeList = [](const VipShopTreeNode& node) { return node.alternativeKitItemsListId; },
    .price = [](const VipShopTreeNode& node) { return node.price; },
    .dependencies = DependenciesOf,
    .exportData =
        [](const VipShopTreeNode& node) {
            return Data::ExportRecord({{"node_id", node.id},
                                       {"dependency_node_ids", DependenciesOf(node)},
                                       {"dependency_type", node.dependencyType},
                                       {"items_list_id", node.kitItemsListId},
                                       {"alternative_list_id", node.alternativeKitItemsListId},
                                       {"price", node.price}});
        },
};

const NodeKind& KindOf(const VipShopTree& tree) {
    return tree.IsKitBased() ? kitNode : listNode;
}
// A node doesn't know its kind, so the shop is asked. When the shop isn't found the node is
// treated as one of a tree of kits, and its key is then its kit id.
const NodeKind& KindOf(const VipShopTreeNode& node) {
    const VipShopData* shop = VipShopIdExtensions::GetData(node.vipShopId);
    return shop ? KindOf(shop->VipShopTree()) : kitNode;
}

// The account is asked by key, not by id: for a tree of kits that is the kit's number.
bool IsPurchased(const VipShopTreeNode& node) {
    return Account::Instance().IsVipShopTreeNodePurchased(node.vipShopId, node.Key());
}

// The last node that gives something of these kinds.
template <class Id>
std::pair<int, int> FindReward(const std::vector<VipShopTreeNode>& nodes, Id Item::* id,
                               std::initializer_list<Meta::KitRewardType> types) {
    // The pair starts as two zeros, which callers get back when nothing matches.
    std::pair<int, int> found;
    // The loop doesn't stop at a match, so if nodes 2 and 7 both give a hero, 7 is the answer.
    // Within one list it is the first fitting item that counts. The list is the one given now, so
    // a node that has switched is judged by its alternative.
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

void VipShopTreeNodePurchaseData::Buy(const PurchaseOrder& order) const {
    order.account.BuyVipShopTreeNode(*this, order.success, order.failure);
}

// Stays the name of the main list, whichever reward the node gives now.
std::string VipShopTreeNodePurchaseData::PurchaseableDebugName() const {
    const ItemsList* list = KitItemsListIdExtensions::GetData(node->kitItemsListId);
    return list ? list->name : std::string();
}

std::string VipShopTreeNodePurchaseData::PurchasableName() const {
    return ItemsListExtensions::GetName(node->NameLocalizationKey(),
                                        KitItemsListIdExtensions::GetData(node->KitItemsListId()));
}

// Also true once the node gives something else than was offered. If list 10 was offered and the
// player has meanwhile got all of it, the node may now give list 11, and the old offer must not
// pass for the new one.
bool VipShopTreeNodePurchaseData::IsOwned() const {
    return Account::Instance().IsVipShopTreeNodePurchased(node->vipShopId, node->Key()) ||
           node->KitItemsListId() != thing.list;
}

// The id is used as the tree's key, so in a tree of nodes it is a node's id.
const VipShopTreeNode* VipShopTreeNode::VipShopNodeId::GetData() const {
    const VipShopData* shop = VipShopIdExtensions::GetData(vipShopId);
    return shop ? shop->VipShopTree().GetNode(id) : nullptr;
}

int VipShopTreeNode::Key() const {
    return KindOf(*this).key(*this);
}

bool VipShopTreeNode::IsAlternativeReward() const {
    const NodeKind& kind = KindOf(*this);
    if (!kind.hasAlternative(*this))
        return false;
    // A bought list is read from the record of what was given. Judging it anew would go wrong: the
    // purchase itself can leave the player with all of the main list, and the node would then seem
    // to have given the alternative. Nodes of kits are judged anew each time.
    return &kind == &listNode && IsPurchased(*this) ? GivenRewards::WasAlternative(GivenPlace())
                                                    : ItemsList::IsUseless(kind.list(*this));
}

// The node's id goes in as the level, so the record of a reward must be written and read with this
// same place.
GivenRewards::Place VipShopTreeNode::GivenPlace() const {
    return {.track = GivenRewards::Track::VipShop, .id = vipShopId.Value(), .level = id};
}

// Asks IsAlternativeReward() like the name, the template and the card's parameters do, which keeps
// all of them on the same reward.
Data::KitItemsListId VipShopTreeNode::KitItemsListId() const {
    const NodeKind& kind = KindOf(*this);
    return IsAlternativeReward() ? kind.alternativeList(*this) : kind.list(*this);
}

int VipShopTreeNode::Price() const {
    return KindOf(*this).price(*this);
}

Data::KitId VipShopTreeNode::KitId() const {
    // The last test is needed because buying the main kit can itself make its list useless, and
    // the node would then turn to the alternative.
    const bool isMain = !alternativeKitId.IsValidValue() || !ItemsList::IsUseless(ListOf(kitId)) ||
                        Account::Instance().WasProductPlacementPurchased(Data::PPID(kitId.Value()));
    return isMain ? kitId : alternativeKitId;
}

VipShopTreeNodePurchaseData VipShopTreeNode::GetPurchaseData() const {
    VipShopTreeNodePurchaseData data;
    // Takes the price field, which is in VIP currency; Price() would give the kit's base price in
    // a tree of kits.
    data.basePrice = Game::Price(Meta::Currency::Vip, price);
    data.endTimestamp = VipShopData::CurrentEndTimestamp();
    data.purchaseMessageDialogColor = UIConfig::Instance().whiteColor;
    data.node = this;
    // Notes the reward as it is at this moment; IsOwned() later compares the list with what the
    // node gives by then.
    data.thing = {.list = KitItemsListId(), .look = KitTemplateId()};
    // Without the shop the data keeps pointing to this very node, which must then live as long as
    // the data does.
    if (const VipShopData* shop = VipShopIdExtensions::GetData(vipShopId)) {
        data.kitOpeningScreenData = &UI::KitOpeningOf({KitTemplateId()}, shop->VipShopTree().KitOpeningData());
        // The shop's own, since this may be a copy that goes before the player has answered.
        if (const VipShopTreeNode* own = shop->VipShopTree().GetNode(Key()))
            data.node = own;
    }
    return data;
}

// Compares the key that fits the tree's kind. The result points into _nodes, so it holds only
// while that vector stays unchanged.
const VipShopTreeNode* VipShopTree::GetNode(int key) const {
    const auto found = std::ranges::find(_nodes, key, KindOf(*this).key);
    return found == _nodes.end() ? nullptr : &*found;
}

std::vector<int> VipShopTree::Dependencies(const VipShopTreeNode& node) const {
    return KindOf(*this).dependencies(node);
}

bool VipShopTree::IsAllDependenciesPurchased(const VipShopTreeNode* node) const {
    if (!node || IsPurchased(*node))
        return false;
    const std::vector<int> keys = Dependencies(*node);
    // Comes before the dependency type is looked at, so one missing key blocks an Any node too:
    // with keys {3, 99} and no node 99, owning 3 isn't enough. It also lets the lambda below use
    // GetNode() without a null check.
    if (std::ranges::any_of(keys, [this](int key) { return !GetNode(key); }))
        return false;
    const auto isPurchased = [this](int key) {
        return IsPurchased(*GetNode(key));
    };
    // With no keys at all, All is fulfilled and Any is not.
    return node->dependencyType == VipShopTreeNode::DependencyType::All ? std::ranges::all_of(keys, isPurchased)
                                                                        : std::ranges::any_of(keys, isPurchased);
}

// The order matters: a null node fails the first test, so Price() isn't called on it. Having
// exactly the price is enough.
bool VipShopTree::IsAvailableToPurchase(const VipShopTreeNode* node, std::int64_t currency) const {
    return IsAllDependenciesPurchased(node) && currency >= node->Price();
}

// Each node is held against the full sum by itself: with 100 to spend, two nodes at 60 are both
// listed.
std::vector<const VipShopTreeNode*> VipShopTree::GetAllAvailableToPurchaseNodes(std::int64_t currency) const {
    std::vector<const VipShopTreeNode*> available;
    for (const VipShopTreeNode& node : _nodes)
        if (IsAvailableToPurchase(&node, currency))
            available.push_back(&node);
    return available;
}

// Looks at the kit each node offers now, main or alternative, and passes over bought ones.
// Dependencies play no part in the answer.
bool VipShopTree::HasAnyKitToBuy(std::int64_t eventCurrency) const {
    return std::ranges::any_of(_nodes, [eventCurrency](const VipShopTreeNode& node) {
        const Kit* kit = KitIdExtensions::GetData(node.KitId());
        if (!kit || Account::Instance().WasProductPlacementPurchased(kit->ProductPlacementId()))
            return false;
        // Unlike Price(), this takes the sale price into account as well.
        const Game::Price& price = Game::Price::GetActualPrice(kit->BasePrice(), kit->SalePrice());
        return price.type == Meta::Currency::Event && price.Value() <= eventCurrency;
    });
}

// Shards of a hero count as much as the hero, so a node that sells only shards can be the one
// found.
VipShopTree::Found VipShopTree::FindHero() const {
    return FindReward(_nodes, &Item::heroId, {Meta::KitRewardType::Hero, Meta::KitRewardType::HeroShards});
}

VipShopTree::Found VipShopTree::FindAbility() const {
    return FindReward(_nodes, &Item::abilityId, {Meta::KitRewardType::Ability});
}

Engine::Json VipShopTree::ExportData() const {
    Engine::Json nodes = Engine::Json::Array();
    for (const VipShopTreeNode& node : _nodes)
        nodes.Add(KindOf(*this).exportData(node));
    // The type tells a reader which fields to expect in the nodes: those with kit ids or those
    // with node ids.
    return Data::ExportRecord({{"type", IsKitBased() ? "kit_tree" : "node_tree"}, {"nodes", nodes}});
}

} // namespace Game
