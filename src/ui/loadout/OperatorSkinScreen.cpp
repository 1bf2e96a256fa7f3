/*
 * Lists the skins of one hero, shows the one looked at on his figure and puts it on him.
 * BeforeEnable settles who the hero is, and the other methods read him from _operatorData, so it
 * has to come first. What is owned, worn or new is asked of the account and LoadoutLook each time
 * and not stored here.
 */
#include "ui/loadout/OperatorSkinScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "core/settings/LocalSettings.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderViews.h"

#include <algorithm>

namespace Game::UI {

REFLECT(OperatorSkinScreen, AbstractCatalogueScreen, FIELD(_operatorView), FIELD(_nameLabel), FIELD(_infoLabel))

void OperatorSkinScreen::BeforeEnable(EnableSate& state) {
    _operatorData.Settle(state.isReturn);
}

const Data::AbstractData* OperatorSkinScreen::Subject() const {
    return &*_operatorData;
}

std::vector<const HeroSkinData*> OperatorSkinScreen::Records() {
    const Account& account = Account::Instance();
    // False sorts before true, so owned or new skins come first and the rest follow, each part by
    // rising rarity. An owned skin of rarity 3 gives (false, 3) and stands before a half collected
    // one of rarity 1 with (true, 1).
    const auto order = [&](const HeroSkinData* skin) {
        return std::pair(!account.IsHeroSkinUnlocked(skin->HeroSkinId()) && !IsNew(*skin), skin->rarity);
    };
    std::vector<const HeroSkinData*> skins;
    for (const Data::HeroSkinId id : _operatorData->skins) {
        HeroSkinData* skin = HeroSkinIdExtensions::GetData(id);
        // An id without data is skipped in test mode too; that mode only lets through locked skins
        // without a single shard.
        if (!skin || (!account.IsHeroSkinUnlocked(id) && account.GetHeroSkinShards(id) == 0 &&
                      !LocalSettings::Instance().TestMode()))
            continue;
        skin->heroId = _operatorData->HeroId();
        // Inserting at the upper bound keeps the list sorted at each step and leaves skins with
        // equal keys in the order in which the hero names them.
        skins.insert(std::ranges::upper_bound(skins, order(skin), {}, order), skin);
    }
    return skins;
}

int OperatorSkinScreen::FilterOf(const HeroSkinData& skin) const {
    return static_cast<int>(skin.rarity);
}

bool OperatorSkinScreen::IsEquipped(const HeroSkinData& skin) const {
    return LoadoutLook::Of(skin).isEquipped;
}

bool OperatorSkinScreen::IsOwned(const HeroSkinData& skin) const {
    return LoadoutLook::Of(skin).isOwned;
}

bool OperatorSkinScreen::MayOpenAt(const HeroSkinData& skin) const {
    return Account::Instance().IsHeroSkinUnlocked(skin.HeroSkinId());
}

bool OperatorSkinScreen::IsNew(const HeroSkinData& skin) const {
    return LoadoutLook::Of(skin).isNew;
}

void OperatorSkinScreen::ForgetNews(int rarity) {
    // The alerts are gathered first and switched off together, so the walk over them is finished
    // before any goes. The rarity is cast as in FilterOf, and the two must stay alike.
    std::vector<const AbstractAlert*> seen;
    for (const HeroSkinAlert* alert : AlertManager::GetAlerts<HeroSkinAlert>(_operatorData->HeroId()))
        if (static_cast<int>(alert->rarity) == rarity)
            seen.push_back(alert);
    AlertManager::DeactivateAlerts(seen);
}

void OperatorSkinScreen::Disable() {
    _operatorView->Release();
}

void OperatorSkinScreen::Show(const HeroSkinData& skin) {
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = skin.HeroSkinId();
    // The skin is tried on together with the hat he wears now.
    hero.character.hatId = _operatorData->ActualAccountData().hatId;
    hero.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    _operatorView->Prepare(ERenderSceneType::Dynamic_EquipmentPreview, hero);
    _nameLabel->SetText(skin.GetFormatedName());
    _infoLabel->SetText(IsOwned(skin) ? std::string()
                                      : PopupMessageManager::GetNotEnoughShardsMessageString(skin.GetFormatedName(),
                                                                                             skin.rarity, false));
    // This goes by the skin and not by the hero, so news about his other skins remain.
    AlertManager::DeactivateAlerts<HeroSkinAlert>(skin.HeroSkinId());
}

void OperatorSkinScreen::Equip() {
    LoadoutEditing::ChangeHeroSkin(_operatorData->HeroId(), CurrentRecord()->HeroSkinId());
}

} // namespace Game::UI
