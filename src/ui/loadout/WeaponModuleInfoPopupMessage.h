#pragma once

#include "ui/popups/PopupMessage.h"

namespace Game {
class ModuleData;
}

namespace Game::UI {

class PriceLabel;
class WeaponModuleView;

// A module with its picture: what it does, or a question about it.
class WeaponModuleInfoPopupMessage : public SimplePopupMessage {
    REFLECTED(WeaponModuleInfoPopupMessage)

public:
    enum class WeaponModuleInfoPopupMessageType : std::int32_t {
        Info = 0,
        UnmountedAlert = 1,
        BuyModuleForIntel = 2,
        NotEnoughIntelsToBuyModule = 3,
        ConfirmMount = 7,
        ConfirmUnMount = 8,
        ConfirmUnMountCancel = 9
    };

    struct PopupData : BasicPopupViewData {
        PopupData(const ModuleData& module, WeaponModuleInfoPopupMessageType type, Engine::Action<> onConfirm)
            : module(&module), type(type), price(PriceToBuy()), onConfirm(std::move(onConfirm)) {}

        const ModuleData* module;
        WeaponModuleInfoPopupMessageType type;
        int price;                  // that he reads
        Engine::Action<> onConfirm; // without one there is only the button that closes it
    };

    // Whether he wants to buy it, or that he has too few plans.
    static WeaponModuleInfoPopupMessageType QuestionToBuy(const ModuleData& module);
    // In plans of its rarity.
    static int PriceToBuy();

    void OnInit() override;

protected:
    void OnDataSet() override;
    void OnHideRoutineFinish() override;
    bool IsOver() const override;

private:
    void ShowProperties(const ModuleData& module, bool isShown);
    void OnConfirmClick();

    WeaponModuleView* _weaponModuleView = nullptr;
    Engine::UIText* _captionLabel = nullptr;
    Engine::UIText* _priceLabel = nullptr;
    std::vector<Engine::UIText*> _modificatorPropertyLabels;
    Engine::Button* _confirmButton = nullptr;
    PriceLabel* _confirmPrice = nullptr; // its words, and a face that says whether it costs something
    Engine::UIText* _closeLabel = nullptr;
};

} // namespace Game::UI
