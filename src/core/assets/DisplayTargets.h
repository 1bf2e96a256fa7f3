#pragma once

namespace Engine {
class Sprite;
class Texture;
} // namespace Engine

namespace Game {

// How something appears and disappears.
enum class Fade { Smooth, None };

constexpr Fade FadeUnless(bool immediately) {
    return immediately ? Fade::None : Fade::Smooth;
}

} // namespace Game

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

    // Nothing happens when it is in that state already, or fades to it; without a fade it is there at once.
    void SetShown(bool isShown, Fade fade = Fade::Smooth) {
        SetActive(isShown, fade == Fade::None, fade == Fade::Smooth || !IsBusy());
    }
    void Show(Fade fade = Fade::Smooth) { SetShown(true, fade); }
    void Hide(Fade fade = Fade::Smooth) { SetShown(false, fade); }

    // With the check a request for the state that it has, or fades to, does nothing.
    virtual void SetActive(bool enabled, bool immediately, bool check) = 0;
    // It fades.
    virtual bool IsBusy() const = 0;
};

class ILoadingSpinner {
public:
    virtual ~ILoadingSpinner() = default;
    virtual void Show() = 0;
    virtual void Hide() = 0;
};

} // namespace Game::Addressables
