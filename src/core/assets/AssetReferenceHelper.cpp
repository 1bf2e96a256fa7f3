/*
 * Decides whether a reference has what a load needs, and writes it out as text for logs.
 */
#include "core/assets/AssetReferenceHelper.h"

#include "core/assets/AddressablesInfo.h"
#include "engine/assets/AssetReference.h"
#include "engine/base/Format.h"

namespace Game::Addressables {

bool AssetReferenceHelper::IsVaild(const Engine::AssetReference& reference) {
    return reference.RuntimeKeyIsValid();
}

bool AssetReferenceHelper::IsVaild(const Engine::AssetReferenceSprite& reference) {
    return reference.RuntimeKeyIsValid() && !reference.SubObjectName().empty();
}

bool AssetReferenceHelper::IsVaild(const Engine::AssetReferenceAtlasedSprite& reference) {
    return reference.RuntimeKeyIsValid() && !reference.SubObjectName().empty();
}

// Takes the base type, so the check below looks at the key alone: a sprite reference without a
// sprite name still prints in full.
std::string AssetReferenceHelper::ToString(const Engine::AssetReference& reference) {
    if (!IsVaild(reference))
        return "NULL";
    // May be null, and then just this field reads NULL while the name and GUID still tell which
    // asset was meant.
    const Engine::Object* asset = reference.Asset();
    return Engine::Format("{0} (assetName: {1}, object: {2}, subObjectName: {3}, guid: {4})", reference,
                          AddressablesInfo::GetAssetName(reference), asset ? asset->ToString() : "NULL",
                          reference.SubObjectName(), reference.AssetGuid());
}

} // namespace Game::Addressables
