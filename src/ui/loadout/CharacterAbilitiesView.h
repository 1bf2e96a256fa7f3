#pragma once

#include "config/ids/Ids.h"
#include "config/settings/Preset.h"
#include "content/look/RenderDisplayData.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
class Sprite;
class UIImage;
class UIText;
class VideoPlayer;
} // namespace Engine

namespace Game::UI {

class ButtonSwitcherMod4;
class ContentShifter;

class HeroAbilityTab : public Engine::Component {
    REFLECTED(HeroAbilityTab)

public:
    void SetData(Engine::Sprite* sprite);

private:
    Engine::UIImage* _activeIcon = nullptr;
    Engine::UIImage* _inactiveIcon = nullptr;
};

// What a hero brings along: his weapon and his abilities, one of which is told about.
class CharacterAbilitiesView : public Engine::Component {
    REFLECTED(CharacterAbilitiesView)

public:
    enum class TabType : std::uint8_t { MainWeapon, FirstAbility, SecondAbility, Ultimate };
    struct Content {
        REFLECTED_RECORD(Content)

        Engine::UIText* titleLabel = nullptr;
        Engine::UIText* subtitleLabel = nullptr;
        Engine::UIText* descriptionLabel = nullptr;
    };

    // What he takes into a match: where a server arranges them the same for everybody, and else what the player's
    // loadout of that number holds.
    static AccountPreset CarriedBy(Data::HeroId hero, int preset);
    // The weapon with which others see the player: finishes that came or may come are shown on it.
    static Data::WeaponId SeenWeapon();
    // How he looks there. The weapon that a match gives him has the looks that the player chose for it.
    static RenderCharacterDisplayData::CharacterInfo LookOf(Data::HeroId hero, int preset);
    // Newer configuration changes the texts, not what the player looks at.
    void SetData(Data::HeroId hero, int preset, bool keepsTab = false);
    bool StopFilm(); // false when there was none

private:
    struct TabData {
        std::string title, subtitle, description;
        std::string film; // an asset, if it exists
    };
    void Show(const Content& content) const;
    void ChangeTab(TabType tab);
    void PlayFilm(); // the open tab's
    const TabData& CurrentTab() const { return _tabDatas[static_cast<std::size_t>(_currentTabType)]; }

    ButtonSwitcherMod4* _tabsSwitcher = nullptr;
    ContentShifter* _contentShifter = nullptr;
    Content _mainContent;
    Content _extraContent; // slides in with the next tab, until the main one has it
    std::vector<HeroAbilityTab*> _tabs;
    Engine::Sprite* _passiveIcon = nullptr; // of abilities without a button
    // What the tab tells of, in use. It hides the hero, so it comes only with a press on a tab and goes with one on it.
    Engine::Button* _film = nullptr;
    Engine::VideoPlayer* _videoPlayer = nullptr;

    TabType _currentTabType = TabType::MainWeapon;
    std::vector<TabData> _tabDatas;
    bool _initialized = false;
};

} // namespace Game::UI
