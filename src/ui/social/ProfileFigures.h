/*
 * Declares two tabs of the player's profile, one with lifetime figures and one with badges, and
 * the views they fill. Reflected fields describe what is shown: a ProfileFigure names a number and
 * its label, a Section groups figures under one root, and a GoalsTypeElement is tied to a badge
 * group. The statistic tab needs Init before its first refresh, since its rows don't exist until
 * then. KillsPerDeath stands apart so that other parts of the profile can count the same way.
 */
#pragma once

#include "ui/framework/AbstractScreenTab.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class UIImage;
class RectTransform;
class UIText;
} // namespace Engine

namespace Game {
class PatchData;
}

namespace Game::UI {

class InfiniteScrollContent;

// None for who never died.
float KillsPerDeath(int kills, int deaths);

// A figure of the player's whole life in the game.
struct ProfileFigure {
    REFLECTED_RECORD(ProfileFigure)

    enum class StatsTypes : std::uint8_t {
        // The default of a figure; its Text() is empty.
        NONE = 0,
        WINS_OVERALL = 1,
        MATCHES_COUNT = 2,
        KILLS_PER_ROUND = 3,
        ASSISTS_OVERALL = 4,
        WEAPON_KILLS_OVERALL = 5,
        VEHICLE_KILLS_OVERALL = 6,
        EXPLOSIVE_KILLS_OVERALL = 7,
        PHYSICS_KILLS_OVERALL = 8,
        MELEE_KILLS_OVERALL = 9,
        // Kills by deaths over the chosen weapon classes, "0" if there are no deaths.
        WEAPON_KILLRATE = 10,
        TOTAL_KILLS = 11,
        MATCH_TIME_OVERALL = 12
    };

    // Reads the account at each call and returns the number ready for display, so the result has
    // to be fetched again after a change.
    std::string Text() const;

    StatsTypes statisticType{};
    // Key of the label beside the number, looked up at each update.
    std::string localizationKey;
    // Read for WEAPON_KILLS_OVERALL and WEAPON_KILLRATE; the other types ignore it.
    Data::WeaponClassFilter weaponClassFilter; // for figures of weapons
};

class ProfileStatisticTabElement : public Engine::Component {
    REFLECTED(ProfileStatisticTabElement)

public:
    void UpdateData(const ProfileFigure& figure);

private:
    Engine::UIText* _statisticTypeLabel = nullptr;
    Engine::UIText* _statisticValueLabel = nullptr;
};

// The figures in three columns.
class ProfileStatisticTab : public AbstractScreenTab {
    REFLECTED(ProfileStatisticTab)

public:
    struct Section {
        REFLECTED_RECORD(Section)

        Engine::RectTransform* root = nullptr; // lays out the rows
        std::vector<ProfileFigure> data;
        // Made by Init, one for each entry of data and at the same index.
        std::vector<ProfileStatisticTabElement*> elements;
    };

    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void OnDataChanged() override;

private:
    // Copied for every row and not filled itself.
    ProfileStatisticTabElement* _statisticElementTemplate = nullptr;
    std::vector<Section> _sections;
};

// A badge, with how often the player earned it.
class GoalScrollItemView : public InfiniteScrollItemView<const PatchData> {
    REFLECTED(GoalScrollItemView)

protected:
    void OnInit() override;
    void OnDataSet(const PatchData* badge) override;

private:
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _counterLabel = nullptr;
    Engine::UIImage* _goalImage = nullptr;
    Engine::UIImage* _goalBack = nullptr;
    Engine::Button* _button = nullptr;
};

// The badges of one group.
class GoalsTypeElement : public Engine::Component {
    REFLECTED(GoalsTypeElement)

public:
    // Hides the element if its group has no data.
    void SetData();
    // Scrolls the list back to its start; it doesn't touch the data.
    void ShowFirstBadges();
    void UpdateContent();

private:
    // Decides the icon, the name, the count and the badges that SetData shows.
    Data::PatchGroupId _patchGroupId;
    InfiniteScrollContent* _content = nullptr;
    Engine::UIImage* _patchGroupTypeImage = nullptr;
    Engine::UIText* _patchGroupNameLabel = nullptr;
    Engine::UIText* _counterLabel = nullptr;
};

class ProfileGoalsTab : public AbstractScreenTab {
    REFLECTED(ProfileGoalsTab)

public:
    void Enable(const EnableSate& state) override;
    void UpdateTab() override;
    void OnDataChanged() override;

private:
    std::vector<GoalsTypeElement*> _goalsTypeElements;
};

} // namespace Game::UI
