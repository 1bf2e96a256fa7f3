/*
 * Shows single screens, popups and shop views with data set in the scene, without playing up to
 * them. Open prepares that data and, except in GameInfoScreenTest, adds buttons for the variants.
 * Result screens share one path: an event made by TestMatchDoneEventCreator goes through
 * ActivateTestResultScreen, which both GameResultScreenTest and AvatarPreviewManager use. Order
 * counts, since shared state such as the local settings, the stored rewards, the account or the
 * clan sale is written before the screen that goes with it is activated.
 */
#include "devtools/scenes/ScreenTests.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "core/settings/LocalSettings.h"
#include "core/text/UnixTime.h"
#include "engine/input/Input.h"
#include "engine/json/FieldsJson.h"
#include "engine/ui/Canvas.h"
#include "progression/GameResultConfig.h"
#include "shop/products/Kits.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/Clan.h"
#include "ui/banners/RecommendationBanners.h"
#include "ui/framework/UIManager.h"
#include "ui/passes/PassScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/RewardGridScreen.h"
#include "ui/shop/ShopCardView.h"

#include <algorithm>

using Game::UIManager;

REFLECT(GameInfoScreenTest::TestedPlayerDataInfo, Engine::NoBase, FIELD(playerName), FIELD(playerTag),
        FIELD(playerTagColorIndex), FIELD(avatarId), FIELD(countryCode), FIELD(playerId), FIELD(teamId),
        FIELD(groupIndex))
REFLECT(GameInfoScreenTest, Game::Testing::ScreenTest, FIELD(_loadoutIndex), FIELD(_canSelectPreset), FIELD(_offline),
        FIELD(_levelId), FIELD(_matchType), FIELD(_playersData), FIELD(eventId))
REFLECT(KitPreviewManager, Game::Testing::ScreenTest, FIELD(_shopScrollItemView), FIELD(_bannerItemView),
        FIELD(_rewardView), FIELD(_salePassView), FIELD(_squareButtonView), FIELD(_productPlacementId))

void GameInfoScreenTest::Open() {
    // The casts to eight bits here and below keep only the low byte, so level id, tag colour and
    // group index have to lie within 0 to 255; 256 would arrive as 0.
    _matchInfo.LevelId = static_cast<std::uint8_t>(_levelId.Value());
    _matchInfo.matchType = _matchType;
    _matchInfo.matchEventId = eventId;
    for (const TestedPlayerDataInfo& source : _playersData) {
        Game::PlayerData& player = _matchInfo.Players.emplace_back();
        player.Name = source.playerName;
        player.Tag = source.playerTag;
        player.TagColor = static_cast<std::uint8_t>(source.playerTagColorIndex);
        player.AvatarId = source.avatarId.Value();
        player.CountryCode = source.countryCode;
        player.PlayerId = source.playerId;
        player.Team = source.teamId;
        player.GroupIndex = static_cast<std::uint8_t>(source.groupIndex);
    }
    Game::LocalSettings::Instance().ActivePreset = _loadoutIndex;
    UIManager::Instance()->ActivateGameInfoScreen(_matchInfo, _canSelectPreset, _offline);
}

void KitPreviewManager::Open() {
    AddButton("Previous", [this] { ShowNext(-1); });
    AddButton("Next", [this] { ShowNext(1); });
    AddButton("Offer", [this] {
        // Looked up at the press, so the offer is for whatever ShowNext chose last. An id without
        // data, or a product without a popup, ends the press quietly.
        auto* product = Game::PPIDExtensions::GetData(_productPlacementId);
        auto* popup = product ? Game::UI::PopupMessages().OfferPopup(*product) : nullptr;
        if (!popup)
            return;
        auto data = std::make_shared<Game::UI::OfferViewData>(); // offers that come up by themselves need a server
        data->productPlacement = product;
        popup->SetDataAndShow(std::move(data));
    });
    ShowNext(0);
}

// The offer's popup is seen alone.
void KitPreviewManager::Update() {
    // Set anew on each update, so the canvas comes back by itself once the last popup is gone.
    if (UIManager::HasInstance())
        GetComponent<Engine::Canvas>()->SetEnabled(!Game::UI::PopupMessages().IsAnyPopupVisible());
}

// Treats the collection as a ring, which must not be empty as count is the divisor. Adding count
// keeps the index from going negative: with 5 products, -1 from index 0 gives (0 - 1 + 5) % 5 = 4,
// and 1 from index 4 gives 10 % 5 = 0. An id that is not found counts as index 5, so a step of 0
// then shows the first product.
void KitPreviewManager::ShowNext(int step) {
    const auto& products = Game::ProductPlacementCollection::Instance().GetItems<Game::ProductPlacement>();
    const auto current = std::ranges::find(products, _productPlacementId.Value(), &Game::ProductPlacement::id);
    const auto count = std::ssize(products);
    Game::ProductPlacement& product =
        *products[static_cast<std::size_t>((current - products.begin() + step + count) % count)];
    _productPlacementId = Data::PPID(product.id);
    // The view gets the address of the card, which is why the card is a member: it has to outlive
    // this call. The same goes for _reward in ShowAsReward.
    _card = Game::UI::ShopCard::Of(product);
    _shopScrollItemView->SetData(&_card);
    _shopScrollItemView->SetShown(true);
    _bannerItemView->SetData({.price = _card.price, .product = &product});
    // The cast gives null for a product that is not a kit.
    ShowAsReward(dynamic_cast<const Game::AbstractKit*>(&product));
}

void KitPreviewManager::ShowAsReward(const Game::AbstractKit* kit) {
    if (!kit) {
        _rewardView->SetData({});
        _salePassView->Hide();
        _squareButtonView->Hide();
        return;
    }
    _reward = Game::PassReward({.rewardListId = kit->KitItemsListId(), .templateId = kit->KitBundleViewTemplateId()});
    _rewardView->SetData({.reward = &_reward, .isReached = true});
    const auto cell = Game::UI::RewardCellData::Of(0, _reward);
    _salePassView->SetData(cell, false);
    _squareButtonView->SetData(cell, false);
}

namespace Utils {

REFLECT(GameResultScreenTest, Game::Testing::ScreenTest, FIELD(_skipFakeScreen), FIELD(_testMatchResultData))

namespace {

// As the result screens of the other modes take it, from the table of a rating match.
template <class Player>
Player PlayerOf(const Meta::RatingMatchResults::Player& source) {
    // Copies the fields that both player types have under the same names. Anything else that
    // Player holds is left to the caller, as the battle royale position is.
    Player player;
    player.playerId = source.playerId;
    player.tag = source.tag;
    player.tagColor = source.tagColor;
    player.name = source.name;
    player.countryCode = source.countryCode;
    player.avatarId = source.avatarId;
    player.avatarFrameLevel = source.avatarFrameLevel;
    player.avatarFrameGrade = source.avatarFrameGrade;
    player.rating = source.rating;
    return player;
}

void FillInTestZombieMatchResults(Meta::MatchDoneEvent& matchDone) {
    Meta::ZombieMatchResults& results = matchDone.zombieMatchResults;
    // Assigning the whole record also empties its player list. The loop below needs three rating
    // players, as at() throws on fewer; TestMatchDoneEventCreator makes ten.
    results = {.completedWaves = 1, .completedWaveTime = 1};
    for (std::size_t i = 0; i < 3; ++i)
        results.players.push_back(
            PlayerOf<Meta::ZombieMatchResults::Player>(matchDone.ratingMatchResults.players.at(i)));
}

void FillInTestBattleRoyaleResult(Meta::MatchDoneEvent& matchDone) {
    Meta::BattleRoyaleResults& results = matchDone.battleRoyaleResults;
    results = {.position = 1, .levelId = matchDone.ratingMatchResults.levelId};
    for (const auto& source : matchDone.ratingMatchResults.players) {
        auto& player = results.players.emplace_back(PlayerOf<Meta::BattleRoyaleResults::Player>(source));
        player.experience = 228;
        // The size is read after the player was added, so places run from 1: the first player gets
        // 1, the tenth 10.
        player.position = static_cast<std::uint8_t>(results.players.size());
    }
}

void KeepRewards(const Meta::MatchDoneEvent& matchDone) {
    Game::GameResultConfig::Instance().offlineMatchDoneRewardsContainer =
        Game::GameResultConfig::MatchDoneRewardContainer(matchDone);
}

} // namespace

// Takes the event by value, so filling in the results of a mode changes only this copy and the
// caller can use its own again. The rewards are stored first, whichever screen follows. Custom and
// tournament matches share the screen of rating matches, and a type without a case opens nothing.
void GameResultScreenTest::ActivateTestResultScreen(Meta::MatchDoneEvent matchDone, bool skipFakeScreen) {
    UIManager& manager = *UIManager::Instance();
    KeepRewards(matchDone);
    if (!skipFakeScreen)
        return manager.ActivateRatingTablesScreen(0, -1, &matchDone);
    switch (matchDone.matchType) {
    case Meta::MatchType::Zombie:
        FillInTestZombieMatchResults(matchDone);
        return manager.ActivateZombieModeResultScreen(matchDone);
    case Meta::MatchType::BattleRoyale:
        FillInTestBattleRoyaleResult(matchDone);
        return manager.ActivateBattleRoyaleResultScreen(matchDone);
    case Meta::MatchType::Rating:
    case Meta::MatchType::Custom:
    case Meta::MatchType::Tournament:
        return manager.ActivateGameResultScreen(matchDone, 0, false, false);
    default:
        return;
    }
}

void GameResultScreenTest::Open() {
    // Built once and kept, so the buttons show the same event, random levels included.
    _matchDone = TestMatchDoneEventCreator::GetTestMatchDoneEvent(*_testMatchResultData);
    AddButton("Battle's banner", [this] { ShowFakeScreen(); });
    AddButton("Ratings", [this] { ActivateTestResultScreen(_matchDone, false); });
    for (const auto type : {Meta::MatchType::Rating, Meta::MatchType::Zombie, Meta::MatchType::BattleRoyale})
        AddButton(Engine::EnumName(type), [this, type] {
            // The type stays in _matchDone: after a press on the zombie button, the ratings, the
            // banner and the space key go on with a zombie match.
            _matchDone.matchType = type;
            ActivateTestResultScreen(_matchDone, true);
        });
    ActivateTestResultScreen(_matchDone, _skipFakeScreen);
}

void GameResultScreenTest::Update() {
    if (Engine::Input::GetKeyUp(Engine::Key::Space))
        ShowFakeScreen();
}

void GameResultScreenTest::ShowFakeScreen() {
    KeepRewards(_matchDone);
    UIManager::Instance()->ActivateFakeGameResultScreen(_matchDone);
}

namespace UI {

REFLECT(AvatarPreviewManager::Player, Engine::NoBase, FIELD(avatarId), FIELD(frameLevel), FIELD(frameGrade))
REFLECT(AvatarPreviewManager, Game::Testing::ScreenTest, FIELD(_resultScreenPlayers), FIELD(_testMatchResultData),
        FIELD(_avatarId), FIELD(_frameLvl), FIELD(_maxFrameLevel), FIELD(_frameGrade), FIELD(_screenToLoad))

void AvatarPreviewManager::Open() {
    using enum ScreenType;
    // A new ScreenType needs an entry in this list to get its button, and a case in LoadScreen.
    for (const ScreenType screen : {Start, Profile, RatingResult, ZombieMatchResult, BattleRoyaleResult})
        AddButton(Engine::EnumName(screen), [this, screen] { LoadScreen(screen); });
    AddButton("Lower frame", [this] { StepFrame(-1); });
    AddButton("Higher frame", [this] { StepFrame(1); });
    // Comes before the first screen, so that it opens with the avatar and frame already on the
    // account.
    Apply();
    LoadScreen(_screenToLoad);
}

void AvatarPreviewManager::LoadScreen(ScreenType screen) {
    switch (screen) {
    case ScreenType::Start:
        return UIManager::Instance()->ActivateStartScreen();
    case ScreenType::Profile:
        return UIManager::Instance()->ActivateProfileScreen();
    case ScreenType::RatingResult:
        return LoadResultScreen(Meta::MatchType::Rating);
    case ScreenType::ZombieMatchResult:
        return LoadResultScreen(Meta::MatchType::Zombie);
    case ScreenType::BattleRoyaleResult:
        return LoadResultScreen(Meta::MatchType::BattleRoyale);
    }
}

// Makes a new event on each call, so the random levels of its leaders may differ between presses.
// The overrides go into the rating players because the other modes copy theirs from there. With 4
// entries, players 0 to 3 change and the remaining six keep their looks; the zombie results take
// only the first three.
void AvatarPreviewManager::LoadResultScreen(Meta::MatchType matchType) {
    Meta::MatchDoneEvent matchDone = TestMatchDoneEventCreator::GetTestMatchDoneEvent(*_testMatchResultData);
    matchDone.matchType = matchType;
    auto& players = matchDone.ratingMatchResults.players;
    for (std::size_t i = 0; i < std::min(players.size(), _resultScreenPlayers.size()); ++i) {
        players[i].avatarId = _resultScreenPlayers[i].avatarId;
        players[i].avatarFrameLevel = _resultScreenPlayers[i].frameLevel;
        players[i].avatarFrameGrade = _resultScreenPlayers[i].frameGrade;
    }
    GameResultScreenTest::ActivateTestResultScreen(std::move(matchDone), true);
}

// Round at both ends.
void AvatarPreviewManager::StepFrame(int step) {
    // Level 0 counts too, so there is one level more than the highest. With a highest level of 5,
    // down from 0 gives (0 - 1 + 6) % 6 = 5, and up from 5 gives 12 % 6 = 0. _maxFrameLevel must
    // not be negative.
    _frameLvl = (_frameLvl + step + _maxFrameLevel + 1) % (_maxFrameLevel + 1);
    Apply();
}

void AvatarPreviewManager::Apply() {
    Game::LoadoutActions& account = Game::LoadoutActions::Instance();
    // Each frame of the account gets the same level and grade, so the look does not depend on
    // which avatar is worn. Update follows once both frames and avatar are set.
    for (auto& frame : account.AvatarFrames()) {
        frame.level = _frameLvl;
        frame.grade = _frameGrade;
    }
    account.ChangeAvatar(_avatarId);
    account.Update();
}

} // namespace UI
} // namespace Utils

namespace Game {

REFLECT(DialogMessageTest, Testing::ScreenTest, FIELD(_message), FIELD(_confirmButtonLabel), FIELD(_cancelButtonLabel),
        FIELD(_okButtonLabel), FIELD(_defaultInputText), FIELD(_useOnShowAudio), FIELD(_opaque), FIELD(_canBeHided),
        FIELD(_charsLimit), FIELD(_toggleElements))

void DialogMessageTest::AddForm(std::string_view name, UI::DialogMessage::Content content) {
    // These settings replace whatever the caller put there. The button then holds its own copy of
    // the content, so they are read when the scene opens and not at the press.
    content.message = _message;
    content.useOnShowAudio = _useOnShowAudio;
    content.opaque = _opaque;
    content.canBeHided = _canBeHided;
    AddButton(name, [content] { UI::PopupMessages().ShowDialogMessage(content); });
}

void DialogMessageTest::Open() {
    // Plain buttons close the dialog from onClick. Those of a form with a text entry do it from
    // onEntered, which also receives the typed text; the test has no use for it.
    const auto button = [](const std::string& label) {
        return UI::DialogMessage::Button{.label = label, .onClick = [] {
                                             UI::PopupMessages().HideDialogMessage();
                                         }};
    };
    const auto entry = [&](const std::string& label) {
        return UI::DialogMessage::Button{.label = label, .onEntered = [](const std::string&) {
                                             UI::PopupMessages().HideDialogMessage();
                                         }};
    };
    const UI::DialogContent::TextEntry field{.defaultText = _defaultInputText, .charsLimit = _charsLimit};
    AddForm("Entry, two buttons",
            {.confirm = entry(_confirmButtonLabel), .cancel = entry(_cancelButtonLabel), .entry = field});
    AddForm("Entry, one button", {.ok = entry(_okButtonLabel), .entry = field});
    AddForm("Question", {.confirm = button(_confirmButtonLabel), .cancel = button(_cancelButtonLabel)});
    AddForm(
        "Three buttons",
        {.confirm = button(_confirmButtonLabel), .ok = button(_okButtonLabel), .cancel = button(_cancelButtonLabel)});
    AddForm("Message", {.ok = button(_okButtonLabel)});
    AddForm("No button", {});
    std::vector<UI::DialogToggleElement::ElementData> toggles;
    for (const std::string& text : _toggleElements)
        toggles.push_back({.text = text});
    AddForm("Choices", {.confirm = button(_confirmButtonLabel),
                        .cancel = button(_cancelButtonLabel),
                        .toggles = toggles,
                        .onToggles = [](const std::vector<bool>&) {
                            UI::PopupMessages().HideDialogMessage();
                        }});
}

namespace Testing {

REFLECT(ActiveClanSaleStateTest, ScreenTest, FIELD(_testState))

void ActiveClanSaleStateTest::Open() {
    AddButton("Sale of the test", [this] { InitWithTestData(); });
    AddButton("No sale", [] { ActiveClanSaleState::Instance().Init({}); });
    AddButton("Clan shop", [] { UIManager::Instance()->ActivateClanShopScreen(); });
    InitWithTestData();
    UIManager::Instance()->ActivateClanShopScreen();
}

void ActiveClanSaleStateTest::InitWithTestData() {
    // A copy, because endTime in _testState counts from now. With 3600 there and the clock at
    // 1700000000, the sale ends at 1700003600; adding to the field itself would count the clock
    // twice on the second press.
    Meta::ClanSaleState state = _testState;
    state.activeClanStatus.clanId = Clan::Instance().ClanInfo().clanId;
    if (state.activeClanSale)
        state.activeClanSale->endTime += static_cast<std::uint32_t>(Utils::UnixTime::UnixTimeNow());
    ActiveClanSaleState::Instance().Init(state);
}

REFLECT(MetaMocksTest, ScreenTest, FIELD(_mocks))

void MetaMocksTest::Open() {
    // The type of a mock is looked at on the press: a request is sent and awaited in a routine, an
    // event is raised at once, and a container of neither type does nothing. The buttons keep bare
    // pointers, so the mocks have to live as long as they do.
    for (Meta::Mock::AbstractDataContainer* mock : _mocks)
        AddButton(mock->name, [this, mock] {
            if (auto* request = dynamic_cast<Meta::Mock::AbstractRequestContainer*>(mock))
                StartRoutine(Send(*request));
            else if (const auto* event = dynamic_cast<const Meta::Mock::AbstractEventContainer*>(mock))
                event->InvokeEvent();
        });
}

Engine::Routine MetaMocksTest::Send(Meta::Mock::AbstractRequestContainer& request) {
    request.SendRequest();
    // The routine is suspended here until ShowLastResponse returns true. It holds the request by
    // reference meanwhile, so the container must outlast the wait.
    co_await Engine::Until([&request] { return request.ShowLastResponse(); });
    // Without a response object the name of the result stands alone; otherwise the response
    // follows it as JSON on a new line.
    std::string text(Engine::EnumName(request.LastRequestResult()));
    if (const Meta::AbstractResponse* response = request.LastResponse())
        text += "\n" + Engine::ToJson(response->GetType(), response).ToText();
    UI::PopupMessages().ShowDialogMessage({.message = std::move(text), .ok = {{}}, .scrollableMessage = true});
}

} // namespace Testing
} // namespace Game
