#pragma once

#include "ui/shop/ShopCard.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class SaleIndicatorSettings;
}

namespace Game::UI {

class AsynchronousImage;
class CustomText;
class FillBar;
class KitContentView;
class ShopDecoratorContainer;

// By how much a price is lowered. Hidden while it isn't.
class SaleIndicator : public Engine::Component {
    REFLECTED(SaleIndicator)

public:
    void SetData(const SaleInfo& sale);
    void OverrideData(const std::string& text);
    // The usual settings stand for the place that it has in its layout; others move and size it from there.
    void Place(const SaleIndicatorSettings& settings);

private:
    Engine::UIText* _saleIndicatorLabelText = nullptr;
    int _signSize = 0; // of the percent sign, unless it is as large as the number

    std::optional<Engine::Vector2> _usualPosition;
};

// A price on a button, and before it the one that was lowered. The button's face says whether it costs something, is
// free, or only leads on.
class PriceLabel : public Engine::Component {
    REFLECTED(PriceLabel)

public:
    struct Sign {
        REFLECTED_RECORD(Sign)

        Meta::Currency currency{};
        Engine::Sprite* sprite = nullptr;
    };
    struct Look {
        REFLECTED_RECORD(Look)

        Engine::Sprite* face = nullptr;
        Engine::Color faceColor, labelColor;
    };

    void SetData(const std::string& text, const SaleInfo& sale);

private:
    Engine::UIText* _label = nullptr;
    Engine::UIText* _oldPriceLabel = nullptr;
    Engine::UIImage* _sign = nullptr; // of the currency, in place of its letter
    std::vector<Sign> _signs;
    Engine::UIImage* _face = nullptr;
    Look _priceLook, _freeLook, _wayLook;
};

// A card of the shop.
class ShopScrollItemView : public InfiniteScrollItemView<const ShopCard> {
    REFLECTED(ShopScrollItemView)

public:
    struct PackView {
        REFLECTED_RECORD(PackView)

        Engine::UIImage* picture = nullptr;
        SaleIndicator* saleIndicator = nullptr;
    };

    void UpdateView() override;

protected:
    void OnInit() override;
    void OnDataSet(const ShopCard* card) override;
    void OnCanvasEnabled() override;
    void OnCanvasDisabled() override;

private:
    void OnButtonClick();
    void OnInfoButtonClick();
    void LoadPicture() const;
    void UpdateTimer();

    Engine::Button* _button = nullptr;
    Engine::Button* _infoButton = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    CustomText* _descriptionLabel = nullptr;
    std::vector<Engine::Graphic*> _colored; // as the product is
    AsynchronousImage* _picture = nullptr;
    AsynchronousImage* _portrait = nullptr;
    std::vector<PackView> _packs; // side by side
    KitContentView* _kitContentView = nullptr;
    Engine::Graphic* _signBoard = nullptr;
    Engine::UIText* _signBoardLabel = nullptr;
    CustomText* _remarkLabel = nullptr;
    FillBar* _progressBar = nullptr;
    PriceLabel* _price = nullptr; // the button's
    UI::SaleIndicator* _saleIndicator = nullptr;
    ShopDecoratorContainer* _bonuses = nullptr;
    Engine::SceneObject* _timerGroup = nullptr;
    Engine::UIText* _timerLabel = nullptr;
    Engine::SceneObject* _alert = nullptr;
    Engine::SceneObject* _fx = nullptr; // around what is recommended

    int _shownTime = 0; // seconds
};

// One of the quantities beside an opened card.
class ShopScrollActiveItemView : public InfiniteScrollItemView<const ShopChoice> {
    REFLECTED(ShopScrollActiveItemView)

public:
    void UpdateView() override;

protected:
    void OnInit() override;
    void OnDataSet(const ShopChoice* choice) override;

private:
    void OnButtonClick();
    void ShowPrice();

    Engine::Button* _button = nullptr;
    Engine::UIText* _titleLabel = nullptr;
    PriceLabel* _price = nullptr;
    Engine::Graphic* _border = nullptr;
    Engine::SceneObject* _fx = nullptr; // around what is recommended

    std::string _shownWait;
};

} // namespace Game::UI
