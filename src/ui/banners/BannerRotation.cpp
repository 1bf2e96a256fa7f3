/*
 * Rotates banners through the slots of a screen. At the start the controller creates hidden
 * banners from the active pools. Whenever its parent is enabled, it distributes those that have a
 * priority now, and each slot sorts its share, shows one and moves on when the time is over. Slots
 * pass banners among themselves, so all of them must let go before one takes over. Each frame the
 * controller also blends the colours of the shown banners into the lights of the main menu's
 * scene.
 */
#include "ui/banners/BannerRotation.h"

#include "content/Price.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"
#include "ui/framework/UIManager.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/preview/RenderSceneInteractions.h"

#include <algorithm>
#include <array>

namespace Game::UI {

using BannerRotationSystem::BannerBehavioralStrategy;

REFLECT(AbstractBanner, BannerView, FIELD(_button, Engine::MayBeMissing))
REFLECT(BannerSlot, Engine::Component, FIELD(_slotType))
REFLECT(BannerRotationController, AbstractScreenView, FIELD(_config), FIELD(_bannerSlots))

void AbstractBanner::OnInit(IViewRoot* topParent) {
    BannerView::OnInit(topParent);
    if (_button)
        _button->onClick.Add(this, [this] {
            // Tested at the click and not when the handler is added, since both answers change
            // while the banner lives.
            if (IsEnabled() && !UIManager::Instance()->IsBusy())
                OnClick();
        });
}

// Without a price both price entries are still sent, with an empty value, so the event has the
// same keys each time.
void AbstractBanner::TellRecommendation(std::string_view event, std::string_view type,
                                        const std::optional<Price>& price, int itemId) {
    Report(event, {{"recommendationType", type},
                   {"priceType", price ? Engine::Json(Engine::EnumName(price->type)) : Engine::Json()},
                   {"price", price ? Engine::Json(price->Value()) : Engine::Json()},
                   {"itemId", itemId}});
}

// Hides the shown banner and forgets it if this slot doesn't get it again. A banner that stays is
// left alone and doesn't flicker.
void BannerSlot::GiveAway(const std::vector<BannerView*>& kept) {
    if (_currentBanner && !std::ranges::count(kept, _currentBanner))
        std::exchange(_currentBanner, nullptr)->SetActive(false);
}

void BannerSlot::SetBanners(const std::vector<BannerView*>& banners) {
    // Inserting behind equals puts higher priorities first and keeps the order of arrival among
    // equal ones: A with 1, B with 3 and C with 1 become B, A, C.
    std::vector<BannerView*> sorted;
    for (BannerView* banner : banners)
        sorted.insert(std::ranges::upper_bound(sorted, banner->GetPriority(), std::greater(),
                                               [](const BannerView* one) { return one->GetPriority(); }),
                      banner);
    _banners = std::move(sorted);
    for (BannerView* banner : _banners) {
        banner->GetTransform().SetParent(&GetTransform(), false);
        banner->GetTransform().SetLocalPosition({});
    }
    // A banner that is still awaited goes on: if it is now at place 2 of three, the index is set
    // to 2 and ShowNext shows it again. Otherwise the round starts anew with the highest priority.
    const auto kept = std::ranges::find(_banners, _currentBanner);
    const bool isKept = kept != _banners.end() && _currentBanner->IsEnabled() && _currentBanner->IsAwaited();
    _nextIndex = isKept ? static_cast<std::size_t>(kept - _banners.begin()) : 0;
    SetActive(!_banners.empty());
}

// Showing needs at least one banner, because ShowNext reads the list and divides by its size.
// SetBanners therefore passes false for an empty list.
void BannerSlot::SetActive(bool isShown) {
    if (isShown)
        ShowNext();
    else if (_currentBanner)
        _currentBanner->SetActive(false);
}

void BannerSlot::TryShowNext() {
    // While the banner is selected, or is awaited and being pointed at, its time starts afresh
    // each frame, so it stays for a full ShowTime afterwards. An awaited banner isn't replaced
    // even when its time is over, and a single banner has nothing to change to.
    const bool isAwaited = _currentBanner && _currentBanner->IsAwaited();
    if (_currentBanner && (_currentBanner->IsSelected() || (isAwaited && Engine::EventSystem::IsPointing())))
        _bannerSwitchoverTime = Engine::Time::Now() + _currentBanner->ShowTime();
    if (_banners.size() > 1 && IsTurnOver() && !isAwaited)
        ShowNext();
}

bool BannerSlot::IsTurnOver() const {
    return _bannerSwitchoverTime < Engine::Time::Now();
}

void BannerSlot::ShowNext() {
    BannerView* next = _banners[_nextIndex];
    // Wraps around: with three banners, 2 is followed by 0.
    _nextIndex = (_nextIndex + 1) % _banners.size();
    // The next one may be the banner that is already shown, which must not be switched off and on
    // again.
    if (_currentBanner && _currentBanner != next)
        _currentBanner->SetActive(false);
    _currentBanner = next;
    next->SetActive(true);
    _bannerSwitchoverTime = Engine::Time::Now() + next->ShowTime();
}

void BannerRotationController::OnInit(IViewRoot* topParent) {
    for (const BannerRotationSystem::BannerPoolData& data : _config->_bannerPools) {
        if (!data._isPoolActive)
            continue;
        Pool& pool = _bannerPools.emplace_back(Pool{.strategy = data._distributionStrategyBySlot, .banners = {}});
        for (const BannerRotationSystem::BannerData& banner : data._banners) {
            if (!banner._template) // newer than this client
                continue;
            BannerView& view = Utils::SceneObjectUtils::Instantiate(*banner._template, &GetTransform());
            view.Init(banner._basePriority, banner._alertPriority,
                      banner._isCustomShowTime ? banner._customShowTime : _config->_defaultBannerShowTime);
            // Hidden until a slot picks it; a banner that gets no slot stays so.
            view.SetActive(false);
            pool.banners.push_back(&view);
        }
    }
    // What goes where there is room comes last.
    std::ranges::sort(_bannerPools, {}, &Pool::strategy);
}

void BannerRotationController::FullUpdate() {
    using enum BannerSlot::SlotType;
    std::array<std::vector<BannerView*>, 3> banners;
    const auto listOf = [&](BannerSlot::SlotType type) -> std::vector<BannerView*>& {
        return banners[static_cast<std::size_t>(type)];
    };
    for (const Pool& pool : _bannerPools) {
        // The list is empty when earlier pools had only inactive banners, so this depends on what
        // is active now and not on the configuration. The other strategies are cast, so their
        // values must equal those of the slot types.
        const BannerSlot::SlotType type = pool.strategy == BannerBehavioralStrategy::LeftBottomIfIsEmptyElseTop
                                              ? (listOf(LeftBottom).empty() ? LeftBottom : LeftTop)
                                              : static_cast<BannerSlot::SlotType>(pool.strategy);
        if (std::ranges::find(_bannerSlots, type, &BannerSlot::Type) == _bannerSlots.end()) {
            Engine::Log::Error("It is not possible to define a slot for banners with a \"{0}\" strategy.",
                               Engine::EnumName(pool.strategy));
            continue;
        }
        for (BannerView* banner : pool.banners)
            if (banner->GetPriority() != BannerPriority::Inactive)
                listOf(type).push_back(banner);
    }
    // Must be finished for all slots before the loop below. Otherwise a slot could hide a banner
    // that another slot has just taken over and shown.
    for (BannerSlot* slot : _bannerSlots)
        slot->GiveAway(listOf(slot->Type()));
    for (BannerSlot* slot : _bannerSlots)
        slot->SetBanners(std::exchange(listOf(slot->Type()), {})); // the first slot of a type has them all
}

// Priorities are read anew here, so a banner that has become active or inactive meanwhile is
// sorted in or out.
void BannerRotationController::OnParentEnable(const EnableSate& state) {
    FullUpdate();
}

void BannerRotationController::OnParentUpdate() {
    for (BannerSlot* slot : _bannerSlots)
        slot->TryShowNext();
    // A frame of 0.02 seconds covers 0.06 of the remaining difference, so the light changes
    // quickly at first and then ever more slowly.
    LightHero(3 * Engine::Time::DeltaTime());
}

// He stands between them. His lamps take the colours of the new banners by that share.
void BannerRotationController::LightHero(float share) {
    // Index 0 is the left side, which takes both left slots, and 1 the right. The weights 1, 1/2,
    // 1/3 give a running mean: 0.2 and then 0.6 make 0.2 and then 0.4. A side without a banner
    // tends to the default colour.
    std::array<Engine::Color, 2> sides;
    std::array<int, 2> counts{};
    for (const BannerSlot* slot : _bannerSlots)
        if (const BannerView* banner = slot->Shown()) {
            const std::size_t side = slot->Type() == BannerSlot::SlotType::RightTop;
            sides[side] = Engine::Color::Lerp(sides[side], banner->Light(), 1.0f / static_cast<float>(++counts[side]));
        }
    _leftLight = Engine::Color::Lerp(_leftLight, sides[0], share);
    _rightLight = Engine::Color::Lerp(_rightLight, sides[1], share);
    // The colours above are kept up even while there is no such scene, so it gets the current ones
    // once it is there.
    if (auto* scene = RenderCaptureManager::Instance()->GetSceneInteractionsController<RenderSceneInteractionsMainMenu>(
            ERenderSceneType::Dynamic_MainMenu))
        scene->SetBannerLights(_leftLight, _rightLight);
}

void BannerRotationController::OnParentDisable() {
    for (BannerSlot* slot : _bannerSlots)
        slot->SetActive(false);
    // A share of 1 takes the target colours at once instead of drifting there over many frames.
    LightHero(1);
}

} // namespace Game::UI
