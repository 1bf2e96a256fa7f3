/*
 * Lets the player choose who gets a gift from an event's shop, and sends it. A change of section
 * shows the list known so far, fetches the people and then their event currency, and stores the
 * answer for that section. UpdateListContent makes rows from that list, the search text and
 * _selectedIds. The views read these same rows, so a changed flag needs only UpdateState and no
 * new data. _selectedIds decides who gets the gift, and each row's selected flag must agree with
 * it. After a change of the choice, UpdateLocked and UpdateSendButton have to run.
 */
#include "ui/shop/ChooseGiftAddresseePopup.h"

#include "account/Account.h"
#include "config/patch/DataUpdateManager.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "shop/ItemsList.h"
#include "social/AccountInfoExtensions.h"
#include "social/FriendRequests.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"
#include "ui/popups/GetPopup.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/ShopScreen.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/info/InfoDialog.h"
#include "ui/widgets/input/CustomInputField.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ChooseGiftAddresseeScrollItemView, AbstractInfiniteScrollItemView, FIELD(_nameLabel), FIELD(_currencyLabel),
        FIELD(_avatarView), FIELD(_flag), FIELD(_selectedGroups), FIELD(_button))
REFLECT(ChooseGiftAddresseePopup, SimplePopupMessage, FIELD(_titleText), FIELD(_friendsButton),
        FIELD(_clanMembersButton), FIELD(_sendButton), FIELD(_sendButtonLabel), FIELD(_cantSendButton),
        FIELD(_searchGroup), FIELD(_listEmptyLabel), FIELD(_clearButton), FIELD(_inputField),
        FIELD(_friendsListContent))

namespace {

constexpr float lockedAlpha = 0.5f;
constexpr std::string_view fetching = "friends_screen_search_players_searching_players";

// Empty without a clan. The player himself isn't taken out here but in GetPlayersCurrency, so that
// OnPlayersChanged can compare this list with _listedIds as it is.
std::vector<Meta::AccountInfo> ClanPlayers() {
    std::vector<Meta::AccountInfo> players;
    if (const Clan& clan = Clan::Instance(); !clan.IsEmpty())
        for (const Meta::ClanMember& member : clan.ClanInfo().members)
            players.push_back(member.info);
    return players;
}

// For whom the player came, until that friend has his gift.
std::string& FriendToGift() {
    // A reference to the shop screen's own field: clearing it in OnSendClick clears it there, and
    // that screen must exist whenever this is called.
    return UIManager::Instance()->GetScreenInstance<ShopScreen>()->friendToGift;
}

} // namespace

void ChooseGiftAddresseeScrollItemView::OnInit() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void ChooseGiftAddresseeScrollItemView::OnDataSet(const GiftAddresseeData* data) {
    const Meta::AccountInfo& player = data->info.accountInfo;
    const UIConfig& look = UIConfig::Instance();
    _button->isDefault = DataIndex == 0; // keys begin at the top
    _nameLabel->SetColor(AccountInfoExtensions::IsLocal(player) ? look.goldColor : look.whiteColor);
    _nameLabel->SetText(AccountInfoExtensions::Name(player));
    _avatarView->SetData(player, true);
    const auto* country = AccountInfoExtensions::LocalizationData(player);
    _flag->Show(country ? country->flagSprite : nullptr);
    UpdateState();
}

void ChooseGiftAddresseeScrollItemView::UpdateState() {
    const GiftAddresseeData* data = Data();
    // UpdateLocked calls this for whatever views the list has, so one without data is passed over.
    if (!data)
        return;
    for (Engine::SceneObject* group : _selectedGroups)
        group->SetActive(data->selected);
    // Whoever gets something else needn't be compared with the others.
    const Item* given = data->goods->GetItem();
    const bool isCurrency = given && given->type == Meta::KitRewardType::EventCurrency;
    _currencyLabel->SetObjectActive(isCurrency);
    // With a reward of 500, a chosen row gets a green +500 beside what he has; the others get an
    // empty string.
    const std::string gift =
        isCurrency && data->selected
            ? Engine::Format("<color={0}>+{1}</color>", UIConfig::Instance().GreenColorHex(),
                             UIConfig::FormatValueWithCurrencyDelimiter(data->goods->RewardValue()))
            : std::string();
    // With a word: beside a name the bare amount is taken for a price.
    _currencyLabel->SetText(TextsManager::GetTextFormat(
        "gift_addressee_has", data->goods->PlayerCurrencyString(data->info.eventCurrency, gift)));
    _button->SetInteractable(!data->locked);
    SetAlpha(data->locked ? lockedAlpha : 1);
}

void ChooseGiftAddresseePopup::Open(const GoodsSetData& goodsSet, const GoodsSetData::Goods& goods) {
    UIManager::ProcessAfterConnectionCheck(
        [&goodsSet, &goods] {
            auto& popup = GetPopup<ChooseGiftAddresseePopup>("templates/screens/shop/AddresseesPopup");
            // Set before Show, as IsOver reads both pointers without a null check. Only the
            // pointers are kept, so the goods and their set must outlive the popup's use of them.
            popup._goodsSet = &goodsSet;
            popup._goods = &goods;
            popup._sectionsLists = {}; // those of last time may be no friends any more
            popup.Show(false);
            popup.OnSectionChanged(GiftAddressees::Friends);
        },
        {}, true);
}

void ChooseGiftAddresseePopup::OnInit() {
    const auto opens = [this](CustomToggle* toggle, GiftAddressees section) {
        toggle->GetButton()->onClick.Add(this, [this, section] {
            // A click on the open section does nothing, because OnSectionChanged would drop the
            // choice and the search text.
            if (section != _currentSection)
                OnSectionChanged(section);
        });
    };
    opens(_friendsButton, GiftAddressees::Friends);
    opens(_clanMembersButton, GiftAddressees::ClanMembers);
    _sendButton->onClick.Add(this, &ChooseGiftAddresseePopup::OnSendClick);
    _clearButton->onClick.Add(this, [this] { _inputField->SetText(""); });
    // The first list can be unset in a notification, and then there is nothing to compare with.
    Friends::Instance().onChanged.Add(this, [this](const Friends::Players& friends, const Friends::Players&) {
        if (friends)
            OnPlayersChanged(GiftAddressees::Friends, *friends);
    });
    Clan::Instance().onChanged.Add(this, [this] { OnPlayersChanged(GiftAddressees::ClanMembers, ClanPlayers()); });
    // Searching leaves _selectedIds alone: someone filtered out of sight stays chosen, counts
    // towards the limits and is still sent the gift.
    _inputField->onValueChanged.Add(this, [this](const std::string&) {
        UpdateListContent();
        _friendsListContent->ResetPosition();
    });
    // The index counts rows of the filtered list, so _rows and the records given to the list must
    // keep the same order and length.
    _friendsListContent->onClick.Add(this, [this](int index, int) { OnItemClick(*_rows.at(index)); });
    DataUpdateManager::OnPatchApplied().Add(this, [this] {
        const GoodsSetData::Goods* goods = IsVisible() ? _goodsSet->Find(_goods->id) : nullptr;
        if (!goods)
            return;
        // Rows hold this pointer too, so they are built anew after the switch. If the id is gone,
        // nothing is redrawn and IsOver becomes true.
        _goods = goods;
        UpdateListContent();
        UpdateSendButton();
    });
}

void ChooseGiftAddresseePopup::UpdatePopup() {
    _friendsListContent->UpdateContent();
}

void ChooseGiftAddresseePopup::OnHideRoutineFinish() {
    _friendsListContent->Cleanup();
}

// The event has ended, newer configuration lacks the gift, or the free one was given from another device.
bool ChooseGiftAddresseePopup::IsOver() const {
    // FreeGifts is 0 for a gift that must be paid for as well, so without the test of
    // availableForFree each of those would end the popup.
    return !_goodsSet->Enabled() || !_goodsSet->Find(_goods->id) || (_goods->availableForFree && FreeGifts() == 0);
}

void ChooseGiftAddresseePopup::OnSectionChanged(GiftAddressees section) {
    _currentSection = section;
    // The choice doesn't carry over, since TryToBuy takes the ids together with a single section.
    // Among friends it begins with the one for whom the player came.
    _selectedIds.clear();
    if (section == GiftAddressees::Friends && !FriendToGift().empty())
        _selectedIds.push_back(FriendToGift());
    _friendsButton->SetIsOn(section == GiftAddressees::Friends);
    _clanMembersButton->SetIsOn(section == GiftAddressees::ClanMembers);
    _inputField->DeactivateInputField();
    _inputField->SetText("");
    // Shows what an earlier visit to this section brought, until the fetch below replaces it.
    UpdateListContent();
    _friendsListContent->ResetPosition();
    UpdateSendButton();
    FetchPlayers();
}

void ChooseGiftAddresseePopup::FetchPlayers() {
    if (_currentSection == GiftAddressees::Friends)
        FetchFriends();
    else
        FetchClanMembers();
}

// There is nobody to choose from.
void ChooseGiftAddresseePopup::GiveUp() {
    Hide(false);
    UIManager::Instance()->ShowDisconnectMessage();
}

void ChooseGiftAddresseePopup::FetchFriends() {
    Operation<Meta::ListFriendsRequest>{.waiting = fetching, .unanswered = {this, &ChooseGiftAddresseePopup::GiveUp}}
        .Run([this](auto done, auto refused) {
            // Keeps OnPlayersChanged from starting a second currency request while this one runs.
            // GetPlayersCurrency lifts it.
            _isFetching = true;
            const auto take = [this, done](const Meta::ListFriendsInfo& info) {
                done();
                GetPlayersCurrency(GiftAddressees::Friends, info.friends);
            };
            FriendRequests::Instance().ListFriends(take, refused);
        });
}

// Somebody became a friend, or left the clan, while the player chooses.
void ChooseGiftAddresseePopup::OnPlayersChanged(GiftAddressees section, const std::vector<Meta::AccountInfo>& players) {
    // Ids are compared in order: with A, B listed, both A, B, C and B, A lead to a new request,
    // while an unchanged list costs none.
    if (IsVisible() && _currentSection == section && !_isFetching &&
        !std::ranges::equal(players, _listedIds, {}, &Meta::AccountInfo::playerId))
        GetPlayersCurrency(section, players);
}

void ChooseGiftAddresseePopup::FetchClanMembers() {
    // Reads the members from the clan itself when the operation is done, so it works alike whether
    // the server was asked or the known clan was good enough.
    const auto show = [this] {
        GetPlayersCurrency(GiftAddressees::ClanMembers, ClanPlayers());
    };
    Operation<Meta::GetMyClanRequest>{
        .waiting = fetching, .done = show, .unanswered = {this, &ChooseGiftAddresseePopup::GiveUp}}
        .Run([this](auto done, auto refused) {
            _isFetching = true;
            // A clan that was asked for a moment ago is still right.
            if (!Clan::Instance().TryToGetMyClan(done, refused))
                done();
        });
}

void ChooseGiftAddresseePopup::GetPlayersCurrency(GiftAddressees section,
                                                  const std::vector<Meta::AccountInfo>& players) {
    _isFetching = false;
    // Holds everyone given, the player included, though he is left out of the request. For a clan
    // of him, A and B it has three ids and the request two.
    _listedIds.clear();
    for (const Meta::AccountInfo& player : players)
        _listedIds.push_back(player.playerId);
    const auto use = [this, section](const Players& found) {
        // Stored under the section that was asked for, even if the player has moved to the other
        // one since. An empty answer still sets the list, which tells "nobody" from "not known
        // yet".
        Players& list = _sectionsLists[static_cast<std::size_t>(section)].emplace(found);
        const auto meant =
            std::ranges::find(list, FriendToGift(), [](const auto& player) { return player.accountInfo.playerId; });
        // Moves one entry to the front and keeps the order of the rest: A, B, C, D with C meant
        // becomes C, A, B, D.
        if (meant != list.end())
            std::rotate(list.begin(), meant, meant + 1); // in sight
        // The choice and the views belong to the other section now and mustn't be touched.
        if (section != _currentSection)
            return;
        // Without this, somebody missing from the new list would have no row to unselect him by,
        // yet would still be counted and sent the gift.
        std::erase_if(_selectedIds, [&found](const std::string& id) { // who can't get it any more
            return std::ranges::none_of(found, [&id](const auto& player) { return player.accountInfo.playerId == id; });
        });
        UpdateListContent();
        UpdateSendButton();
    };
    Meta::GetPlayersEventCurrencyRequest request;
    for (const Meta::AccountInfo& player : players)
        if (!AccountInfoExtensions::IsLocal(player))
            request.playerIds.push_back(player.playerId);
    // With nobody to ask about, the empty list is stored at once, so its label can appear without
    // a request.
    if (request.playerIds.empty())
        return use({});
    // The request and use are copied into the lambda, as the answer may come after this function
    // has returned.
    Operation<Meta::GetPlayersEventCurrencyRequest>{.unanswered = {this, &ChooseGiftAddresseePopup::GiveUp}}.Run(
        [request, use](auto done, auto refused) {
            const auto take = [use, done](const auto& response) {
                done();
                use(response.extendedAccountInfo);
            };
            Meta::ServerConnection::Ask(request, take, [refused](auto&&...) { refused(); });
        });
}

void ChooseGiftAddresseePopup::UpdateListContent() {
    const std::string filter = _inputField->Text();
    // The records share ownership of the rows, so those that the list still holds outlive this
    // clearing.
    _rows.clear();
    std::vector<ScrollRecord> records;
    const std::optional<Players>& players = _sectionsLists[static_cast<std::size_t>(_currentSection)];
    for (const auto& player : players.value_or(Players())) {
        if (!ClansConfig::IsFoundBy(filter, player.accountInfo.name, player.accountInfo.tag))
            continue;
        // Each rebuild makes new rows, so the selected flag is restored from _selectedIds, the
        // only place where the choice survives.
        _rows.push_back(std::make_shared<GiftAddresseeData>(
            player, _goods, std::ranges::count(_selectedIds, player.accountInfo.playerId) > 0));
        records.emplace_back(std::shared_ptr<const GiftAddresseeData>(_rows.back()));
    }
    // Runs before SetData, so that the new rows reach the views with their locks already worked
    // out.
    UpdateLocked();
    _friendsListContent->SetData(std::move(records));
    // Stays hidden until the section's list has come, as no rows before that don't mean that there
    // is nobody.
    _listEmptyLabel->SetObjectActive(_rows.empty() && players);
    _listEmptyLabel->SetText(_currentSection == GiftAddressees::Friends && filter.empty()
                                 ? "friends_screen_no_friends"
                                 : "friends_screen_list_is_empty");
    // Remains while there is a search text, even without a match; otherwise the player couldn't
    // change or clear what hides everybody.
    _searchGroup->SetActive(!_rows.empty() || !filter.empty());
    _clearButton->SetObjectActive(!_inputField->Text().empty());
}

void ChooseGiftAddresseePopup::OnItemClick(GiftAddresseeData& addressee) {
    const std::string& id = addressee.info.accountInfo.playerId;
    // Taking somebody out is possible at any count. With a maximum of 3 and 3 chosen, a fourth
    // only brings up the picture and returns before his flag or the ids change.
    if (addressee.selected)
        std::erase(_selectedIds, id);
    else if (std::ssize(_selectedIds) >= _goodsSet->MaxPlayers())
        return ShowImage("ny22_giftpopup_alarm");
    else
        _selectedIds.push_back(id);
    addressee.selected = !addressee.selected;
    // Redraws the views in place, without SetData, since the rows themselves stay the same.
    UpdateLocked();
    UpdateSendButton();
}

// While some gifts are free, there are no others. The title says why nobody else can be chosen.
void ChooseGiftAddresseePopup::UpdateLocked() {
    const int free = FreeGifts();
    // With 2 free gifts and 2 chosen, all unchosen rows lock, while the chosen ones stay clickable
    // and can be swapped for others. With none free nothing locks, and only the limit in
    // OnItemClick applies.
    for (const auto& row : _rows)
        row->locked = !row->selected && free > 0 && std::ssize(_selectedIds) >= free;
    _titleText->SetText(
        std::ranges::any_of(_rows, &GiftAddresseeData::locked)
            ? TextsManager::GetText("ny22_giftpopup_alarm")
            : TextsManager::GetTextFormat("ny22_giftwindow_hint",
                                          UIConfig::FormatValueWithCurrencyDelimiter(_goods->RewardValue())));
    // The cast is unchecked, so the list must contain no other type of view.
    for (auto* view : _friendsListContent->Items())
        static_cast<ChooseGiftAddresseeScrollItemView*>(view)->UpdateState();
}

void ChooseGiftAddresseePopup::UpdateSendButton() {
    const int count = static_cast<int>(_selectedIds.size());
    _sendButton->SetObjectActive(count > 0);
    _cantSendButton->SetActive(count == 0);
    // Each addressee is paid for: 3 of them at a price of 30 show 90. With free gifts the text
    // tells their number instead.
    _sendButtonLabel->SetText(FreeGifts() > 0
                                  ? TextsManager::GetTextFormat("ny22_gift_free_desc", count)
                                  : UIConfig::GetPriceString(Price(_goods->price.type, _goods->price.Value() * count)));
}

void ChooseGiftAddresseePopup::OnSendClick() {
    // Hides without clearing the friend for whom the player came, so he is chosen again at the
    // next opening.
    const auto close = [this] {
        Hide(false);
    };
    const auto thank = [this] {
        FriendToGift().clear();
        Hide(false);
        Popups().ShowDialogMessage(
            {.message = TextsManager::GetText("ny22_giftpopup_confirm"), .thing = _goods->Picture(), .ok = {{}}});
    };
    _goodsSet->TryToBuy(_goods->id, _selectedIds, _currentSection, thank, close);
}

void ChooseGiftAddresseePopup::ShowImage(std::string_view textKey) const {
    GetPopup<ImageInfoPopupMessage>("templates/ui/ImageInfo")
        .Show(false, TextsManager::GetText(textKey), _goodsSet->PopupImage());
}

// Gives 0 both for goods that are never free and for those without an entry in the account.
// IsOver, the locks and the send button all rely on this number.
int ChooseGiftAddresseePopup::FreeGifts() const {
    const auto* free = _goods->availableForFree
                           ? Account::Instance().GetFreeGoods(_goodsSet->ProductPlacementId(), _goods->id)
                           : nullptr;
    return free ? free->amount : 0;
}

} // namespace Game::UI
