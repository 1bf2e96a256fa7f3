#pragma once

#include "core/frame/ConfigSingleton.h"

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Engine {
class AssetReference;
}

namespace Game::Addressables {

// Readable names of assets, for diagnostics.
class AddressablesInfo : public Utils::ConfigSingleton<AddressablesInfo> {
    REFLECTED(AddressablesInfo)

public:
    struct Info {
        REFLECTED_RECORD(Info)
        std::string assetGUID;
        std::string assetName;
    };

    static AddressablesInfo* ConfigAsset();

    // Empty for an asset that the table doesn't name.
    static std::string GetAssetName(const Engine::AssetReference& reference);
    static std::string GetAssetName(const std::string& guid);

private:
    std::vector<Info> _info;
    bool _isDataCached = false;
    std::unordered_map<std::string, std::string> _cachedInfoByGUID;
};

} // namespace Game::Addressables
