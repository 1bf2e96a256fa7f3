#pragma once

#include "social/Friends.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/social/FriendRow.h"

#include <array>

namespace Engine {
class Button;
class RectTransform;
class UIText;
} // namespace Engine

namespace Game::UI {

class ButtonSwitcherMod4;
class CustomCanvasGroup;
class FadeGroup;
class InfiniteScrollContent;

// Where the player finds friends, answers those who want to be one, and gathers his squad.
class FriendsScreen : public AbstractScreen {
    REFLECTED(FriendsScreen)

public:
    // Whoever is in no squad for the present mode leads one of his own, into which he can invite others. Calls back
    // when there is a real one instead.
    static void AssignFakeGroup(const Engine::Action<>& assignFailure = {});
    static bool TakesAllAlong(Meta::GroupType next);
    static std::string NamesOfFollowers(Meta::GroupType next);
    // The text is for who leaves all others behind.
    static void AskToLeaveGroupFor(Meta::GroupType next, std::string_view alone, const Engine::Action<>& leave);

    void ShowFriends();
    // For the next visit: whom the player looks for, a mate for his squad or a member for his clan.
    void SetData(bool isForClan) { _nextChoice = isForClan ? Choice::Member : Choice::Mate; }

    void Init() override;
    void MandatoryInit() override;
    void BeforeEnable(EnableSate& state) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    void OnAlertsChanged() override;
    void TurnPage(int step) override;
    std::vector<Engine::Selectable*> PageButtons() const override;
    Engine::Selectable* OpenTab() const override;

private:
    using Rows = std::vector<FriendsListData>;
    enum class Choice : std::uint8_t { None, Mate, Member };

    void Open(FriendsScreenSections section);
    void FillPlace(); // from the friends, or first from all players
    void LeadToFirst() const;
    void OnSectionChanged(FriendsScreenSections section, bool check);
    void OnFriendsChanged(const Friends::Players& friends, const Friends::Players& inviters);
    void OnGroupChanged(const std::optional<Meta::GroupInfo>& group);
    // As they are now, each still where the player sees him.
    void Renew(FriendsScreenSections section, Rows rows);
    void UpdateFriendsList();
    void UpdateListContent();
    void UpdateSquadListContent();
    void SetList(InfiniteScrollContent& list, Rows rows) const;
    void ShowSearchDialogMessage();
    void Search(const std::string& name);
    void LeaveGroup();
    const FriendsListData* FindInSquad(const std::string& playerId) const; // also who is only invited
    bool IsAlreadyMember(const std::string& playerId) const;               // among the first rows of its list
    Rows& ListOf(FriendsScreenSections section) { return _lists[static_cast<std::size_t>(section)]; }

    ButtonSwitcherMod4* _tabSwitcher = nullptr;
    FadeGroup* _searchGroup = nullptr;
    Engine::Button* _searchButton = nullptr;
    Engine::UIText* _searchLabel = nullptr;
    Engine::SceneObject* _searchResultsEmptyLabel = nullptr; // of every list
    Engine::UIText* _emptyText = nullptr;                    // in it
    Engine::RectTransform* _listRectTransform = nullptr;
    InfiniteScrollContent* _listContent = nullptr;
    InfiniteScrollContent* _squadListContent = nullptr;
    FadeGroup* _leaveGroupButtonGroup = nullptr;
    Engine::Button* _leaveGroupButton = nullptr;
    Engine::Button* _privateMatchButton = nullptr; // to play against each other
    CustomCanvasGroup* _requestsAlertGroup = nullptr;
    Engine::UIText* _squadSizeLabel = nullptr;
    float _searchHeight = 0; // which the list leaves to the search

    FriendsScreenSections _currentSection = FriendsScreenSections::Friends;
    Choice _nextChoice = Choice::None, _choice = Choice::None;
    std::string _searchedName;  // empty before the first search
    std::array<Rows, 4> _lists; // by section
    Engine::Vector2 _startListOffsetMax;
};

} // namespace Game::UI
