#pragma once

#include "progression/QuestId.h"
#include "progression/quests/QuestType.h"
#include "ui/framework/ListScreenTab.h"

namespace Engine {
class Button;
class Graphic;
} // namespace Engine

namespace Game {

class EventData;
class QuestData;

namespace UI {

class AsynchronousImage;
class CustomText;
class FillBar;
class FormattedTimer;

// The quests, by their kinds.
class QuestsScreen : public AbstractScreen, public Engine::IPagesToEmpty {
    REFLECTED(QuestsScreen)

public:
    // The one that lists the quest.
    int GetTabIndex(QuestId id) const;
    Engine::Selectable* NextToEmpty() const override;

    void Init() override;
    void BeforeEnable(EnableSate& state) override;
    void UpdateScreen() override;
    void OnDataChanged() override;
    void OnClanChanged() override;
    void TurnPage(int step) override;

private:
    void UpdateToggles() const;

    Engine::Button* _clanMissionsButton = nullptr;
    Engine::Button* _emptyClanMissionsButton = nullptr; // instead, without a clan
    Engine::SceneObject* _battleRoyaleToggleRoot = nullptr;
};

// A wide button that leads to the quests, to the page with news. As long as the player has a box to open, it opens
// that.
class QuestBar : public AbstractScreenView {
    REFLECTED(QuestBar)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnDataChanged() override;

private:
    void OnClick();
    void OpenKit() const;

    Engine::Button* _button = nullptr;
    CustomText* _questScreenLabel = nullptr;
    Engine::Graphic* _border = nullptr;
    Engine::SceneObject* _kitIcon = nullptr; // in the place of the other
    Engine::SceneObject* _questsIcon = nullptr;
    Engine::SceneObject* _alertObject = nullptr;
    std::vector<Data::UINavigationNodeId> _questScreenTabIds; // to look for news, in their order
    Data::UINavigationNodeId DefaultQuestScreenTabId;         // without any; the first one when it isn't set
};

// What the event that is on is about, and how far the player is with its quests of one kind.
class EventQuestInfoCardView : public Engine::Component {
    REFLECTED(EventQuestInfoCardView)

public:
    void SetData(const EventData& event, QuestType type);
    // The time that is left.
    void UpdateView();
    void Cleanup();

    void Awake() override;

private:
    Engine::Button* _button = nullptr;
    CustomText* _nameLabel = nullptr;
    CustomText* _descriptionLabel = nullptr;
    CustomText* _progressLabel = nullptr;
    FillBar* _progressBar = nullptr;
    FormattedTimer* _timer = nullptr;
    AsynchronousImage* _image = nullptr;
    std::vector<Engine::Graphic*> _eventGraphics; // in the colour of the event
    QuestId _firstQuest = 0;
};

// The quests of one kind. Beside them stands what the event is about, if it has quests of that kind.
class QuestsTab : public ListScreenTab {
    REFLECTED(QuestsTab)

public:
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void OnDataChanged() override;
    // In each frame of the screen, whether the tab is open or not.
    virtual void UpdateTimer();
    void UpdateEventSign();

protected:
    QuestsTab() = default;

    virtual std::vector<Game::QuestData*> GetQuests() const = 0;
    virtual std::optional<QuestType> EventQuestPoolType() const { return {}; }
    virtual bool IsDone() const { return GetQuests().empty(); }

private:
    std::vector<ScrollRecord> GetItemsData() final;
    void ScrollToQuest(int questId) const;
    // The one that somebody asked for stands out until the tab is left.
    void MarkWantedQuest(bool isMarked) const;
    void UpdateEventInfo();

    Engine::RectTransform* _scrollItemsViewRoot = nullptr; // makes room for the event
    EventQuestInfoCardView* _eventInfoView = nullptr;
    CustomText* _eventSign = nullptr;              // on the tab's toggle, while the event has quests here
    Engine::SceneObject* _questsDone = nullptr;    // said when there are none
    Engine::SceneObject* _clubPassTerms = nullptr; // where its quests pay only with that pass, for who lacks it

    int _wantedQuest = 0; // none up to 0
};

class CommonQuestsTab : public QuestsTab {
    REFLECTED(CommonQuestsTab)

protected:
    std::vector<Game::QuestData*> GetQuests() const override;
    std::optional<QuestType> EventQuestPoolType() const override { return QuestType::Common; }
};

// Quests that are replaced when their time is up.
class TimedQuestsTab : public QuestsTab {
    REFLECTED(TimedQuestsTab)

public:
    void UpdateTimer() override;

protected:
    TimedQuestsTab() = default;

    virtual int SecondsLeft() const = 0; // as the newest account says

private:
    FormattedTimer* _timer = nullptr;
    double _nextRefresh = 0;
    bool _isUpdatingQuests = false;
};

class PeriodicQuestsTab : public TimedQuestsTab {
    REFLECTED(PeriodicQuestsTab)

protected:
    std::vector<Game::QuestData*> GetQuests() const override;
    std::optional<QuestType> EventQuestPoolType() const override { return QuestType::Periodic; }
    int SecondsLeft() const override;
};

class WeeklyQuestTab : public TimedQuestsTab {
    REFLECTED(WeeklyQuestTab)

public:
    void Init(AbstractScreen& parentScreen) override;

protected:
    bool IsDone() const override;
    std::vector<Game::QuestData*> GetQuests() const override;
    int SecondsLeft() const override;

private:
    Engine::Button* _clubPassButton = nullptr; // beside the terms; offers the pass
};

// Of the battle royale's season. The tab is there while it has any.
class BattleRoyaleQuestsTab : public QuestsTab {
    REFLECTED(BattleRoyaleQuestsTab)

public:
    static bool IsAvailable();

    void UpdateTimer() override;

protected:
    std::vector<Game::QuestData*> GetQuests() const override;

private:
    FormattedTimer* _timer = nullptr;
};

} // namespace UI
} // namespace Game
