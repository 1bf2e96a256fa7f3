/*
 * Shows a balance that counts from the last amount seen to the one held now, on a button that can
 * lead to the shop. OnEnable subscribes once and then calls GoOn, which puts up the remembered
 * amount and lets SetCurrency start Count. Both end in Show, which writes the label and records
 * the amount in seenBalances. Labels of the same currency share that record, so one goes on where
 * another stopped.
 */
#include "ui/widgets/info/CurrencyInfoLabel.h"

#include "account/Account.h"
#include "content/HeldCurrency.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/util/MathUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "guide/NodeUIData.h"
#include "social/clan/Clan.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/ShopScreen.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace Game::UI {

REFLECT(CurrencyInfoLabel, Engine::Component, FIELD(_button, Engine::MayBeMissing), FIELD(_currencyType),
        FIELD(_currencyLabel), FIELD(_changeTime))

namespace {

const Engine::WorldLocal<std::map<Meta::Currency, std::int64_t>> seenBalances;

} // namespace

// Each place says which parts of the shop it leads to.
bool CurrencyInfoLabel::IsSoldAt(const AbstractNodeUIData& place) const {
    const auto leadsTo = [&place](ShopTabType part) {
        return std::ranges::count(place.InteractableShopButtons(), part) > 0;
    };
    // Currencies other than soft and hard don't depend on the place.
    return _currencyType == Meta::Currency::Soft   ? leadsTo(ShopTabType::SoftCurrency)
           : _currencyType == Meta::Currency::Hard ? leadsTo(ShopTabType::HardCurrency)
                                                   : true;
}

void CurrencyInfoLabel::OnEnable() {
    // OnEnable may come many times, but the subscriptions must be made once.
    if (!std::exchange(_isInitialized, true))
        Initialize();
    GoOn();
}

// From what the player saw last, wherever that was. What the clan has is there at once.
void CurrencyInfoLabel::GoOn() {
    const auto seen = seenBalances->find(_currencyType);
    const bool isKnown = seen != seenBalances->end() && _currencyType != Meta::Currency::Clan;
    // Last seen 100 and now holding 150, the label starts at 100 and SetCurrency counts up to 150.
    // Without a record it starts at the held amount, and nothing is left to count.
    Show(isKnown ? seen->second : HeldCurrency(_currencyType));
    SetCurrency(false);
}

void CurrencyInfoLabel::Initialize() {
    Account::OnChanged().Add(this, &CurrencyInfoLabel::OnAccountChanged);
    Account::OnPlayerIdChanged().Add(this, [this] { // who plays now never had what the other one saw
        // The record goes first, so that the amounts shown next are the new player's.
        seenBalances->clear();
        SetCurrency(true);
    });
    TextsManager::onLanguageUpdate().Add(this, [this] { SetCurrency(true); });
    if (_currencyType == Meta::Currency::Clan)
        Clan::Instance().onChanged.Add(this, &CurrencyInfoLabel::OnAccountChanged);
    _screen = GetSceneObject().GetComponentInParent<AbstractScreen>();
    if (_screen)
        _screen->OnEnableEvent.Add(this, [this](const EnableSate&) { GoOn(); });
    if (_screen && _button)
        _screen->OnUpdateEvent.Add(this, [this] {
            const auto* shop = dynamic_cast<const ShopScreen*>(_screen);
            // On the tab where this currency is sold, the button would lead nowhere new, so it is
            // switched off there. This is worked out at each update of the screen, as the tab can
            // change meanwhile.
            const bool isThere = shop && shop->IndexOf(SoldOn()) == shop->CurrentTabIndex();
            _button->SetInteractable(IsSoldAt(_screen->Data()) && !isThere);
        });
    if (_button)
        _button->onClick.Add(this, &CurrencyInfoLabel::OpenShop);
}

bool CurrencyInfoLabel::IsSeen() const {
    return IsActiveAndEnabled() && (!_screen || _screen->IsEnabled());
}

void CurrencyInfoLabel::SetCurrency(bool immediate) {
    // Stopping comes before the check, so a hidden label doesn't go on counting. A count that is
    // interrupted leaves its halfway amount in _currencyValue, and the next one starts from there.
    StopAllRoutines();
    if (!IsSeen())
        return;
    const std::int64_t target = HeldCurrency(_currencyType);
    // Without a change time Count would end before its first step and never show the target, so
    // the amount is put up directly.
    if (immediate || _changeTime <= 0)
        Show(target);
    else if (target != _currencyValue)
        StartRoutine(Count(_currencyValue, target));
}

// It rests while the screens change, so that the player sees all of it.
Engine::Routine CurrencyInfoLabel::Count(std::int64_t from, std::int64_t to) {
    for (float timer = 0; timer < _changeTime;) {
        co_await Engine::NextFrame();
        // Busy frames don't move the timer, so the count resumes where it paused.
        if (UIManager::Instance() && UIManager::Instance()->IsBusy())
            continue;
        timer = std::min(timer + Engine::Time::DeltaTime(), _changeTime);
        // From 100 to 200 over 2 seconds, the timer at 0.5 gives a share of 0.25 and so 125.
        const double counted = std::lerp(static_cast<double>(from), static_cast<double>(to), timer / _changeTime);
        // The last step takes the target itself, because a double can't hold every large 64-bit
        // amount exactly.
        Show(timer >= _changeTime ? to : Utils::MathUtils::Whole<std::int64_t>(counted));
    }
}

void CurrencyInfoLabel::Show(std::int64_t value) {
    _currencyValue = value;
    // Only an amount on view counts as seen. Steps of a running count are recorded too, so a label
    // opened halfway through continues from that step.
    if (IsSeen())
        (*seenBalances)[_currencyType] = value;
    _currencyLabel->SetText(UIConfig::FormatCurrency(value, _currencyType));
}

ShopTab CurrencyInfoLabel::SoldOn() const {
    // Also decides in Initialize on which tab the button is switched off. Currencies without a tab
    // named here lead to the sales.
    return _currencyType == Meta::Currency::Soft    ? ShopTab::SoftCurrency
           : _currencyType == Meta::Currency::Hard  ? ShopTab::HardCurrency
           : _currencyType == Meta::Currency::Event ? ShopTab::EventKits
                                                    : ShopTab::Sales;
}

void CurrencyInfoLabel::OpenShop() {
    UIManager::Instance()->ActivateShopScreen(SoldOn());
}

} // namespace Game::UI
