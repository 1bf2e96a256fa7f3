/*
 * Fills the common pass screen with the clan's pass, and opens a message with quests that bring it
 * forward. UpdateData reads the account, sets the texts and prices, and ends in UpdateLevels,
 * where RewardOf describes each cell. While `_fakeClanPass` is set, only the levels of that pass
 * are drawn, from an otherwise empty info, until Disable clears it. The screen also depends on the
 * clan: without one the player is sent home and can't return here.
 */
#include "ui/passes/ClanPassScreen.h"

#include "account/PassClaims.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/look/UIConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "meta/ServerConnection.h"
#include "progression/passes/PassConfigs.h"
#include "progression/passes/PassInfo.h"
#include "shop/ItemsList.h"
#include "shop/PurchaseHelper.h"
#include "shop/products/EliteClanPass.h"
#include "shop/products/PassProducts.h"
#include "social/clan/Clan.h"
#include "ui/framework/Arrival.h"
#include "ui/framework/UIManager.h"
#include "ui/passes/ElitePassMessage.h"
#include "ui/passes/PassMessage.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/QuestCard.h"
#include "ui/shop/RewardLook.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ClanPassMessage, SimplePopupMessage, FIELD(_descriptionLabel), FIELD(_zombieCardView), FIELD(_periodicCardView),
        FIELD(_clubCardView))
REFLECT(ClanPassScreen, PassScreen, FIELD(_infoButton), FIELD(_objectiveButton), FIELD(_elitePassPriceLabel),
        FIELD(_cycleRewardsAdviceLavel), FIELD(_clanPassMessageTemplate))

void ClanPassMessage::OnInit() {
    // Enable fills the whole message anew, so it serves for changes too. While hidden there is
    // nothing to redraw.
    Account::OnChanged().Add(this, [this] {
        if (IsVisible())
            Enable();
    });
}

void ClanPassMessage::Enable() {
    _descriptionLabel->SetText(Engine::Format("{0}\n\n{1}\n\n{2}", TextsManager::GetText("str_clanpass_desc1"),
                                              TextsManager::GetText("str_clanpass_desc2"),
                                              TextsManager::GetText("str_clanpass_desc3")));
    // One of the player's own, or else any of that kind.
    const auto show = [](QuestCardScrollItemView& card, QuestType own, QuestType any, std::size_t place = 0) {
        // The place picks one among the player's own quests: with a single quest, place 1 is out
        // of range and the pool's quest is taken instead.
        const std::vector<QuestData*> quests = Account::Instance().GetQuestsByType(own, false);
        QuestData* quest = place < quests.size()
                               ? quests[place]
                               : QuestsPoolsDataCollection::Instance().GetFirstEnabledQuestByPoolType(any);
        // With neither an own quest nor one from the pool, the card is hidden and gets no data.
        card.SetShown(quest);
        if (quest)
            card.SetData(quest);
    };
    // Outside the zombie mode this card takes the second periodic quest, as the first is on the
    // card below. Without a second one it falls back to a zombie quest from the pool, not to a
    // periodic one.
    if (ZombieModeConfig::IsActive())
        show(*_zombieCardView, QuestType::ZombieMode, QuestType::ZombieMode);
    else // something that he can do now
        show(*_zombieCardView, QuestType::Periodic, QuestType::ZombieMode, 1);
    show(*_periodicCardView, QuestType::Periodic, QuestType::Periodic);
    const bool hasClubPass = Account::Instance().IsClubPassActive(); // without it, weekly quests pay nothing
    // Only the player's own quests depend on the club pass. The fallback is a clan pass quest in
    // both cases.
    show(*_clubCardView, hasClubPass ? QuestType::Weekly : QuestType::ClanPass, QuestType::ClanPass);
}

void ClanPassScreen::Init() {
    _infoButton->onClick.Add(this, [] { PassMessage::Open(true); });
    _objectiveButton->onClick.Add(this, [this] {
        // A warning that was shown takes the place of the message, so the two don't open together.
        if (!UIManager::Instance()->TryToShowConnectionWarning())
            Popups().ShowPopupMessage(*_clanPassMessageTemplate, nullptr);
    });
}

void ClanPassScreen::Enable(const EnableSate& state) {
    // A preview doesn't count as the first look at the player's own pass, and without a pass there
    // is no id to build the name from.
    if (_fakeClanPass || !Info())
        return;
    // The id is captured rather than the info, so the callback doesn't depend on account data that
    // may have been replaced before it runs.
    OnceArrived(*this, [pass = Info()->passId] {
        ShowOnce(Engine::Format("first_clan_pass_{0}_screen_launch", pass), [] {
            PassMessage::Open(true);
            return true;
        });
    });
}

const BasePassInfo* ClanPassScreen::Info() const {
    return Account::Instance().GetClanPassInfo();
}

std::string ClanPassScreen::ColorHex() const {
    return UIConfig::Instance().ClanPassColorHex();
}

void ClanPassScreen::TryShowOffer(std::optional<int> condition) const {
    const ClanPass& pass = *Account::Instance().GetClanPassInfo()->passData;
    // The condition becomes part of the offer's name: pass 3 and condition 10 give
    // "buy_elite_clan_pass_3_advice_10". Without a condition the name is empty.
    if (pass.productPlacement)
        Offer(*pass.productPlacement,
              condition ? Engine::Format("buy_elite_clan_pass_{0}_advice_{1}", pass.id, *condition) : std::string());
}

void ClanPassScreen::Disable() {
    // The next opening is for the player's own pass again, unless SetData names another.
    _fakeClanPass = nullptr;
}

// The clan can't be seen without a connection.
void ClanPassScreen::OnBackButtonClicked() {
    // Started without the meta server there is no connection to ask. Null then counts as no
    // obstacle, and the clan decides which screen follows.
    const auto* connection = LaunchParams::WithoutMeta() ? nullptr : Meta::ServerConnection::Instance();
    if (connection && connection->IsUseless())
        UIManager::Instance()->ActivateStartScreen();
    else if (Clan::Instance().IsEmpty())
        UIManager::Instance()->ActivateEmptyClanScreen(0, -1, true);
    else
        UIManager::Instance()->ActivateClanScreen(0, -1, true);
}

void ClanPassScreen::OnClanChanged() {
    // The change may arrive while another screen is open, which must not be left because of it. A
    // preview stays open as well, since it doesn't show the clan's own pass.
    if (IsEnabled() && !_fakeClanPass && Clan::Instance().IsEmpty()) // he was excluded meanwhile
        UIManager::Instance()->ActivateHomeScreen();
}

bool ClanPassScreen::CanBeReturnedTo() const {
    return !Clan::Instance().IsEmpty();
}

void ClanPassScreen::UpdateData() {
    if (_fakeClanPass) {
        // Lives only for this call, which is enough because RewardOf copies the pass id and points
        // into passData for the rest.
        ClanPassInfo info;
        info.passData = _fakeClanPass;
        return UpdateLevels(info);
    }
    const ClanPassInfo* info = Account::Instance().GetClanPassInfo();
    if (!info)
        return;
    const ClanPass& pass = *info->passData;
    const auto& goal = info->currentObjectiveInfo;
    _titleLabel->SetText(TextsManager::GetTextFormat("str_clanpass_top_title", pass.clanPassIdForUI));
    if (pass.productPlacement)
        _elitePassPriceLabel->SetText(UIConfig::GetPriceString(pass.productPlacement->price));
    const UIConfig& look = UIConfig::Instance();
    const std::vector<int>& ready = info->readyToClaimBasicRewards;
    // The last level counts as claimed once the player is past it and its basic reward no longer
    // waits. With 30 as the last id, that takes a goal of 31 and no 30 in the list. On level 30
    // itself a missing entry means nothing yet, hence the first comparison.
    const bool isLastClaimed = !pass.levels.empty() && goal.levelId > pass.levels.back().id &&
                               std::ranges::find(ready, pass.levels.back().id) == ready.end();
    _buyElitePassAdviceLabel->SetText(TextsManager::GetTextFormat(
        isLastClaimed ? "str_clanpass_hurry_up" : "str_clanpass_bot_desc", look.ClanPassColorHex()));
    // The first extra level speaks for the whole cycle: its elite reward decides whether the
    // advice is shown, and its progress is the number in the text.
    const bool hasEndlessRewards =
        !pass.extraLevelCycle.empty() && pass.extraLevelCycle.front().eliteReward.RewardListId().IsValidValue();
    _cycleRewardsAdviceLavel->SetEnabled(hasEndlessRewards);
    if (hasEndlessRewards)
        _cycleRewardsAdviceLavel->SetText(TextsManager::GetTextFormat(
            "str_clanpass_endless_levels_desc",
            UIConfig::FormatClanPassPoints(pass.extraLevelCycle.front().requiredProgressDelta)));
    // Passes the level in progress where BattlePassScreen passes a total. The text names what is
    // missing: 3200 of 5000 leaves 1800.
    ShowObjective(
        *info, goal.levelId,
        TextsManager::GetTextFormat(ClanPassConfig::Instance().GetObjectiveLocalSet(pass.objectiveType).localizationKey,
                                    goal.requiredProgress - goal.currentProgress, look.ClanPassPointsColorHex()));
    std::string points;
    // The kit is followed only when points can be bought. In the other case the text stays empty.
    if (info->hasElite && info->canBuyPoints) {
        const Kit& kit = *pass.extraClanPassPointsKit;
        const ItemsList* list = KitItemsListIdExtensions::GetData(kit.KitItemsListId());
        // The amount is the first item's lower bound, or 0 when the kit has no list or an empty
        // one.
        points = TextsManager::GetTextFormat(
            "str_clanpass_buy_cpp",
            UIConfig::FormatValueWithCurrencyDelimiter(list && !list->items.empty() ? list->items.front().minValue : 0),
            UIConfig::GetPriceString(Price::GetActualPrice(kit.BasePrice(), kit.SalePrice())));
    }
    ShowBuyPoints(points);
    UpdateLevels(*info);
}

PassRewardData ClanPassScreen::RewardOf(const ClanPassInfo& info, const ClanPass::Level& level, int number,
                                        bool isElite, bool isExtraLevel) const {
    const PassReward& reward = isElite ? level.eliteReward : level.basicReward;
    // Both rows of the extra levels have lists of their own, unlike in BattlePassScreen, so an
    // elite extra reward can be claimed too.
    const std::vector<int>& ready =
        isExtraLevel ? (isElite ? info.readyToClaimEliteExtraRewards : info.readyToClaimBasicExtraRewards)
                     : (isElite ? info.readyToClaimEliteRewards : info.readyToClaimBasicRewards);
    const std::vector<int>& claimed =
        isExtraLevel ? (isElite ? info.own.claimedEliteExtraRewardLevelIds : info.own.claimedBasicExtraRewardLevelIds)
                     : (isElite ? info.own.claimedEliteRewardLevelIds : info.own.claimedBasicRewardLevelIds);
    PassRewardData data;
    data.reward = reward.RewardListId().IsValidValue() ? &reward : nullptr;
    data.isLocked = isElite && !info.hasElite;
    // One test serves regular and extra levels, by number and not by id: with a goal of 31,
    // numbers up to 30 are reached.
    data.isReached = number < info.currentObjectiveInfo.levelId;
    data.isReadyToClaim = data.reward && std::ranges::find(ready, level.id) != ready.end();
    // Read from the lists of claimed levels, not derived from the other states. A reached level
    // without a reward thus doesn't count as claimed, and a claimed one keeps its state whatever
    // the lock says.
    data.isClaimed = std::ranges::find(claimed, level.id) != claimed.end();
    // Whether the level is extra has to travel with the claim, because the id and the row alone
    // don't tell which of the lists it came from.
    data.toClaim = {{.levelId = level.id, .row = isElite, .isExtraLevel = isExtraLevel}};
    data.ShowGiven(GivenRewards::Track::ClanPass, info.passData->id);
    if (data.reward)
        data.name = DescriptionOf(*data.reward, level.injectProgressDeltaIntoDescription
                                                    ? UIConfig::FormatClanPassPoints(level.requiredProgressDelta)
                                                    : std::string());
    // Captures the pass id by value, so the claim still works after a preview's info has gone.
    data.claim = Claiming<Meta::ClaimClanPassRewardRequest>(
        reward, [pass = info.passData->ClanPassId()](const auto& place, const auto& given, const auto& refused) {
            ClaimClanPassReward(pass, place.levelId, place.row > 0, place.isExtraLevel, given, refused);
        });
    return data;
}

void ClanPassScreen::UpdateLevels(const ClanPassInfo& info) {
    // Refers to the info of the caller, which in a preview is a local of UpdateData.
    ShowLevelsOf(info, [&](const ClanPass::Level& level, int number, bool isElite, bool isExtraLevel) {
        return RewardOf(info, level, number, isElite, isExtraLevel);
    });
}

void ClanPassScreen::OnBuyElitePassButtonClick() {
    const ClanPassInfo* info = Account::Instance().GetClanPassInfo();
    // A previewed pass is sold whatever the player owns; his own only while its elite half is
    // missing.
    const ClanPass* pass = _fakeClanPass ? _fakeClanPass : info && !info->hasElite ? info->passData : nullptr;
    if (!pass || !pass->productPlacement)
        return;
    EliteClanPass& product = *pass->productPlacement;
    constexpr auto context = PurchaseContext::UserInteraction;
    constexpr auto place = AbstractOffer::ContextType::Unknown;
    // Where no points can be bought, the choice between two prices makes no sense, so the product
    // is shown as an ordinary offer. That also covers a preview for a player without a clan pass.
    if (!info || !info->canBuyPoints) {
        product.ShowAsOffer(context, place);
        return;
    }
    // The points on top come from the first item of the extra list, with 0 for a missing or empty
    // list.
    const ItemsList* extra = KitItemsListIdExtensions::GetData(product.extraItemList);
    const int points = extra && !extra->items.empty() ? extra->items.front().minValue : 0;
    // The text is made once and captured, so redrawing the message doesn't change it, unlike the
    // number of levels in BattlePassScreen.
    ElitePassMessage::Offer(product, "clanPass", [text = UIConfig::FormatClanPassPoints(points)] { return text; });
    // Reported here for the message with two prices; the ordinary offer has returned before.
    Utils::Analitycs::RewardAnalytics::ProductShow(&product, Engine::EnumName(context), place);
}

void ClanPassScreen::OnBuyPointsButtonClick() {
    const ClanPassInfo* info = Account::Instance().GetClanPassInfo();
    // Asked again at the press, as the account may have changed since UpdateData set the text. The
    // kit is only followed after that.
    if (info && info->hasElite && info->canBuyPoints)
        PurchaseHelper::TryToBuy(*info->passData->extraClanPassPointsKit);
}

} // namespace Game::UI
