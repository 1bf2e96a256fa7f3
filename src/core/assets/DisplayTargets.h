#pragma once

namespace Engine {
class Sprite;
class Texture;
} // namespace Engine

namespace Game::Addressables {

// What the interface's elements offer to whoever loads their contents. The elements are components.

// Shows one asset.
template <class TAsset>
class IAssetTarget {
public:
    virtual ~IAssetTarget() = default;
    virtual TAsset* ShownAsset() const = 0;
    // Switches the element on; null clears it and switches it off.
    virtual void ShowAsset(TAsset* asset) = 0;
};

using IImageTarget = IAssetTarget<Engine::Sprite>;
using ICustomMeshTarget = IAssetTarget<Engine::Texture>;

// Hides and shows elements together, at once or fading.
class ICanvasGroup {
public:
    virtual ~ICanvasGroup() = default;
    // With the check nothing happens when the group is in that state already.
    virtual void SetActive(bool enabled, bool immediately, bool check) = 0;
};

class ILoadingSpinner {
public:
    virtual ~ILoadingSpinner() = default;
    virtual void Show() = 0;
    virtual void Hide() = 0;
};

} // namespace Game::Addressables
