/*
 * Keeps the waiting screen of matchmaking up to date: the clocks, the words about who is awaited,
 * the hero, a backdrop and hints that change. SetQueueInfo stores each message with the moment it
 * came, and UpdateScreen works the texts out anew from both, so the clock goes on between
 * messages. The match type in the message picks the hints, backdrop and hero, so it has to be
 * there before Enable for them to fit. Disable gives back what Enable took and forgets the first
 * estimate.
 */
#include "ui/battle/MatchmakingScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/battle/ZombieModeData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/text/Named.h"
#include "core/text/TextsManager.h"
#include "engine/base/Random.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "meta/ServerConnection.h"
#include "session/ClientManager.h"
#include "social/Group.h"
#include "social/SquadReadiness.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/CharacterAbilitiesView.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/preview/RenderViews.h"
#include "ui/social/MatesReady.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(GameHintView, Engine::Component, FIELD(_hintGroup), FIELD(_hintLabel), FIELD(_heroImage),
        FIELD(_heroCanvasGroup))
REFLECT(MatchmakingScreen, AbstractScreen, FIELD(_cancelButton), FIELD(_parallaxRoot), FIELD(_hintView),
        FIELD(_heroView), FIELD(_elapsedTimeValueLabel), FIELD(_estimatedTime), FIELD(_estimatedTimeLabel),
        FIELD(_estimatedTimeValueLabel), FIELD(_customMatchmakingStringLabel), FIELD(_noRoom))

GameHintView::Hint GameHintView::GetHint() const {
    // An empty list is answered with a default hint, whose empty key makes Show hide the group.
    // Otherwise a copy is returned, so the shown hint doesn't depend on the list.
    const auto hints = HintsConfig::Instance().GetHints(_matchType);
    return hints.empty()
               ? Hint()
               : *hints[static_cast<std::size_t>(Engine::Random::Looks().Range(0, static_cast<int>(hints.size())))];
}

// The hero is touched only if the caller says that he changes. Two hints in a row from the same
// one thus leave his portrait standing while the words are exchanged.
void GameHintView::Show(const Hint& hint, bool changesHero) {
    _currentHint = hint;
    _timer = 0;
    if (!hint.key.empty())
        _hintLabel->SetText(hint.key);
    if (changesHero) {
        const HeroData* hero = HeroIdExtensions::GetData(hint.heroId);
        if (hero)
            _heroImage->SetSprite(hero->portraitSprite);
        // A hint whose hero has no data hides the portrait, which would otherwise still be that of
        // the hint before.
        _heroCanvasGroup->SetShown(hero, Fade::None);
    }
    _hintGroup->SetShown(!hint.key.empty());
}

void GameHintView::Enable() {
    Show(GetHint(), true);
}

void GameHintView::UpdateView() {
    _timer += Engine::Time::DeltaTime();
    if (_timer < static_cast<float>(HintsConfig::Instance().hintLifetime))
        return;
    // Reset already here, or the next update would start another change during the fade. It also
    // gives the old hint a full new lifetime if the same one is drawn again. Show resets it once
    // more, so a new hint's time counts from when it appears.
    _timer = 0;
    StartRoutine(ChangeHint());
}

// Draws first and fades only if the key differs, so a list with a single hint never flickers.
Engine::Routine GameHintView::ChangeHint() {
    const Hint next = GetHint();
    if (next.key == _currentHint.key)
        co_return;
    const bool changesHero = next.heroId != _currentHint.heroId;
    _hintGroup->Hide();
    if (changesHero)
        _heroCanvasGroup->Hide();
    // The words and the portrait are exchanged only after the old ones have had time to fade out.
    co_await Engine::Seconds(_hintGroup->FadeTime());
    Show(next, changesHero);
}

void GameHintView::Disable() {
    // A change that is still waiting for its fade would otherwise show a hint after the screen has
    // closed. Groups left hidden by it are set anew by the next Enable.
    StopAllRoutines();
}

void MatchmakingScreen::Init() {
    _cancelButton->onClick.Add(this, &MatchmakingScreen::OnBackButtonClicked);
}

void MatchmakingScreen::SetQueueInfo(const Meta::QueueInfo& queueInfo) {
    _queueInfo = queueInfo;
    _queueInfoTime = Engine::Time::UtcNow();
    // Zero stands for no estimate yet, so the first one above zero is kept until Disable.
    if (_waitAlone == 0)
        _waitAlone = queueInfo.estimatedWaitSeconds;
    _hintView->SetMatchType(queueInfo.matchType);
    ShowQueue();
}

int MatchmakingScreen::SecondsWaited() const {
    // A message that told 12 seconds and came 3.7 seconds ago gives 15, as the fraction is cut
    // off.
    return _queueInfo.elapsedSeconds + static_cast<int>(Engine::Time::UtcNow() - _queueInfoTime);
}

void MatchmakingScreen::UpdateTime(Engine::UIText& text, int seconds) {
    // 125 seconds become 02:05. There are no hours: 3700 seconds become 61:40.
    text.SetText(Engine::Format("{0:00}:{1:00}", seconds / 60, seconds % 60));
}

// They come along once they are ready.
static bool AreMatesAwaited() {
    Group& squad = Group::Instance();
    return squad.IsGroupActive() && squad.LocalPlayerInfo().isReady;
}

// Tells whether somebody in the player's own group is still to get ready. Those who are offline
// don't count, as nobody waits for them. The group's info is read only once the group is known to
// be active.
static bool IsMateToCome() {
    return AreMatesAwaited() &&
           std::ranges::any_of(
               GroupInfoExtensions::GetFullGroup(*Group::Instance().Info()), [](const Meta::GroupMember& mate) {
                   return !IsReady(mate) && mate.accountInfo.playerStatus != Meta::AccountInfo::PlayerStatus::Offline;
               });
}

void MatchmakingScreen::ShowQueue() {
    UpdateTime(*_elapsedTimeValueLabel, SecondsWaited());
    UpdateTime(*_estimatedTimeValueLabel, _queueInfo.estimatedWaitSeconds);
    _estimatedTime->SetActive(_queueInfo.estimatedWaitSeconds > 0);
    _estimatedTimeLabel->SetText(_queueInfo.matchType == Meta::MatchType::Custom ? "matchmaking_latest"
                                                                                 : "matchmaking_estimate");
    const bool isPrivate = _queueInfo.matchType == Meta::MatchType::Custom;
    // Nobody can tell how long mates are waited for: his own, or those of somebody who has come.
    const bool areMatesLate = isPrivate && _queueInfo.estimatedWaitSeconds == 0;
    const bool isForOthers = areMatesLate && !IsMateToCome();
    // With a first estimate of 90 seconds, a later one of 60 means that a mate has come. In a
    // private match without an estimate there is nothing to compare, so it depends on whether the
    // player's own mates are all there.
    const bool hasMate = areMatesLate ? isForOthers : _queueInfo.estimatedWaitSeconds != _waitAlone;
    const bool hasWord =
        !_queueInfo.secret.empty() && !LaunchParams::WithoutMeta() && !Meta::ServerConnection::Instance()->IsUseless();
    // The server only says anew that the search goes on once it should have been over. For zombies it tells no time.
    constexpr int usual = 2; // seconds
    const int expected = _queueInfo.matchType == Meta::MatchType::Zombie ? usual : _queueInfo.estimatedWaitSeconds;
    // Compares the time told by the server, not SecondsWaited, so the sign can't appear just
    // because messages stay away. With an estimate of 30 it takes a message that itself tells 30
    // or more. Without an estimate it stays hidden, except for zombies.
    _noRoom->SetActive(expected > 0 && _queueInfo.elapsedSeconds >= expected);
    _customMatchmakingStringLabel->SetEnabled(hasWord);
    if (!hasWord)
        return;
    const std::string awaited =
        _queueInfo.matchType == Meta::MatchType::Tournament
            ? TextsManager::GetTextFormat("tournament_screen_waiting",
                                          TextsManager::GetText("tournament_screen_opponent"))
            : TextsManager::GetText(hasMate ? "matchmaking_mate_came" : "matchmaking_string_current");
    // The mates of somebody else come first, as then none of the player's own are missing. If
    // neither case fits, the text stays empty and adds no line below.
    const std::string mates = isForOthers                      ? TextsManager::GetText("matchmaking_squad_awaited")
                              : isPrivate && AreMatesAwaited() ? TellWhoWaits()
                                                               : std::string();
    _customMatchmakingStringLabel->SetText(
        // A mate may have entered the code.
        (isPrivate ? TextsManager::GetText("matchmaking_private") + "\n" : "") +
        Named(awaited,
              UIConfig::GetColorizedString(ClansConfig::FixString(_queueInfo.secret), UIConfig::Instance().redColor)) +
        (mates.empty() ? mates : "\n" + mates));
}

void MatchmakingScreen::Enable(const EnableSate& state) {
    // The way back lies where the player has just pressed, perhaps twice.
    Engine::EventSystem::LetRead({_cancelButton});
    // Without this the values of an earlier search could be seen until the first update.
    ShowQueue();
    SetRandomParalax();
    _hintView->Enable();
    ShowHero();
}

void MatchmakingScreen::ShowHero() {
    const Account& account = Account::Instance();
    int preset = account.ActivePreset();
    // Whose hero a tournament's leaders have banned begins with his first other one.
    if (_queueInfo.matchType == Meta::MatchType::Tournament && LoadoutBans::IsBanned(account.GetPresetHero(preset))) {
        // If every hero is banned, the active preset stays. With the first two of three banned and
        // the first one active, the index becomes 2. Only the picture follows this, the account's
        // active preset isn't changed.
        const auto left = std::ranges::find_if_not(account.Presets(), &LoadoutBans::IsBanned, &AccountPreset::heroId);
        if (left != account.Presets().end())
            preset = static_cast<int>(left - account.Presets().begin());
    }
    RenderCharacterDisplayData shown;
    // In zombie matches the season's operator is shown with his skin and primary weapon instead of
    // the player's hero. Without a season the player's own look is used there, too.
    if (const ZombieModeData* season = ZombieModeConfig::Season();
        season && _queueInfo.matchType == Meta::MatchType::Zombie) {
        shown.character.heroSkinId = season->operatorSpawnData.hero.skinId;
        shown.character.weaponId = season->operatorSpawnData.primaryWeapon.id;
    } else
        shown.character = CharacterAbilitiesView::LookOf(account.GetPresetHero(preset), preset);
    shown.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    _heroView->Prepare(ERenderSceneType::Dynamic_SingleCharacterDefaultFullBody, shown);
}

void MatchmakingScreen::UpdateScreen() {
    ShowQueue();
    _hintView->UpdateView();
}

void MatchmakingScreen::Disable() {
    // The next search has to take its own first estimate, or the difference to this one would look
    // like a mate who has come.
    _waitAlone = 0;
    _hintView->Disable();
    _heroView->Release();
    LoadoutBans::SetMatch(nullptr); // the tournament's page tells them anew
    ClearCurrentParallax();
}

void MatchmakingScreen::SetRandomParalax() {
    // Enabling the screen again would otherwise put a second backdrop over the first. It goes even
    // if there is no picture for this kind of match.
    ClearCurrentParallax();
    const auto& pictures = HintsConfig::Instance().ConfigFor(_queueInfo.matchType).parallaxes;
    if (pictures.empty())
        return;
    const int chosen = Engine::Random::Looks().Range(0, static_cast<int>(pictures.size()));
    _currentParallax = &Engine::Instantiate(*pictures[chosen], _parallaxRoot);
    _currentParallax->Load();
}

void MatchmakingScreen::ClearCurrentParallax() {
    if (!_currentParallax)
        return;
    // Unloaded while the object still exists, then destroyed. The cleared reference lets a second
    // call do nothing, as both Disable and SetRandomParalax come here.
    _currentParallax->Unload();
    Engine::Destroy(&_currentParallax->GetSceneObject());
    _currentParallax = nullptr;
}

void MatchmakingScreen::OnBackButtonClicked() {
    // When idle there is no queue to leave, so only the screen changes. Otherwise leaving is
    // merely requested, and this method doesn't switch the screen itself.
    if (ClientManager::Instance()->IsIdle())
        UIManager::Instance()->ActivateMainScreen();
    else
        ClientManager::Instance()->TryLeaveMatch();
}

} // namespace Game::UI
