#pragma once

#include "account/GivenRewards.h"
#include "config/ids/Ids.h"
#include "content/look/KitOpeningVisual.h"
#include "content/look/TextParams.h"
#include "shop/PurchaseData.h"

#include <vector>

namespace Game {

class VipShopTreeNode;

struct VipShopTreeNodePurchaseData : PurchaseData {
    void Buy(const PurchaseOrder& order) const override;
    std::string PurchaseableDebugName() const override;
    std::string PurchasableName() const override;
    bool IsOwned() const override;

    const VipShopTreeNode* node = nullptr;
};

// One thing that a VIP shop sells, once those before it are bought. It sells a kit, or in a tree of nodes a loot list
// for VIP currency. Another one may take the reward's place once the player has all of it.
class VipShopTreeNode {
public:
    REFLECTED_RECORD(VipShopTreeNode)

    using PurchaseData = VipShopTreeNodePurchaseData;

    enum class DependencyType : std::int32_t { All = 0, Any = 1 };

    struct VipShopNodeId {
        REFLECTED_RECORD(VipShopNodeId)

        bool IsValidIdValue() const { return id != 0; }
        const VipShopTreeNode* GetData() const;

        int id = 0;
        Data::VipShopId vipShopId;
    };

    // What the tree and the account know the node by.
    int Key() const;
    // In a tree of nodes one that was bought stays what it was.
    bool IsAlternativeReward() const;
    GivenRewards::Place GivenPlace() const;
    // A main kit that was bought stays.
    Data::KitId KitId() const;
    Data::KitItemsListId KitItemsListId() const;
    Data::KitBundleViewTemplateId KitTemplateId() const {
        return IsAlternativeReward() ? alternativeKitTemplateId : kitTemplateId;
    }
    const std::string& NameLocalizationKey() const {
        return IsAlternativeReward() ? alternativeNameLocalizationKey : nameLocalizationKey;
    }
    const UI::TextParams& CardDescriptionParams() const {
        return IsAlternativeReward() ? alternativeCardDescriptionParams : cardDescriptionParams;
    }
    // In the currency of the tree.
    int Price() const;
    PurchaseData GetPurchaseData() const;

    int id = 0; // 1 to 125
    Data::VipShopId vipShopId;
    std::string nameLocalizationKey;
    std::string alternativeNameLocalizationKey;
    UI::TextParams cardDescriptionParams;
    UI::TextParams alternativeCardDescriptionParams;
    Data::KitId kitId;
    Data::KitId alternativeKitId;
    Data::KitItemsListId kitItemsListId;
    Data::KitItemsListId alternativeKitItemsListId;
    Data::KitBundleViewTemplateId kitTemplateId;
    Data::KitBundleViewTemplateId alternativeKitTemplateId;
    int price = 0; // in VIP currency
    bool showArrows = true;
    DependencyType dependencyType = DependencyType::All;
    std::vector<Data::KitId> kitDependencies;
    std::vector<VipShopNodeId> nodeDependencies;
    UI::TextParams descriptionParams;
    bool hasDescription = false;
    bool applyDescriptionToAlternativeReward = false;
    std::string descriptionLocalizationKey;
    bool hasCustomUnlockCondition = false;
    std::string customUnlockConditionLocalizationKey;
};

// All that a VIP shop, or an event's shop, sells one after the other.
class VipShopTree {
public:
    REFLECTED_RECORD(VipShopTree)

    enum class DependencyType : std::uint8_t { KitBased = 0, NodeBased = 1 };

    // Older trees sell kits; the others lists of rewards, for VIP currency.
    bool IsKitBased() const { return _dependencyType == DependencyType::KitBased; }
    const std::vector<VipShopTreeNode>& Nodes() const { return _nodes; }
    const UI::KitOpeningVisual& KitOpeningData() const { return _kitOpeningData; }

    // By its key; null when there is none.
    const VipShopTreeNode* GetNode(int key) const;
    int GetDefaultNodeId() const { return _nodes.empty() ? 0 : _nodes.front().Key(); }
    // The keys of those that must be bought before.
    std::vector<int> Dependencies(const VipShopTreeNode& node) const;
    // False for a node that was bought itself. A dependency that isn't in the tree is never fulfilled.
    bool IsAllDependenciesPurchased(const VipShopTreeNode* node) const;
    // And the player has enough for it.
    bool IsAvailableToPurchase(const VipShopTreeNode* node, std::int64_t currency) const;
    std::vector<const VipShopTreeNode*> GetAllAvailableToPurchaseNodes(std::int64_t currency) const;
    // For an event's currency.
    bool HasAnyKitToBuy(std::int64_t eventCurrency) const;

    // The hero and the ability that the shop is about, and the nodes that sell them; 0 when there is none.
    Data::HeroId HeroId() const { return Data::HeroId(FindHero().first); }
    int HeroNodeId() const { return FindHero().second; }
    Data::AbilityId AbilityId() const { return Data::AbilityId(FindAbility().first); }
    int AbilityNodeId() const { return FindAbility().second; }
    Engine::Json ExportData() const;

private:
    using Found = std::pair<int, int>; // what, and the id of its node
    Found FindHero() const;
    Found FindAbility() const;

    DependencyType _dependencyType = DependencyType::KitBased;
    std::vector<VipShopTreeNode> _nodes;
    UI::KitOpeningVisual _kitOpeningData;
};

} // namespace Game
