#pragma once

#include "content/abilities/AbilityData.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

// Buys the next level of one of an ability's upgrades.
class AbilityPropertyUpgradeView : public Engine::Component {
    REFLECTED(AbilityPropertyUpgradeView)

public:
    void SetData(const AbilityData& ability, const AbilityData::Upgrade& upgrade);

    void Awake() override;

private:
    void OnClick();
    void Ask();
    void TryToBuy();
    int Level() const;
    // The next one to buy; the last one once all are bought.
    const AbilityData::Upgrade::Level& NextLevel() const;
    Price NextPrice() const;
    std::string Name() const; // without the unit, which only the list of values needs

    Engine::Button* _button = nullptr;
    Engine::UIImage* _backgroundImage = nullptr; // grey where the player has too little
    Engine::UIText* _descriptionLabel = nullptr;
    Engine::UIText* _upgradeLevelLabel = nullptr;
    Engine::UIText* _levelDependencyLabel = nullptr;
    Engine::UIText* _priceLabel = nullptr;
    Utils::AudioClipPlayer* _audioPlayer = nullptr;

    const AbilityData* _ability = nullptr;
    const AbilityData::Upgrade* _data = nullptr;
};

// Tells that the other ability of the loadout doesn't go with the one that is looked at.
class NotSuitableAbilityWarningView : public Engine::Component {
    REFLECTED(NotSuitableAbilityWarningView)

public:
    void UpdateView(Data::AbilityId selected, Data::AbilityId currentSlot, Data::AbilityId otherSlot);
    void Hide() { SetObjectActive(false); }

    // What the one of them that spoils the other says about it; empty when they go together.
    static std::string CauseText(const AbilityData* first, const AbilityData* second);

private:
    Engine::UIText* _causeLabel = nullptr;
};

} // namespace Game::UI
