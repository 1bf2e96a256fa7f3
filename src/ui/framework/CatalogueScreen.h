#pragma once

#include "ui/framework/AbstractScreen.h"
#include "ui/widgets/lists/ScrollRecord.h"

#include <optional>

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class Price;
}

namespace Game::UI {

class AbstractFilterButton;
class AbstractInfiniteScrollItemView;
class CustomCanvasGroup;
class CustomToggle;
class InfiniteScrollContent;
class InfiniteScrollSnap;
class RectTransformAlignerElement;
class ScrollPositionIndicator;

// What narrows a catalogue to one rarity, class or mode: a toggle that is there while such records are.
struct CatalogueFilter {
    int value = 0;
    CustomToggle* toggle = nullptr;
    CustomCanvasGroup* alertGroup = nullptr;        // may be missing
    RectTransformAlignerElement* aligner = nullptr; // may be missing
};

// The part of CatalogueScreen that doesn't know the records' class.
class AbstractCatalogueScreen : public AbstractScreen {
    REFLECTED(AbstractCatalogueScreen)

public:
    void MandatoryInit() final;
    void OnAlertsChanged() final;
    std::vector<CustomToggle*> PageToggles() const override;

    // What he pays, red on grey where he can't.
    static void ShowPrice(Engine::UIText& label, Engine::UIImage& back, const Price& price,
                          std::string_view actionKey = "dialog_message_buy_in_shop");

protected:
    void AddFilter(const CatalogueFilter& filter);
    int CurrentFilter() const { return _currentFilter; }
    // With its records; that of the very first record when it has none.
    void SetFilter(int value, bool immediately, bool useScroll);
    // The records anew. The list stays where it is unless it is to go to the one that matters most.
    void UpdateContent(bool useScroll);
    // Calls Show for the record in the middle.
    void UpdateElements();
    const ScrollRecord& Current() const { return _current; }

    // What the player can do with the record in the middle; the buttons follow from it.
    virtual void ShowButtons(bool canBuy, bool canEquip, bool isEquipped);
    virtual std::vector<ScrollRecord> AllRecords() = 0;
    virtual int FilterOfRecord(const ScrollRecord& record) const = 0;
    virtual bool IsRecordNew(const ScrollRecord& record) const = 0;
    virtual void ShowRecord(const ScrollRecord& record) = 0;
    // Where the list opens.
    virtual int FirstFilter(const std::vector<ScrollRecord>& records) const = 0;
    virtual int FirstIndex(const std::vector<ScrollRecord>& records) const = 0;

    // Before its records are shown.
    virtual void OnFilterChanged() {}
    // The player leaves these records: their news are old.
    virtual void ForgetNews(int filter) {}
    // Whether a change of the account leads the list elsewhere.
    virtual bool ShouldScrollOnDataChanged() const { return false; }
    // Nothing is listed.
    virtual void ShowNothing() { ShowButtons(false, false, false); }
    virtual void Buy() {}
    virtual void Equip() {}
    // A click on the card in the middle. On another one the list goes there.
    virtual void OnCenterClick() {}

    InfiniteScrollContent* _scrollContent = nullptr;
    InfiniteScrollSnap* _scrollSnap = nullptr;
    std::vector<AbstractFilterButton*> _filterButtons;

private:
    void Open(const EnableSate& state);
    void Leave();
    void UpdateList();
    void OnFilterClick(int value);
    void OnItemClick(int dataIndex, int itemIndex);
    void OnSnapTargetChanged(AbstractInfiniteScrollItemView* view);
    void OnBuyButtonClick();
    void OnEquipButtonClick();
    void UpdateFilters(const std::vector<ScrollRecord>& records);

    Engine::Button* _equipButton = nullptr;
    Engine::SceneObject* _equippedLabelGroup = nullptr;
    Engine::Button* _buyButton = nullptr;
    CustomCanvasGroup* _focusBorderGroup = nullptr; // around the middle, while the list rests
    ScrollPositionIndicator* _scrollPositionIndicator = nullptr;
    Engine::SceneObject* _emptyListGroup = nullptr; // says that there is nothing

    std::vector<CatalogueFilter> _filters;
    int _currentFilter = 0;
    ScrollRecord _current;
};

// A screen on which the player looks through what there is of one kind, one card in the middle, and buys or equips it.
// Filters narrow the list. Items are pointers to records that live elsewhere, or values.
template <class T, class Item = T*>
class CatalogueScreen : public AbstractCatalogueScreen {
protected:
    // Everything, in the order in which it is shown.
    virtual std::vector<Item> Records() = 0;
    virtual int FilterOf(const T& record) const { return 0; }
    virtual bool IsEquipped(const T& record) const { return false; }
    virtual bool IsOwned(const T& record) const { return false; }
    // Whether the list may open there for want of something that is equipped.
    virtual bool MayOpenAt(const T& record) const { return IsOwned(record); }
    virtual bool IsForSale(const T& record) const { return !IsOwned(record); }
    virtual bool IsNew(const T& record) const { return false; }
    // Names, preview and price of the one in the middle. The buttons are there already.
    virtual void Show(T& record) = 0;

    T* CurrentRecord() const { return Current().template As<T>(); }

    // At what is equipped, or else at the last one that the player has unlocked.
    int FirstIndex(const std::vector<ScrollRecord>& records) const override {
        int last = 0;
        for (std::size_t i = 0; i < records.size(); ++i) {
            if (IsEquipped(Of(records[i])))
                return static_cast<int>(i);
            if (MayOpenAt(Of(records[i])))
                last = static_cast<int>(i);
        }
        return last;
    }
    int FirstFilter(const std::vector<ScrollRecord>& records) const override {
        for (const ScrollRecord& record : records)
            if (IsEquipped(Of(record)))
                return FilterOf(Of(record));
        return records.empty() ? 0 : FilterOf(Of(records.front()));
    }

private:
    static T& Of(const ScrollRecord& record) { return *record.As<T>(); }

    std::vector<ScrollRecord> AllRecords() override { return ScrollRecord::ListOf(Records()); }
    int FilterOfRecord(const ScrollRecord& record) const override { return FilterOf(Of(record)); }
    bool IsRecordNew(const ScrollRecord& record) const override { return IsNew(Of(record)); }
    void ShowRecord(const ScrollRecord& record) override {
        T& shown = Of(record);
        ShowButtons(IsForSale(shown), IsOwned(shown) && !IsEquipped(shown), IsOwned(shown) && IsEquipped(shown));
        Show(shown);
    }
};

} // namespace Game::UI
