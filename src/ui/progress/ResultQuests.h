#pragma once

#include "progression/quests/QuestsPoolData.h"
#include "ui/framework/ScreenView.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;
class FillBar;
class InfiniteScrollContent;
class LocalizationText;

struct QuestCardData {
    const QuestData* questData = nullptr;
    int previousProgress = 0; // before the match
};

// A small card of a quest, whose bar grows by what the match brought.
class QuestCardMiniScrollItemView : public InfiniteScrollItemView<const QuestCardData> {
    REFLECTED(QuestCardMiniScrollItemView)

protected:
    void OnInit() override;
    void OnDataSet(const QuestCardData* card) override;
    void OnCanvasDisabled() override;

private:
    Engine::Routine FillProgress(float from, float to, float goal);
    void OnButtonClick();

    Engine::Button* _button = nullptr;
    Engine::UIText* _nameLabel = nullptr; // several quests may ask for the same
    Engine::UIText* _descriptionLabel = nullptr;
    FillBar* _progressBar = nullptr;
    Engine::UIText* _progressBarLabel = nullptr;
    LocalizationText* _claimLabel = nullptr;
    Engine::SceneObject* _completedVFX = nullptr;
    float _progressFillTime = 1, _progressFillDelay = 0.5f; // seconds

    Engine::RoutineHandle _filling;
};

// The quests that a match brought forward, some at a time. It belongs on a screen that follows a match.
class GameResultQuestsList : public AbstractScreenView {
    REFLECTED(GameResultQuestsList)

protected:
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override;

private:
    void ShowNextQuests();

    InfiniteScrollContent* _scrollContent = nullptr;
    CustomCanvasGroup* _canvasGroup = nullptr;
    float _listRenewTime = 5; // seconds for each batch
    int _maxItemsCount = 3;

    std::vector<QuestCardData> _currentMatchQuests;
    std::size_t _nextQuest = 0;
    float _listRenewTimer = 0;
};

} // namespace Game::UI
