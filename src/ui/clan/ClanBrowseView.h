#pragma once

#include "ui/clan/ClanRows.h"
#include "ui/framework/PageInquiry.h"

#include <optional>
#include <vector>

namespace Game::UI {

class CountryPicker;
class CustomToggle;
class InfiniteScrollContent;
class LocalizationText;
class PinnedItemView;

// Clans to look through: those of one country or of all. Who has no clan finds recommendations and his invitations
// here, a member sees how the clans rank.
class ClanBrowseView : public Engine::Component {
    REFLECTED(ClanBrowseView)

public:
    void Enable(bool isReturn);
    void Disable();
    void UpdateView();
    void Forget() { _keptFor.reset(); } // what was found, also for who left from one of its clans

    void Awake() override;

private:
    enum class SearchingType : std::uint8_t { Region, Global };

    void ShowClans(SearchingType type);
    void ShowSearched(SearchingType type);
    void ShowInvites();
    void SelectCountry(const std::string& countryCode);
    void SetCountry(const std::string& countryCode);
    void SearchClans();
    void ShowFound();
    void OnInvitesChanged();
    void ShowSearchDialogMessage();
    void Search(const std::string& query);
    void ShowQuery();
    void ShowList(bool isInvites, bool isEmpty);

    Engine::Button* _searchFieldButton = nullptr;
    Engine::UIText* _searchFieldLabel = nullptr;
    Engine::Button* _searchFieldResetButton = nullptr;
    CustomToggle* _searchClanToggleRegion = nullptr;
    CustomToggle* _searchClanToggleGlobal = nullptr;
    CustomToggle* _clanInvitesToggle = nullptr;
    Engine::UIText* _regionLabel = nullptr;
    Engine::UIImage* _regionFlag = nullptr;
    Engine::Button* _changeCountryButton = nullptr;
    CountryPicker* _countryPicker = nullptr;
    InfiniteScrollContent* _searchingListContent = nullptr;
    InfiniteScrollContent* _clanInvitesListContent = nullptr;
    PinnedItemView* _helperView = nullptr; // the player's own clan
    LocalizationText* _listEmptyLabel = nullptr;

    std::string _countryCode;
    bool _hasChosenCountry = false; // otherwise it is his own, or his clan's
    bool _isCountryWanted = false;  // otherwise the world's clans take the place of none
    SearchingType _searchingType = SearchingType::Region;
    std::string _query; // none: what is recommended, or the ranking
    bool _isShowingInvites = false;
    PageInquiry _inquiry;
    std::vector<ClanItemData> _clans;
    // Who looked at a clan finds the list as he left it. Set to the membership of that time.
    std::optional<std::uint32_t> _keptFor;
};

} // namespace Game::UI
