#pragma once

#include "ui/clan/ClanShopScreen.h"
#include "ui/popups/PopupMessage.h"

namespace Game {
class AbstractTimer;
class ClanSaleData;
} // namespace Game

namespace Game::UI {

class AsynchronousImage;
class ExpandArea;
class InfoDialogParagraphController;
class MileStoneMarkView;

// How many members have bought, on the way to the milestones.
class ClanSaleProgressView : public Engine::Component {
    REFLECTED(ClanSaleProgressView)

public:
    void SetData(const ClanSaleData& sale);

private:
    Engine::UIImage* _fillBar = nullptr;
    Engine::RectTransform* _marksRoot = nullptr;
    MileStoneMarkView* _mileStoneMarkTemplate = nullptr;

    std::vector<MileStoneMarkView*> _marks;
};

// The sale as a whole: how it goes, or how to get it.
class ClanSaleView : public Engine::Component {
    REFLECTED(ClanSaleView)

public:
    void SetData(const ClanSaleData* sale);
    void UpdateTimer(); // twice a minute
    void Disable();

    void Awake() override;

private:
    void ShowActive();
    void ShowInactive();

    Engine::Button* _startSaleButton = nullptr;
    Engine::UIText* _startSaleButtonLabel = nullptr;
    Engine::Button* _infoButton = nullptr;
    std::vector<Engine::Graphic*> _colored;
    AsynchronousImage* _background = nullptr;
    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _saleTimeLabel = nullptr;
    Engine::UIText* _footerLabel = nullptr;

    Engine::SceneObject* _saleActiveGroup = nullptr;
    Engine::UIText* _currentBonusDescription = nullptr;
    Engine::UIText* _buyersCountLabel = nullptr;
    Engine::UIText* _purchasesLeftLabel = nullptr;
    ClanSaleProgressView* _clanSaleProgressView = nullptr;

    Engine::SceneObject* _saleInactiveGroup = nullptr;
    AsynchronousImage* _saleImage = nullptr;
    Engine::UIText* _saleDescriptionLabel = nullptr;
    Engine::UIText* _salesLeftLabel = nullptr;
    Engine::UIText* _inactiveSaleStatusLabel = nullptr;

    const ClanSaleData* _sale = nullptr;
    double _nextTimerUpdate = 0; // game time
};

// A sale that the clan's leader starts. Each member may buy one of its kits, and what they are worth grows with the
// number of buyers.
class ClanSaleTab : public ClanKitsTab {
    REFLECTED(ClanSaleTab)

public:
    // The running one, or else the one that could be started; null when there is none.
    static const ClanSaleData* GetActualSale();

    void Init(AbstractScreen& parentScreen) override;
    void Disable() override;
    void UpdateTab() override;
    void OnDataChanged() override;

protected:
    std::vector<ClanShopCard> Cards() const override;

private:
    ClanSaleView* _clanSaleView = nullptr;
    AbstractTimer* _activeClanSaleTimer = nullptr;
};

// What the sale is, and who has bought already.
class ClanSaleInfoMessage : public SimplePopupMessage {
    REFLECTED(ClanSaleInfoMessage)

public:
    void Enable() override;
    void OnInit() override;

protected:
    void OnHideRoutineFinish() override;

private:
    void AskForNames();

    std::vector<Engine::Graphic*> _colored;
    AsynchronousImage* _background = nullptr;
    InfoDialogParagraphController* _paragraphController = nullptr;
    ExpandArea* _particiantsExpandArea = nullptr;

    bool _isOn = false; // the sale was running when this opened: it closes when that changes
};

} // namespace Game::UI
