#pragma once

#include "ui/preview/RenderCaptureWrapper.h"
#include "ui/shop/KitContentView.h"

#include <memory>

namespace Game::UI {

class AsynchronousImage;
class AsynchronousRawImage;
class AvatarView;
class CustomText;
class LoadoutPicture;
class RenderViewBase;

// Without what colours parts of it.
std::string PlainText(std::string text);

// A closer look at what the element shows; none where there is no more to see.
Engine::Action<> LookAt(const VisualData::Element& element);

// A box and what lies in it, or a picture of its own.
class KitContentImageView : public KitContentItemView {
    REFLECTED(KitContentImageView)

public:
    bool SetData(const VisualData::Element& element, UsageContext context) override;
    void Clear() override;

private:
    static bool Show(AsynchronousImage& image, Engine::Sprite* sprite, const Engine::AssetReference& reference,
                     const Engine::Color& color = Engine::Color::White());

    AsynchronousImage* _base = nullptr;
    AsynchronousImage* _content = nullptr;
};

// Heroes, a weapon, an ability or a hat, as models.
class KitContentRenderView : public KitContentItemView {
    REFLECTED(KitContentRenderView)

public:
    bool SetData(const VisualData::Element& element, UsageContext context) override;
    void Clear() override;

private:
    bool ShowHeroes(const VisualData::Element& element);
    bool ShowWeapon(const VisualData::Element& element);

    RenderViewBase* _renderView = nullptr;
};

// A still picture of a hero in a wreath.
class HeroInLaurelView : public Engine::Component {
    REFLECTED(HeroInLaurelView)

public:
    // Before the first picture: later it can't change.
    void SetUsageContext(UI::UsageContext value);
    // Without a skin he is as the player has him.
    void Render(Data::HeroId hero, bool showName, Data::HeroSkinId skin);
    void Cleanup();

private:
    StaticRenderCaptureWrapper& RenderCaptureWrapper();

    AsynchronousRawImage* _heroView = nullptr;
    Engine::UIText* _heroNameLabel = nullptr;
    UI::UsageContext _usageContext = UI::UsageContext::Default;

    std::unique_ptr<StaticRenderCaptureWrapper> _renderCaptureWrapper;
};

class KitContentHeroInLaurelView : public KitContentItemView {
    REFLECTED(KitContentHeroInLaurelView)

public:
    bool SetData(const VisualData::Element& element, UsageContext context) override;
    void Clear() override;

private:
    HeroInLaurelView* _heroInLaurelView = nullptr;
};

// The card of a skin for a weapon or a hero. Of a random one only the kind is known.
class KitContentSkinView : public KitContentItemView {
    REFLECTED(KitContentSkinView)

public:
    bool SetData(const VisualData::Element& element, UsageContext context) override;
    void Clear() override;

private:
    LoadoutPicture* _skinView = nullptr;
    Engine::SceneObject* _randomImage = nullptr;
};

// A player's picture, or a frame for it.
class KitContentAvatarView : public KitContentItemView {
    REFLECTED(KitContentAvatarView)

public:
    bool SetData(const VisualData::Element& element, UsageContext context) override;

private:
    AvatarView* _avatarView = nullptr;
};

// Stands for a list of hats.
class KitContentRandomHatView : public KitContentItemView {
    REFLECTED(KitContentRandomHatView)

public:
    bool SetData(const VisualData::Element& element, UsageContext context) override {
        return element.randomHatList.IsValidValue();
    }
};

// How much of something there is.
class KitContentValueView : public KitContentItemView {
    REFLECTED(KitContentValueView)

public:
    // Empty for what isn't counted.
    static std::string TextOf(const Item& item);
    // Of what comes on top of something else.
    static std::string TextOfExtras(Data::KitItemsListId id);

    bool SetData(const VisualData::Element& element, UsageContext context) override;

private:
    CustomText* _valueLabel = nullptr;
    std::vector<CustomText*> _outline; // the same text behind it, moved to each side
};

// Anything that a look brings along.
class KitContentSceneObjectView : public KitContentItemView {
    REFLECTED(KitContentSceneObjectView)

public:
    bool SetData(const VisualData::Element& element, UsageContext context) override;
    void OnDestroy() override;

private:
    const Engine::SceneObject* _template = nullptr;
    Engine::Ref<Engine::SceneObject> _instance;
};

} // namespace Game::UI
