#pragma once

#include "engine/base/Event.h"
#include "engine/routine/Routine.h"
#include "engine/scene/Component.h"
#include "progression/GameResultConfig.h"
#include "ui/widgets/lists/ScrollRecord.h"

namespace Engine {
class Button;
class Canvas;
class UIText;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

class CurrencyFlightAnimator;
class CustomCanvasGroup;
class InfiniteScrollContent;
class PiggyBankView;

// Presents what a match earned: badges come in one after the other while their currencies are counted. Whoever hosts it
// calls it all the time that it is shown.
class GameResultRewardsView : public Engine::Component {
    REFLECTED(GameResultRewardsView)

public:
    void Init();
    void SetData(const Meta::MatchDoneEvent& match);
    void Show(bool skipAnimation); // all at once then, with what the roulette is going to bring
    void UpdateView();
    void Enable(bool isReturn);
    // An unfinished presentation is over then.
    void Disable();

    // All in soft currency: of the first match rewards, the badges, and the first rewards for levels and of the
    // roulette.
    std::int64_t GetCurrencyReward(std::size_t rewardIndex, bool withPatches, std::size_t levelupRewardIndex,
                                   std::size_t rouletteIndex) const;
    // And whether it is to be told, even when it is nothing.
    std::pair<std::int64_t, bool> GetEventReward() const;
    // Counts on to another total, within so many seconds.
    void ShowCurrency(std::int64_t newCurrencyReward, float time);

    Engine::Event<> onDone; // all was shown, or skipped

private:
    void Skip(bool rouletteRewards);
    std::vector<ScrollRecord> MakeRecords(const std::vector<Meta::CompetitionReward>& competitions) const;
    void ShowTotals(std::int64_t currency, std::int64_t eventCurrency);
    // What no badge shows of a total.
    void ShowSources(std::int64_t total);
    Engine::Routine ShowPatches();
    Engine::Routine ShowCurrencyRoutine(std::int64_t newCurrency, std::int64_t newEventCurrency, float time);
    void PlayCounting(bool isCounting) const;
    void TryToShowPiggyBankAnimation() const;

    Engine::Canvas* _canvas = nullptr;
    Engine::Button* _skipAnimationButton = nullptr;
    Engine::UIText* _totalCurrencyLabel = nullptr;
    Engine::UIText* _sourcesLabel = nullptr;
    Engine::UIText* _totalEventCurrencyLabel = nullptr;
    InfiniteScrollContent* _patchesScrollContent = nullptr;
    float _showPatchTime = 0; // seconds for each
    Engine::SceneObject* _patchesRoot = nullptr;
    CustomCanvasGroup* _patchesCanvasGroup = nullptr;
    PiggyBankView* _piggyBankView = nullptr;
    CurrencyFlightAnimator* _currencyFlightAnimator = nullptr; // from the badges to the piggy bank
    Utils::AudioClipPlayer* _currencyAudioPlayer = nullptr;

    GameResultConfig::MatchDoneRewardContainer _rewards; // of the last match
    bool _isOfIsland = false;
    std::vector<ScrollRecord> _patchDatas;
    std::int64_t _currentCurrencyReward = 0, _currentEventCurrencyReward = 0; // that are shown
    bool _alreadySkipped = true;                                              // or over
    Engine::RoutineHandle _showCurrencyRoutine;
};

} // namespace Game::UI
