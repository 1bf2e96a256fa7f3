#pragma once

#include "content/events/GameplayEventData.h"
#include "content/look/KitOpeningVisual.h"

#include <utility>

namespace Game {

class HeroEmotionData;

// Players dance taunts in battle; each day of the event asks for some rows of them and rewards those who finish one.
class GameplayEventDanceFloorData : public GameplayEventData {
    REFLECTED(GameplayEventDanceFloorData)

public:
    static constexpr int COMBO_NONE_VALUE = 0;

    struct DanceCombo {
        REFLECTED_RECORD(DanceCombo)

        struct ComboElement {
            REFLECTED_RECORD(ComboElement)
            bool isHidden = false; // until the player has danced it
            Data::HeroEmotionId taunt;
        };

        static constexpr int MaxId = 255;
        static constexpr int MaxTaunts = 11;

        int id = COMBO_NONE_VALUE; // unique in the event; the player's progress is kept under it
        std::vector<ComboElement> taunts;
        int reward = 0; // event currency
    };
    struct DanceDay {
        REFLECTED_RECORD(DanceDay)

        static constexpr int MaxCombos = 3; // on the event's page

        std::vector<Data::PPID> saleRewardIds;
        std::vector<DanceCombo> combos;
    };

    Game::MatchModifiers MatchModifiers() const override { return Game::MatchModifiers::DanceFloor; }
    std::string_view ExportType() const override { return "DanceFloor"; }
    Engine::Json ExportData() const override;

    int NextId() const { return nextId; }
    int TimeToDanceUncommonMs() const { return _timeToDanceUncommonMs; }
    int TimeToDanceRareMs() const { return _timeToDanceRareMs; }
    int TimeToDanceEpicMs() const { return _timeToDanceEpicMs; }
    const std::vector<DanceDay>& Days() const { return _days; }
    const UI::KitOpeningVisual& KitOpeningData() const { return _kitOpeningData; }

    // The first one with the id, or none.
    const DanceCombo* GetCombo(int comboId) const;
    std::vector<const DanceCombo*> GetAllCombos() const;
    // Its day and its place in the day; -1 and -1 when there is none.
    std::pair<int, int> GetComboIndexes(int comboId) const;
    // How long the taunt has to be danced, in milliseconds. The emotion may be missing.
    int GetTimerForEmotion(const HeroEmotionData* emotion) const;
    bool HasReadyToClaimRewardsInDay(std::size_t dayIndex) const;

    // For authoring: a combo without an id of its own gets a new one; all others keep theirs.
    void OnValidate();
    // Every combo has an id of its own that a claim can carry, and asks for taunts only.
    bool ValidateCombos(std::string& message) const;

    int nextId = 1;

private:
    int _timeToDanceUncommonMs = 0;
    int _timeToDanceRareMs = 0;
    int _timeToDanceEpicMs = 0;
    std::vector<DanceDay> _days;
    UI::KitOpeningVisual _kitOpeningData;
};

} // namespace Game
