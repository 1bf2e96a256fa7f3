/*
 * Finds which VIP shop or gacha kit gives a hero or an ability, and shows either a button leading
 * there or a text saying that the source is over or still to come. CheckDependency clears the
 * view, decides whether the thing depends on such a source at all, and hands its id to FindSource.
 * That describes to FindIn how to recognise and open each kind of source, and FindIn searches the
 * schedule. The small overloads at the top let the same templates serve both kinds of source and
 * both kinds of id.
 */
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
// A kit can have a current schedule entry and still not be active, so FindIn asks this before it
// offers the button.
bool IsOpenToPlayer(const GachaKitData& kit) {
    return kit.IsActive();
}

// What a VIP shop is about, of the same kind as the id, and the node that sells it.
template <class Id>
struct Sold {
    Id id;
    int node = 0;
};
// The unnamed id serves just to pick the overload by its type; its value is not used. The same
// holds for NextIn.
Sold<Data::HeroId> SoldBy(const VipShopTree& tree, Data::HeroId) {
    return {tree.HeroId(), tree.HeroNodeId()};
}
Sold<Data::AbilityId> SoldBy(const VipShopTree& tree, Data::AbilityId) {
    return {tree.AbilityId(), tree.AbilityNodeId()};
}

Data::HeroId NextIn(const ItemsList& list, int& index, Data::HeroId) {
    return list.GetNextHeroId(index);
}
Data::AbilityId NextIn(const ItemsList& list, int& index, Data::AbilityId) {
    return list.GetNextAbilityId(index);
}
// NextIn moves the index forward through its reference, and an invalid id marks the end of the
// list. Ids of another kind in the list don't matter to the search.
template <class Id>
bool IsIn(const ItemsList& list, Id wanted) {
    int index = 0;
    for (Id id = NextIn(list, index, wanted); id.IsValidValue(); id = NextIn(list, index, wanted))
        if (id == wanted)
            return true;
    return false;
}

bool IsTestWithoutMeta() {
    return LaunchParams::WithoutMeta() && LocalSettings::Instance().TestMode();
}

} // namespace

void DependencyView::OnParentEnable(const EnableSate& state) {
    Clear();
}

void DependencyView::Clear() {
    _audioButton->RemoveListeners();
    _audioButton->SetObjectActive(false);
    _lockedInfoRoot->SetActive(false);
}

// Looks among the current entries first, then the next, then the previous ones, and takes the
// first source that gives the thing. True means that a source was found and shown, even if it
// can't be opened now.
template <class T, class Gives, class Open>
bool DependencyView::FindIn(Gives gives, Open open) {
    const auto find = [&](const ScheduleConfig::Entries& entries) -> const T* {
        for (const ScheduleConfig::Entry* entry : entries)
            if (const auto* source = dynamic_cast<const T*>(entry->schedulable); source && gives(*source))
                return source;
        return nullptr;
    };
    const ScheduleConfig& schedule = ScheduleConfig::Instance();
    if (const T* source = find(schedule.GetCurrentEntries<T>())) {
        if (!IsOpenToPlayer(*source)) {
            // A current source that is closed to the player gets the same text as one that has
            // passed.
            ShowInfo(NameKeyOf(*source), true);
            return true;
        }
        // The listener runs after this call has returned, so it copies the pointer and the opener.
        // It is added to those already there; Clear has to run before, or one click would open
        // several screens.
        _audioButton->AddListener([=] { UIManager::ProcessAfterConnectionCheck([=] { open(*source); }, {}, true); });
        _audioButton->SetObjectActive(true);
        return true;
    }
    // A coming source wins over a past one: if a shop was on before and will be on again, the text
    // says that it has not started yet.
    const T* next = find(schedule.GetNextEntries<T>());
    const T* source = next ? next : find(schedule.GetPreviousEntries<T>());
    if (source)
        ShowInfo(NameKeyOf(*source), !next);
    return source;
}

// Shops go first. Kits are searched just when no shop gives the thing, be it current, coming or
// past.
template <class Id>
void DependencyView::FindSource(Id wanted) {
    const auto shopGives = [wanted](const VipShopData& shop) {
        return SoldBy(shop.VipShopTree(), wanted).id == wanted;
    };
    // The screen opens at the node that sells the wanted thing, not at the start of the tree.
    const auto openShop = [wanted](const VipShopData& shop) {
        UIManager::Instance()->ActivateVipShopScreen(shop, SoldBy(shop.VipShopTree(), wanted).node);
    };
    const auto kitGives = [wanted](const GachaKitData& kit) {
        return std::ranges::any_of(kit.rewards, [wanted](const GachaReward& reward) {
            // A reward may have no items list, which counts as not giving the thing.
            const ItemsList* list = KitItemsListIdExtensions::GetData(reward.RewardListId());
            return list && IsIn(*list, wanted);
        });
    };
    const auto openKit = [](const GachaKitData& kit) {
        UIManager::Instance()->ActivateGachaScreen(&kit);
    };
    if (!FindIn<VipShopData>(shopGives, openShop))
        FindIn<GachaKitData>(kitGives, openKit);
}

bool DependencyView::CheckDependency(const HeroData& hero) {
    Clear();
    // A hero depends on a source while the player has no shards of it and it is excluded from the
    // random lists. With a single shard the answer is already false.
    if (IsTestWithoutMeta() || hero.ActualAccountData().shards > 0 || !hero.excludeFromRandomItemListItems)
        return false;
    FindSource(hero.HeroId());
    // True even if FindSource found nothing in the schedule; the view then stays as Clear left it,
    // with neither button nor text.
    return true;
}

bool DependencyView::CheckDependency(const AbilityData& ability) {
    Clear();
    // An ability with a price in some currency can be bought directly, so it needs no hint.
    if (IsTestWithoutMeta() || ability.price.type != Meta::Currency::None)
        return false;
    FindSource(ability.AbilityId());
    return true;
}

void DependencyView::ShowInfo(const std::string& sourceNameKey, bool isOver) {
    _lockedInfoRoot->SetActive(true);
    _lockedInfoLabel->SetText(TextsManager::GetTextFormat(
        isOver ? "str_vip_shop_dependency_passed" : "str_vip_shop_dependency_non_started",
        UIConfig::GetColorizedString(TextsManager::GetText(sourceNameKey), UIConfig::Instance().vipCurrencyColor)));
}

} // namespace Game::UI
