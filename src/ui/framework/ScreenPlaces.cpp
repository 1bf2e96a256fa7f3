#include "ui/framework/ScreenPlaces.h"

#include "engine/reflect/Reflect.h"
#include "ui/framework/AbstractScreen.h"

namespace Game::UI {

REFLECT(ScreenPlace, Engine::NoBase, FIELD(node), FIELD(layout), FIELD(screen, Engine::NoContent))
// In the order in which they hear of the clan.
REFLECT(ScreenPlaces, Engine::NoBase, FIELD(startScreen), FIELD(shopScreen), FIELD(optionsScreen), FIELD(creditsScreen),
        FIELD(kitOpeningScreen), FIELD(gameScreen), FIELD(intelScreen), FIELD(matchmakingScreen),
        FIELD(profileScreenRatingVersion), FIELD(friendsScreen), FIELD(gameInfoScreen), FIELD(gameResultScreen),
        FIELD(battleRoyaleResultScreen), FIELD(feedbackScreen), FIELD(questsScreen), FIELD(videoPlayerScreen),
        FIELD(fakeGameResultScreenRatingVersion), FIELD(clanScreen), FIELD(emptyClanScreen), FIELD(clanShopScreen),
        FIELD(clanPassScreen), FIELD(clanSettingsScreen), FIELD(kitRewardsPreviewScreen),
        FIELD(randomCollectibleWeaponRewardPreviewScreen), FIELD(randomOutfitPreviewScreen), FIELD(randomKitScreen),
        FIELD(zombieModeScreen), FIELD(zombieModeQuestsScreen), FIELD(zombieModeResultScreen),
        FIELD(zombieModeRatingsScreen), FIELD(tournamentScreen), FIELD(equipmentScreen), FIELD(weaponsScreen),
        FIELD(abilitiesScreen), FIELD(weaponSkinScreen), FIELD(collectibleWeaponScreen), FIELD(operatorSkinScreen),
        FIELD(operatorsScreen), FIELD(emotionsScreen), FIELD(hatsScreen), FIELD(weaponModulesScreen),
        FIELD(battlePassScreen), FIELD(inboxMessagesScreen), FIELD(competitionScreen), FIELD(ratingTableScreen),
        FIELD(vipShopScreen), FIELD(vipShopInfoScreen), FIELD(eventScreen), FIELD(gachaScreen), FIELD(talentsScreen),
        FIELD(rewardSquareScreen), FIELD(rewardSquareSpecialScreen))

std::vector<ScreenPlace*> ScreenPlaces::All() {
    std::vector<ScreenPlace*> places;
    StaticType.ForEachField([&](const Engine::Field& field) {
        auto* place = static_cast<ScreenPlace*>(field.In(this));
        if (place->node.IsValidValue())
            places.push_back(place);
    });
    return places;
}

} // namespace Game::UI
