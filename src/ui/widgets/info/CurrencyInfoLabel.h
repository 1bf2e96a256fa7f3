#pragma once

#include "content/ShopTab.h"
#include "engine/scene/Component.h"
#include "meta/Currency.h"

namespace Engine {
class Button;
class UIText;
} // namespace Engine

namespace Game {
class AbstractNodeUIData;
}

namespace Game::UI {

class AbstractScreen;

// What the player has of a currency. It counts to a new balance and leads to where the currency is sold.
class CurrencyInfoLabel : public Engine::Component {
    REFLECTED(CurrencyInfoLabel)

public:
    // While nobody sees it, it waits.
    void SetCurrency(bool immediate);

    void OnEnable() override;

protected:
    // Once, when it is first enabled.
    virtual void Initialize();

    Meta::Currency _currencyType = Meta::Currency::Soft;

private:
    void OnAccountChanged() { SetCurrency(false); }
    void GoOn();
    bool IsSeen() const;
    bool IsSoldAt(const AbstractNodeUIData& place) const;
    ShopTab SoldOn() const; // the page to which its button leads
    void OpenShop();
    void Show(std::int64_t value);
    Engine::Routine Count(std::int64_t from, std::int64_t to);

    Engine::Button* _button = nullptr;
    Engine::UIText* _currencyLabel = nullptr;
    float _changeTime = 0; // seconds of counting

    AbstractScreen* _screen = nullptr; // that it stands on
    std::int64_t _currencyValue = 0;   // shown now
    bool _isInitialized = false;
};

} // namespace Game::UI
