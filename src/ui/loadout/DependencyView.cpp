#include "ui/loadout/DependencyView.h"

#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioTriggers.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/ItemsList.h"
#include "shop/VipShopData.h"
#include "shop/products/GachaKitData.h"
#include "ui/framework/UIManager.h"

#include <algorithm>

namespace Game::UI {

REFLECT(DependencyView, AbstractScreenView, FIELD(_audioButton), FIELD(_lockedInfoRoot), FIELD(_lockedInfoLabel))

namespace {

const std::string& NameKeyOf(const VipShopData& shop) {
    return shop.NameLocalizationKey();
}
const std::string& NameKeyOf(const GachaKitData& kit) {
    return kit.nameLocalizationKey;
}

bool IsOpenToPlayer(const VipShopData&) {
    return true;
}
bool IsOpenToPlayer(const GachaKitData& kit) {
    return kit.IsActive();
}

bool IsTestWithoutMeta() {
    return LaunchParams::WithoutMeta() && LocalSettings::Instance().TestMode();
}

} // namespace

void DependencyView::OnParentEnable(const EnableSate& state) {
    AbstractScreenView::OnParentEnable(state);
    Clear();
}

void DependencyView::Clear() {
    _audioButton->RemoveListeners();
    _audioButton->GetSceneObject().SetActive(false);
    _lockedInfoRoot->SetActive(false);
}

bool DependencyView::CheckDependency(const HeroData& hero) {
    Clear();
    if (IsTestWithoutMeta() || hero.ActualAccountData().shards > 0 || !hero.excludeFromRandomItemListItems)
        return false;
    FindSource({.heroId = hero.HeroId()});
    return true;
}

bool DependencyView::CheckDependency(const AbilityData& ability) {
    Clear();
    if (IsTestWithoutMeta() || ability.price.type != Meta::Currency::None)
        return false;
    FindSource({.abilityId = ability.AbilityId()});
    return true;
}

void DependencyView::FindSource(const Wanted& wanted) {
    const bool isHero = wanted.heroId.IsValidValue();
    const auto shopGives = [&](const VipShopData& shop) {
        const VipShopTree& tree = shop.VipShopTree();
        return isHero ? tree.HeroId() == wanted.heroId : tree.AbilityId() == wanted.abilityId;
    };
    const auto openShop = [isHero](const VipShopData& shop) {
        const VipShopTree& tree = shop.VipShopTree();
        UIManager::Instance()->ActivateVipShopScreen(shop, isHero ? tree.HeroNodeId() : tree.AbilityNodeId(), false);
    };
    const auto kitGives = [&](const GachaKitData& kit) {
        return std::ranges::any_of(kit.rewards, [&](const GachaReward& reward) {
            const ItemsList* list = KitItemsListIdExtensions::GetData(reward.RewardListId());
            int index = 0;
            while (list) {
                const int id = isHero ? list->GetNextHeroId(index).Value() : list->GetNextAbilityId(index).Value();
                if (id == 0 || id == (isHero ? wanted.heroId.Value() : wanted.abilityId.Value()))
                    return id != 0;
            }
            return false;
        });
    };
    const auto openKit = [](const GachaKitData& kit) {
        UIManager::Instance()->ActivateGachaScreen(&kit);
    };
    if (!FindIn<VipShopData>(shopGives, openShop))
        FindIn<GachaKitData>(kitGives, openKit);
}

template <class T, class Gives, class Open>
bool DependencyView::FindIn(Gives gives, Open open) {
    const auto find = [&](const ScheduleConfig::Entries& entries) -> const T* {
        for (const ScheduleConfig::Entry* entry : entries)
            if (const auto* source = dynamic_cast<const T*>(entry->schedulable); source && gives(*source))
                return source;
        return nullptr;
    };
    const ScheduleConfig& schedule = *ScheduleConfig::Instance();
    if (const T* source = find(schedule.GetCurrentEntries<T>())) {
        if (!IsOpenToPlayer(*source)) {
            ShowInfo(NameKeyOf(*source), true);
            return true;
        }
        _audioButton->AddListener([=] { UIManager::ProcessAfterConnectionCheck([=] { open(*source); }, {}, true); });
        _audioButton->GetSceneObject().SetActive(true);
        return true;
    }
    const T* next = find(schedule.GetNextEntries<T>());
    const T* source = next ? next : find(schedule.GetPreviousEntries<T>());
    if (source)
        ShowInfo(NameKeyOf(*source), !next);
    return source;
}

void DependencyView::ShowInfo(const std::string& sourceNameKey, bool isOver) {
    _lockedInfoRoot->SetActive(true);
    _lockedInfoLabel->SetText(TextsManager::GetTextFormat(
        isOver ? "str_vip_shop_dependency_passed" : "str_vip_shop_dependency_non_started",
        UIConfig::GetColorizedString(TextsManager::GetText(sourceNameKey), UIConfig::Instance()->vipCurrencyColor)));
}

} // namespace Game::UI
