/*
 * Turns an asset's GUID into a readable name through a map that the first lookup builds from the
 * reflected list.
 */
#include "core/assets/AddressablesInfo.h"

#include "engine/assets/AssetReference.h"
#include "engine/assets/Assets.h"

namespace Game::Addressables {

REFLECT(AddressablesInfo::Info, Engine::NoBase, FIELD(assetGUID), FIELD(assetName))
REFLECT(AddressablesInfo, Engine::ConfigAsset, FIELD(_info, Engine::NoPatch))

AddressablesInfo* AddressablesInfo::ConfigAsset() {
    return Engine::Resources::Load<AddressablesInfo>("Configs/AddressablesInfo");
}

// A reference without a valid key yields an empty name without touching the table.
std::string AddressablesInfo::GetAssetName(const Engine::AssetReference& reference) {
    return reference.RuntimeKeyIsValid() ? GetAssetName(reference.AssetGuid()) : std::string();
}

std::string AddressablesInfo::GetAssetName(const std::string& guid) {
    AddressablesInfo* table = ConfigAsset();
    if (!table)
        return {};
    if (!table->_isDataCached) {
        // Runs once for the loaded table. If two entries share a GUID, the later name wins.
        for (const Info& info : table->_info)
            table->_cachedInfoByGUID[info.assetGUID] = info.assetName;
        table->_isDataCached = true;
    }
    const auto found = table->_cachedInfoByGUID.find(guid);
    return found == table->_cachedInfoByGUID.end() ? std::string() : found->second;
}

} // namespace Game::Addressables
