#pragma once

#include "ui/passes/PassScreen.h"

namespace Game {
class BattlePassInfo;
}

namespace Game::UI {

class BattlePassScreen : public PassScreen {
    REFLECTED(BattlePassScreen)

public:
    // Another pass than the player's own is only shown; null for his.
    void SetData(const BattlePass* fakeBattlePass) { _fakeBattlePass = fakeBattlePass; }

    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;

protected:
    const BasePassInfo* Info() const override;
    bool IsPreview() const override { return _fakeBattlePass; }
    std::string ColorHex() const override;
    void UpdateData() override;
    void TryShowOffer(std::optional<int> condition) const override;
    void OnBuyElitePassButtonClick() override;
    void OnBuyPointsButtonClick() override;

private:
    // Of extra levels only the basic reward is given.
    PassRewardData RewardOf(const BattlePassInfo& info, const BattlePass::Level& level, int number, bool isElite,
                            bool isExtraLevel = false) const;
    void UpdateLevels(const BattlePassInfo& info);

    Engine::Button* _infoButton = nullptr;

    const BattlePass* _fakeBattlePass = nullptr;
    std::optional<BattlePass::PurchasableProgress> _purchasableProgress; // of the level that he works on
};

} // namespace Game::UI
