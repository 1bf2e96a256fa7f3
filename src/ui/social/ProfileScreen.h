#pragma once

#include "ui/framework/AbstractScreenTab.h"

namespace Engine {
class Button;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class AvatarFrameView;
class CountryPicker;
class CustomCanvasGroup;

// Who the player is, and what he has done.
class ProfileScreen : public AbstractScreen {
    REFLECTED(ProfileScreen)

public:
    void MandatoryInit() override;

private:
    Engine::Button* _accountButton = nullptr; // leads to the link with an e-mail address
};

// All that matters on one page. From here the player changes his name, avatar and country.
class ProfileInfoTab : public AbstractScreenTab {
    REFLECTED(ProfileInfoTab)

public:
    struct ProfileInfoBestWeaponData {
        REFLECTED_RECORD(ProfileInfoBestWeaponData)

        // With which the player has killed most; of equal ones the later.
        static const ProfileInfoBestWeaponData& Best(const std::vector<ProfileInfoBestWeaponData>& weapons);

        Data::WeaponClass weaponClass;
        std::string localizationKey; // with a place for the kills per death
        Engine::Sprite* weaponClassSprite = nullptr;
    };

    static void CopyPublicId();
    static void ChangeCountry(const std::string& code, const Engine::Action<>& done = {});

    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void OnDataChanged() override;
    void OnAlertsChanged() override;

private:
    void UpdatePlayer();
    void UpdateClan();
    void UpdateCountry();
    void UpdateFigures();
    void UpdateBestWeapon();
    void UpdateRatingInfo();
    static void OpenClan();

    Engine::UIImage* _avatarImage = nullptr;
    AvatarFrameView* _avatarFrame = nullptr;
    Engine::Button* _framesButton = nullptr;              // shows how its frame grows
    CustomCanvasGroup* _avatarAlertCanvasGroup = nullptr; // some avatar is new
    Engine::Button* _changeAvatarButton = nullptr;
    Engine::Button* _playerNameButton = nullptr;
    Engine::Button* _copyPublicIdButton = nullptr;
    Engine::UIText* _playerNameLabel = nullptr;
    Engine::UIText* _publicIdLabel = nullptr;
    Engine::UIImage* _countryImage = nullptr;
    Engine::UIText* _countryLabel = nullptr;
    Engine::Button* _countryButton = nullptr;
    CountryPicker* _countryPicker = nullptr;
    Engine::UIText* _clanLabel = nullptr;
    Engine::UIImage* _clanImage = nullptr;
    Engine::UIImage* _levelCircle = nullptr; // filled with the way to the next level
    Engine::UIText* _levelLabel = nullptr;
    Engine::UIText* _killrateValueLabel = nullptr;
    Engine::UIText* _totalKillsLabel = nullptr;
    Engine::UIText* _winrateLabel = nullptr;
    Engine::UIImage* _winrateBar = nullptr;
    Engine::UIText* _totalWinsLabel = nullptr;
    Engine::UIImage* _bestWeaponImage = nullptr;
    Engine::UIText* _bestWeaponKillrateLabel = nullptr;
    std::vector<ProfileInfoBestWeaponData> _weaponBestWeaponData;
    Engine::UIImage* _metalImage = nullptr; // behind the division's badge
    Engine::UIImage* _divisionImage = nullptr;
    Engine::UIText* _currentRatingLabel = nullptr;
    Engine::UIText* _divisionNameLabel = nullptr;
    Engine::UIText* _positionInRatingLabel = nullptr;
    Engine::Button* _ratingGroupButton = nullptr;
    Engine::Button* _clanGroupButton = nullptr;
};

} // namespace Game::UI
