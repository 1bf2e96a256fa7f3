#pragma once

#include "account/Rewards.h"
#include "config/model/AbstractDataCollection.h"
#include "engine/assets/AssetReference.h"
#include "meta/Currency.h"
#include "meta/messages/CompetitionRecords.h"
#include "meta/messages/Rewards.h"
#include "progression/schedule/Schedule.h"

namespace Game {

class EventData;
class SOAction;
class ShowPopupAction;

namespace UI {
class AbstractPopupMessage;
class CompetitionUISettings;
} // namespace UI

// A contest in which players or clans collect points while it is scheduled. The server keeps the standings and pays.
class AbstractCompetitionData : public Data::AbstractData, public ISchedulable {
    REFLECTED(AbstractCompetitionData)

public:
    // A reward for reaching so many points.
    struct Milestone {
        REFLECTED_RECORD(Milestone)

        int id = 0;
        MilestoneReward reward;
    };

    struct InboxMessageType {
        REFLECTED_RECORD(InboxMessageType)

        std::uint8_t type = 0; // Meta::InboxMessage::Type
        bool useMaxPosition = false;
        int maxPosition = 0;
    };

    struct Rewards {
        REFLECTED_RECORD(Rewards)

        enum class RewardType : std::int32_t { TopPlaceReward, FixedReward };
        enum class RewardClaimStrategy : std::int32_t { Manual, Automatic };

        bool IsEmpty() const;
        // For the final place; none for a place too far down.
        const Reward* GetReward(int position) const;

        RewardType rewardType = RewardType::TopPlaceReward;
        RewardClaimStrategy rewardClaimStrategy = RewardClaimStrategy::Manual;
        std::vector<InboxMessageType> inboxMessageTypes;
        std::vector<TopPlaceReward> topPlaceRewards; // each down to its greatest place
        std::optional<FixedReward> fixedReward;
        Data::EventId eventId;
        std::vector<Milestone> milestones;
    };

    // What earns points. Only the server reads it.
    struct PointSource {
        REFLECTED_RECORD(PointSource)

        enum class Type : std::int32_t { Currency, RewardPassLevel };

        Type type = Type::Currency;
        Meta::Currency currency{};
        Data::RewardPassDataId rewardPassId;
        float coefficient = 0;
    };

    // The message sent to players whose place falls or rises past this one. Only the server reads it.
    struct ServerPushTrigger {
        REFLECTED_RECORD(ServerPushTrigger)

        int liminalPosition = 0;
        Data::PushDataId pushDataId;
    };

    Data::CompetitionDataId CompetitionDataId() const { return Data::CompetitionDataId(id); }
    virtual Meta::CompetitionType GetCompetitionType() const = 0;
    Data::AbstractData* Init() override { return nullptr; }

    // What its buttons do.
    virtual void OnLobbyButtonClick() const { Execute(_onLobbyButtonClickAction); }
    void OnPlayButtonClick() const { Execute(_onPlayButtonClickAction); }
    void OnBannerClick() const { Execute(_onBannerClickAction); }
    // On a screen, or anywhere.
    bool ShouldShowStatusBanner(Data::UINavigationNodeId node = {}) const;
    // Null where the usual ones do.
    UI::AbstractPopupMessage* CustomCompetitionWelcomePopup() const { return _customCompetitionWelcomePopup; }
    UI::AbstractPopupMessage* CustomCompetitionResultPopup() const { return _customCompetitionResultPopup; }
    bool ShowResultScreenCompetitionRewards() const { return _showResultScreenCompetitionRewards; }
    bool ShowWellcomeMessage() const { return _showWellcomeMessage; }
    bool WasWelcomeMessageShown() const;
    void MarkWelcomeMessageAsShown() const;

    // A plain one where the record came without its own.
    const UI::CompetitionUISettings& Look() const;

    Rewards rewards;
    Meta::ParticipantType participantType = Meta::ParticipantType::Player;
    UI::CompetitionUISettings* uiSettings = nullptr;
    std::vector<Data::UINavigationNodeId> statusViewDisplayWhiteList; // where the banner may appear
    std::vector<PointSource> pointSources;
    std::vector<ServerPushTrigger> serverPushTriggers;

private:
    void Execute(SOAction* action) const;
    std::string WAS_COMPETITION_WELCOME_MESSAGE_SHOWN() const;

    UI::AbstractPopupMessage* _customCompetitionWelcomePopup = nullptr;
    UI::AbstractPopupMessage* _customCompetitionResultPopup = nullptr;
    SOAction* _onLobbyButtonClickAction = nullptr;
    SOAction* _onPlayButtonClickAction = nullptr;
    SOAction* _onBannerClickAction = nullptr;
    bool _showResultScreenCompetitionRewards = false;
    bool _showWellcomeMessage = true;
};

class BattleRoyaleCompetitionData : public AbstractCompetitionData {
    REFLECTED(BattleRoyaleCompetitionData)

public:
    Meta::CompetitionType GetCompetitionType() const override { return Meta::CompetitionType::BattleRoyale; }
    void OnLobbyButtonClick() const override;
    // Nobody fights there with a squad: whoever is in one is asked whether he leaves it.
    static void GoAlone(const Engine::Action<>& enter);
};

class ClanLeaderboardCompetitionData : public AbstractCompetitionData {
    REFLECTED(ClanLeaderboardCompetitionData)

public:
    Meta::CompetitionType GetCompetitionType() const override { return Meta::CompetitionType::Clan; }

    ShowPopupAction* popupAction = nullptr;
};

class EventCompetitionData : public AbstractCompetitionData {
    REFLECTED(EventCompetitionData)

public:
    Meta::CompetitionType GetCompetitionType() const override { return Meta::CompetitionType::Event; }
    Game::EventData* EventData() const { return _eventData; }
    const std::string& RewardsNoticeLocalizationKey() const { return _rewardsNoticeLocalizationKey; }
    const Engine::AssetReference& BgReference() const { return _bgReference; }
    Engine::Color BgColor() const { return _bgColor; }

private:
    Game::EventData* _eventData = nullptr;
    std::string _rewardsNoticeLocalizationKey;
    Engine::AssetReference _bgReference;
    Engine::Color _bgColor;
};

class LeaderboardCompetitionData : public AbstractCompetitionData {
    REFLECTED(LeaderboardCompetitionData)

public:
    Meta::CompetitionType GetCompetitionType() const override { return Meta::CompetitionType::Event; }
};

class CompetitionDataCollection : public Data::DataCollection<CompetitionDataCollection> {
    REFLECTED(CompetitionDataCollection)

public:
    AbstractCompetitionData* GetItem(Data::CompetitionDataId id) const {
        return AbstractDataCollection::GetItem<AbstractCompetitionData>(id.Value());
    }
    const std::vector<AbstractCompetitionData*>& GetItems() const {
        return AbstractDataCollection::GetItems<AbstractCompetitionData>();
    }

    // Only the server reads them.
    int defaultLeaderboardSize = 500;
    int hallOfFameLeaderboardSize = 20;
};

} // namespace Game
