#include "ui/progress/ZombieModeScreen.h"

#include "account/AccountActions.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/ZombieModeData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/Encryption.h"
#include "engine/device/Preferences.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "meta/ServerConnection.h"
#include "meta/ServerConnectionMain.h"
#include "meta/ServerTime.h"
#include "meta/messages/MatchResults.h"
#include "progression/EventAlerts.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "session/ClientManager.h"
#include "shop/AdvertisingManager.h"
#include "shop/ItemsList.h"
#include "social/Group.h"
#include "social/InboxMessage.h"
#include "social/PlayerCards.h"
#include "social/clan/ClansConfig.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/preview/RenderCaptureWrapper.h"
#include "ui/preview/RenderSceneInteractions.h"
#include "ui/progress/OperationInfoDialog.h"
#include "ui/shop/EquipmentRendererPopup.h"
#include "ui/shop/KitOpeningScreen.h"
#include "ui/shop/RewardOperation.h"
#include "ui/social/AvatarFramePreviewPopup.h"
#include "ui/social/PlayerCardPopup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Game::UI {

using ClientState = ClientManager::ClientState;
using Meta::ZombieMatchResults;

REFLECT(ZombieModePlayerSlot, Engine::Component, FIELD(inviteButton), FIELD(_playerNameLabel),
        FIELD(_firendInvitedIndicator), FIELD(_readyIndicator), FIELD(_crown))
REFLECT(ZombieModePassPanel, AbstractScreenView, FIELD(_playZombieModeButton), FIELD(_playButtonLabel),
        FIELD(_waitForReadyResponceGroup), FIELD(_attemptsCounterLabel), FIELD(_buyPassPanel), FIELD(_buyPassButton),
        FIELD(_priceLabel), FIELD(_newPassTimerLabel), FIELD(_speedUpNewPassButton), FIELD(_speedUpLabel))
REFLECT(ZombieModeRewardView, AbstractInfiniteScrollItemView, FIELD(_floorNumberLabel), FIELD(_rewardsLabel),
        FIELD(_itemView), FIELD(_skinInfoButton), FIELD(_rewardTakenGroup), FIELD(_border))
REFLECT(ZombieModeRewardsPanel, AbstractScreenView, FIELD(_nextRewardsTimerLabel), FIELD(_rewardsScroll))
REFLECT(ZombieModeScreen, AbstractScreen, FIELD(_playerSlots), FIELD(_heroesView), FIELD(_characterFadeTime),
        FIELD(_captionInfoButton), FIELD(_questsButton), FIELD(_leadersButton))
REFLECT(ZombieModeSubscreen, AbstractScreen)
REFLECT(ZombieModeQuestsScreenTab, ListScreenTab, FIELD(_questsDone))
REFLECT(ZombieModeQuestsScreen, ZombieModeSubscreen)
REFLECT(ZombieModeSquadRatingElement::PlayerInfoView, Engine::NoBase, FIELD(root), FIELD(avatarView), FIELD(playerName))
REFLECT(ZombieModeSquadRatingElement, AbstractInfiniteScrollItemView, FIELD(_tablePositionLabel), FIELD(_floorLabel),
        FIELD(_timeLabel), FIELD(_playerViews), FIELD(_border))
REFLECT(ZombieModeLeaderboardRewardView, Engine::Component, FIELD(_currentAvatarView), FIELD(_nextAvatarView),
        FIELD(_nextArrowsGroup), FIELD(_unlockedGroup), FIELD(_previewButton))
REFLECT(ZombieModeSquadRatingTableTab, AbstractScreenTab, FIELD(_squads), FIELD(_noResultsGroup),
        FIELD(_bestResultRoot), FIELD(_bestResultLabel), FIELD(_claimRewardButton), FIELD(_rewardInfoLabel),
        FIELD(_rewardView), FIELD(_scrollUpArrow), FIELD(_scrollDownArrow))
REFLECT(ZombieModeRatingsScreen, ZombieModeSubscreen)
REFLECT(ZombieModeResultTableElement::KindLabel, Engine::NoBase, FIELD(zombie), FIELD(label))
REFLECT(ZombieModeResultTableElement, Engine::Component, FIELD(_avatarView), FIELD(_nameLabel), FIELD(_overallLabel),
        FIELD(_kindLabels), FIELD(_fallLabel), FIELD(_reviveLabel), FIELD(_playerButton))
REFLECT(ZombieModeResultScreen, ZombieModeSubscreen, FIELD(_tableElements), FIELD(_lastPassedFloorLabel),
        FIELD(_lastPassedFloorTimeLabel), FIELD(_continueButton))
REFLECT(ZombieWelcomePopup, ParallaxPopup, FIELD(_infoLabel), FIELD(_buttonLabel), FIELD(_avatarView))

namespace {

using Player = ZombieModePlayerSlot::Player;

// The player himself first, then members and invited ones; free seats at the end.
std::vector<Player> PlayersOf(const std::optional<Meta::GroupInfo>& group) {
    const auto member = [](const Meta::GroupMember& one, bool isLeader) {
        return Player{.isMember = true,
                      .isLeader = isLeader,
                      .isReady = one.isReady,
                      .name = AccountInfoExtensions::Name(one.accountInfo),
                      .playerId = one.accountInfo.playerId};
    };
    std::vector<Player> players;
    if (group) {
        players.push_back(member(group->leader, true));
        for (const Meta::GroupMember& other : group->members)
            players.push_back(member(other, false));
        for (const Meta::AccountInfo& invited : group->invitees)
            players.push_back({.name = AccountInfoExtensions::Name(invited)});
    } else {
        const Account& account = Account::Instance();
        players.push_back(
            {.isMember = true, .isLeader = true, .name = account.FormattedName(), .playerId = account.PlayerId()});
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

std::string_view PlayButtonText() {
    Group& squad = Group::Instance();
    if (ClientManager::Instance()->State() == ClientState::IdleDuringMatch)
        return "button_reconnection";
    if (!squad.IsGroupActive())
        return "menu_play";
    return squad.LocalPlayerInfo().isReady ? "game_cancel" : "play_button_ready";
}

bool IsTaken(const ZombieModeReward& reward) {
    return Account::Instance().ZombieModeMaxCompletedWaves() >= reward.floorNumber;
}

// A skin counts as the player's when the first weapon's class has it.
bool NeedsWeaponSkin(Data::WeaponSkinId id) {
    const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(id);
    if (!skin)
        return false;
    const Account& account = Account::Instance();
    const Data::WeaponClass weaponClass = WeaponsDataCollection::Instance()->GetEquippableWeapons().front()->classType;
    return !account.IsWeaponSkinUnlocked(id, weaponClass) &&
           account.GetWeaponSkinShards(id, weaponClass) < skin->requiredShards;
}

// The one thing of a floor that is more than money, unless the player has it.
std::optional<KitReward> ItemOf(const ZombieModeReward& reward) {
    const Account& account = Account::Instance();
    KitReward item;
    if (reward.heroSkinId.IsValidValue() && !account.IsHeroSkinUnlocked(reward.heroSkinId)) {
        item.type = Meta::KitRewardType::HeroSkin;
        item.heroSkinId = reward.heroSkinId;
    } else if (NeedsWeaponSkin(reward.weaponSkinId)) {
        item.type = Meta::KitRewardType::WeaponSkinShards;
        item.skinId = reward.weaponSkinId;
        item.value = reward.weaponSkinShards;
    } else if (reward.avatarId.IsValidValue() && !account.IsAvatarUnlocked(reward.avatarId)) {
        item.type = Meta::KitRewardType::Avatar;
        item.avatarId = reward.avatarId;
    } else {
        return {};
    }
    return item;
}

std::string MoneyOf(const ZombieModeReward& reward) {
    std::string text;
    const auto add = [&](int value, const std::string& part) {
        if (value > 0)
            text += (text.empty() ? "" : "  ") + part;
    };
    add(reward.softCurrency, UIConfig::FormatSoftCurrency(reward.softCurrency));
    add(reward.hardCurrency, UIConfig::FormatHardCurrency(reward.hardCurrency));
    add(reward.eventCurrency, UIConfig::FormatEventCurrency(reward.eventCurrency));
    add(reward.intels, UIConfig::FormatIntelCurrency(reward.intels, reward.intelRarity));
    return text;
}

std::string NameOfLobby() {
    return UIConfig::GetColorizedString(
        Utils::StringUtils::ToUpper(TextsManager::GetText("zombie_lobby_operation_name")),
        UIConfig::Instance()->goldColor);
}

void GoToStartScreen(bool isAnswered) {
    PopupMessageManager& popups = UIManager::Instance()->PopupMessages();
    if (isAnswered)
        popups.HideDialogMessage();
    else
        popups.ShowDisconnectMessage();
    UIManager::Instance()->ActivateStartScreen();
}

} // namespace

void ZombieModePlayerSlot::SetData(const Player& player) {
    const bool isFree = player.name.empty();
    _playerId = player.playerId;
    _playerNameLabel->SetText(isFree ? "" : player.name);
    inviteButton->GetSceneObject().SetActive(isFree);
    _firendInvitedIndicator->SetActive(!isFree && !player.isMember);
    _readyIndicator->SetActive(player.isReady && Group::Instance().IsGroupActive());
    _crown->SetActive(player.isLeader && Group::Instance().IsGroupActive());
}

void ZombieModePassPanel::OnInit(IViewRoot* topParent) {
    AbstractScreenView::OnInit(topParent);
    _playZombieModeButton->onClick.Add(this,
                                       [] { UIManager::Instance()->PlayButtonClick(Meta::MatchType::Zombie, {}); });
    _buyPassButton->onClick.Add(this, &ZombieModePassPanel::OnBuyPassButtonClick);
    _speedUpNewPassButton->onClick.Add(this, &ZombieModePassPanel::OnSpeedUpNewPassButtonClick);
}

void ZombieModePassPanel::OnParentEnable(const EnableSate& state) {
    AbstractScreenView::OnParentEnable(state);
    const ZombieModeConfig& config = *ZombieModeConfig::Instance();
    _priceLabel->SetText(UIConfig::FormatHardCurrency(config.passHardCurrencyPrice));
    _speedUpLabel->SetText(
        TextsManager::GetTextFormat("zombie_lobby_new_pass_timer_speedup", config.speedUpNewPassForAdsTime / 60));
}

void ZombieModePassPanel::OnParentUpdate() {
    const Account& account = Account::Instance();
    const int passes = account.ZombieModePassesCount();
    _attemptsCounterLabel->SetText(std::to_string(passes));
    _playZombieModeButton->GetSceneObject().SetActive(passes > 0);
    _buyPassPanel->SetActive(passes == 0);
    _newPassTimerLabel->SetText(TextsManager::GetTextFormat("zombie_lobby_new_pass_timer",
                                                            Utils::TimeFormatter::Format(ShownSecondsUntilNewPass())));
    _speedUpNewPassButton->GetSceneObject().SetActive(AdvertisingManager::IsEnabled() &&
                                                      account.ZombieModeHasSpeedUpPassAd());
    const bool isWaiting = IsWaiting();
    _waitForReadyResponceGroup->SetActive(isWaiting);
    _playButtonLabel->SetEnabled(!isWaiting);
    if (!isWaiting)
        _playButtonLabel->SetText(Utils::StringUtils::ToUpper(TextsManager::GetText(PlayButtonText())));
}

void ZombieModePassPanel::OnSpeedUpNewPassButtonClick() {
    using Request = Meta::ViewZombieAdRequest;
    if (UIManager::Instance()->IsBusy())
        return;
    AdvertisingManager::ShowRewardedAd<Request>(
        "ZombieModeScreen",
        [](const auto& done, const auto& failed) {
            AccountActions::Instance().RegisterZombieSpeedUpPassAdsView(done, failed);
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
    const ZombieModeConfig& config = *ZombieModeConfig::Instance();
    const int seconds = Account::Instance().SecondsUntilNewPass(), steps = config.speedUpAnimationSteps;
    const double left = 1 - (Engine::Time::Now() - _jumpTime) / std::max(config.speedUpAnimationTime, 0.01f);
    return left > 0 && steps > 0 ? seconds + static_cast<int>(_jump * std::ceil(left * steps) / steps) : seconds;
}

void ZombieModePassPanel::OnBuyPassButtonClick() {
    using Request = Meta::BuyZombiePassRequest;
    const Purchase pass{.itemName = "zombie_lobby_party_ticket_yes_no",
                        .price = Price(Meta::Currency::Hard, ZombieModeConfig::Instance()->passHardCurrencyPrice)};
    if (!pass.CanPay())
        return;
    Operation<Request>{
        .question = pass.Question(), .stake = DialogStake::Price, .otherwise = Say("dialog_data_mismatch")}
        .Run([price = pass.price](auto done, auto refused) {
            AccountActions::Instance().BuyZombieModePass(price.Value(), price.type, [done] { done(); }, refused);
        });
}

void ZombieModeRewardView::OnInit() {
    _skinInfoButton->onClick.Add(this, [this] {
        Item item;
        item.type =
            Data()->heroSkinId.IsValidValue() ? Meta::KitRewardType::HeroSkin : Meta::KitRewardType::WeaponSkinShards;
        item.heroSkinId = Data()->heroSkinId;
        item.weaponSkinId = Data()->weaponSkinId;
        EquipmentRendererPopup::Open({item});
    });
}

void ZombieModeRewardView::OnDataSet(const ZombieModeReward* reward) {
    if (!reward)
        return;
    const bool isTaken = IsTaken(*reward);
    const std::optional<KitReward> item = isTaken ? std::nullopt : ItemOf(*reward);
    _floorNumberLabel->SetText(std::to_string(reward->floorNumber));
    _rewardsLabel->SetText(MoneyOf(*reward));
    _rewardTakenGroup->SetActive(isTaken);
    _border->SetActive(!isTaken);
    _skinInfoButton->GetSceneObject().SetActive(item && item->type != Meta::KitRewardType::Avatar);
    _itemView->GetSceneObject().SetActive(item.has_value());
    _itemView->SetShown(item.has_value());
    if (item)
        _itemView->SetData(std::make_shared<KitReward>(*item));
}

void ZombieModeRewardView::Cleanup() {
    InfiniteScrollItemView::Cleanup();
    _itemView->SetShown(false);
}

void ZombieModeRewardsPanel::OnParentDisable() {
    AbstractScreenView::OnParentDisable();
    _rewardsScroll->Cleanup();
}

void ZombieModeRewardsPanel::OnParentEnable(const EnableSate& state) {
    AbstractScreenView::OnParentEnable(state);
    ShowNextReward();
}

void ZombieModeRewardsPanel::OnDataChanged() {
    _rewardsScroll->SetData(ZombieModeConfig::Instance()->rewards);
    _rewardsScroll->UpdateContent();
}

void ZombieModeRewardsPanel::ShowNextReward() {
    OnDataChanged();
    const std::vector<ZombieModeReward>& rewards = ZombieModeConfig::Instance()->rewards;
    const auto next = std::ranges::find_if_not(rewards, IsTaken);
    if (next != rewards.end())
        _rewardsScroll->ScrollTo(static_cast<int>(next - rewards.begin()), true);
}

void ZombieModeRewardsPanel::OnParentUpdate() {
    if (Account& account = Account::Instance(); account.SecondsUntilNewRewards() < 1) {
        // Until the server says when.
        account.SetNextZombieModeRewardsTime(Engine::Time::UtcNow() + ZombieModeConfig::Instance()->rewardsRenewPeriod);
        account.SetZombieModeMaxCompletedWaves(0);
        ShowNextReward();
    }
    _rewardsScroll->UpdateContent();
    _nextRewardsTimerLabel->SetText(TextsManager::GetTextFormat(
        "zombie_lobby_next_rewards", Utils::TimeFormatter::Format(Account::Instance().SecondsUntilNewRewards())));
}

ZombieModeScreen::ZombieModeScreen() = default;
ZombieModeScreen::~ZombieModeScreen() = default;

void ZombieModeScreen::Init() {
    AbstractScreen::Init();
    _renderCaptureWrapper = std::make_unique<DynamicCharactersRenderCaptureWrapper>(_heroesView);
    _captionInfoButton->onClick.Add(
        this, [] { OperationInfoDialog::Open(ZombieModeConfig::Instance()->operationInfoDialogData); });
    _questsButton->onClick.Add(this, [] { UIManager::Instance()->ActivateZombieModeQuestsScreen(); });
    _leadersButton->onClick.Add(this, [] { UIManager::Instance()->ActivateZombieModeRatingsScreen(); });
    for (ZombieModePlayerSlot* slot : _playerSlots)
        slot->inviteButton->onClick.Add(this, [] { UIManager::Instance()->ActivateFriendsScreen(1, -1); });
    Group::Instance().onChanged.Add(this, [this](const std::optional<Meta::GroupInfo>&) { OnGroupChanged(); });
}

void ZombieModeScreen::Enable(const EnableSate& state) {
    AbstractScreen::Enable(state);
    _leaving = false;
    _endTimestamp = ZombieModeConfig::IsActive() ? ZombieModeConfig::EndTimestamp() : Schedule::Never;
    ShowHeroes();
    OnGroupChanged();
    ShowOperationInfoOnce();
}

void ZombieModeScreen::Disable() {
    AbstractScreen::Disable();
    _renderCaptureWrapper->Release();
    _sceneInteractions = nullptr;
    AlertManager::DeactivateAlerts<ZombieModePassesAlert>();
}

// All look like the season's operator.
void ZombieModeScreen::ShowHeroes() {
    constexpr auto scene = ERenderSceneType::Dynamic_ZombieLobbyHeroes;
    const ZombieModeData* season = ScheduleConfig::Instance()->GetCurrentData<ZombieModeData>().first;
    if (!season)
        season = ZombieModeIdExtensions::GetData(GameplayConfig::Instance()->OfflineZombieModeId());
    if (!season)
        return;
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = season->operatorSpawnData.hero.skinId;
    hero.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    const Engine::Vector2 size = _heroesView->GetRectTransform().Size();
    _renderCaptureWrapper->PrepareDynamicScene(scene, {MAX_GROUP_SIZE, hero}, static_cast<int>(size.x),
                                               static_cast<int>(size.y));
    _sceneInteractions =
        RenderCaptureManager::Instance()->GetSceneInteractionsController<RenderSceneInteractionsZombieModeLobby>(scene);
}

void ZombieModeScreen::UpdateScreen() {
    AbstractScreen::UpdateScreen();
    _renderCaptureWrapper->RequestDynamicRender();
    if (!IsEnabled() || _leaving || UIManager::Instance()->IsBusy() ||
        Meta::ServerTime::UtcNowTimestamp() <= _endTimestamp)
        return;
    _leaving = true;
    Group::Instance().LeaveGroup();
    GoToStartScreen(true);
}

// And again whenever there is something else to tell.
void ZombieModeScreen::ShowOperationInfoOnce() const {
    constexpr std::string_view key = "OPERATION_INFO_MD5";
    const OperationInfoData& info = ZombieModeConfig::Instance()->operationInfoDialogData;
    const std::string digest = Utils::Encryption::CreateMD5(info.GetHintsLocalizedText(Meta::Language::English));
    if (Engine::Preferences::GetString(key) == digest)
        return;
    Engine::Preferences::SetString(key, digest);
    Engine::Preferences::Save();
    OperationInfoDialog::Open(info);
}

// Everybody keeps his seat while he is there.
void ZombieModeScreen::OnGroupChanged() {
    if (!IsEnabled())
        return;
    std::vector<Player> players = PlayersOf(Group::Instance().Info());
    for (std::size_t seat = 1; seat < _playerSlots.size(); ++seat) {
        const auto sitting = std::ranges::find_if(players, [&](const Player& player) {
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

void ZombieModeScreen::OnHomeButtonClicked() {
    PopupMessageManager& popups = UIManager::Instance()->PopupMessages();
    if (!Group::Instance().IsGroupActive())
        return LeaveZombieLobby();
    if (Group::Instance().LocalPlayerInfo().isReady)
        return popups.ShowDialogMessage(
            TextsManager::GetTextFormat("dialog_message_cant_leave_while_ready", NameOfLobby()));
    popups.ShowDialogMessage({.message = TextsManager::GetText("dialog_message_leave_zombie_lobby_warning"),
                              .stake = DialogStake::Loss,
                              .confirm = {{.label = TextsManager::GetText("friends_screen_leave_squad"),
                                           .onClick =
                                               [this] {
                                                   LeaveZombieLobby();
                                               }}},
                              .cancel = {{}}});
}

void ZombieModeScreen::LeaveZombieLobby() {
    _leaving = true;
    if (!Group::Instance().Info())
        return GoToStartScreen(true);
    UIManager::Instance()->PopupMessages().ShowPerformingOperationMessage();
    Group::Instance().LeaveGroup([] { GoToStartScreen(true); },
                                 [] {
                                     // The next login leaves it.
                                     if (const auto& squad = Group::Instance().Info())
                                         Meta::ServerConnectionMain::GroupIdToLeave() = squad->groupId;
                                     GoToStartScreen(false);
                                 });
}

void ZombieModeSubscreen::OnBackButtonClicked() {
    if (ZombieModeConfig::IsActive())
        UIManager::Instance()->ActivateZombieModeScreen(true);
    else
        UIManager::Instance()->ActivateStartScreen();
}

void ZombieModeRatingsScreen::OnBackButtonClicked() {
    if (ZombieModeConfig::IsActive())
        ZombieModeSubscreen::OnBackButtonClicked();
    else
        AbstractScreen::OnBackButtonClicked();
}

void ZombieModeQuestsScreenTab::Enable(const EnableSate& state) {
    ListScreenTab::Enable(state);
    OnDataChanged();
}

void ZombieModeQuestsScreenTab::OnDataChanged() {
    ListScreenTab::OnDataChanged();
    _questsDone->SetActive(ItemsData().empty());
}

std::vector<ScrollRecord> ZombieModeQuestsScreenTab::GetItemsData() {
    return ScrollRecord::ListOf(Account::Instance().GetQuestsByType(QuestType::ZombieMode, true));
}

void ZombieModeSquadRatingElement::OnDataSet(const ZombieModeSquadRatingTableElementData* squad) {
    if (!squad)
        return;
    _tablePositionLabel->SetText(std::to_string(squad->tablePosition));
    _floorLabel->SetText(std::to_string(squad->bestFloor));
    _timeLabel->SetText(Utils::TimeFormatter::FormatMinutesAndSeconds(squad->bestFloorTime));
    _border->SetEnabled(std::ranges::any_of(squad->teamMembers, AccountInfoExtensions::IsLocal));
    for (std::size_t i = 0; i < _playerViews.size(); ++i) {
        const PlayerInfoView& view = _playerViews[i];
        view.root->SetActive(i < squad->teamMembers.size());
        if (i >= squad->teamMembers.size())
            continue;
        view.avatarView->SetData(squad->teamMembers[i], false);
        view.playerName->SetText(AccountInfoExtensions::Name(squad->teamMembers[i]));
    }
}

void ZombieModeLeaderboardRewardView::Awake() {
    _previewButton->onClick.Add(this,
                                [] { AvatarFramePreviewPopup::Open(ZombieModeConfig::Instance()->freeAvatarId); });
}

void ZombieModeLeaderboardRewardView::SetData(bool isInTop, bool isClaimed) {
    const ZombieModeConfig& config = *ZombieModeConfig::Instance();
    const Account& account = Account::Instance();
    const Data::AvatarFrameDataId frame = config.leaderBoardRewardAvatarFrameId;
    const AvatarData* avatar = AvatarIdExtensions::GetData(config.freeAvatarId);
    const int level = account.GetAvatarFrameLevel(frame), grade = account.GetAvatarFrameGrade(frame);
    const bool isActive = ZombieModeConfig::IsActive(), isWon = !isActive && isInTop && !isClaimed;
    _currentAvatarView->GetSceneObject().SetActive(isActive);
    _nextArrowsGroup->SetActive(isActive);
    _unlockedGroup->SetActive(isWon);
    if (isActive)
        _currentAvatarView->SetData(frame, level, grade, avatar);
    _nextAvatarView->SetData(frame, isWon ? level : level + 1, isWon ? grade : grade + 1, avatar);
}

void ZombieModeSquadRatingTableTab::Init(AbstractScreen& parentScreen) {
    AbstractScreenTab::Init(parentScreen);
    for (Engine::Button* arrow : {_scrollUpArrow, _scrollDownArrow})
        arrow->onClick.Add(this, &ZombieModeSquadRatingTableTab::ScrollToPlayerSquad);
    _claimRewardButton->onClick.Add(this, &ZombieModeSquadRatingTableTab::ClaimReward);
}

void ZombieModeSquadRatingTableTab::Enable(const EnableSate& state) {
    AbstractScreenTab::Enable(state);
    for (Engine::SceneObject* group : {_noResultsGroup, _bestResultRoot, &_claimRewardButton->GetSceneObject()})
        group->SetActive(false);
    const auto leave = [] {
        UIManager::Instance()->ActivateStartScreen();
        SayDisconnected()();
    };
    Operation<Meta::GetZombieModeLeaderboardRequest>{.waiting = "ratings_table_getting_tables", .unanswered = leave}
        .Run([this](auto done, auto refused) {
            AccountActions::Instance().GetZombieModeSquadsLeaderboard(
                [this, done](const auto& response) {
                    InitTables(response);
                    done();
                },
                [refused] { refused(); });
        });
}

void ZombieModeSquadRatingTableTab::UpdateTab() {
    AbstractScreenTab::UpdateTab();
    _squads->UpdateContent();
    UpdateArrows();
}

void ZombieModeSquadRatingTableTab::ScrollToPlayerSquad() {
    if (_playerPositionIndexInTop >= 0)
        _squads->ScrollTo(_playerPositionIndexInTop, false, true, true);
}

void ZombieModeSquadRatingTableTab::UpdateArrows() const {
    int first = std::numeric_limits<int>::max(), last = -1;
    for (const AbstractInfiniteScrollItemView* view : _squads->Items())
        if (view->CanvasEnabled()) {
            first = std::min(first, view->DataIndex);
            last = std::max(last, view->DataIndex);
        }
    const int own = _playerPositionIndexInTop;
    _scrollUpArrow->GetSceneObject().SetActive(own >= 0 && last >= 0 && own < first);
    _scrollDownArrow->GetSceneObject().SetActive(own >= 0 && last >= 0 && own > last);
}

void ZombieModeSquadRatingTableTab::InitTables(const Meta::GetZombieModeLeaderboardRequest::Response& response) {
    std::vector<ZombieModeSquadRatingTableElementData> squads;
    int& own = _playerPositionIndexInTop = -1;
    for (const auto& result : response.leaderboard) {
        const int index = static_cast<int>(squads.size());
        if (own < 0 && std::ranges::any_of(result.teamMembers, AccountInfoExtensions::IsLocal))
            own = index;
        squads.push_back({index + 1, result.completedWaves, result.completedWaveTime, result.teamMembers});
    }
    _noResultsGroup->SetActive(squads.empty());
    _squads->SetData(squads);
    _squads->UpdateContent();
    if (own >= 0)
        _squads->ScrollTo(own, true, true, true);

    const auto& best = response.playerBestResult;
    _bestResultRoot->SetActive(best && best->completedWaves > 0);
    if (best)
        _bestResultLabel->SetText(
            TextsManager::GetTextFormat("zombie_ratings_best_result", static_cast<int>(best->completedWaves),
                                        Utils::TimeFormatter::FormatMinutesAndSeconds(best->completedWaveTime)));
    // It is given after the season.
    const bool isOver = !ZombieModeConfig::IsActive(), isClaimed = best && best->isRewardClaimed;
    _claimRewardButton->GetSceneObject().SetActive(isOver && own >= 0 && !isClaimed);
    _rewardInfoLabel->SetText(TextsManager::GetText(!isOver     ? "zombie_ratings_reward_info"
                                                    : own < 0   ? "zombie_ratings_reward_not_claimed_info"
                                                    : isClaimed ? "zombie_ratings_reward_claimed_info"
                                                                : "zombie_ratings_reward_ready_info"));
    _rewardView->SetData(own >= 0, isClaimed);
}

void ZombieModeSquadRatingTableTab::ClaimReward() {
    const auto hide = [this] {
        _claimRewardButton->GetSceneObject().SetActive(false);
        _rewardInfoLabel->SetText(TextsManager::GetText("zombie_ratings_reward_claimed_info"));
    };
    ClaimRewards(Operation<Meta::ClaimZombieModeLeaderboardRewardRequest>{.isWaitingHeard = true,
                                                                          .done = hide,
                                                                          .otherwise = Say("dialog_data_mismatch"),
                                                                          .unanswered = Say("dialog_data_mismatch")},
                 ZombieModeConfig::Instance()->kitOpeningVisual, [](auto given, auto refused) {
                     AccountActions::Instance().ClaimZombieModeSquadsLeaderboardReward(given, refused);
                 });
}

void ZombieModeResultTableElement::SetData(const ZombieMatchResults& results, std::size_t index) {
    const bool isThere = index < results.players.size();
    GetSceneObject().SetActive(isThere);
    if (!isThere)
        return;
    const ZombieMatchResults::Player& player = results.players[index];
    _avatarView->SetData(player);
    _nameLabel->SetText(
        ClansConfig::FormatName(player.name, player.tag, ClansConfig::Instance()->GetTagColor(player.tagColor)));
    _nameLabel->SetColor(player.playerId == Account::Instance().PlayerId() ? UIConfig::Instance()->goldColor
                                                                           : UIConfig::Instance()->whiteColor);
    int all = 0;
    for (const KindLabel& kind : _kindLabels) {
        int kills = 0;
        for (const auto& stat : player.killsByZombieType)
            if (stat.zombieType == kind.zombie.Value())
                kills += stat.kills;
        kind.label->SetText(std::to_string(kills));
        all += kills;
    }
    _overallLabel->SetText(std::to_string(all));
    _fallLabel->SetText(std::to_string(player.injures));
    _reviveLabel->SetText(std::to_string(player.cures));
    _playerButton->onClick.Clear();
    _playerButton->onClick.Add(this, [player = AccountInfoExtensions::Of(player)] { PlayerCardPopup::Open(player); });
}

void ZombieModeResultScreen::Init() {
    ZombieModeSubscreen::Init();
    _continueButton->onClick.Add(this, [this] { OnBackButtonClicked(); });
}

void ZombieModeResultScreen::SetData(const ZombieMatchResults& results) {
    for (std::size_t i = 0; i < _tableElements.size(); ++i)
        _tableElements[i]->SetData(results, i);
    _lastPassedFloorLabel->SetText(
        TextsManager::GetTextFormat("zombie_matchstats_last_floor", static_cast<int>(results.completedWaves)));
    _lastPassedFloorTimeLabel->SetText(TextsManager::GetTextFormat(
        "zombie_matchstats_last_floor_time", Utils::TimeFormatter::FormatMinutesAndSeconds(results.completedWaveTime)));
}

bool ZombieWelcomePopup::CanShow() const {
    return ParallaxPopup::CanShow() && ZombieModeConfig::ShouldShowWelcomeMessage();
}

void ZombieWelcomePopup::OnDataSet() {
    ParallaxPopup::OnDataSet();
    const bool isOwned = ZombieModeConfig::HasAvatar();
    _avatarView->SetData(ZombieModeConfig::Instance()->freeAvatarId, -1, -1);
    _infoLabel->SetText(TextsManager::GetText(isOwned ? "zombie_welcome_message_2" : "zombie_welcome_message_1"));
    _buttonLabel->SetText(
        TextsManager::GetText(isOwned ? "zombie_welcome_message_its_clear" : "periodic_reward_card_claim"));
}

void ZombieWelcomePopup::TryToClaimAvatar() {
    using Request = Meta::ClaimFreeZombieAvatarRequest;
    const auto finish = [this] {
        Hide(false);
        ZombieModeConfig::TryToMarkWelcomeMessageAsShown();
    };
    if (ZombieModeConfig::HasAvatar())
        return finish();
    ClaimRewards(Operation<Request>{.isWaitingHeard = true,
                                    .done = finish,
                                    .unanswered = Say("dialog_message_error_during_perform_operation")},
                 PlayerProgressionConfig::Instance()->LevelupReward().kitOpeningVisual, [](auto given, auto refused) {
                     Meta::ServerConnection::Ask(
                         Request(),
                         [given](Request::Response& response) {
                             Account::Instance().Init(response.account, true);
                             InboxMessage::DeleteNotSeenRewardsMessage(response.inboxMessageId);
                             given(response.rewards);
                         },
                         [refused] { refused(); });
                 });
}

} // namespace Game::UI
