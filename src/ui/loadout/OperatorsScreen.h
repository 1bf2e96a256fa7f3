#pragma once

#include "ui/framework/CatalogueScreen.h"

namespace Game {
class HeroData;
}

namespace Game::UI {

class CharactersRenderView;
class DependencyView;
class HelpButton;
class HeroPropertiesView;
class StaticHatRenderer;
class StaticOperatorRenderer;

// The heroes: to unlock and to raise with their shards, and to take into a loadout.
class OperatorsScreen : public CatalogueScreen<const HeroData> {
    REFLECTED(OperatorsScreen)

public:
    // Before it is opened. Otherwise it is about the active loadout.
    void SetData(int presetIndex, const HeroData* recommended);

    void Init() override;
    void BeforeEnable(EnableSate& state) override;
    void Disable() override;

protected:
    std::vector<const HeroData*> Records() override;
    int FilterOf(const HeroData& hero) const override;
    bool IsEquipped(const HeroData& hero) const override;
    bool IsOwned(const HeroData& hero) const override;
    bool IsForSale(const HeroData& hero) const override;
    bool IsNew(const HeroData& hero) const override;
    int FirstFilter(const std::vector<ScrollRecord>& heroes) const override;
    int FirstIndex(const std::vector<ScrollRecord>& heroes) const override;
    void Show(const HeroData& hero) override;
    void Buy() override;
    void Equip() override;
    void ForgetNews(int filter) override;

private:
    // None for who is in no loadout.
    Data::WeaponId ChosenWeaponOf(const HeroData& hero) const;
    void ShowWays(const HeroData& hero);
    void ShowAdvertisement(const HeroData& hero);
    void OnSkinButtonClick();

    Engine::UIText* _nameLabel = nullptr;
    HeroPropertiesView* _propertiesView = nullptr;
    Engine::SceneObject* _addedNote = nullptr; // what the coloured number is
    Engine::UIText* _infoLabel = nullptr;
    HelpButton* _popupButton = nullptr;        // what there is to know about him
    Engine::UIText* _buyButtonLabel = nullptr; // unlocks or raises the hero, by his shards
    Engine::UIImage* _buyButtonBackImage = nullptr;
    Engine::SceneObject* _buyAlert = nullptr; // his shards suffice
    Engine::UIText* _alreadyInUseLabel = nullptr;
    CharactersRenderView* _operatorView = nullptr;
    DependencyView* _vipShopDependencyView = nullptr;
    Engine::Button* _skinButton = nullptr;
    Engine::UIText* _skinLabel = nullptr;
    Engine::Graphic* _skinBorder = nullptr;
    StaticOperatorRenderer* _skinPicture = nullptr;
    Engine::SceneObject* _skinAlert = nullptr;
    Engine::Button* _hatButton = nullptr;
    Engine::UIText* _hatLabel = nullptr;
    Engine::Graphic* _hatBorder = nullptr;
    Engine::SceneObject* _hatSign = nullptr; // in place of a picture
    StaticHatRenderer* _hatPicture = nullptr;
    Engine::SceneObject* _hatAlert = nullptr;
    Engine::Button* _talentsButton = nullptr;
    Engine::UIText* _talentsButtonLabel = nullptr;
    Engine::Button* _showAdButton = nullptr; // shards for an advertisement
    Engine::SceneObject* _adButtonEnableGroup = nullptr;
    Engine::UIText* _adButtonLabel = nullptr;
    Engine::UIText* _adButtonNotAvailableLabel = nullptr;
    Engine::SceneObject* _adsButtonAlert = nullptr;

    int _presetIndex = 0;
    bool _isPlaceGiven = false;             // and the screen isn't open yet
    const HeroData* _recommended = nullptr; // where the list opens
};

} // namespace Game::UI
