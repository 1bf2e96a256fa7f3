#pragma once

#include "core/text/RightToLeftLayout.h"
#include "engine/ui/UIBehaviour.h"
#include "ui/shop/KitItemsListParser.h"

namespace Engine {
class Button;
class RectTransform;
class UIText;
} // namespace Engine

namespace Game::UI {

class TouchInputRegion;

// Beside a kit's picture, in place of the card's own text. One that needs no code of its own only mirrors its parts for
// who reads from the right.
class KitDescriptionView : public Engine::Component {
    REFLECTED(KitDescriptionView)

public:
    virtual void SetData(const AbstractKit& kit);
    // Whenever the card is updated.
    virtual void UpdateView(const AbstractKit& kit) {}

private:
    std::vector<Engine::RectTransform*> _flipableElements;

    std::optional<Utils::FlipElements> _flipElements;
};

// Shows one element of a kit's picture.
class KitContentItemView : public Engine::UIBehaviour {
    REFLECTED(KitContentItemView)

public:
    // False when there is nothing to show.
    virtual bool SetData(const VisualData::Element& element, UsageContext context) = 0;
    virtual void Clear() {}
    void Place(const VisualElementSettings& settings);
    // What a tap on it does. Where it can't be touched, it doesn't keep the finger from what lies behind it.
    void SetTouch(bool isTouchable, const Engine::Action<>& onTap) const;

protected:
    KitContentItemView() = default;

private:
    bool _isScaled = false; // has a size of its own, of which the settings' one is a multiple
    TouchInputRegion* _touchRegion = nullptr;
};

// Draws what is in a kit or a reward. Views that were used once are kept for the next picture.
class KitContentView : public Engine::UIBehaviour {
    REFLECTED(KitContentView)

public:
    struct ItemTemplate {
        REFLECTED_RECORD(ItemTemplate)

        std::vector<VisualElementType> types;
        KitContentItemView* view = nullptr;
    };
    // Of a single thing of this kind.
    struct Look {
        REFLECTED_RECORD(Look)

        Meta::KitRewardType type{};
        Data::KitBundleViewTemplateId look;
    };

    void Init(const VisualData& data, UsageContext context);
    // Shows nothing for kinds without a look.
    void Init(const KitReward& reward, VisualDataType place, UsageContext context);
    void UpdateView(const AbstractKit& kit);
    void Cleanup();
    // There is something to see.
    bool IsShown() const;
    // Null where the card's own text is shown.
    KitDescriptionView* ActiveKitDescriptionView() const { return _activeKitDescriptionView; }

    void Awake() override;

private:
    // All views of one template.
    struct Pool {
        std::vector<KitContentItemView*> active, idle;
    };

    void Add(const VisualData::Element& element, UsageContext context);
    void ShowDescription(const Engine::Component* viewTemplate);
    void FitIn();
    // Nothing for kits without one.
    void OnClickBehaviour() const;

    std::vector<ItemTemplate> _itemViews;
    std::vector<Look> _looks;
    Engine::RectTransform* _root = nullptr; // as large as looks are laid out for
    Engine::RectTransform* _descriptionRoot = nullptr;
    Engine::Button* _button = nullptr; // for a closer look, where there is one
    bool _isTouchable = false;         // a tap looks closer at one thing, a drag turns heroes

    std::vector<std::pair<const KitContentItemView*, Pool>> _pools;
    std::vector<std::pair<const Engine::Component*, KitDescriptionView*>> _descriptionViews; // by template
    KitDescriptionView* _activeKitDescriptionView = nullptr;
    const KitContentClickBehaviour* _clickBehaviour = nullptr;
    Data::KitItemsListId _itemsListId;
};

} // namespace Game::UI
