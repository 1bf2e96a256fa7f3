#pragma once

#include "ui/passes/PassScreen.h"
#include "ui/popups/PopupMessage.h"

namespace Game {
class ClanPassInfo;
}

namespace Game::UI {

class QuestCardScrollItemView;

// How the clan pass goes on, with a quest of each kind that brings it forward.
class ClanPassMessage : public SimplePopupMessage {
    REFLECTED(ClanPassMessage)

public:
    void OnInit() override;
    void Enable() override;

private:
    Engine::UIText* _descriptionLabel = nullptr;
    QuestCardScrollItemView* _zombieCardView = nullptr;
    QuestCardScrollItemView* _periodicCardView = nullptr;
    QuestCardScrollItemView* _clubCardView = nullptr;
};

// The pass of a clan's members. After its last level the extra ones come again and again.
class ClanPassScreen : public PassScreen {
    REFLECTED(ClanPassScreen)

public:
    // Another pass than the player's own is only shown; null for his.
    void SetData(const ClanPass* fakeClanPass) { _fakeClanPass = fakeClanPass; }

    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void OnBackButtonClicked() override;
    void OnClanChanged() override;
    bool CanBeReturnedTo() const override; // by who still has a clan

protected:
    const BasePassInfo* Info() const override;
    bool IsPreview() const override { return _fakeClanPass; }
    std::string ColorHex() const override;
    void UpdateData() override;
    void TryShowOffer(std::optional<int> condition) const override;
    void OnBuyElitePassButtonClick() override;
    void OnBuyPointsButtonClick() override;

private:
    PassRewardData RewardOf(const ClanPassInfo& info, const ClanPass::Level& level, int number, bool isElite,
                            bool isExtraLevel) const;
    void UpdateLevels(const ClanPassInfo& info);

    Engine::Button* _infoButton = nullptr;
    Engine::Button* _objectiveButton = nullptr; // to what brings it forward
    Engine::UIText* _elitePassPriceLabel = nullptr;
    Engine::UIText* _cycleRewardsAdviceLavel = nullptr;
    ClanPassMessage* _clanPassMessageTemplate = nullptr;

    const ClanPass* _fakeClanPass = nullptr;
};

} // namespace Game::UI
