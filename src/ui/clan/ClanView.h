#pragma once

#include "ui/clan/ClanRows.h"

#include <string_view>
#include <vector>

namespace Game::UI {

class ClanFlagView;
class CustomCanvasGroup;
class InfiniteScrollContent;
class PinnedItemView;

// A clan with its rules and members. Of the player's own clan it is also the way to all that clans do.
class ClanView : public Engine::Component {
    REFLECTED(ClanView)

public:
    // One that invited the player is joined by accepting.
    void SetData(const Meta::ClanInfo& clanInfo, bool isMyClan, bool byRespond);
    void ShowFirstMembers();
    void UpdateView();
    void Disable();
    void UpdateAlerts();

    // Whether he may change anything about his clan.
    static bool HasPermissionForSettings();

    void Awake() override;

private:
    std::string_view Obstacle() const; // the text that says why he can't join; empty if he can
    void ShowButtons();
    void ShowMembers();
    void OnMinRatingButtonClick();

    Engine::Button* _clanMissionsButton = nullptr;
    Engine::Button* _clanShopButton = nullptr;
    Engine::Button* _clanPassButton = nullptr;
    Engine::Button* _clanSettingsButton = nullptr;
    Engine::Button* _leaveClanButton = nullptr;
    Engine::Button* _inviteToClanButton = nullptr;
    Engine::Button* _joinClanButton = nullptr;
    Engine::Button* _minRatingButton = nullptr;
    Engine::Button* _privateButton = nullptr;
    Engine::Button* _clanPointsButton = nullptr;
    Engine::Button* _clanMissionDoublersButton = nullptr;
    CustomCanvasGroup* _clanMissionsAlert = nullptr;
    CustomCanvasGroup* _clanPassAlert = nullptr;
    ClanFlagView* _flagView = nullptr;
    Engine::UIImage* _countryFlagIcon = nullptr;
    Engine::UIText* _countryLabel = nullptr;
    Engine::UIImage* _clanIconImage = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _clanPointsLabel = nullptr;
    Engine::UIText* _clanPointDoublersLabel = nullptr;
    Engine::UIText* _clanMessageLabel = nullptr;
    Engine::UIText* _membersCountLabel = nullptr;
    RatingLabel* _minRating = nullptr;
    InfiniteScrollContent* _clanMembersScrollContent = nullptr;
    PinnedItemView* _helperView = nullptr; // the player's own row

    Meta::ClanInfo _clanInfo;
    bool _isMyClan = false, _byRespond = false;
};

} // namespace Game::UI
