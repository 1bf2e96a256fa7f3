#pragma once

#include "config/ids/Ids.h"
#include "engine/scene/Component.h"
#include "meta/ItemRarity.h"

#include <vector>

namespace Engine {
class Graphic;
class UIText;
} // namespace Engine

namespace Game {
enum class HeroEmotionType : std::uint8_t;
}

namespace Game::UI {

class CustomCanvasGroup;
class CustomToggle;
struct CatalogueFilter;

// A button above a catalogue that narrows it to what the button stands for.
class AbstractFilterButton : public Engine::Component {
    REFLECTED(AbstractFilterButton)

public:
    virtual void Init();
    CatalogueFilter Filter() const;

protected:
    virtual int Value() const = 0;
    // In the present language, unless the label does that by itself.
    virtual void UpdateLabel() {}

private:
    CustomCanvasGroup* _alertGroup = nullptr; // the dot of what is new
    CustomToggle* _toggle = nullptr;
};

class OperatorRarityFilterButton : public AbstractFilterButton {
    REFLECTED(OperatorRarityFilterButton)

public:
    Meta::ItemRarity Rarity() const { return rarity; }

    void Init() override;

protected:
    int Value() const override { return static_cast<int>(rarity); }
    void UpdateLabel() override;

private:
    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    // These have the rarity's colour.
    Engine::Graphic* _focusImage = nullptr;
    Engine::Graphic* _borderImage = nullptr;
    std::vector<Engine::UIText*> _rarityNameLabels;
    Engine::UIText* _rarityNameDisableLabel = nullptr;
};

class WeaponClassFilterButton : public AbstractFilterButton {
    REFLECTED(WeaponClassFilterButton)

public:
    Data::WeaponClassFilter WeaponClassFilter() const { return _weaponClassFilter; }
    // A tournament's match is played without all of it.
    void UpdateBannedDisplayState(bool isBanned) const;

protected:
    int Value() const override { return _weaponClassFilter.Value(); }

private:
    Data::WeaponClassFilter _weaponClassFilter;
    Engine::SceneObject* _bannedRoot = nullptr;
};

class EmotionTypeFilterButton : public AbstractFilterButton {
    REFLECTED(EmotionTypeFilterButton)

protected:
    int Value() const override { return static_cast<int>(_type); }

private:
    HeroEmotionType _type{};
};

class AbilityClassFilterButton : public AbstractFilterButton {
    REFLECTED(AbilityClassFilterButton)

protected:
    int Value() const override { return abilityClass.Value(); }

private:
    Data::AbilityClass abilityClass;
};

} // namespace Game::UI
