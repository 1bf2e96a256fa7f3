#pragma once

#include "content/Price.h"
#include "engine/base/Event.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "shop/PurchaseHelper.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/shop/RandomRewardPreviews.h"

namespace Engine {
class Button;
class Graphic;
class RectTransform;
class ScrollRect;
class UIText;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game {
class RewardWithDescription;
}

namespace Game::UI {

class CustomText;
class KitRewardScrollItemView;
class PriceLabel;
class SaleIndicator;
class ShopDecoratorContainer;
struct TextParams;

// One of the rewards among which a screen lets the player look around.
struct RewardCellData {
    static RewardCellData Of(int key, const RewardWithDescription& reward);
    // What it is called, or else what is in it.
    static std::string NameOf(const std::string& key, Data::KitItemsListId id);

    void SetPrice(const Price& base, const Price& salePrice);
    // For its price, when the player presses the button.
    template <IPurchasable T>
    void Sell(const T& thing) {
        const auto purchase = thing.GetPurchaseData();
        SetPrice(purchase.basePrice, purchase.salePrice);
        act = [thing] {
            PurchaseHelper::TryToBuy(thing);
        };
    }
    // For nothing.
    bool IsToTake() const { return act && !isLocked && (sale.isFree || sale.actualPrice.empty()); }

    int key = 0; // by which a screen finds it again
    RewardPreview preview;
    Data::KitItemsListId list;
    Data::KitBundleViewTemplateId look;
    std::shared_ptr<const RewardWithDescription> given; // whose description it is, once it was given
    std::string name;
    const TextParams* description = nullptr;
    std::string title;      // on its card, in place of what its first thing is called
    std::string label;      // what it costs, or how likely it is
    Engine::Vector2 place;  // column and row
    std::vector<int> after; // keys of those that open it
    bool isOwned = false;
    bool isLocked = false;
    bool isTooDear = false; // it is open, and still looks locked
    bool isInReach = false; // the player could have it now; in a draw the one that all hope for
    bool hasAlert = false;  // and didn't look at it yet, or it is free
    std::string hint;       // how a locked one opens; in place of the description
    // What the player can do about it; no button without a text.
    std::string action;
    Price price;
    SaleInfo sale;
    Engine::Action<> act;
};

class RewardCellView : public Engine::Component {
    REFLECTED(RewardCellView)

public:
    // Keys begin with the picked one, unless something waits elsewhere.
    void SetData(const RewardCellData& data, bool isPicked, bool mayBegin = true);
    void Hide();

    void Awake() override;

    Engine::Event<> onClick;

private:
    KitRewardScrollItemView* _contentView = nullptr;
    Engine::Button* _button = nullptr;
    Engine::UIText* _label = nullptr;
    Engine::SceneObject* _labelGroup = nullptr;
    Engine::SceneObject* _ownedGroup = nullptr;
    Engine::SceneObject* _lockedGroup = nullptr;
    Engine::SceneObject* _focusGroup = nullptr;
    Engine::SceneObject* _inReachGroup = nullptr;
    Engine::SceneObject* _alertGroup = nullptr;
    Utils::AudioClipPlayer* _pickPlayer = nullptr; // silent for who has picked it already
};

// The way from a reward to one that it opens: along, over to the other's row, and on.
class RewardWayView : public Engine::Component {
    REFLECTED(RewardWayView)

public:
    void Show(Engine::Vector2 from, Engine::Vector2 to, bool isOpen);

private:
    std::vector<Engine::Graphic*> _pieces; // three
    Engine::Graphic* _head = nullptr;
    Engine::Color _openColor, _closedColor;
    float _thickness = 5;
};

// Rewards on a plan, the one that the player picked, and what he can do about it. It closes when its time is over.
class RewardGridScreen : public AbstractScreen {
    REFLECTED(RewardGridScreen)

public:
    void MandatoryInit() final;
    void Preload(int tabIndex, int dataId) final;
    bool HasEnded() const final { return TimeLeft() < 1; }

protected:
    RewardGridScreen() = default;

    void UpdateCells();

    virtual std::string Title() const = 0;
    virtual int TimeLeft() const = 0; // seconds
    virtual std::vector<RewardCellData> Cells() const = 0;
    virtual void OnPicked(int key) {}
    // The player has everything.
    virtual bool IsFinished() const { return false; }
    virtual void OnRulesClick() {}
    // Of the cell at which the player looks after a reward: what he has just taken may have opened something else.
    virtual int KeyAfterReward() const;
    // From 0, at the left or the top, to 1. Usually the cell comes to the middle, as far as the grid goes.
    virtual Engine::Vector2 ScrollPositionFor(Engine::Vector2 middle, Engine::Vector2 grid, Engine::Vector2 view) const;
    int PickedKey() const { return _pickedKey; }

private:
    void Open(const EnableSate& state);
    void Leave();
    void UpdateTimer();
    void UpdateWays();
    void ScrollToPicked() const;
    void Pick(int key);
    void ShowPicked(const RewardCellData& cell);
    void OnActionClick();
    void OnInfoClick() const;

    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _timerLabel = nullptr;
    Engine::RectTransform* _grid = nullptr;
    RewardCellView* _cellTemplate = nullptr;
    Engine::Vector2 _cellDistance{182, 300};
    RewardWayView* _wayTemplate = nullptr; // missing where nothing opens anything
    Engine::ScrollRect* _scroll = nullptr;
    KitRewardScrollItemView* _previewView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    CustomText* _descriptionLabel = nullptr;
    Engine::Button* _infoButton = nullptr;
    Engine::Button* _actionButton = nullptr;
    PriceLabel* _price = nullptr;
    UI::SaleIndicator* _saleIndicator = nullptr;
    ShopDecoratorContainer* _bonuses = nullptr;    // what comes on top
    Engine::SceneObject* _ownedGroup = nullptr;    // in place of the button; likewise
    Engine::Button* _rulesButton = nullptr;        // how it works
    Engine::SceneObject* _finishedGroup = nullptr; // likewise
    Engine::Button* _claimButton = nullptr;        // for what waits beside the rewards; likewise

    std::vector<RewardCellView*> _views;
    std::vector<RewardWayView*> _ways;
    std::vector<RewardCellData> _cells;
    int _pickedKey = -1;
    bool _comesFromReward = false;
};

} // namespace Game::UI
