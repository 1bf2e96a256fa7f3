#pragma once

#include "ui/framework/CatalogueScreen.h"
#include "ui/loadout/HeroLook.h"

namespace Game {
class HeroData;
class HeroSkinData;
} // namespace Game

namespace Game::UI {

class CharactersRenderView;

// What a hero can wear. The player sees what he has, or has begun to collect.
class OperatorSkinScreen : public CatalogueScreen<const HeroSkinData> {
    REFLECTED(OperatorSkinScreen)

public:
    // Before it is opened, unless it is about what the player has equipped.
    void SetData(const HeroData& hero) { _operatorData.Give(hero); }

    void BeforeEnable(EnableSate& state) override;
    const Data::AbstractData* Subject() const override;
    void Disable() override;

protected:
    std::vector<const HeroSkinData*> Records() override;
    int FilterOf(const HeroSkinData& skin) const override;
    bool IsEquipped(const HeroSkinData& skin) const override;
    bool IsOwned(const HeroSkinData& skin) const override;
    bool MayOpenAt(const HeroSkinData& skin) const override;
    bool IsForSale(const HeroSkinData&) const override { return false; }
    bool IsNew(const HeroSkinData& skin) const override;
    void ForgetNews(int rarity) override;
    void Show(const HeroSkinData& skin) override;
    void Equip() override;

private:
    CharactersRenderView* _operatorView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _infoLabel = nullptr;

    ChosenHero _operatorData;
};

} // namespace Game::UI
