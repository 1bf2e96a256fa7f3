#include "ui/shop/GachaScreen.h"

#include "account/Account.h"
#include "account/GivenRewards.h"
#include "account/Rewards.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/PurchaseHelper.h"
#include "shop/products/GachaKitData.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game::UI {

REFLECT(GachaScreen, RewardGridScreen)

void GachaScreen::BeforeEnable(EnableSate& state) {
    if (TimeLeft() < 1) // the player came without naming one, and another one is on by now
        _data = ScheduleConfig::Instance().GetCurrentInstance<GachaKitData>();
}

std::string GachaScreen::Title() const {
    return _data ? TextsManager::GetText(_data->screenTitleKey) : std::string();
}

int GachaScreen::TimeLeft() const {
    return _data ? _data->TimeLeft() : 0;
}

std::vector<RewardCellData> GachaScreen::Cells() const {
    const auto* kit = _data ? Account::Instance().GetGachaKit(_data->GachaKitId()) : nullptr;
    if (!kit)
        return {};
    float total = 0;
    for (const GachaReward& reward : _data->rewards)
        total += kit->IsPurchased(reward) ? 0 : reward.weight;
    std::vector<RewardCellData> cells;
    for (const bool isOwned : {false, true}) {
        for (const GachaReward& reward : _data->rewards) {
            if (kit->IsPurchased(reward) != isOwned)
                continue;
            // A prize stays what it was, also now that he has it.
            const auto given = isOwned ? GivenRewards::Find(reward, _data->GivenPlace(reward.id)) : nullptr;
            const int index = static_cast<int>(cells.size());
            // Who has picked one and goes on sees what stands in its place.
            RewardCellData& cell = cells.emplace_back(RewardCellData::Of(index, given ? *given : reward));
            cell.given = given;
            cell.title = cell.name;
            cell.isOwned = isOwned;
            cell.isInReach = &reward == &_data->rewards.front();
            if (!isOwned)
                cell.label = TextsManager::GetTextFormat("gacha_screen_chance_label",
                                                         TextsManager::Format("{0:0.00}", reward.weight * 100 / total));
            cell.place = {static_cast<float>(index / 2), static_cast<float>(index % 2)};
            if (kit->AllPurchased())
                continue;
            const bool isFree = kit->freeKeys > 0;
            cell.sale = isFree ? SaleInfo{.isFree = true} : Price::GetSaleInfo(_data->BasePrice(), _data->SalePrice());
            cell.price = isFree ? Price() : Price::GetActualPrice(_data->BasePrice(), _data->SalePrice());
            cell.action = TextsManager::GetTextFormat(
                "gacha_screen_draw", isFree ? TextsManager::GetText("shop_card_free") : cell.sale.actualPrice);
            cell.act = [data = _data, isFree] {
                data->forFree = isFree;
                PurchaseHelper::TryToBuy(*data);
            };
        }
    }
    return cells;
}

bool GachaScreen::IsFinished() const {
    const auto* kit = _data ? Account::Instance().GetGachaKit(_data->GachaKitId()) : nullptr;
    return kit && kit->AllPurchased();
}

void GachaScreen::OnRulesClick() {
    if (_data && _data->teaserData)
        Popups().ShowFeaturePopupMessage(*_data->teaserData);
}

} // namespace Game::UI
