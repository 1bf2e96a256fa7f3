#pragma once

#include "meta/messages/CompetitionMessages.h"
#include "progression/competitions/Competitions.h"
#include "ui/framework/PageInquiry.h"
#include "ui/framework/ScreenView.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class Graphic;
class Sprite;
class UIImage;
} // namespace Engine

namespace Game {

class CurrencyVisualsData;

namespace UI {

class AsynchronousImage;
class AvatarView;
class CustomText;
class InfiniteScrollContent;
class PinnedItemView;

// A row of a table of players or clans. One without either is the gap between places that don't follow each other.
struct LeaderboardPlace {
    bool IsGap() const { return !player && !clan; }
    bool IsLocal() const;

    int place = 0; // from 1
    std::int64_t points = 0;
    const CurrencyVisualsData* currency = nullptr; // of the points; without one they are written plainly
    Engine::AssetReference picture;                // of points without a currency
    Engine::Sprite* icon = nullptr;                // the same, where it is loaded already
    Competition::PositionStatus status{};          // of the player's own row
    std::optional<Meta::AccountInfo> player;
    std::optional<Meta::ClanPreviewInfo> clan;
};

// Leads to the clan, or shows who the player is.
class EventLeaderboardElement : public InfiniteScrollItemView<const LeaderboardPlace> {
    REFLECTED(EventLeaderboardElement)

public:
    Engine::Vector2 GetSize(const ScrollRecord& record) const override;

protected:
    void OnInit() override;
    void OnDataSet(const LeaderboardPlace* place) override;
    void OnCanvasDisabled() override;

private:
    void UpdateFontAndColor(const LeaderboardPlace& place);
    void ShowPlace(const LeaderboardPlace& place);
    void ShowPoints(const LeaderboardPlace& place);
    void ShowPlayer(const Meta::AccountInfo& player);
    void ShowClan(const Meta::ClanPreviewInfo& clan);
    void OnClick();

    Engine::SceneObject* _contentGroup = nullptr;
    Engine::SceneObject* _dividerGroup = nullptr;
    float _dividerHeight = 24;
    Engine::UIImage* _positionImage = nullptr; // the medals of the first places
    std::vector<Engine::Sprite*> _positionSprites;
    CustomText* _positionLabel = nullptr;
    Engine::SceneObject* _riseArrow = nullptr;
    Engine::SceneObject* _fallArrow = nullptr;
    AvatarView* _avatarView = nullptr;
    Engine::UIImage* _clanIcon = nullptr;
    Engine::UIImage* _flagImage = nullptr;
    CustomText* _nameLabel = nullptr;
    CustomText* _levelLabel = nullptr;
    CustomText* _eventPointsLabel = nullptr;
    AsynchronousImage* _eventPointsImage = nullptr;
    Engine::Button* _button = nullptr;
    Engine::Graphic* _backImage = nullptr;
    Engine::Graphic* _border = nullptr; // of the player's own row
    Engine::Color _backColorEven, _backColorOdd, _backColorLocal;
};

// A table of any length. The player's own row stays at the edge while it is scrolled out of view.
class CompetitionLeaderboardView : public AbstractScreenView {
    REFLECTED(CompetitionLeaderboardView)

public:
    using Request = Meta::GetCompetitionLeaderboardRequest;

    // Asks the server for the table. The player is told why there is none.
    void Actualize(Data::CompetitionDataId competition, Request::LeaderboardType type,
                   const Engine::Action<>& success = {}, const Engine::Action<>& failure = {});
    // In their order, without gaps.
    void SetPlaces(std::vector<LeaderboardPlace> places);
    // How each table is asked for. The rows before it may be those of another one, and go.
    template <class Request, class Ask>
    void AskFor(Operation<Request> operation, const Engine::Action<>& again, Ask ask) {
        if (!_leftAt)
            Clear();
        _inquiry.Run(std::move(operation), again, ask);
    }
    void AwaitConnection(Engine::Action<> ask) const { _inquiry.Later(std::move(ask)); }
    // The same when the table has changed below who reads it: he stays where he is.
    void Renew(Engine::Action<> ask);

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override;
    void OnDataChanged() override; // his own row shows him as he now is

private:
    void Clear();

    InfiniteScrollContent* _scrollContent = nullptr;
    PinnedItemView* _localElement = nullptr;
    Engine::SceneObject* _emptyGroup = nullptr; // said when nobody is there
    bool _countsPlaces = false; // others by their order, one's own by the server; else all by the server, with gaps

    std::optional<Engine::Vector2> _leftAt; // where the player finds the table again when he comes back
    PageInquiry _inquiry;
    Data::CompetitionDataId _competition;
    bool _isOfThisRun = false; // not the hall of fame
    int _points = 0;           // of the player, when it was asked for
    Engine::Action<> _renew;
};

// The player's place in a competition, as it was last heard of.
class PositionInCompetitionLeaderboardContainer {
public:
    struct ContainedData {
        int positionInTop = 0;
        int prevInTopPosition = -1;             // -1 for none
        double lastPositionInTopUpdateTime = 0; // Unix seconds
        std::int32_t endTimestamp = 0;          // of the run in which it was so
    };
    static constexpr double UPDATE_PLACE_IN_RATING_TIMER = 180; // seconds for which an answer holds

    static void GetPositionInEventTop(Data::CompetitionDataId competition, Engine::Action<const ContainedData&> success,
                                      Engine::Action<> failure, bool force);
    // Somebody has seen the table itself. 0 for a player who isn't in it.
    static void OverrideContainedDataPosition(Data::CompetitionDataId competition, int position);
};

} // namespace UI
} // namespace Game
