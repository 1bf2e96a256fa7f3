#pragma once

#include "config/ids/Ids.h"

#include <string>
#include <vector>

namespace Game::UI {

class AbstractScreen;

// Where a screen stands. Its objects are made from its layout when somebody first goes there, for all of them at once
// would keep the player waiting at the start.
struct ScreenPlace {
    REFLECTED_RECORD(ScreenPlace)

    Data::UINavigationNodeId node;
    std::string layout;               // the path of its template
    AbstractScreen* screen = nullptr; // once it is made
    bool isFormer = false;            // it is as somebody has left it who doesn't play any more
};

// All screens, as the scene tells where each stands. Only the manager's own files include this, so that a new screen
// rebuilds no more than these.
struct ScreenPlaces {
    REFLECTED_RECORD(ScreenPlaces)

    ScreenPlace startScreen;
    ScreenPlace shopScreen;
    ScreenPlace optionsScreen;
    ScreenPlace creditsScreen;
    ScreenPlace kitOpeningScreen;
    ScreenPlace gameScreen;
    ScreenPlace intelScreen;
    ScreenPlace matchmakingScreen;
    ScreenPlace profileScreenRatingVersion;
    ScreenPlace friendsScreen;
    ScreenPlace gameInfoScreen;
    ScreenPlace gameResultScreen;
    ScreenPlace battleRoyaleResultScreen;
    ScreenPlace feedbackScreen;
    ScreenPlace questsScreen;
    ScreenPlace videoPlayerScreen;
    ScreenPlace fakeGameResultScreenRatingVersion;
    ScreenPlace clanScreen;
    ScreenPlace emptyClanScreen;
    ScreenPlace clanShopScreen;
    ScreenPlace clanPassScreen;
    ScreenPlace clanSettingsScreen;
    ScreenPlace kitRewardsPreviewScreen;
    ScreenPlace randomCollectibleWeaponRewardPreviewScreen;
    ScreenPlace randomOutfitPreviewScreen;
    ScreenPlace randomKitScreen;
    ScreenPlace zombieModeScreen;
    ScreenPlace zombieModeQuestsScreen;
    ScreenPlace zombieModeResultScreen;
    ScreenPlace zombieModeRatingsScreen;
    ScreenPlace tournamentScreen;
    ScreenPlace equipmentScreen;
    ScreenPlace weaponsScreen;
    ScreenPlace abilitiesScreen;
    ScreenPlace weaponSkinScreen;
    ScreenPlace collectibleWeaponScreen;
    ScreenPlace operatorSkinScreen;
    ScreenPlace operatorsScreen;
    ScreenPlace emotionsScreen;
    ScreenPlace hatsScreen;
    ScreenPlace weaponModulesScreen;
    ScreenPlace battlePassScreen;
    ScreenPlace inboxMessagesScreen;
    ScreenPlace competitionScreen;
    ScreenPlace ratingTableScreen;
    ScreenPlace vipShopScreen;
    ScreenPlace vipShopInfoScreen;
    ScreenPlace eventScreen;
    ScreenPlace gachaScreen;
    ScreenPlace talentsScreen;
    ScreenPlace rewardSquareScreen;
    ScreenPlace rewardSquareSpecialScreen;

    // Those that the scene has, in the order of the field list.
    std::vector<ScreenPlace*> All();
};

} // namespace Game::UI
