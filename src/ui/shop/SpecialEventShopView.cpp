/*
 * Fills the banner of an event's shop from the shop that is current, and leads the player to the
 * event's own information. Load sets colours, texts and the background image, and Unload lets go
 * of that image. Both buttons end in ShowInfo, but the main one first checks whether the shop is
 * still on and otherwise leaves the page.
 */
#include "ui/shop/SpecialEventShopView.h"

#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "progression/EventData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/products/EventShopData.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

REFLECT(SpecialEventShopView, Engine::UIBehaviour, FIELD(_button), FIELD(_infoButton), FIELD(_bg), FIELD(_colored),
        FIELD(_titleLabel), FIELD(_descriptionLabel))

namespace {

// Of several events the one that comes and goes with the shop, as another may be on beside it.
const EventData& EventOfShop() {
    const ScheduleConfig& schedule = ScheduleConfig::Instance();
    // An event belongs to the shop if its time bounds equal those of the current shop entry
    // exactly. If none does, the current event is taken, so callers still have to ask IsValid.
    for (const auto* entry : schedule.GetCurrentEntries<EventData>())
        if (ScheduleConfig::TimeBounds(*entry) == schedule.GetCurrentTimeBounds<EventShopData>())
            return static_cast<const EventData&>(*entry->schedulable);
    return *EventData::CurrentInstance();
}

} // namespace

void SpecialEventShopView::Awake() {
    _button->onClick.Add(this, &OnClick);
    _infoButton->onClick.Add(this, &ShowInfo);
}

void SpecialEventShopView::Load() {
    const EventShopData& shop = EventShopData::CurrentInstance();
    const Engine::Color color = shop.GeneralColor();
    // Each graphic keeps its own alpha, so a half-transparent one stays so in the shop's colour.
    for (Engine::Graphic* graphic : _colored)
        graphic->SetColor({color.r, color.g, color.b, graphic->GetColor().a});
    _titleLabel->SetText(TextsManager::GetText(shop.SubviewData().titleLocalizationKey));
    shop.SubviewData().descriptionParams.Apply(*_descriptionLabel);
    // The info button hides when there is no valid event to tell about.
    _infoButton->SetObjectActive(EventOfShop().IsValid());
    _bg->Load(shop.SubviewData().ImageReference());
}

void SpecialEventShopView::Unload() {
    _bg->Unload();
}

// The event may have ended under the player's finger.
void SpecialEventShopView::OnClick() {
    if (EventShopData::CurrentInstance().IsValid())
        ShowInfo();
    else
        UIManager::Instance()->LeaveEndedPage();
}

void SpecialEventShopView::ShowInfo() {
    if (const EventData& event = EventOfShop(); event.IsValid())
        event.TryToShowInfoMessage();
}

} // namespace Game::UI
