#pragma once

#include "ui/banners/BannerRotationConfig.h"
#include "ui/widgets/layout/Aligners.h"

#include <memory>
#include <optional>

namespace Engine {
class Button;
}

namespace Game {
class Price;
}

namespace Game::UI {

// A banner that the player can press while it is shown.
class AbstractBanner : public BannerView {
    REFLECTED(AbstractBanner)

protected:
    AbstractBanner() = default;

    void OnInit(IViewRoot* topParent) override;
    virtual void OnClick() {}
    // To analytics: that it was shown or pressed, and what it costs, if anything.
    static void TellRecommendation(std::string_view event, std::string_view type, const std::optional<Price>& price,
                                   int itemId);

private:
    Engine::Button* _button = nullptr;
};

// A place of a screen where banners take turns, those of the highest priority first.
class BannerSlot : public Engine::Component {
    REFLECTED(BannerSlot)

public:
    enum class SlotType : std::uint8_t { RightTop = 0, LeftTop = 1, LeftBottom = 2 };

    SlotType Type() const { return _slotType; }
    // Null while it has none.
    const BannerView* Shown() const { return _currentBanner && _currentBanner->IsEnabled() ? _currentBanner : nullptr; }
    // Hides the present one unless it is among these, before another slot shows it.
    void GiveAway(const std::vector<BannerView*>& kept);
    // Begins with the first one, unless the player is about to press the present one.
    void SetBanners(const std::vector<BannerView*>& banners);
    void SetActive(bool isShown);
    // The next one when the time of this one is over. It begins anew when the player leaves it: he may come back.
    void TryShowNext();

private:
    bool IsTurnOver() const;
    void ShowNext();

    SlotType _slotType = SlotType::RightTop;

    std::vector<BannerView*> _banners;
    std::size_t _nextIndex = 0;
    BannerView* _currentBanner = nullptr;
    double _bannerSwitchoverTime = 0;
};

// Makes the banners of its configuration, and hands those that have something to say to the screen's slots.
class BannerRotationController : public AbstractScreenView {
    REFLECTED(BannerRotationController)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentUpdate() override;
    void OnParentDisable() override;
    void OnDataChanged() override { FullUpdate(); }

private:
    struct Pool {
        BannerRotationSystem::BannerBehavioralStrategy strategy{};
        std::vector<BannerView*> banners;
    };

    void FullUpdate();
    void LightHero(float share);

    BannerRotationSystem::BannerRotationConfig* _config = nullptr;
    std::vector<BannerSlot*> _bannerSlots;

    std::vector<Pool> _bannerPools;
    Engine::Color _leftLight, _rightLight;
};

} // namespace Game::UI
