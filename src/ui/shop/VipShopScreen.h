#pragma once

#include "ui/shop/RewardGridScreen.h"

namespace Engine {
class UIText;
}

namespace Game {
class VipShopData;
class VipShopTreeNode;
} // namespace Game

namespace Game::UI {

// What the VIP shop sells, each thing once those before it are bought.
class VipShopScreen : public RewardGridScreen {
    REFLECTED(VipShopScreen)

public:
    void SetData(const VipShopData& shop) { _data = &shop; }

    void Init() override;
    void BeforeEnable(EnableSate& state) override;
    void Enable(const EnableSate& state) override;
    void OnDataChanged() override;

protected:
    std::string Title() const override;
    int TimeLeft() const override;
    std::vector<RewardCellData> Cells() const override;
    void OnPicked(int key) override;
    void OnRulesClick() override;

private:
    void UpdatePrices() const;
    RewardCellData CellOf(const VipShopTreeNode& node) const;
    Engine::Routine SeeAlert(int key);

    std::vector<Engine::UIText*> _currencyLabels, _priceLabels; // below each column
    float _alertHideDelay = 1;                                  // seconds

    const VipShopData* _data = nullptr; // the one that is on, unless told otherwise
};

} // namespace Game::UI
