#include "ui/progress/ZombieModeRewards.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponLooks.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"
#include "meta/ServerTime.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/ItemsListExtensions.h"
#include "ui/shop/EquipmentRendererPopup.h"
#include "ui/shop/KitRewardScrollItemView.h"
#include "ui/shop/RewardLook.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Game::UI {

REFLECT(ZombieModeRewardView, AbstractInfiniteScrollItemView, FIELD(_floorNumberLabel), FIELD(_floorLabel),
        FIELD(_rewardsLabel), FIELD(_itemView), FIELD(_skinInfoButton), FIELD(_rewardTakenGroup), FIELD(_border))
REFLECT(ZombieModeRewardsPanel, AbstractScreenView, FIELD(_nextRewardsTimerLabel), FIELD(_rewardsScroll))

namespace {

bool IsClaimed(const ZombieModeReward& reward) {
    return Account::Instance().ZombieModeMaxCompletedWaves() >= reward.floorNumber;
}

bool NeedsWeaponSkin(Data::WeaponSkinId id) {
    const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(id);
    if (!skin)
        return false;
    const Account& account = Account::Instance();
    const Data::WeaponClass weaponClass = ZombieModeReward::ClassOfSkins();
    return !account.IsWeaponSkinUnlocked(id, weaponClass) &&
           account.GetWeaponSkinShards(id, weaponClass) < skin->requiredShards;
}

// What of a floor is more than money, and not the player's yet; or what is his, and was when he took the floor.
std::vector<KitReward> ThingsOf(const ZombieModeReward& reward, bool areOwned = false) {
    const Account& account = Account::Instance();
    std::vector<KitReward> things;
    if (IsClaimed(reward) && !(areOwned && GivenRewards::WasAlternative(reward.GivenPlace())))
        return things;
    const auto add = [&](Meta::KitRewardType type) -> KitReward& {
        things.emplace_back().type = type;
        return things.back();
    };
    if (reward.heroSkinId.IsValidValue() && account.IsHeroSkinUnlocked(reward.heroSkinId) == areOwned)
        add(Meta::KitRewardType::HeroSkin).heroSkinId = reward.heroSkinId;
    if (reward.weaponSkinId.IsValidValue() && NeedsWeaponSkin(reward.weaponSkinId) != areOwned) {
        KitReward& skin = add(Meta::KitRewardType::WeaponSkinShards);
        skin.skinId = reward.weaponSkinId;
        skin.weaponClass = ZombieModeReward::ClassOfSkins();
        skin.value = reward.weaponSkinShards;
    }
    if (reward.avatarId.IsValidValue() && account.IsAvatarUnlocked(reward.avatarId) == areOwned)
        add(Meta::KitRewardType::Avatar).avatarId = reward.avatarId;
    return things;
}

// With what he gets in the place of things that are his.
std::string MoneyOf(const ZombieModeReward& reward) {
    std::string text;
    const auto add = [&](int value, const std::string& part) {
        if (value > 0)
            text += (text.empty() ? "" : "  ") + part;
    };
    const ItemsList* instead = ItemsListExtensions::InsteadOfWhatHeHas();
    const int owned = instead && !instead->items.empty() ? static_cast<int>(ThingsOf(reward, true).size()) : 0;
    const bool isCash = owned > 0 && instead->items.front().type == Meta::KitRewardType::SoftCurrency;
    const int cash = reward.softCurrency + (isCash ? owned * instead->items.front().minValue : 0);
    add(cash, UIConfig::FormatSoftCurrency(cash));
    for (int i = 0; i < owned && !isCash; ++i)
        add(1, ItemsListExtensions::GetDescription(instead));
    add(reward.hardCurrency, UIConfig::FormatHardCurrency(reward.hardCurrency));
    add(reward.eventCurrency, UIConfig::FormatEventCurrency(reward.eventCurrency));
    add(reward.intels, Configs::IntelVisualConfig::NameOf(reward.intels, reward.intelRarity));
    return text;
}

std::int32_t EndOfSeason() {
    return LaunchParams::WithoutMeta() ? Schedule::Never : ZombieModeConfig::EndTimestamp();
}

} // namespace

void ZombieModeRewardView::OnInit() {
    _skinInfoButton->onClick.Add(this, [this] {
        const std::vector<KitReward> things = ThingsOf(*Data());
        if (things.empty())
            return;
        Item item;
        // Of a finish that comes in shards he sees the whole.
        item.type = things.front().skinId.IsValidValue() ? Meta::KitRewardType::WeaponSkin : things.front().type;
        item.heroSkinId = things.front().heroSkinId;
        item.weaponSkinId = things.front().skinId;
        EquipmentRendererPopup::Open({item});
    });
}

void ZombieModeRewardView::OnDataSet(const ZombieModeReward* reward) {
    if (!reward)
        return;
    const bool isTaken = IsClaimed(*reward);
    const std::vector<KitReward> things = ThingsOf(*reward);
    _floorNumberLabel->SetText(std::to_string(reward->floorNumber));
    _floorLabel->SetActive(reward->floorNumber == ZombieModeConfig::Instance().rewards.back().floorNumber);
    // There is room for the picture of one.
    std::string text = MoneyOf(*reward);
    for (std::size_t i = 1; i < things.size(); ++i)
        text += (text.empty() ? "" : "  ") + RewardLook::Of(things[i]).FullName();
    _rewardsLabel->SetText(text);
    _rewardTakenGroup->SetActive(isTaken);
    _border->SetActive(!isTaken);
    _skinInfoButton->SetObjectActive(!things.empty() && things.front().type != Meta::KitRewardType::Avatar);
    _itemView->SetObjectActive(!things.empty());
    _itemView->SetShown(!things.empty());
    if (!things.empty())
        _itemView->SetData(std::make_shared<KitReward>(things.front()));
}

void ZombieModeRewardView::Cleanup() {
    _itemView->SetShown(false);
}

void ZombieModeRewardsPanel::OnParentDisable() {
    _rewardsScroll->Cleanup();
}

void ZombieModeRewardsPanel::OnParentEnable(const EnableSate& state) {
    ShowNextReward(state.isReturn);
}

void ZombieModeRewardsPanel::OnDataChanged() {
    _rewardsScroll->SetData(ZombieModeConfig::Instance().rewards);
    _rewardsScroll->UpdateContent();
}

void ZombieModeRewardsPanel::ShowNextReward(bool isReturn) {
    OnDataChanged();
    const std::vector<ZombieModeReward>& rewards = ZombieModeConfig::Instance().rewards;
    const int next = static_cast<int>(std::ranges::find_if_not(rewards, IsClaimed) - rewards.begin());
    const bool isKept = std::exchange(_next, next) == next && isReturn;
    if (!isKept && next < std::ssize(rewards))
        _rewardsScroll->ScrollTo(next, true);
}

void ZombieModeRewardsPanel::OnParentUpdate() {
    if (Account& account = Account::Instance(); account.SecondsUntilNewRewards() < 1) {
        // Until the server says when.
        account.SetNextZombieModeRewardsTime(Engine::Time::UtcNow() + ZombieModeConfig::Instance().rewardsRenewPeriod);
        account.SetZombieModeMaxCompletedWaves(0);
        ShowNextReward();
    }
    _rewardsScroll->UpdateContent();
    // New ones come only while the season lasts.
    const int left = Account::Instance().SecondsUntilNewRewards();
    const int untilEnd = Meta::ServerTime::GetRemainingSeconds(EndOfSeason());
    _nextRewardsTimerLabel->SetText(
        TextsManager::GetTextFormat(left < untilEnd ? "zombie_lobby_next_rewards" : "zombie_lobby_info_text6",
                                    Utils::TimeFormatter::Format(std::min(left, untilEnd))));
}

} // namespace Game::UI
