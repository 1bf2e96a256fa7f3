#pragma once

#include "core/assets/AssetReferenceWrapper.h"
#include "engine/ui/UIImage.h"

namespace Game::UI {

class CustomCanvasGroup;
class CustomMeshUIElement;
class LoadingSpinner;

// A picture that comes later. Meanwhile a spinner may turn, and the picture may fade in.
class AsynchronousGraphics2D : public Engine::UIBehaviour {
    REFLECTED(AsynchronousGraphics2D)

public:
    // Flags.
    enum class LoadingEffect : std::uint8_t { None = 0, Fade = 1, DisplayLoadingSpinner = 2 };

    virtual Engine::Material* GetMaterial() const { return Drawn().GetMaterial(); }
    virtual void SetMaterial(Engine::Material* value) { Drawn().SetMaterial(value); }
    Engine::Color GetColor() const { return Drawn().GetColor(); }
    void SetColor(const Engine::Color& value) { Drawn().SetColor(value); }
    bool RaycastTarget() const { return Drawn().raycastTarget; }

    UI::CustomCanvasGroup* CustomCanvasGroup() const { return _customCanvasGroup; }
    LoadingSpinner* Spinner() const { return _spinner.Get(); }
    bool HasLoadingEffect(LoadingEffect effect) const;
    bool IsInitialized() const { return _isInitialized; }
    // When it wakes, or when it is first used.
    virtual void Initialize();

    void Awake() override { Initialize(); }

protected:
    AsynchronousGraphics2D() = default;

    // What shows the picture.
    virtual Engine::Graphic& Drawn() const = 0;
    void SetSpinning(bool isLoading);

private:
    UI::CustomCanvasGroup* _customCanvasGroup = nullptr;
    Engine::Ref<LoadingSpinner> _spinner; // below it, so that it may be gone before
    LoadingEffect _loadingEffects = LoadingEffect::None;
    bool _isInitialized = false;
};

// Loads its picture by a reference and holds it until it gets another one.
class AsynchronousAsset : public AsynchronousGraphics2D {
    REFLECTED(AsynchronousAsset)

public:
    // The reference that it had last, or got from its template.
    void Load() { Load(Engine::AssetReference(_assetReference)); }
    void Load(const Engine::AssetReference& reference) { Load(reference, _usageContext); }
    void Load(const Engine::AssetReference& reference, GameResourceUsageContext context);
    void Unload();

    GameResourceUsageContext UsageContext() const { return _usageContext; }
    // In seconds; 0 before any.
    float LastRequestLoadingTime() const;
    void Initialize() override;

    Engine::Event<const Engine::AssetReference&> OnAssetReferenceUpdated; // an empty one when it shows none

protected:
    using Wrapper = Addressables::AssetReferenceWrapper;

    // These are none where the element has no such effect.
    virtual Wrapper::Pointer CreateWrapper(Wrapper::ReferenceAction referenceSet, UI::CustomCanvasGroup* group,
                                           LoadingSpinner* spinner) = 0;
    virtual void Clear() = 0;

    Engine::AssetReference _assetReference;
    GameResourceUsageContext _usageContext = GameResourceUsageContext::None;

private:
    Wrapper::Pointer _assetReferenceWrapper;
};

// The one for sprites, which nearly every picture of the interface is.
class AsynchronousImage : public AsynchronousAsset, public Addressables::IImageTarget {
    REFLECTED(AsynchronousImage)

public:
    Engine::UIImage& Image() const;
    Engine::Vector2 Size() const { return GetRectTransform().SizeDelta(); }
    void SetSize(Engine::Vector2 value) { GetRectTransform().SetSizeDelta(value); }
    Engine::UIImage::Type ImageType() const { return Image().type; }
    // Until the next picture is there.
    void SetImageType(Engine::UIImage::Type value) { Image().SetType(value); }

    // One that is there already, in place of what it loads.
    void Show(Engine::Sprite* sprite);
    Engine::Sprite* ShownAsset() const override { return Image().GetSprite(); }

    Engine::Event<const Engine::AssetReference&, ResourceLoadingResult, Engine::Sprite*> OnImageLoadingFinished;

protected:
    Engine::Graphic& Drawn() const override { return Image(); }
    Wrapper::Pointer CreateWrapper(Wrapper::ReferenceAction referenceSet, UI::CustomCanvasGroup* group,
                                   LoadingSpinner* spinner) override;
    void Clear() override { ShowAsset(nullptr); }

private:
    void ShowAsset(Engine::Sprite* sprite) override;

    mutable Engine::UIImage* _image = nullptr; // the one of its own object when not set
    Engine::UIImage::Type _imageType = Engine::UIImage::Type::Simple;
};

// The one for textures on a shape.
class AsynchronousCustomMeshUIElement : public AsynchronousAsset, public Addressables::ICustomMeshTarget {
    REFLECTED(AsynchronousCustomMeshUIElement)

public:
    // The one that it is given, not the copy with which it is drawn.
    Engine::Material* GetMaterial() const override;
    void SetMaterial(Engine::Material* value) override;

    Engine::Texture* ShownAsset() const override;
    void ShowAsset(Engine::Texture* texture) override;
    void Initialize() override;

    Engine::Event<const Engine::AssetReference&, ResourceLoadingResult, Engine::Texture*> OnTextureLoadingFinish;

protected:
    Engine::Graphic& Drawn() const override;
    Wrapper::Pointer CreateWrapper(Wrapper::ReferenceAction referenceSet, UI::CustomCanvasGroup* group,
                                   LoadingSpinner* spinner) override;
    void Clear() override { ShowAsset(nullptr); }

private:
    CustomMeshUIElement& Element() const;

    mutable CustomMeshUIElement* _customMeshUIElement = nullptr; // the one of its own object when not set
};

// Shows textures that its owner renders.
class AsynchronousRawImage : public AsynchronousGraphics2D {
    REFLECTED(AsynchronousRawImage)

public:
    void SetTexture(Engine::Texture* texture);
    // At once when asked for, and without the effect in any case.
    void Show(bool forceImmediately);
    void Show(Engine::Texture* texture, bool forceImmediately);
    void ShowLoading();
    void Hide();
    void Initialize() override;

protected:
    Engine::Graphic& Drawn() const override { return Image(); }

private:
    Engine::RawImage& Image() const;
    void Clear();

    mutable Engine::RawImage* _image = nullptr; // the one of its own object when not set
    bool _isShowing = false;
};

// A picture in several layers that is ready when all of them are there.
class AsynchronousParallax : public Engine::Component {
    REFLECTED(AsynchronousParallax)

public:
    // Once, by its owner.
    void Init();
    void Load();
    void Unload();
    void AllTexturesLoaded();
    bool IsLoading() const { return _isLoading; }

    Engine::Event<> OnAllTexturesLoaded;

private:
    void OnLayerFinished(const Engine::AssetReference& reference, ResourceLoadingResult result, Engine::Texture*);

    std::vector<AsynchronousCustomMeshUIElement*> _images;
    bool _isLoading = false;
    std::size_t _loadedCount = 0;
};

} // namespace Game::UI
