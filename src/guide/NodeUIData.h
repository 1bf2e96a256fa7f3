#pragma once

#include "account/RatingReward.h"
#include "content/look/ShopButtonLook.h"
#include "engine/assets/ConfigAsset.h"
#include "guide/Ambience.h"

#include <string>
#include <vector>

namespace Game {

// The class that is called so in configuration, "Game.UI.ShopScreen"; null when there is none.
const Engine::Type* FindTypeByDottedName(std::string_view name);

// What the interface shows around a place of the menus: a screen or a tab.
class AbstractNodeUIData : public Engine::ConfigAsset {
    REFLECTED(AbstractNodeUIData)

public:
    const std::string& NameLocalizationKey() const { return _nameLocalizationKey; }
    bool ShowPlayButton() const { return _showPlayButton; }
    bool IsFriendsButtonInteractable() const { return _isFriendsButtonInteractable; }
    bool ShowShopButton() const { return _showShopButton; }
    // The interface's usual ones where the place names none.
    const std::vector<UI::ShopTabType>& InteractableShopButtons() const;
    UI::ShopVipState ShopButtonVipState() const { return _shopButtonVipState; }
    bool ShopButtonWide() const { return _shopButtonWide; }
    bool CanShowShopButtonWideEvent() const { return _canShowShopButtonWideEvent; }
    bool ShowShopButtonEventTimer() const { return _canShowShopButtonWideEvent && _showShopButtonEventTimer; }
    bool ShowSafeZoneGradients() const { return _showSafeZoneGradients; }
    // Only with a connection to the meta server.
    bool OnlineOnly() const { return _onlineOnly; }

protected:
    AbstractNodeUIData() = default;

private:
    std::string _nameLocalizationKey;
    bool _showPlayButton = true;
    bool _isFriendsButtonInteractable = true;
    bool _showShopButton = true;
    std::vector<UI::ShopTabType> _interactableShopButtons;
    UI::ShopVipState _shopButtonVipState = UI::ShopVipState::Disabled;
    bool _shopButtonWide = false;
    bool _canShowShopButtonWideEvent = false;
    bool _showShopButtonEventTimer = false;
    bool _showSafeZoneGradients = false;
    bool _onlineOnly = false;
};

// The same for a tab of a screen.
class TabData : public AbstractNodeUIData {
    REFLECTED(TabData)
};

// How a screen looks and sounds, and who may open it.
class ScreenData : public AbstractNodeUIData {
    REFLECTED(ScreenData)

public:
    // The class of the screen; null when there is none of that name.
    const Engine::Type* ScreenType() const { return FindTypeByDottedName(_screenTypeName); }
    const std::string& ScreenNameLocalizationKey() const { return _screenNameLocalizationKey; }
    bool MultitouchEnabled() const { return _multitouchEnabled; }
    // Also while the player's squad waits for a match.
    bool AvailableWhenPlayerReady() const { return _availableWhenPlayerReady; }
    // The reward of the rating road that opens the screen, and the rating for it.
    RatingReward::UnlockableScreen UnlockableScreenType() const { return _unlockableScreenType; }
    int MinPlayerProgression() const;
    // The level that the player needs besides.
    int MinPlayerLevel() const;
    bool IsAvailableByPlayerProgression() const;
    // Also as long as this client doesn't know the screen's class.
    bool UnderConstruction() const { return _underConstruction || (!_screenTypeName.empty() && !ScreenType()); }
    const std::vector<TabData*>& TabsData() const { return _tabsData; }
    bool TabOnlineOnly(int tabIndex) const;
    UI::BackgroundEffect FxBackgroundType() const { return _fxBackgroundType; }
    UI::AmbientMusic AmbientPlayerType() const { return _ambientPlayerType; }
    float AmbientStartDelay() const { return _ambientStartDelay; }
    float AmbientStopDelay() const { return _ambientStopDelay; }

private:
    std::string _screenTypeName; // "Game.UI.ShopScreen"
    std::string _screenNameLocalizationKey;
    bool _multitouchEnabled = false;
    bool _availableWhenPlayerReady = false;
    RatingReward::UnlockableScreen _unlockableScreenType = RatingReward::UnlockableScreen::None;
    bool _underConstruction = false;
    std::vector<TabData*> _tabsData;
    UI::BackgroundEffect _fxBackgroundType = UI::BackgroundEffect::None;
    UI::AmbientMusic _ambientPlayerType = UI::AmbientMusic::MenuMusic;
    float _ambientStartDelay = 0.5f; // seconds
    float _ambientStopDelay = 0.5f;  // seconds
};

} // namespace Game
