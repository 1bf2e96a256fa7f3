#pragma once

#include "account/KitReward.h"
#include "ui/widgets/images/CurrencyFlightAnimator.h"
#include "ui/widgets/lists/InfiniteScrollMultipleItemView.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class PatchData;
}

namespace Game::UI {

class AsynchronousImage;

// A reward in the list that follows a match.
class GameResultRewardScrollView : public InfiniteScrollMultipleItemView {
    REFLECTED(GameResultRewardScrollView)

public:
    void Cleanup() override;

protected:
    void OnDataSet(const ScrollRecord& record) override;
};

// The look of one kind of reward. A click tells what it was given for.
class GameResultRewardScrollSubview : public InfiniteScrollItemSubview {
    REFLECTED(GameResultRewardScrollSubview)

protected:
    GameResultRewardScrollSubview() = default;

    template <class T>
    T* DataAs() const {
        return ParentView() ? ParentView()->Data().template TryAs<T>() : nullptr;
    }
    void OnUpdateView() override {}
    void OnAppeared() override;

private:
    Engine::SceneObject* _fx = nullptr; // plays whenever it is switched on
};

// A badge, so many times.
class GameResultPatchScrollSubview : public GameResultRewardScrollSubview, public ICurrencyFlightable {
    REFLECTED(GameResultPatchScrollSubview)

public:
    struct ViewData {
        const PatchData* patchData = nullptr;
        int count = 0;
    };

    ViewData* Data() const { return DataAs<ViewData>(); }
    bool IsValid() const override { return Data(); }
    void OnClick() override;
    // What it puts into the piggy bank.
    Engine::Transform* CurrencyFlightRoot() const override;
    std::string CurrencyFlightString() const override;

protected:
    void OnDataSet() override;

private:
    Engine::RectTransform* _currencyFlightRoot = nullptr;
    Engine::UIImage* _icon = nullptr;
    Engine::UIImage* _iconBack = nullptr;
    Engine::UIText* _rewardLabel = nullptr;
    Engine::UIText* _nameLabel = nullptr;
};

// A rare badge, with its name.
class GameResultPatchExtendedScrollSubview : public GameResultRewardScrollSubview {
    REFLECTED(GameResultPatchExtendedScrollSubview)

public:
    struct ViewData {
        const PatchData* patchData = nullptr;
        int count = 0;
    };

    ViewData* Data() const { return DataAs<ViewData>(); }
    bool IsValid() const override { return Data(); }
    void OnClick() override;

protected:
    void OnDataSet() override;

private:
    Engine::UIText* _rewardValueLabel = nullptr;
    Engine::UIText* _rewardNameLabel = nullptr;
    Engine::UIImage* _image = nullptr;
};

// Points for a competition that the match counted for.
class GameResultCompetitionPointsScrollSubview : public GameResultRewardScrollSubview {
    REFLECTED(GameResultCompetitionPointsScrollSubview)

public:
    struct ViewData {
        Data::CompetitionDataId competitionId;
        bool isExtra = false; // for the place in the match
        KitReward reward;
    };

    ViewData* Data() const { return DataAs<ViewData>(); }
    bool IsValid() const override { return Data(); }
    void Cleanup() override;
    void OnClick() override;

protected:
    void OnDataSet() override;

private:
    AsynchronousImage* _iconImage = nullptr;
    Engine::UIText* _rewardValueLabel = nullptr;
    Engine::UIText* _rewardNameLabel = nullptr;
};

} // namespace Game::UI
