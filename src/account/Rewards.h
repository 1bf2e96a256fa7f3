#pragma once

#include "config/ids/Ids.h"
#include "content/look/KitOpeningVisual.h"
#include "content/look/TextParams.h"
#include "engine/json/Json.h"
#include "engine/math/Color.h"
#include "progression/QuestId.h"

#include <optional>
#include <string>
#include <vector>

namespace Game {

class VipRewardsData;

namespace UI {
class AbstractVisualDataModifier;
}

// What the player can receive: a loot list and how it is shown. Once the list has nothing left for the player, another
// one may take its place.
class Reward : public Engine::Reflected {
    REFLECTED(Reward)

public:
    struct RewardDescription {
        REFLECTED_RECORD(RewardDescription)

        bool IsValid() const { return rewardListId.IsValidValue() && templateId.IsValidValue(); }
        bool operator==(const RewardDescription&) const = default;

        Data::KitItemsListId rewardListId;
        Data::KitBundleViewTemplateId templateId;
        UI::AbstractVisualDataModifier* visualDataModifier = nullptr;
    };

    Reward() = default;
    explicit Reward(RewardDescription baseReward) : _baseReward(baseReward) {}

    bool IsAlternative() const;
    // Which of the two it was, once it is claimed.
    void Settle(bool wasAlternative) { _wasAlternative = wasAlternative; }
    const RewardDescription& CurrentReward() const { return IsAlternative() ? _alternativeReward : _baseReward; }
    Data::KitItemsListId RewardListId() const { return CurrentReward().rewardListId; }
    Data::KitBundleViewTemplateId TemplateId() const { return CurrentReward().templateId; }
    UI::AbstractVisualDataModifier* VisualDataModifier() const { return CurrentReward().visualDataModifier; }
    const std::string& CurrentCustomDescriptionKey() const {
        return IsAlternative() ? customAlternativeDescriptionKey : customDescriptionKey;
    }
    // The usual one where the reward has none of its own.
    const UI::KitOpeningVisual& KitOpeningVisual() const;
    Data::KitItemsListId TmpExportBaseRewardListId() const { return _baseReward.rewardListId; }
    Data::KitItemsListId AlternativeRewardListId() const { return _alternativeReward.rewardListId; }

    // As the server's copy of the configuration has it.
    virtual Engine::Json ExportData() const;

    // Authoring checks. A reward is given wholly or not at all.
    static bool ValidateReward(const RewardDescription& reward, std::string& message);
    bool Validate(std::string& message) const;

    void AfterFieldsRead();

    bool useRewardListToCalculateViewSize = false;
    int viewSizeMul = 1;
    bool useCustomDescription = false;
    std::string customDescriptionKey;
    std::string customAlternativeDescriptionKey;
    bool overrideKitOpeningVisual = false;
    bool isCollectibleWeaponReward = false;
    bool isHeroSkinReward = false;
    UI::KitOpeningVisual kitOpeningVisual;

protected:
    Engine::Json ExportTyped(std::string_view type) const;

    RewardDescription _baseReward;
    RewardDescription _alternativeReward;

private:
    // Patches carry the base reward a second time, in its older form.
    Data::KitItemsListId _oldRewardListId;
    Data::KitBundleViewTemplateId _oldTemplateId;
    UI::AbstractVisualDataModifier* _oldVisualDataModifier = nullptr;
    bool _hideAlternativeRewardOnClient = false;
    std::optional<bool> _wasAlternative;
};

class FixedReward : public Reward {
    REFLECTED(FixedReward)

public:
    Engine::Json ExportData() const override { return ExportTyped("fixed_reward"); }

    Engine::Color backColor;
};

// For so many points of a competition.
class MilestoneReward : public Reward {
    REFLECTED(MilestoneReward)

public:
    Engine::Json ExportData() const override;

    int threshold = 0;
};

// For the places of a leaderboard down to this one.
class TopPlaceReward : public Reward {
    REFLECTED(TopPlaceReward)

public:
    Engine::Json ExportData() const override;
    Engine::Json OldExportData() const;

    int maxPosition = 0;
    Engine::Color backColor;
};

class RewardWithDescription : public Reward {
    REFLECTED(RewardWithDescription)

public:
    using Reward::Reward;

    bool IsAlternativeReward() const { return CurrentReward() == _alternativeReward; }
    const std::string& NameLocalizationKey() const {
        return IsAlternativeReward() ? alternativeNameLocalizationKey : nameLocalizationKey;
    }
    const UI::TextParams& CardDescriptionParams() const {
        return IsAlternativeReward() ? alternativeCardDescriptionParams : cardDescriptionParams;
    }
    // For the descriptions that have none.
    void SetTextParamsPreset(UI::TextParamsPreset* preset);

    std::string nameLocalizationKey;
    std::string alternativeNameLocalizationKey;
    UI::TextParams cardDescriptionParams;
    UI::TextParams alternativeCardDescriptionParams;
};

// Drawn from a gacha kit.
class GachaReward : public RewardWithDescription {
    REFLECTED(GachaReward)

public:
    GachaReward() { RegenerateId(); }

    void RegenerateId();
    Engine::Json ExportData() const override;

    int id = 0;
    float weight = 0;
};

// For a level of a pass.
class PassReward : public RewardWithDescription {
    REFLECTED(PassReward)

public:
    using RewardWithDescription::RewardWithDescription;

    Engine::Json ExportData() const override { return ExportTyped("fixed_reward"); }

    bool specialReward = false;
    std::string eventPointsBonusString;
};

// For a cell of a reward square.
class RewardSquareReward : public RewardWithDescription {
    REFLECTED(RewardSquareReward)

public:
    RewardSquareReward() = default;
    explicit RewardSquareReward(int id) : _id(id) {}

    int Id() const { return _id; }
    Engine::Json ExportData() const override;

private:
    int _id = 0;
    int _priority = 0;
};

// For a day of a marathon.
class MarathonReward {
public:
    REFLECTED_RECORD(MarathonReward)

    const PassReward& Reward() const;
    Engine::Json ExportData() const;

private:
    PassReward _reward;
    bool _hasAlternativeReward = false;
    PassReward _alternativeReward;
};

// How much of an event's currency comes with what.
class EventCurrencyRewards {
public:
    REFLECTED_RECORD(EventCurrencyRewards)

    struct EventCurrencyQuestReward {
        REFLECTED_RECORD(EventCurrencyQuestReward)

        QuestId questId = 0;
        int value = 0;
    };

    int AdsKitRewardValue() const { return _adsKitRewardValue; }
    VipRewardsData* Rewards() const { return _rewards; }
    // None where nothing comes.
    std::optional<std::string> GetRewardValueForQuest(QuestId id) const;
    std::optional<std::string> GetRewardValueForAdsKit() const;
    Engine::Json ExportQuestRewards() const;

private:
    int _adsKitRewardValue = 0;
    VipRewardsData* _rewards = nullptr;
    std::vector<EventCurrencyQuestReward> _questRewards;
};

} // namespace Game
