#pragma once

#include "config/ids/Ids.h"
#include "ui/framework/ScreenView.h"

namespace Engine {
class Button;
}

namespace Game {
class EventCompetitionData;
}

namespace Game::UI {

class CustomText;
class FormattedTimer;

// The player's place in a competition, with an arrow when it has changed. The server is asked for it.
struct PositionInEventTopView {
    REFLECTED_RECORD(PositionInEventTopView)

    void UpdateView(Data::CompetitionDataId competition) const;

    CustomText* positionInRating = nullptr;
    Engine::SceneObject* riseArrow = nullptr;
    Engine::SceneObject* fallArrow = nullptr;
};

// The player's place in the table that the event's page shows and this leads to.
class EventLeaderboardStatusView : public AbstractScreenView {
    REFLECTED(EventLeaderboardStatusView)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override { OnDataChanged(); }
    void OnParentUpdate() override;
    void OnDataChanged() override;

private:
    Engine::SceneObject* _content = nullptr; // there while the event has such a table
    Engine::Button* _button = nullptr;
    PositionInEventTopView _positionInEventTopView;
    FormattedTimer* _timer = nullptr;

    std::int32_t _endTimestamp = 0;
};

// The competition that belongs to the event, with the player's standing in it. Beginners see what opens it.
class EventLeaderboardBannerSubview : public AbstractScreenView {
    REFLECTED(EventLeaderboardBannerSubview)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override { OnDataChanged(); }
    void OnParentUpdate() override;
    void OnDataChanged() override;

private:
    void OnClick();

    Engine::SceneObject* _content = nullptr;
    Engine::Button* _button = nullptr;
    CustomText* _titleLabel = nullptr;
    CustomText* _descriptionLabel = nullptr;
    FormattedTimer* _timer = nullptr;
    Engine::SceneObject* _pasitionsInRatingGroup = nullptr;
    PositionInEventTopView _positionInEventTopView;
    Engine::SceneObject* _readyToClaimGroup = nullptr; // in place of the position: the event has a reward to claim
    Engine::SceneObject* _unlockDependencyGroup = nullptr;
    CustomText* _unlockDependencyLabel = nullptr;

    const EventCompetitionData* _competition = nullptr;
    std::int32_t _endTimestamp = 0;
    bool _unlocked = false;
};

} // namespace Game::UI
