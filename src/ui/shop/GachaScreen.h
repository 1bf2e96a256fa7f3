#pragma once

#include "ui/shop/RewardGridScreen.h"

namespace Game {
class GachaKitData;
}

namespace Game::UI {

// Everything that one draw may bring, with its chance.
class GachaScreen : public RewardGridScreen {
    REFLECTED(GachaScreen)

public:
    void SetData(const GachaKitData& kit) { _data = &kit; }

    void BeforeEnable(EnableSate& state) override;

protected:
    std::string Title() const override;
    int TimeLeft() const override;
    std::vector<RewardCellData> Cells() const override;
    bool IsFinished() const override;
    void OnRulesClick() override;
    int KeyAfterReward() const override { return PickedKey(); }

private:
    const GachaKitData* _data = nullptr;
};

} // namespace Game::UI
