#pragma once

#include "ui/framework/CatalogueScreen.h"
#include "ui/loadout/HeroLook.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Game {
class HatData;
class HeroData;
} // namespace Game

namespace Game::UI {

class CharactersRenderView;
class CustomText;
class StaticHatRenderer;

// A hat in the list: its price, or what else the player has to know.
class HatScrollView : public InfiniteScrollItemView<const HatData> {
    REFLECTED(HatScrollView)

public:
    void OnInit() override;
    void UpdateView() override;

protected:
    void OnDataSet(const HatData* hat) override;
    void OnCanvasEnabled() override;
    void Cleanup() override;

private:
    void UpdateHatView(const HatData& hat);
    void UpdateEventHatTimer(const HatData& hat);

    StaticHatRenderer* _staticHatRenderer = nullptr;
    Engine::Graphic* _border = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::Button* _button = nullptr;
    std::vector<Engine::UIText*> _priceLabels;
    Engine::SceneObject* _priceLabelGroup = nullptr;
    Engine::SceneObject* _saleLabelGroup = nullptr;
    CustomText* _profitLabel = nullptr;
    Engine::SceneObject* _alert = nullptr;
    Engine::SceneObject* _clanLabelGroup = nullptr;
    std::vector<Engine::UIText*> _clanLabels;
    Engine::UIText* _clanLabel = nullptr;
    Engine::Graphic* _clanLabelBack = nullptr;
    Engine::SceneObject* _selectedGroup = nullptr;
    Engine::Graphic* _selectedMark = nullptr;
    Engine::Graphic* _selectedBack = nullptr;
    Engine::SceneObject* _eventTimerGroup = nullptr;
    Engine::UIText* _eventTimerLabel = nullptr;
    int _previousExpirationTime = -1; // seconds; -1 when none was shown
};

// The hats of one hero.
class HatsScreen : public CatalogueScreen<const HatData> {
    REFLECTED(HatsScreen)

public:
    // Before it is opened, unless it is about whom the player fights with.
    void SetData(const HeroData& hero) { _operatorData.Give(hero); }

    void BeforeEnable(EnableSate& state) override;
    const Data::AbstractData* Subject() const override;
    void Disable() override;

protected:
    // Those that the hero can wear, the player's own first; before them one that stands for none.
    std::vector<const HatData*> Records() override;
    int FilterOf(const HatData& hat) const override;
    bool IsEquipped(const HatData& hat) const override;
    bool IsOwned(const HatData& hat) const override;
    bool IsNew(const HatData& hat) const override;
    int FirstIndex(const std::vector<ScrollRecord>& hats) const override;
    bool ShouldScrollOnDataChanged() const override;
    void ForgetNews(int rarity) override;
    void Show(const HatData& hat) override;
    void Buy() override;
    void Equip() override;

private:
    CharactersRenderView* _operatorView = nullptr; // the hero in the hat
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _buyButtonLabel = nullptr;
    Engine::UIImage* _buyButtonBack = nullptr;
    Engine::UIText* _oldPriceLabel = nullptr;
    Engine::Graphic* _focusBorderImage = nullptr;

    ChosenHero _operatorData;
    HatData* _stockHat = nullptr;
};

} // namespace Game::UI
