#pragma once

#include "engine/assets/LoadOperation.h"
#include "engine/reflect/Reflected.h"

#include <memory>
#include <string>
#include <string_view>

namespace Engine {

// Names an asset that is loaded when it is needed: by its key (in the shipped content the file's path below content/)
// and, for a part of it such as one sprite of an atlas, by the part's name.
class AssetReference {
public:
    REFLECTED_RECORD(AssetReference)

    AssetReference() = default;
    explicit AssetReference(std::string_view guid, std::string_view subObjectName = {})
        : guid(guid), subObjectName(subObjectName) {}
    // Copies name the same asset but hold nothing yet.
    AssetReference(const AssetReference& other) : guid(other.guid), subObjectName(other.subObjectName) {}
    AssetReference& operator=(const AssetReference& other);

    const std::string& AssetGuid() const { return guid; }
    const std::string& SubObjectName() const { return subObjectName; }

    // Whether the key can name an asset at all; the asset itself may still be missing.
    bool RuntimeKeyIsValid() const { return !guid.empty(); }

    // The asset that a load through this reference brought and that was not released yet.
    Object* Asset() const { return _operation ? _operation->Result() : nullptr; }

    // Starts loading the asset as the given class. The reference holds it until it is released.
    std::shared_ptr<LoadOperation> LoadAsync(const Type& wanted) const;
    template <class T>
    std::shared_ptr<LoadOperation> LoadAsync() const {
        return LoadAsync(T::StaticType);
    }
    void ReleaseAsset() const;

    // In content files a reference is one text: the key, and after "#" the part's name.
    bool ReadText(std::string_view text);
    std::string ToString() const;

    bool operator==(const AssetReference& other) const {
        return guid == other.guid && subObjectName == other.subObjectName;
    }

private:
    std::string guid;
    std::string subObjectName;
    mutable std::shared_ptr<LoadOperation> _operation;
};

// The same, meant for one kind of asset each.
class AssetReferenceSprite : public AssetReference {
public:
    REFLECTED_RECORD(AssetReferenceSprite)
    using AssetReference::AssetReference;
};

class AssetReferenceAtlasedSprite : public AssetReference {
public:
    REFLECTED_RECORD(AssetReferenceAtlasedSprite)
    using AssetReference::AssetReference;
};

class AssetReferenceTexture2D : public AssetReference {
public:
    REFLECTED_RECORD(AssetReferenceTexture2D)
    using AssetReference::AssetReference;
};

} // namespace Engine
