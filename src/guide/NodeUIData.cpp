/*
 * Answers what a screen or tab offers and what the player needs to open it. The requirements
 * follow from the screen's _unlockableScreenType: the rating comes from the rating progression and
 * the level from the player progression, each with 0 for no requirement. It also resolves the
 * dotted type names of the configuration to reflected types.
 */
#include "guide/NodeUIData.h"

#include "account/Account.h"
#include "content/look/UIConfig.h"
#include "engine/reflect/Reflect.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/RatingProgressionConfig.h"

namespace Game {

REFLECT(AbstractNodeUIData, Engine::ConfigAsset, FIELD(_nameLocalizationKey), FIELD(_showPlayButton),
        FIELD(_isFriendsButtonInteractable, Engine::NoPatch), FIELD(_showShopButton), FIELD(_interactableShopButtons),
        FIELD(_shopButtonVipState), FIELD(_shopButtonWide), FIELD(_canShowShopButtonWideEvent),
        FIELD(_showShopButtonEventTimer), FIELD(_showSafeZoneGradients), FIELD(_onlineOnly))
REFLECT(TabData, AbstractNodeUIData)
REFLECT(ScreenData, AbstractNodeUIData, FIELD(_screenTypeName), FIELD(_screenNameLocalizationKey),
        FIELD(_multitouchEnabled), FIELD(_availableWhenPlayerReady), FIELD(_unlockableScreenType),
        FIELD(_underConstruction), FIELD(_tabsData), FIELD(_fxBackgroundType), FIELD(_ambientPlayerType),
        FIELD(_ambientStartDelay), FIELD(_ambientStopDelay))

const Engine::Type* FindTypeByDottedName(std::string_view name) {
    // One dot becomes two colons, so "Game.UI.AdsAlert" is looked up as "Game::UI::AdsAlert".
    std::string cppName;
    for (const char letter : name)
        if (letter == '.')
            cppName += "::";
        else
            cppName += letter;
    return Engine::Type::Find(cppName);
}

const std::vector<UI::ShopTabType>& AbstractNodeUIData::InteractableShopButtons() const {
    // An empty list means the default one, so it can't be used to make no button interactable. The
    // result is a reference to the list of this object or of UIConfig, not a copy.
    return _interactableShopButtons.empty() ? UIConfig::Instance().defaultInteractableShopButtons
                                            : _interactableShopButtons;
}

int ScreenData::MinPlayerProgression() const {
    return _unlockableScreenType == RatingReward::UnlockableScreen::None
               ? 0
               : RatingProgressionConfig::Instance().GetRequiredRatingForScreen(_unlockableScreenType);
}

int ScreenData::MinPlayerLevel() const {
    // Only the equipment screen asks for a level. IsAvailableByPlayerProgression doesn't look at
    // it, so callers have to check it separately.
    return _unlockableScreenType == RatingReward::UnlockableScreen::Equipment
               ? PlayerProgressionConfig::Instance().MinLevelForLoadout()
               : 0;
}

bool ScreenData::IsAvailableByPlayerProgression() const {
    // A screen without an unlock passes before the account is asked. Reaching exactly the required
    // rating is enough.
    return _unlockableScreenType == RatingReward::UnlockableScreen::None ||
           Account::Instance().MaxReachedRating() >= MinPlayerProgression();
}

bool ScreenData::TabOnlineOnly(int tabIndex) const {
    const auto index = static_cast<std::size_t>(tabIndex);
    // A bad index or an empty entry gives false. With three tabs, 0 to 2 are looked up, while 3
    // and -1 are turned down before the list is read.
    return tabIndex >= 0 && index < _tabsData.size() && _tabsData[index] && _tabsData[index]->OnlineOnly();
}

} // namespace Game
