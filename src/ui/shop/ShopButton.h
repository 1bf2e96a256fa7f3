#pragma once

#include "ui/framework/ScreenView.h"

#include <vector>

namespace Engine {
class Button;
class Graphic;
class UIText;
} // namespace Engine

namespace Game::UI {

// The way to the shop, which is the event's own while there is one, and to the VIP shop.
class ShopButton : public AbstractScreenView {
    REFLECTED(ShopButton)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentUpdate() override;
    void OnDataChanged() override { UpdateView(); }

private:
    void UpdateView();
    void UpdateTimer();

    Engine::Button* _shopButtonWide = nullptr;
    Engine::UIText* _shopLabel = nullptr;
    std::vector<Engine::Graphic*> _colored; // as the event is
    Engine::UIText* _eventTimerLabel = nullptr;
    Engine::Button* _shopButtonVip = nullptr;
    Engine::UIText* _vipCurrencyLabel = nullptr;

    int _shownTime = -1; // seconds
};

} // namespace Game::UI
