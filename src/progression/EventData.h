#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/look/FeaturePopupData.h"
#include "engine/math/Color.h"
#include "meta/Currency.h"
#include "progression/EventType.h"
#include "progression/HintsConfig.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/QuestId.h"
#include "progression/QuestPoolDataContainer.h"
#include "progression/schedule/Schedule.h"

namespace Game {

class AbstractFeatureTeaserData;
class CurrencyVisualsData;
class GameplayEventData;
class QuestData;

namespace UI {
class AbstractPopupMessage;
class AbstractScreenView;
} // namespace UI

// A live event: a time with rules, quests, a currency and rewards of its own. It holds none of the player's progress.
class EventData : public Data::AbstractData, public ISchedulable {
    REFLECTED(EventData)

public:
    using EventType = Game::EventType;

    // Something that the event offers, by the id of its kind.
    struct EventItem {
        REFLECTED_RECORD(EventItem)

        enum class ItemType : std::uint8_t {
            Avatar = 0,
            HeroSkin = 1,
            Weapon = 2,
            WeaponSkin = 3,
            Ability = 4,
            Emotion = 5,
            Hat = 6
        };

        ItemType _itemType = ItemType::Avatar;
        bool _isFree = false;
        int _timeout = 0; // seconds
        Data::AvatarId _avatarId;
        Data::HeroSkinId _heroSkinId;
        Data::WeaponId _weaponId;
        Data::WeaponSkinId _weaponSkinId;
        Data::AbilityId _abilityId;
        Data::HeroEmotionId _emotionId;
        Data::HatId _hatId;
    };

    struct Levels {
        REFLECTED_RECORD(Levels)

        std::vector<Data::LevelId> levels;
    };

    // What is left of the event's currency turns into another one.
    struct EventCurrencyConversionData {
        REFLECTED_RECORD(EventCurrencyConversionData)

        Meta::Currency _type{};
        double _value = 0;
        int _rewardLimit = 0;
        std::vector<QuestId> _requiredQuestIds;
    };

    struct Sale {
        REFLECTED_RECORD(Sale)

        std::string id;
        std::vector<Meta::Language> languages;
        std::int32_t startDate = 0;  // Unix seconds
        std::int32_t finishDate = 0; // Unix seconds
        std::vector<Data::KitId> kits;
        std::vector<Data::KitId> kitsToDisable;
    };

    struct EventNotificationData {
        REFLECTED_RECORD(EventNotificationData)

        bool isPeriodic = false;
        bool showIfMatchPlayed = false;
        int period = 0;            // seconds
        std::vector<int> timeouts; // seconds
        std::string header;
        std::string body;
    };

    // What the quests' page says of the event.
    struct EventQuestSubviewData {
        REFLECTED_RECORD(EventQuestSubviewData)

        std::string titleLocalizationKey;
        std::string description1LocalizationKey;
        std::string description2LocalizationKey;
        Engine::AssetReferenceAtlasedSprite _imageReference;
    };

    // The event that is on. Never null: without one it is a record with the id 0.
    static EventData* CurrentInstance();
    static std::int32_t CurrentEndTimestamp();
    // What it changes in matches; none for an unknown event and for one that changes nothing.
    static GameplayEventData* FindGameplayEvent(Data::EventId id);

    Data::AbstractData* Init() override { return this; }
    Data::EventId EventId() const { return Data::EventId(id); }
    bool IsValid() const { return id != 0; }
    Data::GameplayEventId GameplayEventId() const { return _gameplayEventId; }
    EventType Type() const { return _type; }
    const std::string& EventName() const { return _eventName; }
    CurrencyVisualsData* CustomCurrencyVisuals() const { return _currencyVisuals; }
    const Engine::Color& GeneralColor() const { return _generalColor; }
    UI::AbstractScreenView* EventViewTemplate() const { return _eventScreenTemplate; }
    AbstractFeatureTeaserData* FeatureTeaserData() const;
    const UI::FeaturePopupData& ProductReadyPopupMessageData() const { return _productReadyPopupMessageData; }
    bool ShowEventHintsAndParallax() const { return _showEventHintsAndParallax; }
    const Game::HintsConfig::HintsAndParallaxModeConfig& HintsAndParallaxModeConfig() const;

    const std::vector<EventItem>& EventItems() const { return _eventItems; }
    const EventCurrencyConversionData& EventCurrencyConversion() const { return _eventCurrencyConversion; }
    // How much of a currency the player has to spend for a bonus; 0 where that currency brings none.
    int HardCurrencyPurchaseBonusThreshold() const { return _hardCurrencyPurchaseBonusThreshold; }
    int SoftCurrencyPurchaseBonusThreshold() const { return _softCurrencyPurchaseBonusThreshold; }
    // So much progress brings a bonus; 0 where none comes. Where both currencies count, it is a common measure of them.
    int PurchaseBonusStep() const;
    int PurchaseBonusValue() const { return _purchaseBonusValue; }
    QuestId RouletteQuestId() const { return _rouletteQuestId; }
    Data::RouletteId RouletteId() const { return _rouletteId; }
    Data::RouletteId BattleRoyaleRouletteId() const { return _battleRoyaleRouletteId; }
    bool ShowShopButtonWideOnUI() const { return _showShopButtonWideOnUI; }

    // The rewards that the player collects one after another. An empty one stands for all past the last.
    const PlayerProgressionConfig::DailyRewardData& EventReward() const { return _eventReward; }
    std::size_t EventRewardsCount() const { return _eventReward.rewards.size(); }
    PlayerProgressionConfig::Reward GetEventReward(int index) const;

    bool HasQuests() const { return IsValid() && !_questsPoolIds.empty(); }
    std::vector<Data::QuestsPoolId> QuestsPoolIds() const;
    // The day of the event on which a pool comes, from 1 on; 0 for one that is there on all of them.
    int DayOfQuestsPool(Data::QuestsPoolId id) const;
    bool IsQuestsPoolAvailableOnDay(Data::QuestsPoolId id, int day) const { return day >= DayOfQuestsPool(id); }
    // For the whole event: the first quest of the first pool without a day. Null without such a pool.
    QuestData* MainQuest() const;
    const std::vector<QuestPoolDataContainer>& QuestPoolContainers() const { return _questPoolContainers; }
    bool ShowQuestsInTab() const { return _showQuestsInTab; }
    bool ShowQuestSubView() const { return _showQuestSubview; }
    const EventQuestSubviewData& QuestSubviewData() const { return _questSubviewData; }

    // The player has earned some of its currency that he didn't claim yet.
    bool HasCurrencyToClaim() const;
    // The sign of the event's currency was pressed.
    void OnCurrencyButtonClick() const;
    // Until the player has closed it once.
    bool TryToShowWelcomeMessage(std::int32_t endTimestamp) const;
    void MarkWelcomeMessageAsShown() const;
    // By the player, who then needs no welcome.
    void MarkAsFound() const;
    bool WasFound() const;
    void TryToShowInfoMessage() const;
    void TryToHideInfoMessage() const;

    // Authoring checks.
    bool ValidateQuestSubviewData() const;

    int modificatorLevelsCyclePeriod = 0; // seconds
    std::vector<Levels> modificatorLevelsCycle;
    std::vector<Data::LevelId> additionalLevelIds;
    std::vector<Sale> sales;
    bool showEndNotification = false;
    std::vector<EventNotificationData> eventNotifications;

private:
    std::string HAS_EVENT_WELCOME_MESSAGE_SHOWN() const;

    Data::GameplayEventId _gameplayEventId;
    EventType _type = EventType::None;
    std::string _eventName;
    CurrencyVisualsData* _currencyVisuals = nullptr;
    Engine::Color _generalColor = Engine::Color::White();
    UI::AbstractScreenView* _eventScreenTemplate = nullptr;
    UI::FeaturePopupData _eventMessageData;
    Data::FeatureTeaserId _featureTeaserId;
    UI::FeaturePopupData _eventProductReadyMessageData;
    UI::FeaturePopupData _productReadyPopupMessageData;
    bool _hasWelcomeMessage = false;
    UI::AbstractPopupMessage* _welcomeMessageTemplate = nullptr;
    UI::AbstractPopupMessage* _infoMessageTemplate = nullptr;
    bool _showEventHintsAndParallax = false;
    Game::HintsConfig::HintsAndParallaxModeConfig _hintsAndParallaxModeConfig;
    std::vector<EventItem> _eventItems;
    PlayerProgressionConfig::DailyRewardData _eventReward;
    EventCurrencyConversionData _eventCurrencyConversion;
    int _hardCurrencyPurchaseBonusThreshold = 0;
    int _softCurrencyPurchaseBonusThreshold = 0;
    int _purchaseBonusValue = 0; // of the event's currency
    QuestId _rouletteQuestId = 0;
    Data::RouletteId _rouletteId;
    Data::RouletteId _battleRoyaleRouletteId;
    bool _showShopButtonWideOnUI = true;
    bool _showQuestSubview = false;
    EventQuestSubviewData _questSubviewData;
    std::vector<Data::QuestsPoolId> _questsPoolIds;
    std::vector<QuestPoolDataContainer> _questPoolContainers;
    bool _showQuestsInTab = true;
};

class EventDataCollection : public Data::DataCollection<EventDataCollection> {
    REFLECTED(EventDataCollection)

public:
    using AbstractDataCollection::GetItems;

    EventData* GetItem(Data::EventId id) const { return AbstractDataCollection::GetItem<EventData>(id.Value()); }
    const std::vector<EventData*>& GetItems() const { return GetItems<EventData>(); }
};

} // namespace Game
