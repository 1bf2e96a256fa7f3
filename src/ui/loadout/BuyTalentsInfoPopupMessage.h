#pragma once

#include "config/ids/Ids.h"
#include "content/Price.h"
#include "ui/popups/PopupMessage.h"

namespace Game {
class TalentNode;
}

namespace Game::UI {

class PriceLabel;
class TalentView;

// Shows the talents of a node and asks whether the player wants to buy them, or says that he has too little intel.
class BuyTalentsInfoPopupMessage : public AbstractPopupMessage {
    REFLECTED(BuyTalentsInfoPopupMessage)

public:
    enum class BuyTalentsInfoPopupMessageType : std::uint8_t { BuyTalentsForIntel = 0, NotEnoughIntelToBuyTalents = 1 };

    struct PopupData : BasicPopupViewData {
        BuyTalentsInfoPopupMessageType type{};
        Data::HeroId heroId;
        int nodeId = 0;
        Price price; // that he reads
        Engine::Action<> onConfirm;
    };

    static BuyTalentsInfoPopupMessageType QuestionOf(const TalentNode& node);
    static Price PriceOf(const TalentNode& node);

    void OnInit() override;

protected:
    void OnDataSet() override;
    bool IsOver() const override;

private:
    void ShowTalents(const TalentNode& node);
    void OnConfirmClick();

    Engine::Button* _leftButton = nullptr;
    Engine::Button* _rightButton = nullptr;
    PriceLabel* _leftButtonPrice = nullptr;
    Engine::UIText* _rightButtonLabel = nullptr;
    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _intelCountLabel = nullptr;
    std::vector<TalentView*> _talentViews; // three; the middle one is for a single talent
};

} // namespace Game::UI
