/*
 * Holds what a hat event consists of: the floating score text, the drops, the event's hats and how
 * bots come to wear them. Drops are set up on two levels, once as the default and once more inside
 * each hat, and each set splits into an ally side and an enemy side. The nested records are
 * read-only values filled through reflection. The Validate methods keep the lists consistent with
 * one another, since bot hats refer to event hats by id.
 */
#pragma once

#include "content/events/GameplayEventData.h"

namespace Game {

// Who dies drops a collectible, and hats of the event change what drops and what it is worth.
class GameplayEventHatKillConfirmData : public GameplayEventData {
    REFLECTED(GameplayEventHatKillConfirmData)

public:
    // The score that appears where something is picked up.
    class FloatingTextConfig {
    public:
        REFLECTED_RECORD(FloatingTextConfig)

        bool DisplayFloatingText() const { return _displayFloatingText; }
        int FloatingTextSize() const { return _floatingTextSize; }

    private:
        bool _displayFloatingText = false;
        int _floatingTextSize = 0;
    };

    // One set of drops, used both for the event's default and inside each HatConfig. The content
    // checks treat them differently: the default has to be enabled, a hat's own set may stay off.
    class GameModeDropsModificaticationConfig {
    public:
        REFLECTED_RECORD(GameModeDropsModificaticationConfig)

        class TeamDropData {
        public:
            REFLECTED_RECORD(TeamDropData)

            Data::BattleCollectibleItemId CollectibleItemId() const { return _collectibleItemId; }
            int PickupScore() const { return _pickupScore; }
            float PickupDelay() const { return _pickupDelay; }
            float PickupDelayKilledByOther() const { return _pickupDelayKilledByOther; }

            bool Validate(std::string& message) const;

        private:
            // An enabled set needs a valid id on both its sides; filling in only the enemy's
            // fails.
            Data::BattleCollectibleItemId _collectibleItemId;
            int _pickupScore = 0;
            float _pickupDelay = 0;
            float _pickupDelayKilledByOther = 0;
        };

        bool IsEnabled() const { return _isEnabled; }
        // By the team of the killer, seen from the victim.
        const TeamDropData& AllyDropData() const { return _allyDropData; }
        const TeamDropData& EnemyDropData() const { return _enemyDropData; }

        bool Validate(std::string& message) const {
            // While off, neither side is looked at and message stays as it was, so unfinished
            // drops can be stored here.
            return !_isEnabled || (_allyDropData.Validate(message) && _enemyDropData.Validate(message));
        }

    private:
        bool _isEnabled = false;
        TeamDropData _allyDropData;
        TeamDropData _enemyDropData;
    };

    class HatConfig {
    public:
        REFLECTED_RECORD(HatConfig)

        Data::HatId HatId() const { return _hatId; }
        bool IsPremium() const { return _isPremium; }
        float PickupScoreMultiplier() const { return _pickupScoreMultiplier; }
        // In place of the default ones, when enabled.
        const GameModeDropsModificaticationConfig& DropsConfig() const { return _dropsConfig; }

    private:
        Data::HatId _hatId;
        bool _isPremium = false;
        // 1 is the neutral value: BestHat passes over hats at or below it, so a hat left at the
        // default 0 is never the best.
        float _pickupScoreMultiplier = 0;
        GameModeDropsModificaticationConfig _dropsConfig;
    };

    class BotHatDistributionData {
    public:
        REFLECTED_RECORD(BotHatDistributionData)

        Data::HatId HatId() const { return _hatId; }
        int MaxBotsAmount() const { return _maxBotsAmount; }
        int Weight() const { return _weight; }

    private:
        // Must also stand in _eventHatsConfig, and at most once in the bots' list.
        Data::HatId _hatId;
        int _maxBotsAmount = 0;
        int _weight = 0;
    };

    Game::MatchModifiers MatchModifiers() const override { return Game::MatchModifiers::HatKillConfirm; }
    std::string_view ExportType() const override { return "HatKillConfirm"; }
    Engine::Json ExportData() const override;

    const FloatingTextConfig& FloatingTextSettings() const { return _floatingTextSettings; }
    const GameModeDropsModificaticationConfig& DefaultDropConfig() const { return _defaultDropConfig; }
    const std::vector<HatConfig>& EventHatsConfig() const { return _eventHatsConfig; }
    // The one that earns most; null when none earns more than no hat.
    const HatConfig* BestHat() const;
    const std::vector<BotHatDistributionData>& BotHatsDistributionData() const { return _botHatsDistributionData; }

    // Authoring checks.
    bool ValidateEventHats(std::string& message) const;
    bool ValidateBotHats(std::string& message) const;
    bool ValidateDrops(std::string& message) const;

private:
    FloatingTextConfig _floatingTextSettings;
    GameModeDropsModificaticationConfig _defaultDropConfig;
    std::vector<HatConfig> _eventHatsConfig;
    // May be empty, unlike _eventHatsConfig.
    std::vector<BotHatDistributionData> _botHatsDistributionData;
};

} // namespace Game
