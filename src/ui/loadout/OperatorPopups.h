#pragma once

#include "config/ids/Ids.h"
#include "ui/popups/PopupMessage.h"

namespace Engine {
class Graphic;
}

namespace Game {
class HeroData;
}

namespace Game::UI {

class CharactersRenderView;
class StaticOperatorRenderer;

// A hero in full size whom the player can turn: in a skin, with a hat, perhaps in the pose of a taunt.
class OperatorRendererPopup : public SimplePopupMessage {
    REFLECTED(OperatorRendererPopup)

public:
    struct PopupData : BasicPopupViewData {
        PopupData(Data::HeroSkinId operatorSkinId, Data::HeroEmotionId emotionId, Data::HatId hatId,
                  std::string headerInfo, bool enableEventGradient)
            : operatorSkinId(operatorSkinId), emotionId(emotionId), hatId(hatId), headerInfo(std::move(headerInfo)),
              enableEventGradient(enableEventGradient) {}

        Data::HeroSkinId operatorSkinId;
        Data::HeroEmotionId emotionId;
        Data::HatId hatId;
        std::string headerInfo;
        bool enableEventGradient = false;
    };

protected:
    void OnDataSet() override;
    void OnHideRoutineFinish() override;

private:
    CharactersRenderView* _characterView = nullptr;
    Engine::UIText* _label = nullptr;
    Engine::SceneObject* _eventGradient = nullptr;
};

// Tells that an operator has the shards for a higher level, and takes him there at once.
class EquipNowOperatorMessage : public SimplePopupMessage {
    REFLECTED(EquipNowOperatorMessage)

public:
    // How far the player's shards take a hero.
    struct FullUpgradeData {
        int requiredShardsToNextUpgrade = 0; // what is missing for the level after; 0 at the last one
        int level = 0;                       // 0 when they don't suffice for any
        int shards = 0;                      // what it costs
    };
    struct PopupData : BasicPopupViewData {
        explicit PopupData(const HeroData* hero) : hero(hero) {}

        const HeroData* hero;
    };

    static FullUpgradeData GetHeroFullUpgradeData(const HeroData& hero);
    // As far as the shards reach. Then the next hero is offered.
    static void AutoUpgrade(const HeroData& hero);
    // The first one who can be better; null when there is none.
    static const HeroData* FindHeroToUpgrade();

    void OnInit() override;

protected:
    void OnDataSet() override;
    void OnHideRoutineFinish() override;
    bool IsOver() const override;

private:
    void OnConfirmClick();
    void OnBuyMoreClick();

    Engine::Button* _confirmButton = nullptr;
    Engine::Button* _buyMoreButton = nullptr;
    Engine::UIText* _buyMoreLabel = nullptr;
    Engine::Graphic* _upgradeArrowImage = nullptr;
    Engine::UIText* _heroHealthUpgradeValueLabel = nullptr;
    StaticOperatorRenderer* _heroPortrait = nullptr;
    std::vector<Engine::Graphic*> _heroPortraitBorders;
    Engine::UIText* _upgradedLevelLabel = nullptr;
    Engine::UIText* _toNextLevelLabel = nullptr;
};

} // namespace Game::UI
