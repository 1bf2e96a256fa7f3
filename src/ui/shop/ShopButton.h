#pragma once

#include "ui/framework/ScreenView.h"

#include <vector>

namespace Engine {
class Button;
class Graphic;
class UIText;
} // namespace Engine

namespace Game {
class AbstractNodeUIData;
}

namespace Game::UI {

class AbstractScreen;

// The way to the shop, to that of an event, and to the VIP shop. What of it stands on a screen is said by the place of
// the screen, or of its open tab.
class ShopButton : public AbstractScreenView {
    REFLECTED(ShopButton)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentUpdate() override;
    void OnDataChanged() override { UpdateView(); }

private:
    // Of the wide button: the shop itself, or what an event sells.
    enum class Look : std::uint8_t { None, Shop, EventShop, EventCurrency };

    const AbstractNodeUIData& Place() const;
    Look CurrentLook() const;
    void OpenShop() const;
    void UpdateView();
    void UpdateTimer();

    Engine::Button* _shopButtonWide = nullptr;
    Engine::UIText* _shopLabel = nullptr;
    std::vector<Engine::Graphic*> _colored; // as the event is
    Engine::UIText* _eventTimerLabel = nullptr;
    Engine::Button* _shopButtonVip = nullptr;
    Engine::UIText* _vipCurrencyLabel = nullptr;

    const AbstractScreen* _screen = nullptr;
    const AbstractNodeUIData* _shownPlace = nullptr;
    int _shownTime = -1; // seconds
};

} // namespace Game::UI
