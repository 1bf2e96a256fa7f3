/*
 * Lets the player buy the nodes of a hero's talent tree in order and choose a talent in each
 * bought one. Choices are collected in _picks and laid over the account's talents, so the page
 * shows them at once. KeepPicks sends them after a pause, and SaveAndGo sends what isn't kept yet
 * when the player leaves. Only the latter reports a failure.
 */
#include "ui/loadout/TalentsScreen.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/OnceInMenu.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/messages/LoadoutMessages.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/BuyTalentsInfoPopupMessage.h"
#include "ui/loadout/IntelsThumbView.h"
#include "ui/popups/PopupMessageManager.h"

#include <algorithm>

namespace Game::UI {

REFLECT(TalentsScreen, AbstractCatalogueScreen, FIELD(_intelsThumbView), FIELD(_titleLabel), FIELD(_buyButtonBackImage),
        FIELD(_buyLabel), FIELD(_countLabel), FIELD(_descriptionViews), FIELD(_warningGroup), FIELD(_warningLabel))

const std::vector<int>& TalentsScreen::Stored() const {
    // One entry per bought node, holding its chosen talent. The size therefore is also the number
    // of the next node to buy.
    return Account::Instance().GetHeroTalents(_hero->HeroId());
}

std::vector<int> TalentsScreen::Chosen() const {
    std::vector<int> talents = Stored();
    // Picks for nodes that the account doesn't have are passed over, so the result is as long as
    // Stored().
    for (const auto& [node, talent] : _picks)
        if (node < std::ssize(talents))
            talents[node] = talent;
    return talents;
}

int TalentsScreen::HeroLevel() const {
    return Account::Instance().GetHeroLevel(_hero->HeroId());
}

// An answer that is still to come may bring others than he has chosen since.
bool TalentsScreen::AreKept() const {
    // Compared by content: whoever picks another talent and then the old one again has nothing
    // left to save.
    return _unanswered == 0 && Chosen() == Stored();
}

void TalentsScreen::Init() {
    for (std::size_t i = 0; i < _descriptionViews.size(); ++i)
        _descriptionViews[i]->onClick = [this, i] {
            // The descriptions belong to whichever node is selected at the press; there may be
            // none.
            if (const TalentNodeData* node = CurrentRecord())
                Choose(node->nodeId, static_cast<int>(i));
        };
}

void TalentsScreen::BeforeEnable(EnableSate& state) {
    // Picks hold node numbers but no hero, so they must not be carried over to another one.
    if (_hero.Settle(state.isReturn))
        _picks.clear();
    UpdateTitle();
}

const Data::AbstractData* TalentsScreen::Subject() const {
    return &*_hero;
}

void TalentsScreen::UpdateTitle() const {
    _titleLabel->SetText(Engine::Format("{0} <size=24>({1} {2})</size>", TextsManager::GetText(_hero->name),
                                        TextsManager::GetText("startscreen_level"), HeroLevel()));
}

// By the side menu the player is gone before he is asked.
void TalentsScreen::Disable() {
    // Nothing is left to do afterwards, hence the empty action, by which SaveAndGo knows this
    // case.
    SaveAndGo({});
}

std::vector<TalentNodeData> TalentsScreen::Records() {
    const TalentTreeData* tree = TalentTreeIdExtensions::GetData(_hero->TalentTree());
    const std::vector<int> talents = Chosen();
    std::vector<TalentNodeData> nodes;
    for (int i = 0; tree && i < tree->NodesCount(); ++i) {
        // With 3 nodes bought out of 5, nodes 0 to 2 are open and 3 and 4 are locked.
        const bool isLocked = i >= std::ssize(talents);
        nodes.push_back({.nodeId = i,
                         .node = tree->GetNode(i),
                         .chosenTalent = isLocked ? -1 : talents[i],
                         .isLocked = isLocked,
                         .condition = isLocked ? Condition(i, *tree->GetNode(i)) : std::string(),
                         .isLast = i == tree->NodesCount() - 1,
                         .onTalentClick = [this](int node, int talent) {
                             Choose(node, talent);
                         }});
    }
    return nodes;
}

// One after another, and only a hero who is good enough.
std::string TalentsScreen::Condition(int nodeId, const TalentNode& node) const {
    std::string text;
    // With 3 nodes bought, node 3 is the next and passes, while node 4 still needs its
    // predecessor. Both reasons can apply and then stand on two lines.
    if (nodeId > std::ssize(Stored()))
        text = TextsManager::GetText("talents_unlock_previous_text");
    if (HeroLevel() < node.OperatorLevelMinimum())
        text += (text.empty() ? "" : "\n") +
                TextsManager::GetTextFormat("talents_need_operator_level_text", node.OperatorLevelMinimum());
    return text;
}

void TalentsScreen::Show(TalentNodeData& node) {
    for (std::size_t i = 0; i < _descriptionViews.size(); ++i) {
        const int talent = static_cast<int>(i);
        _descriptionViews[i]->SetData(talent < node.node->TalentsCount() ? node.node->GetTalent(talent) : nullptr,
                                      node.isLocked, talent == node.chosenTalent);
    }
    _warningGroup->SetActive(!node.condition.empty());
    _warningLabel->SetText(node.condition);
    ShowPrice(*_buyLabel, *_buyButtonBackImage, BuyTalentsInfoPopupMessage::PriceOf(*node.node),
              "weapon_screen_buy_for");
    const TalentTreeData* tree = TalentTreeIdExtensions::GetData(_hero->TalentTree());
    // Counts bought nodes, which picks don't change.
    _countLabel->SetText(TextsManager::GetTextFormat("talents_count_label", Stored().size(), tree->NodesCount()));
    _intelsThumbView->UpdateView();
}

void TalentsScreen::Choose(int nodeId, int talent) {
    // A locked node has no entry to change; it must be bought first.
    if (nodeId >= std::ssize(Stored()))
        return;
    _picks[nodeId] = talent;
    UpdateContent(false);
    // Each pick restarts the wait, so a quick series is sent as one request.
    _keeping.Stop();
    _keeping = StartRoutine(KeepPicks());
}

// So that they outlast a game that is closed here. Whether it has worked he is told when he leaves.
Engine::Routine TalentsScreen::KeepPicks() {
    co_await Engine::Seconds(1);
    if (AreKept())
        co_return;
    // Counted, since a further pick may send a second request before the first is answered. Both
    // success and refusal count it down, otherwise AreKept would stay false.
    ++_unanswered;
    const auto answered = [this] {
        --_unanswered;
    };
    LoadoutActions::Instance().ChangeTalents(_hero->HeroId(), Chosen(), answered, [answered](auto) { answered(); });
}

void TalentsScreen::Buy() {
    // Copied now, because the popup and the server answer later, when another record may be
    // selected.
    const Data::HeroId hero = _hero->HeroId();
    const int node = CurrentRecord()->nodeId;
    const Price price = BuyTalentsInfoPopupMessage::PriceOf(*CurrentRecord()->node);
    const auto explain = [this, hero, node, price] {
        // The account is asked again at the time of the refusal: it may own the node by now. Only
        // if it doesn't and the price is out of reach does the purchase start over.
        if (std::ssize(Account::Instance().GetHeroTalents(hero)) > node || price.IsAffordable())
            return Say("dialog_message_already_owned")();
        CloseDialog()();
        Buy(); // he has spent his plans on another device, and reads what is missing
    };
    PopupMessages().ShowBuyTalentsPopupMessage(hero, node, [hero, node, explain] {
        Operation<Meta::BuyTalentNodeForIntelRequest>{
            .refusals = {{Meta::BuyResult::PurchaseUnavailable, explain},
                         {Meta::BuyResult::PossibleDataMismatch, Say("dialog_price_was_changed")}},
            .otherwise = Say("dialog_data_mismatch")}
            .Run([hero, node](auto done, auto refused) {
                LoadoutActions::Instance().BuyTalentNodeForIntel(hero, node, done, refused);
            });
    });
}

void TalentsScreen::OnDataChanged() {
    UpdateTitle();
}

void TalentsScreen::OnBackButtonClicked() {
    SaveAndGo([this] { CatalogueScreen::OnBackButtonClicked(); });
}

void TalentsScreen::OnHomeButtonClicked() {
    SaveAndGo([this] { CatalogueScreen::OnHomeButtonClicked(); });
}

void TalentsScreen::SaveAndGo(const Engine::Action<>& leave) {
    if (AreKept())
        return leave();
    _keeping.Stop(); // they are sent below
    // He leaves once he has read why it failed.
    const auto explain = [this, leave](std::string_view textKey) {
        // Dropped before leaving. Otherwise they would still differ from the account, and Disable
        // would send the refused choice again.
        _picks.clear();
        const auto close = [leave] {
            Popups().HideDialogMessage();
            leave();
        };
        const auto say = [message = TextsManager::GetText(textKey), close] {
            Popups().ShowDialogMessage({.message = message, .ok = {{.onClick = close}}});
        };
        // With a way to leave, the player is still here and goes on by closing the message.
        // Without one he is gone already, and the message waits until he is in the menu.
        if (leave)
            return say();
        Popups().EndWaiting(); // it may have been a match that took him from this page
        OnceInMenu(say);
    };
    // On a useless connection no request is tried; the picks are given up and the player is told
    // why.
    if (const auto* connection = Meta::ServerConnection::Current(); connection && connection->IsUseless())
        return explain("dialog_message_connect_to_change_account");
    const auto tell = [explain] {
        explain("dialog_data_mismatch");
    };
    // Picks go first here too, so that the Disable which follows from leaving finds none to send.
    const auto finish = [this, leave] {
        _picks.clear();
        leave();
    };
    // A refusal and a missing answer end alike, so the player isn't held on this page. Hero and
    // talents are captured by value, as the picks may be cleared before the request is done.
    Operation<Meta::ChangeTalentsRequest>{.done = finish, .otherwise = tell, .unanswered = tell}.Run(
        [hero = _hero->HeroId(), talents = Chosen()](auto done, auto refused) {
            LoadoutActions::Instance().ChangeTalents(hero, talents, done, refused);
        });
}

} // namespace Game::UI
