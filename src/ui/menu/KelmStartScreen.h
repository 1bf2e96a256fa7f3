#pragma once

#include "ui/framework/AbstractScreen.h"

namespace Engine {
class Button;
class CanvasGroup;
class UIText;
} // namespace Engine

namespace Game::UI {

class CharacterAbilitiesView;
class CharactersRenderView;
class ClickableAvatarView;
class ClickableNameView;
class FillBar;
class LoadoutPreset;
class LoadoutPresetsGroup;
class LocalizationText;

// Where the player begins: from here he goes into a match, and back here he comes. It shows who he is and lets him
// choose with whom he goes.
class KelmStartScreen : public AbstractScreen, public Engine::IPagesToEmpty {
    REFLECTED(KelmStartScreen)

public:
    void Init() override;
    void Preload(int tabIndex, int dataId) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    void OnDataChanged() override;
    bool IsWayBack(const AbstractScreenTab*) const override { return true; }
    // Online matches need a login.
    bool ShowPlayButton() const override;
    void OnPlayButtonClicked() override;
    void OnHomeButtonClicked() override;
    void OnBackButtonClicked() override { OnHomeButtonClicked(); }
    // Whoever comes from a reward takes the next one before he plays.
    Engine::Selectable* NextToEmpty() const override;

private:
    void UpdatePlayerInfo();
    void ShowActivePreset(bool keepsTab = false);
    // As he goes into the match: in his clothes, with the first weapon of the loadout.
    void UpdateHeroView(Data::HeroId hero, int preset, bool keepsTab = false);
    void SaveActivePreset();
    void OnPresetClick(LoadoutPreset& preset);
    void OnTrainingButtonClick();
    void OnSettingsButtonClick();

    CharactersRenderView* _characterView = nullptr;
    Engine::UIText* _heroNameLabel = nullptr;
    Engine::UIText* _heroDescriptionLabel = nullptr;
    CharacterAbilitiesView* _abilitiesView = nullptr;
    Engine::Button* _playerIdButton = nullptr; // copies it
    Engine::UIText* _playerIdLabel = nullptr;
    ClickableAvatarView* _avatarView = nullptr;
    ClickableNameView* _nameView = nullptr;
    Engine::UIText* _levelLabel = nullptr;
    FillBar* _levelBar = nullptr; // on the way to the next one
    Engine::Button* _settingsButton = nullptr;
    Engine::Button* _tutorialButton = nullptr;
    Engine::Button* _trainingButton = nullptr;
    Data::LevelId _trainingLevelId;               // that it leads to; without one to the choice of all
    LocalizationText* _trainingLabel = nullptr;   // says in a squad that he goes without it
    Engine::Button* _offlinePlayButton = nullptr; // the same, large, while matches against people can't be played
    Engine::SceneObject* _clanButton = nullptr;   // as the squad's, only with a connection
    Engine::SceneObject* _offlineNotice = nullptr;
    LocalizationText* _offlineLabel = nullptr;
    std::vector<Engine::CanvasGroup*> _serverOffers; // what can only be had from a server; dim without one
    LoadoutPresetsGroup* _presetsGroup = nullptr;

    int _savedPreset = -1;         // as the server knows it
    bool _comesFromReward = false; // until something is selected
};

} // namespace Game::UI
