/*
 * Fills the common pass screen with the battle pass: title, advice, objective, offers and the
 * state of each reward. UpdateData reads the account and ends in UpdateLevels, which has RewardOf
 * describe the cells one by one. While `_fakeBattlePass` is set the screen is a preview:
 * UpdateData then wraps that pass in an empty info and draws just the levels. Disable ends the
 * preview.
 */
#include "ui/passes/BattlePassScreen.h"

#include "account/PassClaims.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "progression/passes/PassConfigs.h"
#include "progression/passes/PassInfo.h"
#include "shop/PurchaseHelper.h"
#include "shop/products/PassProducts.h"
#include "ui/passes/ElitePassMessage.h"
#include "ui/passes/PassMessage.h"
#include "ui/shop/RewardLook.h"

#include <algorithm>

namespace Game::UI {

REFLECT(BattlePassScreen, PassScreen, FIELD(_infoButton))

void BattlePassScreen::Init() {
    _infoButton->onClick.Add(this, [] { PassMessage::Open(false); });
}

const BasePassInfo* BattlePassScreen::Info() const {
    return Account::Instance().GetBattlePassInfo();
}

std::string BattlePassScreen::ColorHex() const {
    return UIConfig::Instance().BattlePassColorHex();
}

void BattlePassScreen::TryShowOffer(std::optional<int> condition) const {
    const BattlePass& pass = *Account::Instance().GetBattlePassInfo()->passData;
    // With a condition the offer gets a name of its own, so pass 7 and condition 20 give
    // "buy_elite_battle_pass_7_advice_20". Without one the name stays empty.
    if (pass.productPlacement)
        Offer(*pass.productPlacement,
              condition ? Engine::Format("buy_elite_battle_pass_{0}_advice_{1}", pass.id, *condition) : std::string());
}

// Whoever sees a pass for the first time is told what it is, also when the same one has begun anew.
void BattlePassScreen::Enable(const EnableSate& state) {
    const BasePassInfo* info = Info();
    // A preview is left out, so that looking at another pass doesn't use up the one showing meant
    // for the player's own.
    if (!IsPreview() && info)
        ShowOnce(
            Engine::Format("first_battle_pass_{0}_screen_launch", info->passId),
            [] {
                PassMessage::Open(false);
                return true;
            },
            info->EndTimestamp());
}

void BattlePassScreen::Disable() {
    // Otherwise the next opening would still show the other pass, unless SetData was called again.
    _fakeBattlePass = nullptr;
}

void BattlePassScreen::UpdateData() {
    if (_fakeBattlePass) {
        // This info is gone when the call returns. What RewardOf hands out must therefore not
        // point into it: it copies the pass id and takes the reward from passData.
        BattlePassInfo info;
        info.passData = _fakeBattlePass;
        return UpdateLevels(info);
    }
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    if (!info)
        return;
    const auto& goal = info->currentObjectiveInfo;
    _purchasableProgress = info->passData->GetPurchasableProgress(goal.levelId);
    _titleLabel->SetText(TextsManager::GetTextFormat("str_battlepass_top_title", info->passData->battlePassIdForUI));
    const std::vector<BattlePass::Level>& regular = info->passData->levels;
    // Asks RewardOf, so that the advice follows the same rule as the reward's own cell. The check
    // for an empty list must come first, as back() needs an element.
    const bool hasLast = !regular.empty() && RewardOf(*info, regular.back(), regular.back().id, false).isClaimed;
    _buyElitePassAdviceLabel->SetText(TextsManager::GetTextFormat(
        hasLast ? "str_battlepass_hurry_up" : "str_battlepass_bot_desc", UIConfig::Instance().BattlePassColorHex()));
    // Regular and extra levels are added up: 50 and 5 give 55. The text names what is missing, 10
    // at 30 of 40; once the goal is met that would be zero or less, so another text takes its
    // place.
    ShowObjective(
        *info, static_cast<int>(regular.size() + info->passData->extraLevelCycle.size()),
        goal.currentProgress >= goal.requiredProgress
            ? TextsManager::GetText("str_battle_pass_max_objective")
            : TextsManager::GetTextFormat(
                  BattlePassConfig::Instance().GetObjectiveLocalSet(info->passData->objectiveType).localizationKey,
                  goal.requiredProgress - goal.currentProgress, UIConfig::Instance().GreenColorHex()));
    const BattlePassPoints* points = info->passData->pointsProductPlacement;
    // The price is read only when levels can be bought. Otherwise an empty text is passed on.
    ShowBuyPoints(info->hasElite && info->buyableLevels > 0
                      ? TextsManager::GetTextFormat("battle_pass_buy_levels", info->buyableLevels,
                                                    UIConfig::GetPriceString(points->price))
                      : std::string());
    UpdateLevels(*info);
}

PassRewardData BattlePassScreen::RewardOf(const BattlePassInfo& info, const BattlePass::Level& level, int number,
                                          bool isElite, bool isExtraLevel) const {
    const PassReward& reward = isElite ? level.eliteReward : level.basicReward;
    // Extra levels have one list for both rows, so this is asked before the row is.
    const std::vector<int>& ready = isExtraLevel ? info.readyToClaimExtraRewards
                                    : isElite    ? info.readyToClaimEliteRewards
                                                 : info.readyToClaimBasicRewards;
    PassRewardData data;
    data.reward = reward.RewardListId().IsValidValue() ? &reward : nullptr;
    data.isLocked = isElite && !info.hasElite;
    // Extra levels are looked up by id. Regular ones are compared by number with the level in
    // progress: at level 5, 1 to 4 are reached and 5 isn't. A passed battle pass has all regular
    // levels reached.
    data.isReached = isExtraLevel ? std::ranges::count(info.reachedExtraLevels, level.id) > 0
                                  : info.passed || number < info.currentObjectiveInfo.levelId;
    // The elite cell of an extra level would find its id in the shared list too and offer the
    // basic reward a second time, hence the exclusion.
    data.isReadyToClaim =
        data.reward && !(isExtraLevel && isElite) && std::ranges::find(ready, level.id) != ready.end();
    // There is no list of claimed rewards here: what is reached, unlocked and no longer ready
    // counts as claimed. It needs the three values above, and also holds for a reached level
    // without a reward.
    data.isClaimed = data.isReached && !data.isLocked && !data.isReadyToClaim;
    // The row is 0 for basic and 1 for elite; the claim below reads it back as `place.row > 0`.
    data.toClaim = {{.levelId = level.id, .row = isElite}};
    data.ShowGiven(GivenRewards::Track::BattlePass, info.passData->id);
    if (data.reward)
        data.name = DescriptionOf(*data.reward, level.injectProgressDeltaIntoDescription
                                                    ? std::to_string(level.requiredProgressDelta)
                                                    : std::string());
    // Captures the id by value, since the claim may run long after the info has gone.
    data.claim = Claiming<Meta::ClaimBattlePassRewardRequest>(
        reward, [pass = info.passData->BattlePassId()](const auto& place, const auto& given, const auto& refused) {
            ClaimBattlePassReward(pass, place.levelId, place.row > 0, given, refused);
        });
    return data;
}

void BattlePassScreen::UpdateLevels(const BattlePassInfo& info) {
    ShowLevelsOf(info, [&](const BattlePass::Level& level, int number, bool isElite, bool isExtraLevel) {
        return RewardOf(info, level, number, isElite, isExtraLevel);
    });
}

void BattlePassScreen::OnBuyElitePassButtonClick() {
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    // A previewed pass goes first, whatever the player owns. His own is offered only while he
    // lacks the elite half.
    const BattlePass* pass = _fakeBattlePass ? _fakeBattlePass : info && !info->hasElite ? info->passData : nullptr;
    if (!pass || !pass->productPlacement)
        return;
    // ElitePassMessage calls this again at each redraw, so the number of levels follows the
    // account. The preview is captured by value because Disable clears the member. With no levels
    // left the text is empty and the pass is sold alone.
    ElitePassMessage::Offer(*pass->productPlacement, "battlePass", [fake = _fakeBattlePass] {
        const BattlePassInfo* now = Account::Instance().GetBattlePassInfo();
        const int levels = fake ? fake->BuyableLevels() : now ? now->buyableLevels : 0;
        return levels > 0 ? TextsManager::GetTextFormat("battle_pass_n_levels", levels) : std::string();
    });
}

void BattlePassScreen::OnBuyPointsButtonClick() {
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    // The same condition as for the text in UpdateData, asked again because the account may have
    // changed since it was drawn.
    if (info && info->hasElite && info->buyableLevels > 0)
        PurchaseHelper::TryToBuy(*info->passData->pointsProductPlacement);
}

} // namespace Game::UI
