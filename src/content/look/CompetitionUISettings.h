#pragma once

#include "content/look/CurrencyVisualsData.h"
#include "engine/math/Vector.h"

namespace Engine {
class Font;
}

namespace Game {
class AbstractCompetitionData;
}

namespace Game::UI {

class AsynchronousParallax;

// How the banner of a competition looks. Places are anchored, sizes and places in the interface's units.
class BannerUISettings : public Engine::ConfigAsset {
    REFLECTED(BannerUISettings)

public:
    Engine::AssetReference backgroundImageAssetReference;
    Engine::AssetReference miniBackgroundImageAssetReference; // of the small one
    std::string nameLocKey;
    Engine::Font* nameFont = nullptr;
    int nameFontSize = 0;
    Engine::Vector2 titlePosition;
    Engine::Vector2 titleRectSize;
    Engine::Color nameColor = Engine::Color::White();
    Engine::Color blankBackgroundColor = Engine::Color::White();
    Engine::Vector2 indicatorAnchoredPosition;
    Engine::Vector2 miniIndicatorAnchoredPosition;
    Engine::Vector2 readyLabelPosition;
    Engine::Vector2 miniReadyLabelPosition;
};

// How a competition looks, and all that is said of it.
class CompetitionUISettings : public Engine::ConfigAsset {
    REFLECTED(CompetitionUISettings)

public:
    std::string NameString() const;
    std::string MainRewardString() const;
    std::string ExtraRewardString() const;
    std::string CompetitionInfoString() const; // a format for the code of the gold colour
    std::string CompetitionDescriptionString() const;
    std::string TipsPopupString() const;
    std::string PopupButtonLabel() const;
    std::string PopupResultButtonLabel() const;
    std::string PopupSubtitle() const;
    std::string PopupResultSubtitle() const;
    std::string PopupDescription() const;
    std::string PopupResultDescription() const; // a format for the place

    const Engine::Color& GeneralColor() const { return _generalColor; }
    const Engine::AssetReference& BgReference() const { return _bgReference; }
    const Engine::Color& BgColor() const { return _bgColor; }
    CurrencyVisualsData* CustomCurrencyVisuals() const { return _currencyVisuals; } // of its points

    struct PlayButtonInfo {
        std::string label;
        bool showIcon = false;
        bool isCancel = false;
    };
    // Whoever left a running match goes back to it. The screen of competitions defines it.
    static PlayButtonInfo GetPlayButtonInfo(const AbstractCompetitionData& competition);

    AsynchronousParallax* popupParallax = nullptr;
    Engine::AssetReference nameAssetReference; // a picture in place of the name
    Engine::AssetReference backgroundImageAssetReference;
    Engine::AssetReference iconImageAssetReference;
    Engine::AssetReference rewardIconImageAssetReference; // of its points
    Engine::Sprite* playButtonIconSprite = nullptr;
    BannerUISettings* bannerUISettings = nullptr;

private:
    std::string _nameLocalizationKey;
    std::string _mainRewardLocalizationKey;
    std::string _extraRewardLocalizationKey;
    std::string _competitionInfoLocalizationKey;
    std::string _competitionDescriptionLocalizationKey;
    Engine::Color _generalColor = Engine::Color::White();
    Engine::AssetReference _bgReference;
    Engine::Color _bgColor = Engine::Color::White();
    CurrencyVisualsData* _currencyVisuals = nullptr;
    std::string _popupButtonLabelLocalizationKey;
    std::string _popupResultButtonLabelLocalizationKey;
    std::string _popupSubtitleLocalizationKey;
    std::string _popupResultSubtitleLocalizationKey;
    std::string _popupDescriptionLocalizationKey;
    std::string _popupResultDescriptionLocalizationKey;
    std::string _tipsPopupLocalizationKey;
};

} // namespace Game::UI
