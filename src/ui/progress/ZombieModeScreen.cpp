#include "ui/progress/ZombieModeScreen.h"

#include "account/AdsActions.h"
#include "account/PlayerPrefs.h"
#include "account/ShopActions.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/battle/ZombieModeData.h"
#include "content/look/UIConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/Encryption.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"
#include "guide/Operation.h"
#include "meta/ServerConnectionMain.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/EventAlerts.h"
#include "session/ClientManager.h"
#include "shop/AdvertisingManager.h"
#include "social/AccountInfoExtensions.h"
#include "social/GroupRequests.h"
#include "social/SquadReadiness.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/PlayButton.h"
#include "ui/menu/TutorialPopup.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/preview/RenderCaptureWrapper.h"
#include "ui/preview/RenderSceneInteractions.h"
#include "ui/progress/OperationInfoDialog.h"
#include "ui/progress/ZombieModeQuestsScreen.h"
#include "ui/social/FriendsScreen.h"
#include "ui/social/MatesReady.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Game::UI {

using ClientState = ClientManager::ClientState;

REFLECT(ZombieModePlayerSlot, Engine::Component, FIELD(inviteButton), FIELD(_playerNameLabel),
        FIELD(_firendInvitedIndicator), FIELD(_readyIndicator), FIELD(_crown))
REFLECT(ZombieModePassPanel, AbstractScreenView, FIELD(_playZombieModeButton), FIELD(_playButtonLabel),
        FIELD(_quietFace), FIELD(_waitForReadyResponceGroup), FIELD(_attemptsCounterLabel), FIELD(_buyPassPanel),
        FIELD(_buyPassButton), FIELD(_priceLabel), FIELD(_newPassTimerLabel), FIELD(_speedUpNewPassButton),
        FIELD(_speedUpLabel))
REFLECT(ZombieModeScreen, AbstractScreen, FIELD(_playerSlots), FIELD(_heroesView), FIELD(_alternateIdlePoseName),
        FIELD(_mateSkins), FIELD(_characterFadeTime), FIELD(_captionInfoButton), FIELD(_questsButton),
        FIELD(_leadersButton), FIELD(_giveUpButton))

namespace {

using Player = ZombieModePlayerSlot::Player;

// Nobody is called here, and no squad left, before he shows that he means it.
bool IsOnlyLooking() {
    return Group::Instance().IsActiveFor(Meta::GroupType::Default);
}

// The player himself first, then members and invited ones; free seats at the end.
std::vector<Player> PlayersOf(const std::optional<Meta::GroupInfo>& group) {
    const auto member = [](const Meta::GroupMember& one, bool isLeader) {
        return Player{.isMember = true,
                      .isLeader = isLeader,
                      .isReady = Game::IsReady(one),
                      .name = AccountInfoExtensions::Name(one.accountInfo),
                      .playerId = one.accountInfo.playerId};
    };
    std::vector<Player> players;
    if (group && !IsOnlyLooking()) {
        players.push_back(member(group->leader, true));
        for (const Meta::GroupMember& other : group->members)
            players.push_back(member(other, false));
        for (const Meta::AccountInfo& invited : group->invitees)
            players.push_back({.name = AccountInfoExtensions::Name(invited)});
    } else {
        const Account& account = Account::Instance();
        players.push_back({.isMember = true, .name = account.FormattedName(), .playerId = account.PlayerId()});
    }
    const auto own = std::ranges::find(players, Account::Instance().PlayerId(), &Player::playerId);
    if (own != players.end())
        std::rotate(players.begin(), own, own + 1);
    players.resize(ZombieModeScreen::MAX_GROUP_SIZE);
    return players;
}

bool IsWaiting() {
    const ClientState state = ClientManager::Instance()->State();
    return Group::Instance().IsChangeReadyStatusRequestSent() || state == ClientState::SearchingMatch ||
           state == ClientState::PreparingMatch;
}

std::string FollowersToCall() {
    return IsOnlyLooking() ? FriendsScreen::NamesOfFollowers(Meta::GroupType::Zombie) : std::string();
}

std::string_view PlayButtonText() {
    Group& squad = Group::Instance();
    if (ClientManager::Instance()->IsMatchWaiting())
        return "button_reconnection";
    if (!FollowersToCall().empty())
        return "zombie_invite";
    if (IsOnlyLooking() || !squad.IsGroupActive())
        return "menu_play";
    return squad.LocalPlayerInfo().isReady ? "game_cancel" : "play_button_ready";
}

// Among the quests, keys begin with what they have brought.
bool HasQuestToClaim(const Engine::Component& panel) {
    return panel.GetSceneObject().GetComponentInParent<ZombieModeQuestsScreen>() &&
           AlertManager::HasAlert<ZombieModeQuestAlert>();
}

std::string NameOfLobby() {
    return UIConfig::GetColorizedString(
        Utils::StringUtils::ToUpper(TextsManager::GetText("zombie_lobby_operation_name")),
        UIConfig::Instance().goldColor);
}

void GoToStartScreen(bool isAnswered) {
    PopupMessageManager& popups = PopupMessages();
    if (isAnswered)
        popups.HideDialogMessage();
    else
        popups.ShowDisconnectMessage();
    UIManager::Instance()->ActivateStartScreen();
}

// Whatever becomes of the line: otherwise the next login leaves it.
void LeaveSquadFor(Meta::GroupType next, const Engine::Action<>& left = {}, const Engine::Action<>& unanswered = {}) {
    const auto& squad = Group::Instance().Info();
    GroupRequests::Instance().LeaveGroupFor(next, left, [id = squad ? squad->groupId : std::string(), unanswered] {
        if (!id.empty())
            Meta::ServerConnectionMain::GroupIdToLeave() = id;
        unanswered();
    });
}

void PlayAgainstZombies() {
    TutorialPopup::WelcomeThen([] { UIManager::Instance()->PlayButtonClick(Meta::MatchType::Zombie, {}); });
}

} // namespace

void ZombieModePlayerSlot::SetData(const Player& player) {
    const bool isFree = player.name.empty();
    _playerId = player.playerId;
    _playerNameLabel->SetText(isFree ? "" : player.name);
    inviteButton->SetObjectActive(isFree);
    _firendInvitedIndicator->SetActive(!isFree && !player.isMember);
    _readyIndicator->SetActive(player.isReady && Group::Instance().IsGroupActive());
    _crown->SetActive(player.isLeader && Group::Instance().IsGroupActive());
}

void ZombieModePassPanel::OnInit(IViewRoot* topParent) {
    _playZombieModeButton->onClick.Add(this, &PlayAgainstZombies);
    _buyPassButton->onClick.Add(this, &ZombieModePassPanel::OnBuyPassButtonClick);
    _speedUpNewPassButton->onClick.Add(this, &ZombieModePassPanel::OnSpeedUpNewPassButtonClick);
}

void ZombieModePassPanel::OnParentEnable(const EnableSate& state) {
    // Whoever comes from a match's result and presses once too often keeps his attempt.
    constexpr double pause = 3;
    _playableFrom = state.isReturn ? Engine::Time::Now() + pause : 0;
    Engine::EventSystem* events = Engine::EventSystem::Current();
    if (events && Account::Instance().ZombieModePassesCount() > 0)
        events->AwaitDefault();
    OnDataChanged();
}

void ZombieModePassPanel::OnDataChanged() {
    const ZombieModeConfig& config = ZombieModeConfig::Instance();
    _priceLabel->SetText(UIConfig::FormatHardCurrency(config.passHardCurrencyPrice));
    _speedUpLabel->SetText(
        TextsManager::GetTextFormat("zombie_lobby_new_pass_timer_speedup", config.speedUpNewPassForAdsTime / 60));
}

void ZombieModePassPanel::OnParentUpdate() {
    const Account& account = Account::Instance();
    const int passes = account.ZombieModePassesCount();
    // The way back into a match that he has left needs no other one.
    const bool canPlay = passes > 0 || ClientManager::Instance()->IsMatchWaiting();
    _attemptsCounterLabel->SetText(TextsManager::GetTextFormat("zombie_lobby_common_attempt_number", passes));
    _playZombieModeButton->isDefault =
        (Engine::Time::Now() >= _playableFrom || ClientManager::Instance()->IsMatchWaiting()) &&
        !HasQuestToClaim(*this);
    _playZombieModeButton->SetObjectActive(canPlay);
    _buyPassPanel->SetActive(!canPlay);
    _newPassTimerLabel->SetText(TextsManager::GetTextFormat("zombie_lobby_new_pass_timer",
                                                            Utils::TimeFormatter::Format(ShownSecondsUntilNewPass())));
    _speedUpNewPassButton->SetObjectActive(AdvertisingManager::IsEnabled() && account.ZombieModeHasSpeedUpPassAd());
    const bool isWaiting = IsWaiting();
    _waitForReadyResponceGroup->SetActive(isWaiting);
    _playButtonLabel->SetEnabled(!isWaiting);
    if (isWaiting)
        return;
    const std::string_view text = PlayButtonText();
    _quietFace->SetActive(text == "game_cancel");
    const std::string action = Utils::StringUtils::ToUpper(TextsManager::GetText(text));
    _playButtonLabel->SetText(text == "zombie_invite"
                                  ? Engine::Format("{0}\n<size=17>{1}</size>", action, FollowersToCall())
                                  : WithWhoWaits(action));
}

void ZombieModePassPanel::OnSpeedUpNewPassButtonClick() {
    using Request = Meta::ViewZombieAdRequest;
    if (UIManager::Instance()->IsBusy())
        return;
    AdvertisingManager::ShowRewardedAd<Request>(
        "ZombieModeScreen",
        [](const auto& done, const auto& failed) {
            AdsActions::Instance().RegisterZombieSpeedUpPassAdsView(done, failed);
        },
        [self = Engine::Ref(this)](const Request::Response& response) {
            Account& account = Account::Instance();
            const int before = account.SecondsUntilNewPass();
            account.Init(response.account, true);
            if (!self)
                return;
            self->_jump = std::max(0, before - account.SecondsUntilNewPass());
            self->_jumpTime = Engine::Time::Now();
        });
}

int ZombieModePassPanel::ShownSecondsUntilNewPass() const {
    const ZombieModeConfig& config = ZombieModeConfig::Instance();
    const int seconds = Account::Instance().SecondsUntilNewPass(), steps = config.speedUpAnimationSteps;
    const double left = 1 - (Engine::Time::Now() - _jumpTime) / std::max(config.speedUpAnimationTime, 0.01f);
    return left > 0 && steps > 0 ? seconds + static_cast<int>(_jump * std::ceil(left * steps) / steps) : seconds;
}

void ZombieModePassPanel::OnBuyPassButtonClick() {
    using Request = Meta::BuyZombiePassRequest;
    const Purchase pass{.itemName = "zombie_lobby_party_ticket_yes_no",
                        .price = Price(Meta::Currency::Hard, ZombieModeConfig::Instance().passHardCurrencyPrice)};
    if (!pass.CanPay())
        return;
    Operation<Request>{
        .question = pass.Question(),
        .stake = DialogStake::Price,
        .isOver = [] { return Account::Instance().ZombieModePassesCount() > 0; }, // the free one has come
        .refusals = {{Meta::BuyResult::PossibleDataMismatch, Say("dialog_price_was_changed")},
                     {Meta::BuyResult::PurchaseUnavailable, pass.SayNotEnough()}},
        .otherwise = Say("dialog_data_mismatch")}
        .Run([price = pass.price](auto done, auto refused) {
            ShopActions::Instance().BuyZombieModePass(price.Value(), price.type, done, refused);
        });
}

ZombieModeScreen::ZombieModeScreen() = default;
ZombieModeScreen::~ZombieModeScreen() = default;

void ZombieModeScreen::Init() {
    _renderCaptureWrapper = std::make_unique<DynamicCharactersRenderCaptureWrapper>(_heroesView);
    _captionInfoButton->onClick.Add(
        this, [] { OperationInfoDialog::Open(ZombieModeConfig::Instance().operationInfoDialogData); });
    _questsButton->onClick.Add(this, [] { UIManager::Instance()->ActivateZombieModeQuestsScreen(); });
    _leadersButton->onClick.Add(this, [] { UIManager::Instance()->ActivateZombieModeRatingsScreen(); });
    _giveUpButton->onClick.Add(this, [] { PlayButton::GiveUpMatch(); });
    for (ZombieModePlayerSlot* slot : _playerSlots)
        slot->inviteButton->onClick.Add(this, [this] {
            if (IsOnlyLooking()) // his mates come first
                OnPlayButtonClicked();
            else
                UIManager::Instance()->Open<FriendsScreen>(false);
        });
    Group::Instance().onChanged.Add(this, [this](const std::optional<Meta::GroupInfo>&) { OnGroupChanged(); });
}

void ZombieModeScreen::Enable(const EnableSate& state) {
    _leaving = false;
    ShowHeroes();
    // Whoever was invited to ordinary matches would wait for him.
    if (IsSquadForOtherMatches() && !IsOnlyLooking())
        LeaveSquadFor(Meta::GroupType::Zombie);
    FriendsScreen::AssignFakeGroup([this] { OnGroupChanged(); });
    OnGroupChanged();
    ShowOperationInfoOnce();
    ZombieModeConfig::MarkAsFound();
}

bool ZombieModeScreen::IsSquadForOtherMatches() {
    const auto& squad = Group::Instance().Info();
    return squad && !squad->groupId.empty() && squad->groupType != Meta::GroupType::Zombie;
}

void ZombieModeScreen::Disable() {
    _renderCaptureWrapper->Release();
    _sceneInteractions = nullptr;
    AlertManager::DeactivateAlerts<ZombieModePassesAlert>();
}

void ZombieModeScreen::OnDataChanged() {
    OnGroupChanged(); // he may have another name
}

// He looks like the season's operator; mates stand in a pose of their own.
void ZombieModeScreen::ShowHeroes() {
    constexpr auto scene = ERenderSceneType::Dynamic_ZombieLobbyHeroes;
    const ZombieModeData* season = ZombieModeConfig::Season();
    if (!season)
        return;
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = season->operatorSpawnData.hero.skinId;
    hero.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    const Engine::Vector2 size = _heroesView->GetRectTransform().Size();
    std::vector<RenderCharacterDisplayData> heroes(MAX_GROUP_SIZE, hero);
    for (std::size_t mate = 1; mate < heroes.size(); ++mate) {
        heroes[mate].options.animation = {true, _alternateIdlePoseName};
        if (mate <= _mateSkins.size())
            heroes[mate].character.heroSkinId = _mateSkins[mate - 1];
    }
    _renderCaptureWrapper->PrepareDynamicScene(scene, heroes, static_cast<int>(size.x), static_cast<int>(size.y));
    _sceneInteractions =
        RenderCaptureManager::Instance()->GetSceneInteractionsController<RenderSceneInteractionsZombieModeLobby>(scene);
}

void ZombieModeScreen::UpdateScreen() {
    _renderCaptureWrapper->RequestDynamicRender();
    const bool isMatchWaiting = ClientManager::Instance()->IsMatchWaiting();
    _giveUpButton->SetObjectActive(isMatchWaiting && ClientManager::CanGiveUpMatches());
    for (ZombieModePlayerSlot* slot : _playerSlots) // his mates are still in that match
        slot->inviteButton->SetInteractable(!isMatchWaiting || !IsOnlyLooking());
    if (!IsEnabled() || _leaving || UIManager::Instance()->IsBusy() || LaunchParams::WithoutMeta() ||
        ZombieModeConfig::IsActive())
        return;
    _leaving = true;
    if (!IsOnlyLooking())
        LeaveSquadFor(Meta::GroupType::Default);
    UIManager::Instance()->LeaveEndedPage();
}

// And again whenever there is something else to tell.
void ZombieModeScreen::ShowOperationInfoOnce() const {
    constexpr std::string_view key = "OPERATION_INFO_MD5";
    const OperationInfoData& info = ZombieModeConfig::Instance().operationInfoDialogData;
    const std::string digest = Utils::Encryption::CreateMD5(info.GetHintsLocalizedText(Meta::Language::English));
    if (PlayerPrefs::GetString(key) == digest)
        return;
    PlayerPrefs::SetString(key, digest);
    OperationInfoDialog::Open(info);
}

// Everybody keeps his seat while he is there.
void ZombieModeScreen::OnGroupChanged() {
    if (!IsEnabled())
        return;
    if (!Group::Instance().Info())
        return FriendsScreen::AssignFakeGroup(); // which changes it again
    std::vector<Player> players = PlayersOf(Group::Instance().Info());
    for (std::size_t seat = 1; seat < _playerSlots.size(); ++seat) {
        // The first one is the player himself, whoever sat there before.
        const auto sitting = std::find_if(players.begin() + 1, players.end(), [&](const Player& player) {
            return player.isMember && player.playerId == _playerSlots[seat]->PlayerId();
        });
        if (sitting != players.end())
            std::swap(*sitting, players[seat]);
    }
    for (std::size_t seat = 0; seat < _playerSlots.size(); ++seat) {
        _playerSlots[seat]->SetData(players[seat]);
        if (seat > 0 && _sceneInteractions)
            _sceneInteractions->SetCharacterActive(static_cast<int>(seat) - 1, players[seat].isMember,
                                                   _characterFadeTime);
    }
}

void ZombieModeScreen::OnPlayButtonClicked() {
    PlayAgainstZombies();
}

void ZombieModeScreen::OnHomeButtonClicked() {
    PopupMessageManager& popups = PopupMessages();
    if (!Group::Instance().IsGroupActive() || IsOnlyLooking())
        return LeaveZombieLobby();
    if (Group::Instance().LocalPlayerInfo().isReady)
        return popups.Refuse(
            TextsManager::GetTextFormat("dialog_message_cant_leave_while_ready", NameOfLobby(),
                                        Utils::StringUtils::ToUpper(TextsManager::GetText("game_cancel"))));
    if (FriendsScreen::TakesAllAlong(Meta::GroupType::Default))
        return LeaveZombieLobby();
    FriendsScreen::AskToLeaveGroupFor(Meta::GroupType::Default, "dialog_message_leave_zombie_lobby_warning",
                                      [this] { LeaveZombieLobby(); });
}

void ZombieModeScreen::LeaveZombieLobby() {
    _leaving = true;
    if (IsOnlyLooking())
        return GoToStartScreen(true);
    if (!Group::Instance().IsGroupActive()) {
        // Whoever is still invited would join him there for what he no longer wants to play.
        if (const auto& squad = Group::Instance().Info(); squad && !squad->groupId.empty())
            LeaveSquadFor(Meta::GroupType::Default);
        return GoToStartScreen(true);
    }
    Popups().ShowPerformingOperationMessage();
    LeaveSquadFor(Meta::GroupType::Default, [] { GoToStartScreen(true); }, [] { GoToStartScreen(false); });
}

} // namespace Game::UI
