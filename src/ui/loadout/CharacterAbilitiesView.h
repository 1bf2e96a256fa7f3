#pragma once

#include "config/ids/Ids.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class RectTransform;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class ButtonSwitcherMod4;

class HeroAbilityTab : public Engine::Component {
    REFLECTED(HeroAbilityTab)

public:
    void SetData(Engine::Sprite* sprite);

private:
    Engine::UIImage* _activeIcon = nullptr;
    Engine::UIImage* _inactiveIcon = nullptr; // may be missing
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

    void SetData(Data::HeroId hero);

private:
    struct TabData {
        std::string title, subtitle, description;
    };
    void SetCurrentContent();
    void ChangeTab(TabType tab);
    Engine::Routine SlideIn(bool fromTheRight);

    ButtonSwitcherMod4* _tabsSwitcher = nullptr;
    Engine::RectTransform* _contentRoot = nullptr; // slides in when the tab changes
    Content _mainContent;
    std::vector<HeroAbilityTab*> _tabs;

    TabType _currentTabType = TabType::MainWeapon;
    std::vector<TabData> _tabDatas;
    bool _initialized = false;
};

} // namespace Game::UI
