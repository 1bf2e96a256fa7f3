#pragma once

#include "progression/teasers/TeasersConfig.h"
#include "ui/banners/BannerRotation.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

// Makes the player curious about a part of the game that he doesn't use yet, and leads there. After a while about
// another one.
class TeaserBanner : public AbstractBanner {
    REFLECTED(TeaserBanner)

public:
    using TeaserData = TeasersConfig::TeaserData;

    BannerPriority GetPriority() const override;

protected:
    void OnTurn(bool isShown) override;
    void OnParentUpdate() override;
    void OnClick() override;
    void OnDataChanged() override;

private:
    void TurnTeaser();
    bool IsTeaserOver() const;
    const TeaserData* GetNewTeaser() const;
    void UpdateView();
    static void TrySwitchScreen(const TeaserData& teaser);

    Engine::UIText* _caption = nullptr;
    Engine::UIText* _bottomCaption = nullptr;
    Engine::UIImage* _view = nullptr;
    Engine::UIText* _descriptionLabel = nullptr;

    const TeaserData* _teaser = nullptr;
    double _shownSince = 0; // game time
};

} // namespace Game::UI
