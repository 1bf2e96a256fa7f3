#include "account/Passes.h"

#include "account/AccountActions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/look/AbstractVisualDataModifier.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Needed.h"
#include "shop/products/EliteClanPass.h"
#include "shop/products/Kits.h"
#include "shop/products/PassProducts.h"

#include <algorithm>

DATA_ID_SOURCE(BattlePassId, BattlePassDataCollection)
DATA_ID_SOURCE(ClanPassId, ClanPassDataCollection)

namespace Game {

REFLECT(BattlePass::Level, Engine::NoBase, FIELD(id), FIELD(requiredProgressDelta),
        FIELD(injectProgressDeltaIntoDescription), FIELD(buyProgressPrice), FIELD(basicReward), FIELD(eliteReward))
REFLECT(BattlePass, Data::AbstractData, FIELD(battlePassIdForUI), FIELD(productPlacement, Engine::Needed),
        FIELD(pointsProductPlacement), FIELD(objectiveType), FIELD(levels, Engine::Needed), FIELD(extraLevelCycle))
REFLECT(BattlePassDataCollection, Data::AbstractDataCollection)
REFLECT(ClanPass::Level, Engine::NoBase, FIELD(id), FIELD(requiredProgressDelta),
        FIELD(injectProgressDeltaIntoDescription), FIELD(basicReward), FIELD(eliteReward))
REFLECT(ClanPass, Data::AbstractData, FIELD(clanPassIdForUI), FIELD(productPlacement, Engine::Needed),
        FIELD(extraClanPassPointsKit), FIELD(objectiveType), FIELD(levels, Engine::Needed), FIELD(extraLevelCycle))
REFLECT(ClanPassDataCollection, Data::AbstractDataCollection)

namespace {

// What both kinds export alike. The product's prices go by two names each.
template <class Pass>
Engine::Json ExportPass(const Pass& pass, int idForUI, std::string_view extraPriceName) {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", pass.id);
    json.Set("seq_id", idForUI);
    json.Set("product_placement_id", pass.productPlacement ? pass.productPlacement->id : 0);
    json.Set("premium_price", (pass.productPlacement ? pass.productPlacement->price : Price()).ExportData());
    json.Set(extraPriceName, (pass.productPlacement ? pass.productPlacement->extraPrice : Price()).ExportData());
    return json;
}

template <class Pass>
void ExportLevels(const Pass& pass, Engine::Json& json) {
    json.Set("objective_type", Utils::StringUtils::ToUnderscoreCase(pass.objectiveType));
    for (const auto& [name, levels] :
         {std::pair("levels", &pass.levels), std::pair("extra_level_cycle", &pass.extraLevelCycle)}) {
        Engine::Json list = Engine::Json::Array();
        for (const auto& level : *levels)
            list.Add(level.ExportData());
        json.Set(name, std::move(list));
    }
}

} // namespace

void BattlePass::PurchasableProgress::PurchaseData::Buy(const PurchaseOrder& order) const {
    order.failure({});
}

std::optional<BattlePass::PurchasableProgress> BattlePass::GetPurchasableProgress(int levelId) const {
    const auto level = std::ranges::find_if(
        levels, [levelId](const Level& one) { return one.id == levelId && one.buyProgressPrice.IsValid(); });
    if (level == levels.end())
        return {};
    const std::string text = TextsManager::GetText("battle_pass_buy_progress");
    PurchasableProgress progress;
    progress.priceString = text + "\n" + UIConfig::GetPriceString(level->buyProgressPrice);
    progress.purchaseData.basePrice = level->buyProgressPrice;
    progress.purchaseData.purchaseMessageDialogColor = UIConfig::Instance().whiteColor;
    progress.purchaseData.purchaseableName = text;
    return progress;
}

int BattlePass::BuyableLevels() const {
    // All levels but the first take as much as the second.
    const int delta = levels.size() < 2 ? 0 : levels[1].requiredProgressDelta;
    return pointsProductPlacement && delta != 0 ? pointsProductPlacement->points / delta : 0;
}

Engine::Json BattlePass::Level::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("required_progress_delta", requiredProgressDelta);
    json.Set("reward", basicReward.ExportData());
    json.Set("premium_reward", eliteReward.ExportData());
    return json;
}

Engine::Json BattlePass::ExportData() const {
    Engine::Json json = ExportPass(*this, battlePassIdForUI, "upgraded_premium_price");
    ExportLevels(*this, json);
    json.Set("points_product_id", pointsProductPlacement ? pointsProductPlacement->id : 0);
    return json;
}

bool BattlePass::ValidateBattlePassIdForUI(int battlePassIdForUI) {
    return std::ranges::count(BattlePassDataCollection::Instance().GetItems(), battlePassIdForUI,
                              &BattlePass::battlePassIdForUI) < 2;
}

Engine::Json ClanPass::Level::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("required_progress_delta", requiredProgressDelta);
    json.Set("reward_list_id", basicReward.TmpExportBaseRewardListId().Value());
    json.Set("premium_reward_list_id", eliteReward.TmpExportBaseRewardListId().Value());
    return json;
}

Engine::Json ClanPass::ExportData() const {
    Engine::Json json = ExportPass(*this, clanPassIdForUI, "extra_premium_price");
    json.Set("extra_premium_item_list_id", productPlacement ? productPlacement->extraItemList.Value() : 0);
    ExportLevels(*this, json);
    return json;
}

bool ClanPass::ValidateClanPassIdForUI(int clanPassIdForUI) const {
    const auto& all = ClanPassDataCollection::Instance().GetItems();
    const auto first = std::ranges::find(all, clanPassIdForUI, &ClanPass::clanPassIdForUI);
    return first == all.end() || (*first)->id == id;
}

namespace {

// Their ids are the numbers that players read.
bool AreCounted(const auto& levels, std::string& message) {
    message = "levels are counted from 1";
    int number = 0;
    return std::ranges::all_of(levels, [&number](const auto& level) { return level.id == ++number; });
}

const Data::ContentCheck battlePassCheck(+[](const BattlePass& pass, std::string& message) {
    if (!AreCounted(pass.levels, message))
        return false;
    message = "another battle pass has the same number";
    return BattlePass::ValidateBattlePassIdForUI(pass.battlePassIdForUI);
});
const Data::ContentCheck clanPassCheck(+[](const ClanPass& pass, std::string& message) {
    if (!AreCounted(pass.levels, message) || !AreCounted(pass.extraLevelCycle, message))
        return false;
    message = "another clan pass has the same number";
    return pass.ValidateClanPassIdForUI(pass.clanPassIdForUI);
});

const Data::ServerCopy battlePassesCopy("battle_passes", [] {
    return Data::ExportAll(BattlePassDataCollection::Instance().GetItems(), &BattlePass::ExportData);
});
const Data::ServerCopy clanPassesCopy("clan_passes", [] {
    return Data::ExportAll(ClanPassDataCollection::Instance().GetItems(), &ClanPass::ExportData);
});

} // namespace

} // namespace Game
