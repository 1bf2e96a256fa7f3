#pragma once

#include "ui/framework/AbstractScreen.h"

namespace Game {
class HeroEmotionData;
enum class HeroEmotionType : std::uint8_t;
} // namespace Game

namespace Game::UI {

class ActionsWheelItem;
class CharactersRenderView;
class CustomCanvasGroup;
class EmotionTypeFilterButton;
class HeroEmotionsActionsWheel;
class InfiniteScrollContent;
struct CatalogueFilter;
struct EmotionRow;

// Fills the wheel of emotions: the player chooses a place of it, and then what comes there. Without a place he looks at
// one, which the loadout's hero performs or thinks of.
class EmotionsScreen : public AbstractScreen {
    REFLECTED(EmotionsScreen)

public:
    // Before it is opened.
    void SetData(int presetIndex, HeroEmotionType emotionType);

    void MandatoryInit() override;
    std::vector<CustomToggle*> PageToggles() const override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    void OnDataChanged() override;
    void OnAlertsChanged() override;
    void OnBackButtonClicked() override;

private:
    void SetEmotionTypeFilter(HeroEmotionType type, bool immediately);
    void UpdateFilters() const;
    void UpdateContent();
    std::vector<EmotionRow> Taunts();
    std::vector<EmotionRow> Quellicons();
    void AddRows(std::vector<EmotionRow>& rows, const std::vector<HeroEmotionData*>& emotions, std::size_t size);

    void OnWheelItemClick(const ActionsWheelItem& item);
    void OnListItemClick(HeroEmotionData& emotion);
    void Choose(int slot, const HeroEmotionData* emotion);
    void DropChoice() { Choose(-1, nullptr); }

    void UpdateElements();
    void ShowPreview();
    void ShowAdvice() const;
    void UpdateWayToDanceBattle() const;
    void Buy();
    void Equip(const HeroEmotionData& emotion);
    Engine::Routine EmotionChangedRoutine();

    std::vector<EmotionTypeFilterButton*> _filterButtons;
    HeroEmotionsActionsWheel* _emotionsWheel = nullptr;
    InfiniteScrollContent* _emotionsScrollContent = nullptr;
    InfiniteScrollContent* _tauntsScrollContent = nullptr;
    CustomCanvasGroup* _fadeGroup = nullptr; // behind the wheel and the lists, while a place is chosen
    Engine::Button* _fadeGroupButton = nullptr;
    CharactersRenderView* _operatorView = nullptr;
    Engine::UIImage* _emotionPreview = nullptr; // above the hero, as in a battle
    Engine::UIText* _itemNameLabel = nullptr;   // of the taunt that he performs
    Engine::Button* _buyButton = nullptr;
    Engine::UIText* _buyButtonLabel = nullptr;
    Engine::UIImage* _buyButtonBack = nullptr;
    Engine::UIText* _oldPriceLabel = nullptr;
    Engine::UIText* _infoLabel = nullptr; // advice
    CustomCanvasGroup* _infoLabelGroup = nullptr;
    CustomCanvasGroup* _emotionChangedGroup = nullptr;
    Engine::Button* _goToDanceBattlePopupButton = nullptr; // while such an event runs

    int _presetIndex = 0;
    HeroEmotionType _firstType{};
    HeroEmotionType _currentEmotionTypeFilter{}; // none before it is first shown
    int _currentSlot = -1;                       // of the wheel; none is chosen at first
    const HeroEmotionData* _currentListEmotion = nullptr;
    const HeroEmotionData* _performed = nullptr; // the taunt that the hero shows
    Engine::RoutineHandle _emotionChanged;
};

} // namespace Game::UI
