/*
 * Fills a shop card, its price button and its sale badge from a ShopCard, and the quantities
 * beside an opened card from a ShopChoice. OnDataSet writes the widgets for a record; UpdateView
 * then refreshes what changes with time: the timer, the kit content and the waiting text. Pictures
 * and kit content are loaded while the canvas is enabled and dropped when it is disabled, so
 * LoadPicture runs both when data arrives and when the canvas comes on. A press does nothing while
 * UIManager is busy; otherwise it runs a callback that the record carries.
 */
#include "ui/shop/ShopCardView.h"

#include "account/Account.h"
#include "analytics/RewardAnalytics.h"
#include "content/look/UIConfig.h"
#include "core/text/Percent.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Kits.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/CurrencyBonus.h"
#include "ui/shop/KitContentItems.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

// OnDataSet tests _progressBar and _bonuses for null, the two fields marked MayBeMissing here. It
// uses the other widgets without a test, so a layout that may lack one of them needs both the mark
// and a test.
REFLECT(SaleIndicator, Engine::Component, FIELD(_saleIndicatorLabelText), FIELD(_signSize))
REFLECT(PriceLabel::Sign, Engine::NoBase, FIELD(currency), FIELD(sprite))
REFLECT(PriceLabel::Look, Engine::NoBase, FIELD(face), FIELD(faceColor), FIELD(labelColor))
REFLECT(PriceLabel, Engine::Component, FIELD(_label), FIELD(_oldPriceLabel), FIELD(_sign), FIELD(_signs), FIELD(_face),
        FIELD(_priceLook), FIELD(_freeLook), FIELD(_wayLook))
REFLECT(ShopScrollItemView::PackView, Engine::NoBase, FIELD(picture), FIELD(saleIndicator))
REFLECT(ShopScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_infoButton), FIELD(_nameLabel),
        FIELD(_descriptionLabel), FIELD(_colored), FIELD(_picture), FIELD(_portrait), FIELD(_packs),
        FIELD(_kitContentView), FIELD(_signBoard), FIELD(_signBoardLabel), FIELD(_remarkLabel),
        FIELD(_progressBar, Engine::MayBeMissing), FIELD(_price), FIELD(_saleIndicator),
        FIELD(_bonuses, Engine::MayBeMissing), FIELD(_timerGroup), FIELD(_timerLabel), FIELD(_alert), FIELD(_fx))
REFLECT(ShopScrollActiveItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_titleLabel), FIELD(_price),
        FIELD(_border), FIELD(_fx))

namespace {

// The tint of a currency's sign. A currency without a case here, Real among them, gets white.
Engine::Color CurrencyColor(Meta::Currency currency) {
    const UIConfig& config = UIConfig::Instance();
    switch (currency) {
    case Meta::Currency::Soft:
        return config.softCurrencyColor;
    case Meta::Currency::Hard:
        return config.hardCurrencyColor;
    case Meta::Currency::Event:
        return config.EventCurrencyColor();
    case Meta::Currency::Vip:
        return config.vipCurrencyColor;
    case Meta::Currency::Clan:
        return config.clanCurrencyColor;
    default:
        return Engine::Color::White();
    }
}

// Below a day and with seconds wanted, 125 gives 02:05 and 3725 gives 01:02:05; the rest is left
// to TimeFormatter.
std::string TimeText(int left, bool tellsSeconds) {
    constexpr int minute = 60, hour = 3600, day = 86'400;
    if (!tellsSeconds || left >= day)
        return Utils::TimeFormatter::Format(left);
    const std::string rest = Engine::Format("{0:00}:{1:00}", left % hour / minute, left % minute);
    // left is under 86400 here, so the hours stay within 23 and fit two digits.
    return left < hour ? rest : Engine::Format("{0:00}:{1}", left / hour, rest);
}

} // namespace

// The text is written even while the badge is hidden. A profit of 30 becomes -30 before it goes to
// Percent, which gets a size for the sign when _signSize is above 0.
void SaleIndicator::SetData(const SaleInfo& sale) {
    SetObjectActive(sale.showProfit);
    const std::string saving = Engine::Format("-{0}", sale.profit);
    _saleIndicatorLabelText->SetText(_signSize > 0 ? Percent(saving, _signSize) : Percent(saving));
}

void SaleIndicator::OverrideData(const std::string& text) {
    SetObjectActive(!text.empty());
    _saleIndicatorLabelText->SetText(text);
}

// Positions and sizes count relative to the usual settings. If the usual size were 2 and the badge
// 100 wide, a unit would be 50: settings of size 3 that lie 1 further right would move it by 50
// and scale it by 1.5.
void SaleIndicator::Place(const SaleIndicatorSettings& settings) {
    auto& place = *GetComponent<Engine::RectTransform>();
    // Remembered at the first call, before anything is moved. Later calls start from it again, so
    // placing one view for several cards doesn't add the shifts up.
    if (!_usualPosition)
        _usualPosition = place.AnchoredPosition();
    const SaleIndicatorSettings usual;
    const float unit = place.SizeDelta().x / usual.Size(), scale = settings.Size() / usual.Size();
    place.SetAnchoredPosition(*_usualPosition + (settings.Position() - usual.Position()) * unit);
    GetTransform().SetLocalScale({scale, scale, 1});
}

// An empty text hides the whole label; ShowPrice and cards without an action rely on this.
void PriceLabel::SetData(const std::string& text, const SaleInfo& sale) {
    SetObjectActive(!text.empty());
    const auto sign = std::ranges::find(_signs, sale.type, &Sign::currency);
    const bool hasSign = sign != _signs.end() && !sale.isFree;
    // The letter goes only where a sprite stands for it. The form with a space before it is tried
    // first, so 50 X becomes 50 without a trailing space.
    const auto withoutLetter = [&](std::string price) {
        if (!hasSign)
            return price;
        for (const std::string& letter : {" " + Price::GetCurrencySign(sale.type), Price::GetCurrencySign(sale.type)})
            if (const std::size_t at = letter.empty() ? price.npos : price.find(letter); at != price.npos)
                price.erase(at, letter.size());
        return price;
    };
    // Free is asked first: a free product gets _freeLook even if its currency is None.
    const Look& look = sale.isFree ? _freeLook : sale.type == Meta::Currency::None ? _wayLook : _priceLook;
    _face->SetSprite(look.face);
    _face->SetColor(look.faceColor);
    _label->SetColor(look.labelColor);
    _label->SetText(withoutLetter(text));
    _oldPriceLabel->SetObjectActive(sale.showOldPrice);
    // A free product shows no sign, so its old price keeps the currency's letter.
    _oldPriceLabel->SetText(withoutLetter(sale.oldPrice));
    _oldPriceLabel->SetAlpha(sale.type == Meta::Currency::Real ? 1 : 0.8f);
    _sign->SetObjectActive(hasSign);
    // sign may be the end of _signs; hasSign rules that out before it is read.
    if (hasSign) {
        _sign->SetSprite(sign->sprite);
        _sign->SetColor(CurrencyColor(sale.type));
    }
}

void ShopScrollItemView::OnInit() {
    _button->onClick.Add(this, &ShopScrollItemView::OnButtonClick);
    _infoButton->onClick.Add(this, &ShopScrollItemView::OnInfoButtonClick);
}

// The same view can get one card after another, so what this card lacks is hidden or overwritten.
// Though the card is const, its product isn't: the last step marks it as reported.
void ShopScrollItemView::OnDataSet(const ShopCard* card) {
    ProductPlacement& product = *card->product;
    GetSceneObject().name = product.name;
    _nameLabel->SetText(card->name);
    _nameLabel->SetColor(product.useNameColor ? product.nameColor : Engine::Color::White());
    if (card->descriptionText.empty())
        card->description->Apply(*_descriptionLabel);
    else
        card->description->Apply(*_descriptionLabel, card->descriptionText);
    // Red, green and blue come from the card, while each graphic keeps its own alpha.
    for (Engine::Graphic* graphic : _colored)
        graphic->SetColor({card->color.r, card->color.g, card->color.b, graphic->GetColor().a});
    const bool hasSignBoard = card->signBoard && card->signBoard->enabled;
    _signBoard->SetObjectActive(hasSignBoard);
    if (hasSignBoard) {
        _signBoard->SetColor(card->signBoard->color);
        _signBoardLabel->SetText(TextsManager::GetText(card->signBoard->localizationKey));
    }
    (card->remarkLook ? *card->remarkLook : TextParams::Empty()).Apply(*_remarkLabel, card->remark);
    // A negative progress means there is none to show; 0 shows an empty bar.
    if (_progressBar) {
        _progressBar->SetObjectActive(card->progress >= 0);
        _progressBar->SetValue(card->progress, 1);
    }
    _price->SetData(card->action, card->sale);
    if (card->saleBadge)
        _saleIndicator->Place(*card->saleBadge);
    // The saving is told on cards with badge settings and on offers; others pass a default
    // SaleInfo. A sale range, when there is one, is shown in place of either.
    const bool tellsSaving = card->saleBadge || card->place == VisualDataType::Offer;
    if (card->saleRange.empty())
        _saleIndicator->SetData(tellsSaving ? card->sale : SaleInfo());
    else
        _saleIndicator->OverrideData(card->saleRange);
    // Goes by the slots of the layout, not by the packs. With 3 slots and 2 packs the third slot
    // gets a default pack, which overwrites what a former card left there; packs beyond the slots
    // are not shown.
    for (std::size_t i = 0; i < _packs.size(); ++i) {
        const ShopCardPack pack = i < card->packs.size() ? card->packs[i] : ShopCardPack();
        _packs[i].picture->Show(pack.picture);
        _packs[i].saleIndicator->SetData({.showProfit = pack.salePercent > 0, .profit = pack.salePercent});
    }
    if (_bonuses)
        _bonuses->SetData(card->price);
    _infoButton->SetObjectActive(static_cast<bool>(card->info));
    _alert->SetActive(card->HasAlert());
    _fx->SetActive(product.isRecommendation || product.isJustUnlocked || card->isHighlighted);
    _button->isDefault = product.isRecommendation || card->isStart; // the player was sent to it
    LoadPicture();
    UpdateTimer();
    // Reported once per visit: exchange sets the flag and returns its old value, and
    // ShopScreenTab::Enable clears it again. The dance battle test comes first, so cards seen
    // there leave the flag as it was.
    if (card->seenOn != AbstractOffer::ContextType::DanceBattleScreen && !std::exchange(product.isAnalyticsSent, true))
        Utils::Analitycs::RewardAnalytics::ProductShow(
            &product,
            Engine::EnumName(card->seenOn == AbstractOffer::ContextType::ShopScreen ? PurchaseContext::Shop
                                                                                    : PurchaseContext::Event),
            card->seenOn);
}

// A card may be set before the canvas comes on or after it. The call that finds one of the two
// missing leaves, and the later one loads.
void ShopScrollItemView::LoadPicture() const {
    if (!CanvasEnabled() || !Data())
        return;
    Data()->ShowContent(*_kitContentView);
    const auto* kit = dynamic_cast<const AbstractKit*>(Data()->product);
    // Asked after ShowContent has been given the kit view. If there is a kit description view, it
    // takes the place of the description label.
    KitDescriptionView* description = kit ? _kitContentView->ActiveKitDescriptionView() : nullptr;
    _descriptionLabel->SetObjectActive(!description);
    if (description)
        description->SetData(*kit);
    _portrait->Show(Data()->portrait);
    // A portrait outranks the picture. Unload also drops the picture of the card shown before,
    // which this one must not inherit.
    if (Data()->portrait || !Data()->picture.RuntimeKeyIsValid())
        _picture->Unload();
    else
        _picture->Load(Data()->picture);
}

void ShopScrollItemView::OnCanvasEnabled() {
    LoadPicture();
}

// LoadPicture brings both back when the canvas is enabled again.
void ShopScrollItemView::OnCanvasDisabled() {
    _picture->Unload();
    _kitContentView->Cleanup();
}

void ShopScrollItemView::UpdateView() {
    if (!Data() || !CanvasEnabled())
        return;
    UpdateTimer();
    if (const auto* kit = dynamic_cast<const AbstractKit*>(Data()->product))
        _kitContentView->UpdateView(*kit);
}

// Needs a card, which both callers make sure of. The label is written when the seconds have
// changed, so several updates within one second format the text once. At 0 or below the group is
// hidden.
void ShopScrollItemView::UpdateTimer() {
    const int left = Data()->timeLeft();
    _timerGroup->SetActive(left > 0);
    if (left > 0 && left != _shownTime)
        _timerLabel->SetText(TimeText(left, Data()->tellsSeconds));
    _shownTime = left;
}

void ShopScrollItemView::OnButtonClick() {
    if (UIManager::Instance()->IsBusy())
        return;
    // Copied before onClick is raised: its listeners may give this view other data, and the press
    // must still go to the card that was pressed.
    const auto [buy, press] = std::pair(Data()->buy, Data()->press);
    const auto* shards = dynamic_cast<const HeroShards*>(Data()->product);
    onClick.Raise();
    if (shards && shards->HasAlert())
        Account::Instance().SetHeroNotFirstUnlocked(shards->heroId, false);
    // A card that has buy takes it; press serves the rest.
    if (buy)
        buy({});
    else
        press();
}

// info is called without a test because OnDataSet hides this button on cards that have none.
void ShopScrollItemView::OnInfoButtonClick() {
    if (!UIManager::Instance()->IsBusy())
        Data()->info();
}

void ShopScrollActiveItemView::OnInit() {
    _button->onClick.Add(this, &ShopScrollActiveItemView::OnButtonClick);
}

void ShopScrollActiveItemView::OnDataSet(const ShopChoice* choice) {
    // The object is named after the title's first line. Without a line break find gives npos, and
    // the whole title is taken.
    GetSceneObject().name = PlainText(choice->title.substr(0, choice->title.find('\n')));
    _border->SetColor(choice->color);
    _fx->SetActive(choice->isRecommended);
    ShowPrice();
}

// While wait returns a text, it stands as a second line under the title, and an empty price hides
// the price label. Once it returns nothing, the actual price comes back.
void ShopScrollActiveItemView::ShowPrice() {
    _shownWait = Data()->wait ? Data()->wait() : std::string();
    _titleLabel->SetText(_shownWait.empty() ? Data()->title : Engine::Format("{0}\n{1}", Data()->title, _shownWait));
    _price->SetData(_shownWait.empty() ? Data()->sale.actualPrice : std::string(), Data()->sale);
}

// Compares with the text last shown, so the labels are rewritten when the wait changes and not at
// each call.
void ShopScrollActiveItemView::UpdateView() {
    if (Data() && Data()->wait && Data()->wait() != _shownWait)
        ShowPrice();
}

void ShopScrollActiveItemView::OnButtonClick() {
    if (!UIManager::Instance()->IsBusy())
        Data()->buy();
}

} // namespace Game::UI
