#pragma once

#include "content/ShopTab.h"
#include "ui/framework/AlertBadges.h"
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
class ShopButton;

// The dot of the wide button. What an event sells has one only for what waits on that page.
class ShopNewsWatcher : public UINodeWatcher {
    REFLECTED(ShopNewsWatcher)

protected:
    bool EnableAlert() const override;

private:
    ShopButton* _button = nullptr;
};

// The way to the shop, to that of an event, and to the VIP shop. What of it stands on a screen is said by the place of
// the screen, or of its open tab.
class ShopButton : public AbstractScreenView {
    REFLECTED(ShopButton)

public:
    // Whether something waits where the wide button leads: for the shop itself that is any of its pages.
    bool LeadsToNews() const;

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
    ShopTab TargetTab() const;
    void OpenShop() const;
    void UpdateView();
    void UpdateTimer();

    Engine::Button* _shopButtonWide = nullptr;
    ShopNewsWatcher* _news = nullptr; // its dot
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
