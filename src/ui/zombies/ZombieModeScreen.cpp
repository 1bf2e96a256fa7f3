/*
 * Runs the lobby of the zombie mode: squad slots with rendered heroes, the pass panel and the
 * rewards panel. Init prepares the heroes and connects the buttons and the group's event; Enable
 * opens the scene and fills the slots; UpdateScreen drives both panels and leaves when the season
 * ends. A group change goes through OnGroupChanged, which frees the slots, GetGroupPlayers, which
 * turns the group into a list of fixed length, and TryTakePlayerSlot, which looks for a slot for
 * each entry. Going home from an active squad needs a confirmation, and the player mustn't be
 * ready.
 */
#include "ui/zombies/ZombieModeScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/battle/ZombieModeData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/util/Encryption.h"
#include "core/util/PrefsUtils.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "meta/ServerTime.h"
#include "progression/EventAlerts.h"
#include "progression/schedule/ScheduleConfig.h"
#include "social/Group.h"
#include "social/PlayerCards.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/preview/RenderCaptureWrapper.h"
#include "ui/preview/RenderSceneInteractions.h"
#include "ui/social/FriendsScreen.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/zombies/ZombieModePassPanel.h"
#include "ui/zombies/ZombieModeRewardsPanel.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ZombieModeScreen::PlayerSlot, Engine::NoBase, FIELD(_playerNameLabel), FIELD(_addFriendIndicatorCanvasGroup),
        FIELD(_firendInvitedIndicatorCanvasGroup), FIELD(_readyIndicator), FIELD(_crown), FIELD(_crownButton))
REFLECT(ZombieModeScreen, AbstractScreen, FIELD(_captionInfoButton), FIELD(_heroesView), FIELD(_playerSlots),
        FIELD(_rewardsPanel), FIELD(_characterFadeTime), FIELD(_passPanel), FIELD(_questsButton), FIELD(_leadersButton))

namespace {

constexpr auto sceneType = ERenderSceneType::Dynamic_ZombieLobbyHeroes;
constexpr std::string_view OPERATION_INFO_MD5 = "OPERATION_INFO_MD5";

// With nothing scheduled, the offline mode from GameplayConfig stands in; its data has to exist,
// as the result is a reference.
const ZombieModeData& Season() {
    const ZombieModeData* current = ScheduleConfig::Instance()->GetCurrentData<ZombieModeData>().first;
    return current ? *current : *ZombieModeIdExtensions::GetData(GameplayConfig::Instance()->OfflineZombieModeId());
}

} // namespace

ZombieModeScreen::ZombieModeScreen() = default;
ZombieModeScreen::~ZombieModeScreen() = default;

// An empty name is an open place that invites, a name without membership is an invitee, the rest
// are members. An open place counts as taken too, so the next entry moves on to another slot.
void ZombieModeScreen::PlayerSlot::SetData(const Player& player) {
    isTaken = true;
    playerId = player.playerId;
    const bool isFree = player.name.empty();
    _playerNameLabel->SetText(isFree ? TextsManager::GetText("friends_screen_invite_to_squad") : player.name);
    _addFriendIndicatorCanvasGroup->SetActive(isFree, false, true);
    _firendInvitedIndicatorCanvasGroup->SetActive(!isFree && !player.isMember, false, true);
    _readyIndicator->SetActive(player.isReady && Group::Instance().IsGroupActive(), false, true);
    _crown->SetActive(player.isLeader, false, true);
}

void ZombieModeScreen::Init() {
    AbstractScreen::Init();
    _renderCaptureWrapper = std::make_unique<DynamicCharactersRenderCaptureWrapper>(_heroesView);
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = Season().operatorSpawnData.hero.skinId;
    hero.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    _charactersDisplayData.assign(MAX_GROUP_SIZE, hero);

    _captionInfoButton->onClick.Add(this, &ZombieModeScreen::ShowOperationInfoMessage);
    for (const PlayerSlot& slot : _playerSlots)
        slot._crownButton->onClick.Add(this, [] { UIManager::Instance()->ActivateFriendsScreen(1, -1); });
    _questsButton->onClick.Add(this, [] { UIManager::Instance()->ActivateZombieModeQuestsScreen(); });
    _leadersButton->onClick.Add(this, [] { UIManager::Instance()->ActivateZombieModeRatingsScreen(); });
    _passPanel->OnPlayZombieModeButtonClick.Add(
        this, [] { UIManager::Instance()->PlayButtonClick(Meta::MatchType::Zombie, {}); });
    // Disable doesn't disconnect this; OnGroupChanged ignores calls while the screen is closed,
    // and Enable catches up.
    Group::Instance().onChanged.Add(this, &ZombieModeScreen::OnGroupChanged);
}

void ZombieModeScreen::ShowOperationInfoMessage() {
    UIManager::Instance()->PopupMessages().ShowDialogMessage(
        ZombieModeConfig::Instance()->operationInfoDialogData.GetHintsLocalizedText());
}

void ZombieModeScreen::ShowHeroes() {
    const Engine::Vector2 size = _heroesView->GetRectTransform().Size();
    _renderCaptureWrapper->PrepareDynamicScene(sceneType, _charactersDisplayData, static_cast<int>(size.x),
                                               static_cast<int>(size.y));
    _sceneInteractions =
        RenderCaptureManager::Instance()->GetSceneInteractionsController<RenderSceneInteractionsZombieModeLobby>(
            sceneType);
}

void ZombieModeScreen::Enable(const EnableSate& state) {
    _zombieModeEndTime = ScheduleConfig::Instance()->GetCurrentTimeBounds<ZombieModeData>().endTimestamp;
    _leaving = false;
    AbstractScreen::Enable(state);
    ShowHeroes();
    FriendsScreen::AssignFakeGroup();
    // Comes after the base class's Enable, as it does nothing while IsEnabled is false, and after
    // ShowHeroes, which provides the figures that the slots switch.
    OnGroupChanged(Group::Instance().Info());
    _passPanel->Enable();
    _rewardsPanel->Enable();
    // Once, and again when there is something new to tell.
    const std::string digest =
        Utils::Encryption::CreateMD5(ZombieModeConfig::Instance()->operationInfoDialogData.GetHintsLocalizedText());
    // The digest is of the localized text, so the message also appears again after a change of
    // language that alters it.
    if (Utils::PrefsUtils::GetString(OPERATION_INFO_MD5) != digest) {
        Utils::PrefsUtils::SetString(OPERATION_INFO_MD5, digest);
        ShowOperationInfoMessage();
    }
}

void ZombieModeScreen::Disable() {
    AbstractScreen::Disable();
    _renderCaptureWrapper->Release();
    _sceneInteractions = nullptr;
    AlertManager::DeactivateAlerts<ZombieModePassesAlert>();
}

void ZombieModeScreen::UpdateScreen() {
    AbstractScreen::UpdateScreen();
    _renderCaptureWrapper->RequestDynamicRender();
    _passPanel->UpdateLogic();
    _rewardsPanel->UpdateLogic();
    // An end time of 0 means no end. With an end of 1000 the screen stays at 1000 and leaves at
    // 1001. _leaving makes this happen once until Enable resets it.
    if (!IsEnabled() || _leaving || _zombieModeEndTime == 0 ||
        _zombieModeEndTime >= Meta::ServerTime::UtcNowTimestamp())
        return;
    _leaving = true;
    Group::Instance().LeaveGroup();
    GoToStartScreen(true);
}

void ZombieModeScreen::OnGroupChanged(const std::optional<Meta::GroupInfo>& group) {
    if (!IsEnabled())
        return;
    if (!group) {
        FriendsScreen::AssignFakeGroup(); // which changes it again
        return;
    }
    // playerId stays, so that TryTakePlayerSlot can give a member his old slot back.
    for (PlayerSlot& slot : _playerSlots)
        slot.isTaken = false;
    for (const Player& player : GetGroupPlayers(*group))
        TryTakePlayerSlot(player);
}

// Members come first, then invitees, and the rest stays empty: 2 members and 1 invitee leave the
// entries from the fourth on without a name. Whatever exceeds MAX_GROUP_SIZE is dropped.
std::array<ZombieModeScreen::Player, ZombieModeScreen::MAX_GROUP_SIZE>
ZombieModeScreen::GetGroupPlayers(const Meta::GroupInfo& group) {
    std::array<Player, MAX_GROUP_SIZE> players;
    std::size_t count = 0;
    for (const Meta::GroupMember& member : GroupInfoExtensions::GetFullGroup(group)) {
        if (count == players.size())
            break;
        // The first member in the full group counts as the leader. This has to be settled before
        // the rotation below changes the order.
        players[count] = {.isLocal = AccountInfoExtensions::IsLocal(member.accountInfo),
                          .isMember = true,
                          .isLeader = count == 0,
                          .isReady = member.isReady,
                          .name = member.accountInfo.name,
                          .playerId = member.accountInfo.playerId};
        ++count;
    }
    for (std::size_t i = 0; i < group.invitees.size() && count < players.size(); ++i)
        players[count++].name = group.invitees[i].name;
    // He comes first himself; the others are in their order already.
    const auto own = std::ranges::find(players, true, &Player::isLocal);
    // Moves one entry to the front and shifts those before it: A, B, own, C becomes own, A, B, C.
    if (own != players.end())
        std::rotate(players.begin(), own, own + 1);
    return players;
}

// A member goes back to the slot that has his id, so figures don't jump when someone leaves. When
// own, B, C loses B, C stays in the third slot and the first empty entry gets the second.
// Invitees, newcomers and empty entries take the first free slot; with none left nothing happens.
void ZombieModeScreen::TryTakePlayerSlot(const Player& player) {
    auto slot = _playerSlots.end();
    if (player.isMember)
        slot = std::ranges::find_if(_playerSlots, [&](const PlayerSlot& known) {
            return known.playerId == player.playerId && !known.isTaken;
        });
    if (slot == _playerSlots.end())
        slot = std::ranges::find(_playerSlots, false, &PlayerSlot::isTaken);
    if (slot == _playerSlots.end())
        return;
    const int index = static_cast<int>(slot - _playerSlots.begin());
    // The first slot has no figure to switch here, so slot 1 is character 0. The figure of an
    // invitee or an open place fades out.
    if (index > 0 && _sceneInteractions)
        _sceneInteractions->SetCharacterActive(index - 1, player.isMember, _characterFadeTime);
    slot->SetData(player);
}

// Without an active squad there is nothing to warn about. A ready player is turned down, the
// others are asked.
void ZombieModeScreen::OnHomeButtonClicked() {
    PopupMessageManager& popups = UIManager::Instance()->PopupMessages();
    Group& squad = Group::Instance();
    if (!squad.IsGroupActive())
        LeaveZombieLobby();
    else if (squad.LocalPlayerInfo().isReady)
        popups.ShowDialogMessage(TextsManager::GetText("zombie_lobby_cant_leave_while_ready"));
    else
        popups.ShowDialogMessage({.message = TextsManager::GetText("dialog_message_leave_zombie_lobby_warning"),
                                  .confirm = {{.label = TextsManager::GetText("friends_screen_leave_squad"),
                                               .onClick = [this] { LeaveZombieLobby(); }}},
                                  .cancel = {{}}});
}

void ZombieModeScreen::LeaveZombieLobby() {
    // Asked again, since the squad may have dissolved while the question was open.
    if (!Group::Instance().IsGroupActive()) {
        GoToStartScreen(true);
        return;
    }
    UIManager::Instance()->PopupMessages().ShowPerformingOperationMessage();
    // Success hides the waiting message, failure shows the disconnect message; both end at the
    // start screen.
    Group::Instance().LeaveGroup([] { GoToStartScreen(true); }, [] { GoToStartScreen(false); });
}

void ZombieModeScreen::GoToStartScreen(bool hasAnswer) {
    UIManager& ui = *UIManager::Instance();
    if (hasAnswer)
        ui.PopupMessages().HideDialogMessage();
    else
        ui.PopupMessages().ShowDisconnectMessage();
    ui.ActivateStartScreen();
}

} // namespace Game::UI
