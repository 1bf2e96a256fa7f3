#pragma once

#include <string>

namespace Engine {
class AssetReference;
class AssetReferenceAtlasedSprite;
class AssetReferenceSprite;
} // namespace Engine

namespace Game::Addressables {

// A reference without a key stands for no reference at all.
class AssetReferenceHelper {
public:
    static bool IsVaild(const Engine::AssetReference& reference);
    // These also need the name of the sprite.
    static bool IsVaild(const Engine::AssetReferenceSprite& reference);
    static bool IsVaild(const Engine::AssetReferenceAtlasedSprite& reference);

    // For diagnostics.
    static std::string ToString(const Engine::AssetReference& reference);
};

} // namespace Game::Addressables
