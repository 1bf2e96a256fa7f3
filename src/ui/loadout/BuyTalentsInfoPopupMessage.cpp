/*
 * Asks whether to buy a talent node for intel, or tells how much intel is lacking. The type and
 * price in PopupData fix what the player reads, while QuestionOf and PriceOf work out both from
 * the present account and configuration. IsOver compares the two to find out whether the popup
 * still holds true. Confirming only runs the action that came with the data; nothing is bought
 * here.
 */
#include "ui/loadout/BuyTalentsInfoPopupMessage.h"

#include "account/LoadoutActions.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/loadout/TalentViews.h"
#include "ui/shop/ShopCardView.h"

namespace Game::UI {

REFLECT(BuyTalentsInfoPopupMessage, AbstractPopupMessage, FIELD(_leftButton), FIELD(_rightButton),
        FIELD(_leftButtonPrice), FIELD(_rightButtonLabel), FIELD(_titleLabel), FIELD(_intelCountLabel),
        FIELD(_talentViews))

auto BuyTalentsInfoPopupMessage::QuestionOf(const TalentNode& node) -> BuyTalentsInfoPopupMessageType {
    // Having exactly the price is enough, and test mode counts as being able to pay.
    const bool canPay = node.PriceInIntels() <= Account::Instance().GetIntelCount(node.Rarity()) ||
                        LocalSettings::Instance().TestMode();
    return canPay ? BuyTalentsInfoPopupMessageType::BuyTalentsForIntel
                  : BuyTalentsInfoPopupMessageType::NotEnoughIntelToBuyTalents;
}

// The node's rarity decides which kind of intel pays for it.
Price BuyTalentsInfoPopupMessage::PriceOf(const TalentNode& node) {
    return {Price::ConvertItemRarityToIntelType(node.Rarity()), node.PriceInIntels()};
}

void BuyTalentsInfoPopupMessage::OnInit() {
    _leftButton->onClick.Add(this, &BuyTalentsInfoPopupMessage::OnConfirmClick);
    _rightButton->onClick.Add(this, [this] { Hide(false); });
}

// Serves both types of the popup, so onConfirm has to fit the type that the data was made with.
// The popup is hidden before the action runs, so this Hide can't close what the action opens.
void BuyTalentsInfoPopupMessage::OnConfirmClick() {
    const Engine::Action<> confirm = ViewData<PopupData>()->onConfirm; // the popup may get other data meanwhile
    Hide(false);
    confirm();
}

// The node is used without a null test, so the hero and node ids must name an existing one.
void BuyTalentsInfoPopupMessage::OnDataSet() {
    const auto& data = *ViewData<PopupData>();
    const TalentNode& node = *LoadoutActions::FindTalentNode(data.heroId, data.nodeId);
    ShowTalents(node);
    const Engine::Color& color = UIConfig::Instance().GetRarityColorSet(node.Rarity()).color;
    _intelCountLabel->SetColor(color);
    const int price = node.PriceInIntels();
    const std::string priceText = Configs::IntelVisualConfig::NameOf(price, node.Rarity());
    // Goes by the type in the data instead of asking QuestionOf again, so the text matches the
    // onConfirm that came with it.
    if (data.type == BuyTalentsInfoPopupMessageType::BuyTalentsForIntel) {
        _titleLabel->SetText(TextsManager::GetTextFormat("talents_buy_for_question", node.Name(), priceText));
        // Only the kind of intel is passed, not the amount, which the title already tells.
        _leftButtonPrice->SetData(TextsManager::GetText("game_confirm"),
                                  {.type = Price::ConvertItemRarityToIntelType(node.Rarity())});
        _rightButtonLabel->SetText(TextsManager::GetText("game_cancel"));
        _intelCountLabel->SetText(node.TalentsCount() > 1 ? TextsManager::GetText("talents_one_at_a_time") : "");
        return;
    }
    // With a price of 30 and 12 owned, the title names the missing 18 and the count line sets 12
    // against the full price.
    const int owned = Account::Instance().GetIntelCount(node.Rarity());
    _titleLabel->SetText(TextsManager::GetTextFormat("dialog_message_not_enough_currency_to_convert_schemes",
                                                     Configs::IntelVisualConfig::NameOf(price - owned, node.Rarity())));
    _leftButtonPrice->SetData(TextsManager::GetText("black_friday_to_the_shop"), {});
    _rightButtonLabel->SetText(TextsManager::GetText("game_ok"));
    _intelCountLabel->SetText(Engine::Format("{0} / {1}", owned, priceText));
}

// He has bought them on another device, or has got or spent the plans for them, or they cost something else now.
bool BuyTalentsInfoPopupMessage::IsOver() const {
    // Without data there is nothing to be over. A node that configuration no longer has ends the
    // popup, and that test must stand before those that dereference the node. Talents are taken in
    // node order from 0, so node 3 is owned once the hero has 4 of them; with 3 it is still to be
    // bought.
    const auto* data = ViewData<PopupData>();
    const TalentNode* node = data ? LoadoutActions::FindTalentNode(data->heroId, data->nodeId) : nullptr;
    return data && (!node || data->type != QuestionOf(*node) || data->price != PriceOf(*node) ||
                    std::ssize(Account::Instance().GetHero(data->heroId).talents) > data->nodeId);
}

// Fills the views from the middle: one talent goes to view 1, two go to views 1 and 2, and three
// fill all from view 0. The separate counter next is needed because the first talent may not be in
// the first view. Unused views get null.
void BuyTalentsInfoPopupMessage::ShowTalents(const TalentNode& node) {
    const int count = node.TalentsCount();
    int next = 0;
    for (int i = 0; i < static_cast<int>(_talentViews.size()); ++i) {
        const bool isUsed = count > 2 || (i != 0 && i <= count);
        _talentViews[i]->SetData(isUsed && next < count ? node.GetTalent(next++) : nullptr, false, false);
    }
}

} // namespace Game::UI
