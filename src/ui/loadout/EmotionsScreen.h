#pragma once

#include "ui/framework/CatalogueScreen.h"

namespace Game {
class HeroEmotionData;
enum class HeroEmotionType : std::uint8_t;
} // namespace Game

namespace Game::UI {

class CharactersRenderView;
class HeroEmotionsActionsWheel;
class TransientGroup;

// Fills the wheel of emotions. The loadout's hero shows what a taunt looks like.
class EmotionsScreen : public CatalogueScreen<const HeroEmotionData> {
    REFLECTED(EmotionsScreen)

public:
    // Before it is opened.
    void SetData(int presetIndex, HeroEmotionType emotionType);

    void Init() override;
    void BeforeEnable(EnableSate& state) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void OnDataChanged() override;
    void OnBackButtonClicked() override;

protected:
    std::vector<const HeroEmotionData*> Records() override;
    int FilterOf(const HeroEmotionData& emotion) const override;
    bool IsEquipped(const HeroEmotionData& emotion) const override;
    bool IsOwned(const HeroEmotionData& emotion) const override;
    bool IsNew(const HeroEmotionData& emotion) const override;
    int FirstFilter(const std::vector<ScrollRecord>& emotions) const override;
    void OnFilterChanged() override;
    void ForgetNews(int type) override;
    void Show(const HeroEmotionData& emotion) override;
    void Buy() override;
    void Equip() override;

private:
    void SelectSlot(int index);
    void ShowAdvice(const HeroEmotionData& emotion);
    void UpdateWayToDanceBattle() const;

    HeroEmotionsActionsWheel* _emotionsWheel = nullptr;
    CharactersRenderView* _operatorView = nullptr;
    Engine::UIImage* _emotionPreview = nullptr; // above the hero, as in a battle
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _buyButtonLabel = nullptr;
    Engine::UIImage* _buyButtonBack = nullptr;
    Engine::UIText* _oldPriceLabel = nullptr;
    Engine::UIText* _whoSeesLabel = nullptr;
    Engine::UIText* _infoLabel = nullptr; // advice
    TransientGroup* _emotionChangedGroup = nullptr;
    Engine::Button* _goToDanceBattlePopupButton = nullptr; // while such an event runs

    int _presetIndex = 0;
    HeroEmotionType _firstType{};
    int _currentSlot = 0;                        // of the wheel
    const HeroEmotionData* _performed = nullptr; // the taunt that the hero shows
};

} // namespace Game::UI
