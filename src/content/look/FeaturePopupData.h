#pragma once

#include "content/look/AnnouncementParagraph.h"
#include "content/look/RenderDisplayData.h"

namespace Game::UI {

// What a popup tells of something new: a hero, a weapon, an event, a sale.
struct FeaturePopupData {
    REFLECTED_RECORD(FeaturePopupData)

    enum class ViewType : std::uint8_t {
        None = 0,
        Hero = 1,
        Image = 2,
        AssetReferenceBackground = 3,
        HeroAndAssetBackground = 4
    };

    bool ShowsHero() const { return viewType == ViewType::Hero || viewType == ViewType::HeroAndAssetBackground; }

    ViewType viewType = ViewType::None;
    Engine::AssetReference image;
    Engine::Vector2 imageSize;
    Engine::Vector2 imagePosition;
    RenderCharacterDisplayData characterDisplayData;
    ERenderSceneType renderSceneType = ERenderSceneType::Dynamic_FeaturePopup;
    Engine::AssetReference assetReferenceBackground;
    Data::HeroId heroId;
    std::string title;
    std::string subtitle;
    std::string description;
    std::vector<AnnouncementParagraph> paragraphs; // where the popup has no place for a description
    std::string timerLabel;                        // a format for the time left; empty for the usual one
    bool showButton = false;
    std::string buttonText;
    Engine::Action<> onButtonClick; // given by the game itself
};

} // namespace Game::UI
