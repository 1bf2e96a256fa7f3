#pragma once

#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <string>

namespace Engine {
class Button;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class AbilityData;
class HeroData;
class WeaponData;
} // namespace Game

namespace Game::UI {

// How lists and places of the loadout show a weapon, an ability or a hero.
struct LoadoutLook {
    static LoadoutLook Of(const WeaponData& weapon);
    static LoadoutLook Of(const AbilityData& ability);
    static LoadoutLook Of(const HeroData& hero);

    std::string name;
    Engine::Sprite* picture = nullptr;
    Engine::Color color = Engine::Color::White(); // of the rarity
    bool isOwned = false;
    bool isNew = false;
};

class LoadoutCard : public AbstractInfiniteScrollItemView {
    REFLECTED(LoadoutCard)

public:
    void Awake() override;

protected:
    void OnDataSetWrapper(const ScrollRecord& record) override;
    void OnCanvasEnabled() override;

private:
    Engine::Button* _button = nullptr;
    Engine::Graphic* _border = nullptr;
    Engine::UIImage* _picture = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::SceneObject* _lockedGroup = nullptr; // the player doesn't have it
    Engine::SceneObject* _alert = nullptr;
};

} // namespace Game::UI
