#pragma once

#include "engine/ui/InterfaceFixture.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"
#include "ui/widgets/lists/ScrollRectUtils.h"

#include <algorithm>

// Something to be listed, as long as its length says.
struct Entry : Game::UI::IAlertableScrollItem {
    Entry(int entryNumber, float entryLength) : number(entryNumber), length(entryLength) {}
    bool HasAlert() const override { return hasAlert; }

    int number;
    float length;
    bool hasAlert = false;
};

// As wide and as high as its entry is long.
class EntryView : public Game::UI::InfiniteScrollItemView<const Entry> {
    REFLECTED(EntryView)

public:
    Engine::Vector2 GetSize(const Game::UI::ScrollRecord& record) const override {
        const float length = record.As<const Entry>()->length;
        return {length, length};
    }
    void OnAppear() override { ++appearances; }

    int settings = 0;
    int appearances = 0;

private:
    void OnDataSet(const Entry*) override { ++settings; }
};

// A scroll view of 500 x 500 in the middle of the screen, with a list that wakes when it is told to.
class ListFixture : public InterfaceFixture {
protected:
    ListFixture();

    void WakeList(bool isHorizontal);
    // Frames of one fixed step each, in which the list's owner is at work.
    void Run(float seconds);
    void Frame() { Run(0.001f); }
    // The numbers of the entries that are shown, in their order in the list.
    std::vector<int> Shown() const;
    // Where the middle of the record's view stands, from the viewport's upper left corner.
    Engine::Vector2 PlaceOf(int dataIndex) const;
    void ScrollBy(float distance);
    EntryView& ViewOf(int dataIndex) const { return static_cast<EntryView&>(*list.GetViewByDataIndex(dataIndex)); }

    static std::vector<Entry> Entries(int count, float length) {
        std::vector<Entry> entries;
        for (int i = 0; i < count; ++i)
            entries.emplace_back(i, length);
        return entries;
    }

    Game::UI::CustomScrollRect& scroll =
        Add({-250, 250}, {500, 500}).GetSceneObject().AddComponent<Game::UI::CustomScrollRect>();
    EntryView& itemTemplate = MakeWidget<EntryView>();
    Game::UI::InfiniteScrollContent& list = MakeWidget<Game::UI::InfiniteScrollContent>(&scroll);
};
