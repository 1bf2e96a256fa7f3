#pragma once

#include "account/GivenRewards.h"
#include "account/Passes.h"
#include "guide/Operation.h"
#include "meta/messages/Rewards.h"
#include "shop/RewardOperation.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/passes/PassLabelAnimation.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <optional>

namespace Engine {
class Button;
class CanvasGroup;
class RectTransform;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class BasePassInfo;
class ProductPlacement;
} // namespace Game

namespace Game::UI {

class InfiniteScrollContent;
class KitRewardScrollItemView;
class LocalizationText;

// One reward of a pass, and how the player stands with it.
struct PassRewardData {
    struct Place {
        int levelId = 0;
        int row = 0; // its id; where there is only the elite one besides, 1 for that
        bool isExtraLevel = false;
    };

    // Null where the level has none.
    const PassReward* reward = nullptr;
    bool isLocked = false; // only for who has the elite pass
    bool isReached = false;
    bool isOfCurrentLevel = false; // on which the player works
    bool isReadyToClaim = false;
    bool isNext = false; // the first of those
    bool isClaimed = false;
    std::string name; // its own; empty where that of its first thing is shown
    // What a press fetches: it alone, or in a list all that wait there.
    std::vector<Place> toClaim;
    Engine::Action<const std::vector<Place>&> claim;

    // How many places it takes side by side.
    int Width() const;
    // Once it is claimed it goes on showing what it gave.
    void ShowGiven(GivenRewards::Track track, int passId);

    std::shared_ptr<const PassReward> given; // which the reward is then
};

class PassRewardView : public Engine::Component {
    REFLECTED(PassRewardView)

public:
    // As wide as its level is.
    void SetData(const PassRewardData& data, int width = 1);
    // Below the upper edge of its row.
    void SetHeight(float height);
    // Lets go of its picture.
    void Clear();
    // While it waits, "Claim" takes the place of its name from time to time.
    void UpdateView(const PassLabelAnimation& labels) const;

    void Awake() override;

private:
    void ShowContent(int width);
    void AddCard();
    void OnClick();

    // One thing of the reward, or all of it.
    struct Card {
        KitRewardScrollItemView* content;
        Engine::CanvasGroup* claimLabel;
        Engine::RectTransform* frame; // while it waits
        Engine::SceneObject *lock, *check;
    };

    KitRewardScrollItemView* _contentView = nullptr; // with what else a card has the first one
    float _singleRewardWidth = 168, _gap = 12;
    int _margin = 7, _marginWithButton = 53; // below its name and value
    Engine::Button* _button = nullptr;       // a look into it
    Engine::Button* _claimButton = nullptr;  // of the next one, for all
    LocalizationText* _claimButtonLabel = nullptr;
    Engine::CanvasGroup* _claimLabel = nullptr;
    Engine::SceneObject* _lockImage = nullptr;
    Engine::SceneObject* _alreadyClaimedImage = nullptr;
    Engine::RectTransform* _readyToClaimFX = nullptr;
    Engine::SceneObject* _specialRewardFX = nullptr; // one of the best of the pass
    Engine::SceneObject* _inactiveOverlay = nullptr;
    Engine::SceneObject* _bonusGroup = nullptr; // event points besides
    Engine::UIText* _bonusLabel = nullptr;

    PassRewardData _data;
    std::vector<Card> _cards; // more are made as they are needed
};

// A level of a pass.
struct PassLevelData : IAlertableScrollItem {
    bool HasAlert() const override;
    int Width() const; // of the widest reward

    int number = 0; // as players count
    bool isCurrent = false;
    float shareOfCurrent = 0;
    std::vector<PassRewardData> rewards; // the first one is everybody's, further rows open for a price
    const PassLabelAnimation* labels = nullptr;
};

// What a press on a reward asks of the server, and what is said when that refuses.
template <class Request>
Operation<Request> PassClaim() {
    using Reason = typename Request::ResponseType;
    Operation<Request> claim{.isWaitingHeard = true,
                             .refusals = {{Reason::AlreadyClaimed, Say("str_battlepass_error_already_claimed")},
                                          {Reason::RewardNotAvailable, Say("str_battlepass_error_not_available")}}};
    if constexpr (requires { Reason::NotAClanMember; })
        claim.refusals.emplace_back(Reason::NotAClanMember, Say("clan_shop_desc_unlocks_for_all_members"));
    return claim;
}

// Gives them to a list: all share the labels, and of the rewards that wait the first stands out. Further places are
// fetched with them.
void ShowPassLevels(std::vector<PassLevelData>& levels, const PassLabelAnimation& labels, InfiniteScrollContent& list,
                    const std::vector<PassRewardData::Place>& further = {});

class PassScollItemView : public InfiniteScrollItemView<const PassLevelData> {
    REFLECTED(PassScollItemView)

public:
    void Cleanup() override;
    void UpdateView() override;
    Engine::Vector2 GetSize(const ScrollRecord& record) const override;

protected:
    void OnDataSet(const PassLevelData* data) override;

private:
    Engine::UIText* _gradeLabel = nullptr;
    Engine::SceneObject* _reachedGroup = nullptr;
    Engine::SceneObject* _currentGroup = nullptr;
    Engine::SceneObject* _reachedNumber = nullptr; // light, with dark figures
    Engine::Color _reachedNumberColor;
    Engine::RectTransform* _rewardsRoot = nullptr;
    std::vector<PassRewardView*> _rewardViews; // one below the other; grows where a pass has more
    bool _fillsWithOne = false;                // the only reward of a level takes the room of all
};

// The levels of a pass, with what the player earned so far. It closes when the pass ends.
class PassScreen : public AbstractScreen {
    REFLECTED(PassScreen)

public:
    void MandatoryInit() final;
    bool HasEnded() const final;

protected:
    PassScreen() = default;

    // The player's own; null while none runs.
    virtual const BasePassInfo* Info() const = 0;
    // Another one is only looked at.
    virtual bool IsPreview() const = 0;
    virtual std::string ColorHex() const = 0;
    virtual void UpdateData() = 0;
    // Proposes the elite pass. Each condition does so once.
    virtual void TryShowOffer(std::optional<int> condition) const = 0;
    // Without an occasion, each time.
    static void Offer(const ProductPlacement& elitePass, const std::string& occasion);
    virtual void OnBuyElitePassButtonClick() = 0;
    virtual void OnBuyPointsButtonClick() = 0;

    // The level that the player works on, and what it takes.
    void ShowObjective(const BasePassInfo& info, int levelCount, const std::string& text);
    // The button to buy progress; none without a text.
    void ShowBuyPoints(const std::string& text);
    void ShowLevels(std::vector<PassLevelData> levels, const std::vector<PassRewardData::Place>& further);
    // All of a pass, then those of the cycle that is played now.
    template <class Info, class RewardOf>
    void ShowLevelsOf(const Info& info, RewardOf rewardOf) {
        std::vector<PassLevelData> levels;
        const auto add = [&](const auto& level, int number, bool isExtraLevel) {
            PassLevelData& shown = levels.emplace_back();
            shown.number = number;
            shown.shareOfCurrent = info.currentObjectiveInfo.Share();
            shown.isCurrent = number == info.currentObjectiveInfo.levelId && shown.shareOfCurrent < 1;
            for (const bool isElite : {false, true})
                shown.rewards.push_back(rewardOf(level, number, isElite, isExtraLevel));
        };
        for (const auto& level : info.passData->levels)
            add(level, level.id, false);
        const auto& extra = info.passData->extraLevelCycle;
        int number = static_cast<int>(info.passData->levels.size() +
                                      extra.size() * static_cast<std::size_t>(info.extraLevelCyclesCount));
        for (const auto& level : extra)
            add(level, ++number, true);
        // Of the next rounds that he has reached.
        std::vector<PassRewardData::Place> further;
        for (std::size_t i = 0; ++number < info.currentObjectiveInfo.levelId; ++i)
            for (const bool isElite : {false, true})
                if (const PassRewardData next = rewardOf(extra[i % extra.size()], number, isElite, true);
                    next.reward && !next.isLocked)
                    further.insert(further.end(), next.toClaim.begin(), next.toClaim.end());
        ShowLevels(std::move(levels), further);
    }
    // Fetches the reward, or several at once, and opens what they gave.
    template <class Request, class Ask>
    Engine::Action<const std::vector<PassRewardData::Place>&> Claiming(const PassReward& reward, Ask ask) const {
        return [this, &reward, ask](const std::vector<PassRewardData::Place>& places) {
            PassClaim<Request>().Run([=, this, &reward](auto done, auto refused) {
                const auto take = [=, this, &reward](const Account::Rewards& given) {
                    done();
                    Open(reward, given);
                };
                AskForEach(places, ask, take, refused);
            });
        };
    }
    // Once for each occasion that has a name of its own, or once each time that it comes again; the device remembers
    // which was shown.
    static void ShowOnce(const std::string& occasion, const Engine::Function<bool()>& show, int time = 0);
    // Opens what the player got, and then perhaps proposes the elite pass.
    void Open(const PassReward& reward, const std::vector<Meta::KitReward>& rewards) const;

    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _buyElitePassAdviceLabel = nullptr;

private:
    void Open(const EnableSate& state);
    void UpdateLevels();
    // To the first level with something to claim, or on which he works.
    void ScrollToFirst();
    // To who has everything that the pass gives for nothing.
    void OfferElitePass(std::optional<int> condition) const;

    Engine::UIText* _timerLabel = nullptr;
    Engine::UIText* _objectiveLabel = nullptr;
    Engine::UIText* _objectiveCounter = nullptr;
    Engine::SceneObject* _reachedMedal = nullptr;
    Engine::UIText* _progressLabel = nullptr;
    Engine::UIImage* _objectiveProgressBar = nullptr;
    InfiniteScrollContent* _scrollContent = nullptr;
    Engine::Button* _buyElitePassButton = nullptr;
    Engine::Button* _elitePassBuyLevelsButton = nullptr;
    Engine::UIText* _elitePassBuyLevelsLabel = nullptr;
    PassLabelAnimationPreset* _labelAnimationPreset = nullptr;

    std::vector<PassLevelData> _levels;
    bool _isEliteNew = false;
    PassLabelAnimation _labelAnimation;
};

} // namespace Game::UI
