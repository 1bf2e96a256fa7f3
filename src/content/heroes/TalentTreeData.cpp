#include "content/heroes/TalentTreeData.h"

#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/weapons/ModuleData.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"

#include <algorithm>

DATA_ID_SOURCE(TalentTreeId, TalentTreesDataCollection)

namespace Game {

REFLECT(TalentData::DescriptionModificator, Engine::NoBase, FIELD(values))
REFLECT(TalentData, Engine::NoBase, FIELD(_name), FIELD(_descriptionKey),
        FIELD(_descriptionModificators, Engine::AsList), FIELD(_modificators), FIELD(spriteReference))
REFLECT(TalentNode, Engine::NoBase, FIELD(_nameKey), FIELD(_rarity), FIELD(_priceInIntels),
        FIELD(_requiredOperatorLevel), FIELD(_talents))
REFLECT(TalentTreeData::TalentNodeEntry, Engine::NoBase, FIELD(_reuseNode), FIELD(_ownNode))
REFLECT(TalentTreeData, Data::AbstractData, FIELD(_baseTreeId), FIELD(_nodes))
REFLECT(TalentTreesDataCollection, Data::AbstractDataCollection, FIELD(_talentsPerNodeLimit), FIELD(_nodesPerTree))

void TalentData::ApplyModificators(Character& character, ModificatorApplicability applicability,
                                   int& freeNetworkId) const {
    for (const AbstractModificator* modificator : _modificators)
        if (modificator && modificator->Applicability() == applicability)
            modificator->Modify(character, freeNetworkId);
}

Engine::Json TalentData::ExportData() const {
    // The server applies only what concerns the meta game.
    Engine::Json modificators = Engine::Json::Array();
    for (const AbstractModificator* modificator : _modificators)
        if (modificator && modificator->Applicability() == ModificatorApplicability::OnMeta)
            modificators.Add(modificator->ExportData());
    Engine::Json json = Engine::Json::Object();
    json.Set("modificators", std::move(modificators));
    return json;
}

bool TalentData::ValidateDistinction(const std::vector<TalentData>& talents, std::size_t first, std::size_t second,
                                     std::string& message) {
    const bool isDistinct = talents[first]._name != talents[second]._name;
    message = isDistinct ? std::string() : Engine::Format("Talents #{0} and #{1} have the same name!", first, second);
    return isDistinct;
}

std::string TalentNode::Name() const {
    return TextsManager::GetText(_nameKey);
}

std::string TalentNode::EnglishName() const {
    std::string name = TextsManager::GetTextForced(_nameKey, Meta::Language::English);
    std::ranges::replace(name, ' ', '_');
    return name;
}

const TalentData* TalentNode::GetTalent(int index) const {
    return index >= 0 && static_cast<std::size_t>(index) < _talents.size() ? &_talents[index] : nullptr;
}

void TalentNode::ApplyModificators(Character& character, int talentIndex, ModificatorApplicability applicability,
                                   int& freeNetworkId) const {
    if (const TalentData* talent = GetTalent(talentIndex))
        talent->ApplyModificators(character, applicability, freeNetworkId);
}

Engine::Json TalentNode::ExportData() const {
    Engine::Json talents = Engine::Json::Array();
    for (const TalentData& talent : _talents)
        talents.Add(talent.ExportData());
    Engine::Json json = Engine::Json::Object();
    json.Set("rarity", Utils::StringUtils::ToUnderscoreCase(_rarity));
    json.Set("price", _priceInIntels);
    json.Set("required_hero_level", _requiredOperatorLevel);
    json.Set("talents", std::move(talents));
    return json;
}

bool TalentNode::Validate(std::string& message) const {
    const int limit = TalentTreesDataCollection::Instance().TalentsPerNodeLimit();
    if (_talents.empty())
        message = "No talents!";
    else if (static_cast<int>(_talents.size()) > limit)
        message = Engine::Format("There may be no more than {0} talents in single node!", limit);
    else {
        for (std::size_t i = 0; i < _talents.size(); ++i)
            for (std::size_t j = i + 1; j < _talents.size(); ++j)
                if (!TalentData::ValidateDistinction(_talents, i, j, message))
                    return false;
        return true;
    }
    return false;
}

TalentTreeData* TalentTreeData::BaseTree() const {
    return TalentTreeIdExtensions::GetData(_baseTreeId);
}

const TalentNode* TalentTreeData::GetNode(int index, int inheritanceDepth) const {
    if (index < 0 || index >= NodesCount() || inheritanceDepth > MAX_INHERITANCE_DEPTH)
        return nullptr;
    const TalentNodeEntry& entry = _nodes[index];
    if (!entry._reuseNode)
        return &entry._ownNode;
    const TalentTreeData* base = BaseTree();
    return base ? base->GetNode(index, inheritanceDepth + 1) : nullptr;
}

int TalentTreeData::TalentsCount() const {
    int count = 0;
    for (int i = 0; i < NodesCount(); ++i)
        if (const TalentNode* node = GetNode(i))
            count += static_cast<int>(node->Talents().size());
    return count;
}

void TalentTreeData::ApplyModificators(Character& character, ModificatorApplicability applicability,
                                       int& freeNetworkId) const {
    if (!character.battleLogic)
        return;
    const std::vector<int>& picks = character.battleLogic->spawnData.hero.talents;
    for (int i = 0; i < std::min(NodesCount(), static_cast<int>(picks.size())); ++i)
        if (const TalentNode* node = GetNode(i))
            node->ApplyModificators(character, picks[i], applicability, freeNetworkId);
}

Engine::Json TalentTreeData::ExportData() const {
    Engine::Json nodes = Engine::Json::Array();
    for (int i = 0; i < NodesCount(); ++i)
        if (const TalentNode* node = GetNode(i))
            nodes.Add(node->ExportData());
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("talent_nodes", std::move(nodes));
    return json;
}

bool TalentTreeData::ValidateBaseTreeId(std::string& message) const {
    const TalentTreeData* tree = this;
    for (int step = 0; step <= MAX_INHERITANCE_DEPTH; ++step)
        if (!(tree = tree->BaseTree()))
            return true;
    message = Engine::Format("Inheritance line is too long (more than {0} ancestors), or circular dependence is "
                             "detected!",
                             MAX_INHERITANCE_DEPTH);
    return false;
}

bool TalentTreeData::ValidateNodes(std::string& message) const {
    const int wanted = TalentTreesDataCollection::Instance().NodesPerTree();
    if (NodesCount() != wanted) {
        message = Engine::Format("There must be exactly {0} talent nodes in single tree!", wanted);
        return false;
    }
    for (int i = 0; i < wanted; ++i) {
        const TalentNode* node = GetNode(i);
        if (!node) {
            message = Engine::Format("Node #{0} is null! Check if base tree is specified and valid.", i);
            return false;
        }
        if (!_nodes[i]._reuseNode && !node->Validate(message))
            return false;
    }
    return true;
}

Engine::Json TalentTreesDataCollection::ExportData() const {
    return Data::ExportAll(GetItems(), &TalentTreeData::ExportData);
}

namespace {

const Data::ContentCheck treeCheck(+[](const TalentTreeData& tree, std::string& message) {
    return tree.ValidateBaseTreeId(message) && tree.ValidateNodes(message);
});

// Else it would count in matches, but not in the weapon's numbers.
const Data::ContentCheck shownCheck(+[](const TalentData& talent, std::string& message) {
    for (const AbstractModificator* modificator : talent.Modificators())
        for (const auto& [property, shown] : ModulesConfig::Instance().WeaponModuleModificatorAffections()) {
            const auto isOfThisKind = [&](const AbstractModificator* other) {
                return modificator && &other->GetType() == &modificator->GetType();
            };
            if (std::ranges::any_of(shown, isOfThisKind) && std::ranges::find(shown, modificator) == shown.end()) {
                message = Engine::Format("ModulesConfig lacks its {0} for {1}", modificator->GetType().SimpleName(),
                                         property);
                return false;
            }
        }
    return true;
});

const Data::ContentCheck valuesCheck(+[](const TalentData& talent, std::string& message) {
    std::ptrdiff_t values = 0;
    for (const TalentData::DescriptionModificator& shown : talent.DescriptionModificators())
        values += std::ssize(shown.values) - std::ranges::count(shown.values, 0);
    try {
        Engine::CheckFormat(TextsManager::GetText(talent.Description()), static_cast<std::size_t>(values));
    } catch (const Engine::FormatError& mistake) {
        message = mistake.what();
    }
    return message.empty();
});

const Data::ServerCopy talentsCopy("talent_trees", Data::Export<TalentTreesDataCollection>);

} // namespace

} // namespace Game
