#pragma once

#include "meta/messages/PlayerRecords.h"
#include "ui/framework/AbstractScreenTab.h"

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class StaticRenderView;
class WeaponModulesSetView;

// A hero, a weapon or an ability as somebody had it in a match.
class LeaderEquipmentView : public Engine::Component {
    REFLECTED(LeaderEquipmentView)

public:
    // Each hides the card when there is no such thing. What the owner's hero adds is told, too.
    void SetHero(const Meta::PresetHero& hero);
    void SetWeapon(const Meta::PresetWeapon& weapon, bool isPrimary, const Meta::PresetHero& owner);
    void SetAbility(const Meta::PresetAbility& ability, const Meta::PresetHero& owner);
    void Release();

private:
    void Show(const std::string& name, const std::string& level, std::string details);

    StaticRenderView* _picture = nullptr;
    Engine::UIImage* _sign = nullptr; // of an ability without a model
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _levelLabel = nullptr;
    Engine::UIText* _detailsLabel = nullptr; // its values, a line for each
    WeaponModulesSetView* _modulesSetView = nullptr;
};

// The page with what a leader took into the match.
class GameResultEquipmentTab : public AbstractScreenTab {
    REFLECTED(GameResultEquipmentTab)

public:
    void SetData(const Meta::PlayerPreset& preset, const std::string& playerName);
    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void OnBackButtonClicked() override; // to the leaders, where one has chosen him

private:
    void ShowEquipment();

    Engine::UIText* _nameLabel = nullptr;
    LeaderEquipmentView* _hero = nullptr;
    LeaderEquipmentView* _primaryWeapon = nullptr;
    LeaderEquipmentView* _secondaryWeapon = nullptr;
    LeaderEquipmentView* _firstAbility = nullptr;
    LeaderEquipmentView* _secondAbility = nullptr;
    Engine::Button* _backButton = nullptr;

    Meta::PlayerPreset _preset;
};

} // namespace Game::UI
