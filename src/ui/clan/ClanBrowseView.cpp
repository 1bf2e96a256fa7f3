/*
 * Drives the page on which a player looks for a clan, with lists for his country, for the world
 * and for his invitations. The toggles, the search field and the country picker change the query,
 * the country or the kind of search, then lead to ShowClans or ShowInvites. ShowClans starts
 * SearchClans, whose answer fills _clans, and ShowFound puts that on the screen. Awake connects
 * the events, Enable picks the list to open with, and UpdateView keeps the running search and the
 * lists going. _isShowingInvites tells which list is on the screen, and late changes check it
 * before they draw.
 */
#include "ui/clan/ClanBrowseView.h"

#include "account/Account.h"
#include "content/CountryCodes.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Announcements.h"
#include "guide/Operation.h"
#include "social/AccountInfoExtensions.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/CountryPicker.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/PinnedItemView.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ClanBrowseView, Engine::Component, FIELD(_searchFieldButton), FIELD(_searchFieldLabel),
        FIELD(_searchFieldResetButton), FIELD(_searchClanToggleRegion), FIELD(_searchClanToggleGlobal),
        FIELD(_clanInvitesToggle), FIELD(_regionLabel), FIELD(_regionFlag), FIELD(_changeCountryButton),
        FIELD(_countryPicker), FIELD(_searchingListContent), FIELD(_clanInvitesListContent), FIELD(_helperView),
        FIELD(_listEmptyLabel))

namespace {

// Invitations count while the player has no clan; once he is in one, their toggle is hidden.
bool HasInvites() {
    return Clan::Instance().IsEmpty() && !Clan::Instance().Invites().empty();
}

} // namespace

void ClanBrowseView::Awake() {
    // Being switched off is ignored, so changing from one toggle to another starts one search and
    // not two.
    const auto onChoice = [this](CustomToggle& toggle, auto choose) {
        toggle.onValueChanged.Add(this, [choose](bool isOn) {
            if (isOn)
                choose();
        });
    };
    // Choosing the region by hand marks the country as wanted, so an answer without clans from it
    // leaves the list empty instead of turning to the world's. Without a country the world's clans
    // are shown while the picker opens.
    onChoice(*_searchClanToggleRegion, [this] {
        _isCountryWanted = true;
        ShowClans(SearchingType::Region);
        if (_countryCode.empty())
            _countryPicker->Open(_countryCode);
    });
    onChoice(*_searchClanToggleGlobal, [this] { ShowClans(SearchingType::Global); });
    onChoice(*_clanInvitesToggle, [this] { ShowInvites(); });
    _changeCountryButton->onClick.Add(this, [this] { _countryPicker->Open(_countryCode); });
    _countryPicker->onSelect.Add(this, &ClanBrowseView::SelectCountry);
    _searchFieldButton->onClick.Add(this, &ClanBrowseView::ShowSearchDialogMessage);
    _searchFieldResetButton->onClick.Add(this, [this] { Search({}); });
    // A click on a row remembers the membership version, which lets Enable keep the list when the
    // player comes back.
    _searchingListContent->onClick.Add(this, [this](int, int) { _keptFor = Clan::Instance().MembershipVersion(); });
    Clan::Instance().onInvitesChanged.Add(this, &ClanBrowseView::OnInvitesChanged);
    Clan::Instance().onChanged.Add(this, [this] {
        if (IsActiveInHierarchy() && !_clans.empty())
            ShowFound();
    });
}

void ClanBrowseView::Enable(bool isReturn) {
    const Clan& clan = Clan::Instance();
    // A country picked by hand goes first, then the account's for a player without a clan, and
    // otherwise the clan's.
    SetCountry(_hasChosenCountry ? _countryCode
               : clan.IsEmpty()  ? Account::Instance().CountryCode()
                                 : clan.ClanInfo().country);
    _clanInvitesToggle->SetObjectActive(HasInvites());
    ShowQuery();
    // The remembered version is taken out before isReturn is looked at, so it serves for one
    // opening at most. The list is kept if the player returns and his membership hasn't changed;
    // then the found clans are shown without a new request.
    const bool isKept = std::exchange(_keptFor, {}) == clan.MembershipVersion() && isReturn;
    if (isKept && !_isShowingInvites)
        return ShowFound();
    // Invitations come first if they were shown last or if there are no found clans to go back to,
    // as at the first opening.
    if (HasInvites() && (_isShowingInvites || _clans.empty()))
        ShowInvites();
    else
        ShowClans(_searchingType);
}

// The lists are emptied on the screen, but _clans stays, since Enable may show it again. An index
// of -1 means that no own row is pinned.
void ClanBrowseView::Disable() {
    _inquiry.Forget();
    _countryPicker->Close();
    _helperView->SetIndex(-1);
    _searchingListContent->Cleanup();
    _clanInvitesListContent->Cleanup();
}

void ClanBrowseView::UpdateView() {
    _inquiry.Update();
    _searchingListContent->UpdateContent();
    _clanInvitesListContent->UpdateContent();
    _helperView->UpdateView();
    // What he was told about the last invitation can be read first.
    if (_isShowingInvites && !HasInvites() && Announcements::Is(Moment::Free))
        ShowClans(SearchingType::Region);
}

// A player without a country sees the whole world's.
void ClanBrowseView::ShowClans(SearchingType type) {
    _isShowingInvites = false;
    _clanInvitesToggle->SetIsOnWithoutNotify(false);
    ShowSearched(_countryCode.empty() ? SearchingType::Global : type);
    SearchClans();
}

// The toggles are set without notice because their handlers call ShowClans, which would start
// another search from within this one.
void ClanBrowseView::ShowSearched(SearchingType type) {
    _searchingType = type;
    _searchClanToggleRegion->SetIsOnWithoutNotify(type == SearchingType::Region);
    _searchClanToggleGlobal->SetIsOnWithoutNotify(type == SearchingType::Global);
}

// A search still under way is given up so that its answer doesn't disturb this list.
// _searchingType is left as it was, so a later search goes on in the same region or world setting.
void ClanBrowseView::ShowInvites() {
    _inquiry.Forget();
    _isShowingInvites = true;
    _clanInvitesToggle->SetIsOnWithoutNotify(true);
    _searchClanToggleRegion->SetIsOnWithoutNotify(false);
    _searchClanToggleGlobal->SetIsOnWithoutNotify(false);
    ShowList(true, !HasInvites());
    _clanInvitesListContent->SetData(Clan::Instance().Invites());
}

// The label and the two lists exclude one another: an empty list gives way to the label. With both
// arguments false the list of clans is shown even though it has no rows yet, which SearchClans
// uses while it waits.
void ClanBrowseView::ShowList(bool isInvites, bool isEmpty) {
    const bool isSomewhereElse = isInvites || _searchingType == SearchingType::Region;
    _listEmptyLabel->SetText(isSomewhereElse ? "clan_none_found" : "clan_none_called");
    _listEmptyLabel->SetObjectActive(isEmpty);
    _clanInvitesListContent->ScrollRect().SetObjectActive(isInvites && !isEmpty);
    _searchingListContent->ScrollRect().SetObjectActive(!isInvites && !isEmpty);
    if (isInvites || isEmpty)
        _helperView->SetIndex(-1);
}

// The code for no country is stored as an empty string, so the other methods have a single case to
// test. An unknown code gets no flag.
void ClanBrowseView::SetCountry(const std::string& countryCode) {
    _countryCode = countryCode == CountryCodes::NoCountry ? std::string() : countryCode;
    const CountryCodes::LocalizationData* country = CountryCodes::Instance().FindByCode(_countryCode);
    _regionLabel->SetText(_countryCode.empty() ? TextsManager::GetText("clan_your_country")
                                               : CountryCodes::Instance().GetName(_countryCode));
    _regionFlag->Show(country ? country->flagSprite : nullptr);
}

void ClanBrowseView::SelectCountry(const std::string& countryCode) {
    SetCountry(countryCode);
    // Picking no country clears both flags, so the next Enable falls back to the clan's or the
    // account's country, and the region search below becomes one of the world.
    _hasChosenCountry = _isCountryWanted = !_countryCode.empty();
    ShowClans(SearchingType::Region);
}

void ClanBrowseView::SearchClans() {
    // The country and isRanking are copied into the callbacks, so an answer is judged by what was
    // asked even if the player has changed the country since.
    const std::string country = _searchingType == SearchingType::Region ? _countryCode : std::string();
    const bool isRanking = _query.empty() && !Clan::Instance().IsEmpty();
    // What is shown belongs to another question.
    _clans.clear();
    _searchingListContent->SetData(_clans);
    _helperView->SetIndex(-1);
    ShowList(false, false);
    _inquiry.Run(
        Operation<Meta::SearchClansRequest>{.waiting = "friends_screen_search_players_searching_players"},
        [this] {
            if (!_isShowingInvites)
                SearchClans();
        },
        [=, this](auto done, auto refused) {
            const ClanRequests::Clans found = [=, this](const std::vector<Meta::ClanPreviewInfo>& clans) {
                done();
                _clans.clear();
                // The place is the size before the row is added plus 1, so the first clan gets 1
                // and the third 3. Outside a ranking it is 0.
                for (const Meta::ClanPreviewInfo& clan : clans)
                    _clans.push_back({clan, isRanking ? static_cast<int>(_clans.size()) + 1 : 0});
                // Whose country has none is recommended the world's, which he doesn't want when he chose the country.
                if (!country.empty() && !clans.empty() &&
                    std::ranges::find(clans, country, &Meta::ClanPreviewInfo::country) == clans.end()) {
                    // One clan from the country is enough to keep the whole answer. If there is
                    // none, either the list is emptied or the toggles move to the world, without a
                    // second request, since its clans are already here.
                    if (_isCountryWanted)
                        _clans.clear();
                    else
                        ShowSearched(SearchingType::Global);
                }
                ShowFound();
                _searchingListContent->ResetPosition();
            };
            ClanRequests& clan = ClanRequests::Instance();
            // A typed query goes first. Without one, a clan member gets the leaderboard and a
            // player without a clan gets recommendations.
            if (!_query.empty())
                clan.SearchClans(country, _query, found, refused);
            else if (isRanking)
                clan.GetClanLeaderboard(country, found, refused);
            else
                clan.GetClanRecommendations(country, found, refused);
        });
}

void ClanBrowseView::ShowFound() {
    if (_isShowingInvites)
        return;
    ShowList(false, _clans.empty());
    const auto own = std::ranges::find_if(
        _clans, [](const ClanItemData& row) { return ClanPreviewInfoExtensions::IsLocal(row.clan); });
    // The player's own row is rebuilt from the current clan, so it is right even when the answer
    // is older. Its place in the ranking stays as the answer gave it.
    if (own != _clans.end()) // every change of it is told
        own->clan = ClanPreviewInfoExtensions::Of(Clan::Instance().ClanInfo());
    _searchingListContent->SetData(_clans);
    _searchingListContent->UpdateContent();
    _helperView->SetIndex(own == _clans.end() ? -1 : static_cast<int>(own - _clans.begin()));
}

void ClanBrowseView::OnInvitesChanged() {
    _clanInvitesToggle->SetObjectActive(HasInvites());
    if (_isShowingInvites && IsActiveInHierarchy())
        ShowInvites();
}

void ClanBrowseView::ShowSearchDialogMessage() {
    // An empty text is refused before the dialog is hidden, so the player can go on typing.
    const auto search = [this](const std::string& text) {
        if (text.empty())
            return Say("clan_screen_empty_request")();
        Popups().HideDialogMessage();
        Search(text);
    };
    Popups().ShowDialogMessage(
        {.message = TextsManager::GetText("clan_settings_name_dialog"),
         .ok = {{.onEntered = search}},
         .entry = {{.charsLimit = static_cast<int>(ClansConfig::Instance().clanNameCharsLimit)}}});
}

// An empty query resets the search. In both cases the page leaves the invitations and keeps the
// last choice between region and world.
void ClanBrowseView::Search(const std::string& query) {
    _query = query;
    ShowQuery();
    ShowClans(_searchingType);
}

void ClanBrowseView::ShowQuery() {
    _searchFieldResetButton->SetObjectActive(!_query.empty());
    // FixString is applied for display; the request gets the query as it was typed.
    _searchFieldLabel->SetText(_query.empty() ? TextsManager::GetText("clan_settings_name_dialog")
                                              : ClansConfig::FixString(_query));
}

} // namespace Game::UI
