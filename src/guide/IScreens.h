#pragma once

#include "config/ids/Ids.h"
#include "content/ShopTab.h"
#include "guide/ISessionScreens.h"

#include <string>
#include <vector>

namespace Meta {
struct TournamentMatch;
}

namespace Game {

class HeroData;
class IPopups;
class KitReward;
class ProductPlacement;
class RewardDoublerSettings;
class WeaponData;

namespace UI {
class AbstractScreen;
struct KitOpeningVisual;
} // namespace UI

// The interface as the rules know it: what they ask of it, and where they lead the player. UIManager is it.
class IScreens : public ISessionScreens {
public:
    // Null where nobody looks, as on a battle server.
    static IScreens* Current();

    virtual IPopups& Popups() const = 0;

    virtual bool IsBusy() const = 0;
    virtual bool IsAtHome() const = 0; // on the start screen
    virtual bool IsSideMenuOpen() const = 0;
    virtual UI::AbstractScreen* CurrentScreen() const = 0;
    virtual std::string CurrentScreenName() const = 0;
    virtual Data::UINavigationNodeId FriendsScreenNodeId() const = 0;

    // Runs the action if the meta connection allows it, and else says so. Without a meta server it always runs; the
    // test mode may have an action of its own.
    static void ProcessAfterConnectionCheck(const Engine::Action<>& successCallback,
                                            const Engine::Action<>& testModeSuccessCallback, bool checkByUseless);
    // True, with a message, when nobody is logged in.
    bool TryToShowConnectionWarning();
    virtual void ShowScreenNotAvailable(const std::string& screenNameKey, int minPlayerProgression) = 0;
    using ISessionScreens::ShowUpdateGameDialog;
    virtual void ShowUpdateGameDialog(bool requiredToPlayOnline) = 0;

    virtual void ActivateShopScreen(UI::ShopTab tab, int dataId = -1, bool skipOffer = false) = 0;
    virtual void ActivateKitOpeningScreen(const UI::KitOpeningVisual& visual, const std::vector<KitReward>& rewards,
                                          const Engine::Action<>& callback,
                                          const RewardDoublerSettings* doubler = nullptr) = 0;
    virtual void ActivateKitOpeningScreen(const ProductPlacement& product, const std::vector<KitReward>& rewards,
                                          const Engine::Action<>& callback,
                                          const RewardDoublerSettings* doubler = nullptr) = 0;
    virtual void ActivateOperatorsScreen(int presetIndex, const HeroData* recommended = nullptr,
                                         const Meta::TournamentMatch* tournament = nullptr) = 0;
    virtual void ActivateWeaponsScreen(int presetIndex, bool isSecondary = false,
                                       const WeaponData* recommended = nullptr,
                                       const Meta::TournamentMatch* tournament = nullptr) = 0;
    virtual void ActivateZombieModeScreen(bool isReturn) = 0;
};

} // namespace Game
