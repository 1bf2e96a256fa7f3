/*
 * Runs the home screen: hero and loadout, player info, and the ways into a match or training.
 * Enable and OnDataChanged draw everything from the account, while UpdateScreen keeps swapping
 * what depends on the login, such as the play and training buttons. A loadout picked here changes
 * the account at once but goes to the server only in Disable, by comparison with the one noted in
 * Enable. After a reward the screen also points to the next thing to collect, until something is
 * selected.
 */
#include "ui/menu/KelmStartScreen.h"

#include "account/LoadoutActions.h"
#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "content/heroes/HeroData.h"
#include "core/startup/LaunchParams.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/Announcements.h"
#include "meta/ServerConnection.h"
#include "meta/messages/LoadoutMessages.h"
#include "platform/QORVManager.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/passes/PassInfo.h"
#include "progression/schedule/SchedulableAction.h"
#include "session/ClientManager.h"
#include "social/Group.h"
#include "ui/banners/BannerRotation.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/CharacterAbilitiesView.h"
#include "ui/loadout/HeroLook.h"
#include "ui/loadout/LoadoutPresets.h"
#include "ui/menu/ChangeAvatarPopup.h"
#include "ui/menu/TutorialPopup.h"
#include "ui/passes/BattlePassButton.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderViews.h"
#include "ui/shop/KitOpeningScreen.h"
#include "ui/shop/MarathonPopupMessage.h"
#include "ui/social/ProfileScreen.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/images/ClickableViews.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

REFLECT(KelmStartScreen, AbstractScreen, FIELD(_characterView), FIELD(_heroNameLabel), FIELD(_heroDescriptionLabel),
        FIELD(_abilitiesView), FIELD(_playerIdButton), FIELD(_playerIdLabel), FIELD(_avatarView), FIELD(_nameView),
        FIELD(_levelLabel), FIELD(_levelBar), FIELD(_settingsButton), FIELD(_tutorialButton), FIELD(_trainingButton),
        FIELD(_trainingLevelId), FIELD(_trainingLabel), FIELD(_offlinePlayButton), FIELD(_clanButton),
        FIELD(_presetsGroup), FIELD(_offlineNotice), FIELD(_offlineLabel), FIELD(_serverOffers))

namespace {

// HasInstance comes first, as there may be no connection object to ask.
bool IsAuthed() {
    return Meta::ServerConnection::HasInstance() && Meta::ServerConnection::Instance()->IsAuthed();
}

} // namespace

void KelmStartScreen::Init() {
    using enum Announcement::Rank;
    Announcements::Watch(*this, {.rank = Result, .isForHome = true, .say = &KitOpeningScreen::TryToShowMissed});
    Announcements::Watch(
        *this, {.rank = Event, .when = Moment::Free, .isForHome = true, .say = &SchedulableAction::ExecuteNext});
    _avatarView->onClick.Add(&ChangeAvatarPopup::Open);
    _nameView->Init();
    _settingsButton->onClick.Add(this, &KelmStartScreen::OnSettingsButtonClick);
    _tutorialButton->onClick.Add([] { TutorialPopup::Open(); });
    _trainingButton->onClick.Add(this, &KelmStartScreen::OnTrainingButtonClick);
    // Leads to the same training as the small button, but by way of the tutorial's welcome.
    _offlinePlayButton->onClick.Add(this, [this] { TutorialPopup::WelcomeThen([this] { OnTrainingButtonClick(); }); });
    _playerIdButton->onClick.Add(this, &ProfileInfoTab::CopyPublicId);
    _presetsGroup->onPresetClick.Add(this, &KelmStartScreen::OnPresetClick);
    // Without meta the offers are gone for good; a missing login only dims them, in UpdateScreen.
    for (const Engine::CanvasGroup* offer : _serverOffers)
        offer->GetSceneObject().SetActive(!LaunchParams::WithoutMeta());
}

void KelmStartScreen::Preload(int, int) {
    // Noted now, because by the time NextToEmpty asks, the kit screen may no longer be active.
    _comesFromReward = UIManager::Instance()->IsKitOpeningScreenActive();
}

// The order is banner, battle pass, marathon, and the first with something to collect decides.
// Null means there is nothing to point to: the player didn't come from a reward, has played no
// match yet, or has nothing waiting.
Engine::Selectable* KelmStartScreen::NextToEmpty() const {
    if (!_comesFromReward || Account::Instance().MatchesCount() == 0) // who is new is to play first
        return nullptr;
    // Takes null too, so a pass or marathon without its view on the screen gives no button instead
    // of a crash.
    const auto buttonOf = [](const Engine::Component* view) {
        return view ? view->GetSceneObject().GetComponentInChildren<Engine::Selectable>() : nullptr;
    };
    // A slot may be showing no banner, hence the check before HasReward.
    for (const BannerSlot* slot : GetSceneObject().GetComponentsInChildren<BannerSlot>())
        if (slot->Shown() && slot->Shown()->HasReward())
            return buttonOf(slot->Shown());
    const BattlePassInfo* pass = Account::Instance().GetBattlePassInfo();
    if (pass && pass->HasReadyToClaimRewards())
        return buttonOf(GetSceneObject().GetComponentInChildren<BattlePassButton>());
    return Account::Instance().TryToGetReadyToShowMarathon()
               ? buttonOf(GetSceneObject().GetComponentInChildren<MarathonTimerView>())
               : nullptr;
}

void KelmStartScreen::Enable(const EnableSate& state) {
    // What SaveActivePreset compares with on leaving, so it has to be noted before the player can
    // pick another.
    _savedPreset = Account::Instance().ActivePreset();
    ShowActivePreset();
    UpdatePlayerInfo();
    QORVManager::CheckTickets(); // their answers raise the support button's dot
}

void KelmStartScreen::Disable() {
    // However many loadouts were tried during the visit, only the last one is sent.
    SaveActivePreset();
    AlertManager::DeactivateAlerts<HeroShardsAdsAlert>();
    _characterView->Release();
    _abilitiesView->StopFilm();
}

// The loadouts themselves are saved where the player changes them.
void KelmStartScreen::SaveActivePreset() {
    LoadoutActions& account = LoadoutActions::Instance();
    // The exchange returns the old value while storing the new one. Entering with loadout 1 and
    // leaving with 2 compares 2 with 1 and sends 2; going back to 1 before leaving compares equal
    // and sends nothing. Without a login nothing is sent either.
    if (account.ActivePreset() == std::exchange(_savedPreset, account.ActivePreset()) || !IsAuthed())
        return;
    account.UpdatePresets(account.ActivePreset(), {}, [](const auto&) { Popups().ShowDisconnectMessage(); });
}

void KelmStartScreen::UpdateScreen() {
    // One answer drives both training buttons, so exactly one of them is active: the large one
    // offline, the small one beside the play button.
    const bool playsOnline = ShowPlayButton();
    _offlinePlayButton->SetObjectActive(!playsOnline);
    _trainingButton->SetObjectActive(playsOnline);
    _trainingLabel->SetText(Group::Instance().IsGroupActive() ? "startscreen_training_alone" : "startscreen_training");
    _offlineNotice->SetActive(!IsAuthed());
    const ClientManager& session = *ClientManager::Instance();
    // The first that holds wins: an awaited result is told before a lost match, and the plain text
    // is for neither.
    _offlineLabel->SetText(session.IsResultAwaited() ? "startscreen_offline_result"
                           : session.HasLostMatch()  ? "startscreen_offline_match"
                                                     : "startscreen_offline");
    for (Engine::CanvasGroup* offer : _serverOffers)
        offer->alpha = IsAuthed() ? 1 : 0.35f;
    using Status = Meta::AccountInfo::PlayerStatus;
    _avatarView->SetOnlineStatus(true, IsAuthed() ? Status::Online : Status::Offline);
    _clanButton->SetActive(playsOnline);
    // Once something is selected this turns false and stays so until the next Preload, so the hint
    // doesn't come back when the selection is dropped. Without an event system it is left as it
    // is.
    if (const Engine::EventSystem* events = Engine::EventSystem::Current())
        _comesFromReward &= !events->Selected();
}

void KelmStartScreen::OnDataChanged() {
    UpdatePlayerInfo();
    ShowActivePreset(true); // whoever logs in has loadouts of his own
}

void KelmStartScreen::UpdatePlayerInfo() {
    const Account& account = Account::Instance();
    // If there is no data even for a default, the view keeps the avatar it had.
    if (const auto* avatar = AvatarIdExtensions::GetDataOrDefault(account.AvatarCurrent()))
        _avatarView->SetData(avatar->AvatarId());
    _nameView->UpdateState();
    _playerIdLabel->SetText(account.PublicId());
    const PlayerProgressionConfig& levels = PlayerProgressionConfig::Instance();
    const int level = levels.GetLevel(account.Experience());
    const int reached = levels.GetExperience(level);
    _levelLabel->SetText(std::to_string(level));
    // The bar counts from the start of the current level. If level 4 begins at 1000 and level 5 at
    // 1500, 1200 experience shows 200 of 500. Where the next level asks for no more than this one,
    // the maximum is held at 1, so the bar never gets an empty or negative range.
    _levelBar->SetValue(static_cast<float>(account.Experience() - reached),
                        static_cast<float>(std::max(levels.GetExperience(level + 1) - reached, 1)));
    _playerIdButton->SetObjectActive(!account.PublicId().empty());
}

void KelmStartScreen::ShowActivePreset(bool keepsTab) {
    const Account& account = Account::Instance();
    // Group and hero take the same index, so the marked loadout is the one shown.
    _presetsGroup->Initialize(account.ActivePreset());
    UpdateHeroView(account.GetPresetHero(account.ActivePreset()), account.ActivePreset(), keepsTab);
}

void KelmStartScreen::UpdateHeroView(Data::HeroId id, int preset, bool keepsTab) {
    const HeroData* hero = HeroIdExtensions::GetData(id);
    // An unknown hero leaves the previous one standing, with his name and abilities.
    if (!hero)
        return;
    RenderCharacterDisplayData look;
    // The loadout goes along with the hero, since the look is made from both; the abilities below
    // get both as well.
    look.character = CharacterAbilitiesView::LookOf(id, preset);
    look.options.animation = OwnPoseOf(*hero);
    look.options.weaponDisplayFallback = RenderCharacterDisplayOptions::EWeaponDisplayType::Primary;
    _characterView->Prepare(ERenderSceneType::Dynamic_MainMenu, look);
    _heroNameLabel->SetText(Utils::StringUtils::ToUpper(TextsManager::GetText(hero->name)));
    _heroDescriptionLabel->SetText(TextsManager::GetText(hero->description));
    _abilitiesView->SetData(id, preset, keepsTab);
}

void KelmStartScreen::OnPresetClick(LoadoutPreset& preset) {
    // Changes the account only; the server hears of it when the screen is left. Unlike a redraw
    // after new data, a click doesn't ask to keep the abilities' tab.
    Account::Instance().SetActivePreset(preset.Index());
    UpdateHeroView(preset.GetInfo(), preset.Index());
}

bool KelmStartScreen::ShowPlayButton() const {
    // The login is an extra condition; whatever the base class demands still holds.
    return AbstractScreen::ShowPlayButton() && IsAuthed();
}

void KelmStartScreen::OnPlayButtonClicked() {
    // The match is entered from the callback, so the welcome comes first where there is one.
    TutorialPopup::WelcomeThen([this] { AbstractScreen::OnPlayButtonClicked(); });
}

void KelmStartScreen::OnHomeButtonClicked() {
    // A running film takes the first press; only when there was none to stop does the exit dialog
    // appear. The back button comes here too.
    if (!_abilitiesView->StopFilm())
        UIManager::Instance()->ShowExitGameDialog();
}

void KelmStartScreen::OnTrainingButtonClick() {
    // A level set on the screen is entered directly, on the GANG side. Without one the player goes
    // to the intel screen, unless the manager is busy.
    if (_trainingLevelId.IsValidValue())
        UIManager::Instance()->EnterOfflineMatch(_trainingLevelId, TeamId::GANG);
    else if (!UIManager::Instance()->IsBusy())
        UIManager::Instance()->ActivateIntelScreen();
}

void KelmStartScreen::OnSettingsButtonClick() {
    PopupMessages().ShowSettingsPopup();
}

} // namespace Game::UI
