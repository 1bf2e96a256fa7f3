#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "config/model/AbstractDataCollection.h"
#include "engine/assets/AssetReference.h"
#include "meta/ItemRarity.h"

namespace Game {

// A choice of a hero's: modificators with a name.
class TalentData {
public:
    REFLECTED_RECORD(TalentData)

    // Which values of one modificator the description shows.
    struct DescriptionModificator {
        REFLECTED_RECORD(DescriptionModificator)
        std::vector<std::uint8_t> values;
    };

    const std::string& Name() const { return _name; }
    const std::string& Description() const { return _descriptionKey; }
    const std::vector<DescriptionModificator>& DescriptionModificators() const { return _descriptionModificators; }
    const std::vector<AbstractModificator*>& Modificators() const { return _modificators; }
    void ApplyModificators(Character& character, ModificatorApplicability applicability, int& freeNetworkId) const;
    Engine::Json ExportData() const;

    // Authoring check.
    static bool ValidateDistinction(const std::vector<TalentData>& talents, std::size_t first, std::size_t second,
                                    std::string& message);

    Engine::AssetReference spriteReference;

private:
    std::string _name;
    std::string _descriptionKey;
    std::vector<DescriptionModificator> _descriptionModificators;
    std::vector<AbstractModificator*> _modificators;
};

// Offers talents, of which the player picks one.
class TalentNode {
public:
    REFLECTED_RECORD(TalentNode)

    std::string Name() const;
    // For analytics: without blanks.
    std::string EnglishName() const;
    Meta::ItemRarity Rarity() const { return _rarity; }
    // Of the node's rarity.
    int PriceInIntels() const { return _priceInIntels; }
    int OperatorLevelMinimum() const { return _requiredOperatorLevel; }
    int TalentsCount() const { return static_cast<int>(_talents.size()); }
    const TalentData* GetTalent(int index) const;
    const std::vector<TalentData>& Talents() const { return _talents; }
    void ApplyModificators(Character& character, int talentIndex, ModificatorApplicability applicability,
                           int& freeNetworkId) const;
    Engine::Json ExportData() const;
    // Authoring check.
    bool Validate(std::string& message) const;

private:
    std::string _nameKey;
    Meta::ItemRarity _rarity = Meta::ItemRarity::Common;
    int _priceInIntels = 0;
    int _requiredOperatorLevel = 0;
    std::vector<TalentData> _talents;
};

// The nodes of one hero. A node may be taken over from the same place of a base tree.
class TalentTreeData : public Data::AbstractData {
    REFLECTED(TalentTreeData)

public:
    static constexpr int MAX_INHERITANCE_DEPTH = 20;

    struct TalentNodeEntry {
        REFLECTED_RECORD(TalentNodeEntry)
        bool _reuseNode = false;
        TalentNode _ownNode;
    };

    Data::TalentTreeId TalentTreeId() const { return Data::TalentTreeId(id); }
    int NodesCount() const { return static_cast<int>(_nodes.size()); }
    TalentTreeData* BaseTree() const;
    // Null where a chain of reuse leads nowhere.
    const TalentNode* GetNode(int index) const { return GetNode(index, 0); }
    int TalentsCount() const;
    // The talents that the character's loadout picked.
    void ApplyModificators(Character& character, ModificatorApplicability applicability, int& freeNetworkId) const;

    Engine::Json ExportData() const;

    // Authoring checks.
    bool ValidateBaseTreeId(std::string& message) const;
    bool ValidateNodes(std::string& message) const;

private:
    const TalentNode* GetNode(int index, int inheritanceDepth) const;

    Data::TalentTreeId _baseTreeId;
    std::vector<TalentNodeEntry> _nodes;
};

class TalentTreesDataCollection : public Data::DataCollection<TalentTreesDataCollection> {
    REFLECTED(TalentTreesDataCollection)

public:
    using AbstractDataCollection::GetItems;

    TalentTreeData* GetItem(Data::TalentTreeId id) const {
        return AbstractDataCollection::GetItem<TalentTreeData>(id.Value());
    }
    const std::vector<TalentTreeData*>& GetItems() const { return GetItems<TalentTreeData>(); }
    int TalentsPerNodeLimit() const { return _talentsPerNodeLimit; }
    int NodesPerTree() const { return _nodesPerTree; }
    Engine::Json ExportData() const;

private:
    int _talentsPerNodeLimit = 0;
    int _nodesPerTree = 0;
};

} // namespace Game
