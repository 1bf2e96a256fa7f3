#pragma once

#include "ui/banners/BannerRotation.h"
#include "ui/banners/RecommendationLogic.h"

namespace Engine {
class Graphic;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class AbstractKit;
}

namespace Game::UI {

class AsynchronousImage;
class KitContentView;
class LoadoutPicture;
class ShopDecoratorContainer;
class StaticRenderView;
struct ShopCard;

// The card of a product, or of a banner that the schedule puts up.
class BannerItemView : public Engine::Component {
    REFLECTED(BannerItemView)

public:
    void SetData(const Recommendation& recommendation);
    // The time that is left.
    void UpdateView();
    void Unload();

private:
    void ShowDescriptionOf(const AbstractKit* kit);

    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _descriptionLabel = nullptr;
    Engine::UIText* _priceLabel = nullptr;
    Engine::UIText* _oldPriceLabel = nullptr;
    Engine::Graphic* _backImage = nullptr; // in the product's own colour
    AsynchronousImage* _picture = nullptr;
    KitContentView* _kitContentView = nullptr;
    Engine::SceneObject* _profitGroup = nullptr;
    Engine::UIText* _profitLabel = nullptr;
    Engine::SceneObject* _limitedOfferGroup = nullptr;
    Engine::UIText* _timerLabel = nullptr;
    ShopDecoratorContainer* _bonuses = nullptr;
    Engine::SceneObject* _freeMark = nullptr; // on what only has to be taken
    Engine::UIText* _freeLabel = nullptr;     // its word

    const AbstractKit* _kit = nullptr;
    Engine::Function<int()> _timeLeft; // seconds
    int _shownTime = -1;
};

// Names something from the shop, another thing each time that it is shown and every few seconds.
class OfferBannerManager : public AbstractBanner {
    REFLECTED(OfferBannerManager)

public:
    BannerPriority GetPriority() const override;

protected:
    void OnTurn(bool isShown) override;
    void OnDataChanged() override;
    void OnParentUpdate() override;
    void OnClick() override;

private:
    bool IsPeriodicReward() const;
    bool IsPeriodicRewardReady() const;
    bool IsLeft() const; // for something else on the screen
    // What the card should show as things stand now.
    std::optional<Recommendation> Wanted() const;
    bool IsSwitching() const; // from one to the next
    void ShowNext();
    void UpdateCard();
    void StartTime();

    BannerItemView* _bannerItemView = nullptr;
    CustomCanvasGroup* _bannerItemVeiwCanvasGroup = nullptr;
    Data::PPID _periodicRewardProductId; // comes first, until the player has claimed it a few times

    mutable RecommendationLogic _logic{&RecommendationLogic::Offers};
    std::optional<Recommendation> _shown; // a press takes it
    // After a claim the reward's card tells for a while when the next one comes, and to keys until they have led on: a
    // press too many finds no offer there.
    bool _isKept = false;
    double _switchTime = 0;
};

// Reminds the player that his account isn't linked with an e-mail address yet.
class VostrelinIdBannerView : public Engine::Component {
    REFLECTED(VostrelinIdBannerView)

public:
    void Enable() const;

private:
    Engine::UIText* _rewardLabel = nullptr;
    std::string _rewardFormatString; // key, with a place for the reward
};

// Names a weapon, a module or a node of the VIP shop that the player can afford, or that his account has no address.
// Each time that it is shown, something else.
class UpgradeRecommendationBanner : public AbstractBanner {
    REFLECTED(UpgradeRecommendationBanner)

public:
    BannerPriority GetPriority() const override;

protected:
    void OnTurn(bool isShown) override;
    void OnParentUpdate() override;
    void OnClick() override;

private:
    void ShowRecommendation(const Recommendation& recommendation);
    void ShowGear(const Recommendation& recommendation) const;
    void Tell(std::string_view event) const;

    Engine::UIText* _caption = nullptr;
    Engine::UIText* _priceLabel = nullptr;
    Engine::UIText* _readyToLabel = nullptr;
    Engine::UIText* _descriptionLabel = nullptr; // why it is worth it
    LoadoutPicture* _picture = nullptr;
    KitContentView* _kitContentView = nullptr; // of a VIP node
    StaticRenderView* _moduleView = nullptr;
    Engine::UIImage* _weaponClassImage = nullptr; // that the module is for
    Engine::SceneObject* _defaultView = nullptr;  // of all these
    VostrelinIdBannerView* _vostrelinIdView = nullptr;

    mutable RecommendationLogic _logic{&RecommendationLogic::Gear};
    std::optional<Recommendation> _shown;
};

} // namespace Game::UI
