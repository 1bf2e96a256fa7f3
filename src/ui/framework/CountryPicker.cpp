/*
 * Shows the countries as a scrolling list and reports the one that the player clicks. Open fetches
 * the records and scrolls to the chosen one; from then on Update refreshes the list each frame and
 * turns key presses into a place to scroll to. Letters typed in quick succession build up a
 * prefix, which is kept between frames along with the time when it expires. A click closes the
 * panel before listeners hear of it.
 */
#include "ui/framework/CountryPicker.h"

#include "core/text/StringUtils.h"
#include "engine/input/Input.h"
#include "engine/input/InputMapper.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(CountrySelectionElement, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_countryNameLabel),
        FIELD(_countryImage), FIELD(_checkmark))
REFLECT(CountryPicker, Engine::Component, FIELD(_countryListContent), FIELD(_hideButton))

void CountrySelectionElement::OnInit() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void CountrySelectionElement::OnDataSet(const CountryData* data) {
    GetSceneObject().name = data->countryCode;
    _countryNameLabel->SetText(data->name);
    _countryImage->SetSprite(data->flag);
    _checkmark->SetActive(data->isLocal);
    _button->isDefault = data->isLocal; // also near an end of the list, where it isn't in the middle
}

void CountryPicker::Awake() {
    _hideButton->onClick.Add(this, &CountryPicker::Close);
    _countryListContent->onClick.Add(this, &CountryPicker::OnItemClick);
    UIManager::Instance()->OnScreenChangeStart.Add(this, &CountryPicker::Close);
}

void CountryPicker::Open(std::string_view chosenCode, bool isAskedFor) {
    _isAskedFor = isAskedFor;
    _countries = CountryCodes::Instance().GetCountryData(chosenCode);
    SetObjectActive(true);
    _countryListContent->SetData(_countries);
    // The record flagged isLocal counts as the chosen one here. Without such a record no scrolling
    // is asked for.
    const auto chosen = std::ranges::find_if(_countries, &CountryData::isLocal);
    if (chosen != _countries.end())
        _countryListContent->ScrollTo(static_cast<int>(chosen - _countries.begin()), true, true, true);
}

// Home and End win over the page keys, and those over letters. A page step stops at the ends: from
// 3 with a page of 5, PageUp gives 0. The list must not be empty, or the clamp would get an upper
// bound of -1; Update sees to that by returning early when no record is seen.
int CountryPicker::FindByKey(int from, int page) {
    using Engine::Input, Engine::Key;
    const int count = static_cast<int>(_countries.size());
    if (Input::GetKeyDown(Key::Home) || Input::GetKeyDown(Key::End))
        return Input::GetKeyDown(Key::Home) ? 0 : count - 1;
    if (Input::GetKeyDown(Key::PageUp) || Input::GetKeyDown(Key::PageDown))
        return std::clamp(from + (Input::GetKeyDown(Key::PageUp) ? -page : page), 0, count - 1);
    const auto pressed = Engine::InputMapper::FirstPressed(Engine::ControllerType::Keyboard);
    if (!pressed)
        return -1;
    const std::string letter = Utils::StringUtils::ToUpper(Engine::InputMapper::PrintedName(pressed->element));
    constexpr double pause = 1; // seconds
    const double now = Engine::Time::UnscaledTime();
    // The deadline moves on with each key, so the pause counts from the last one and not from the
    // first.
    if (std::exchange(_typedUntil, now + pause) < now)
        _typed.clear();
    _typed += letter;
    // The search begins at the current place itself, so a longer prefix may stay there: on Chad,
    // reached with C, a following H still fits. A lone letter is left to the search below, which
    // moves on.
    if (const int found = FindByLetters(from - 1); found >= 0 && _typed != letter)
        return found;
    _typed = letter; // the same one again leads on
    return FindByLetters(from);
}

// The next one after that place.
int CountryPicker::FindByLetters(int from) const {
    const int count = static_cast<int>(_countries.size());
    // Wraps round the end and tries the starting place last. With 5 countries and from = 3 the
    // order is 4, 0, 1, 2, 3; from = -1 begins at 0.
    for (int i = 1; i <= count; ++i)
        if (const int next = (from + i) % count; _countries[next].name.starts_with(_typed))
            return next;
    return -1;
}

// Passes the wheel on to the list's own scroll area, so that it also turns while the pointer is
// beside it.
void CountryPicker::OnScroll(Engine::PointerEventData& pointer) {
    _countryListContent->GetSceneObject().GetComponentInParent<Engine::ScrollRect>()->OnScroll(pointer);
}

void CountryPicker::Update() {
    _countryListContent->UpdateContent();
    std::vector<int> seen;
    for (int i = 0; i < _countryListContent->DataCount(); ++i)
        if (_countryListContent->IsSeen(i))
            seen.push_back(i);
    if (seen.empty())
        return;
    // Keys count from the middle one of the seen records, unless an item is framed, which then
    // takes precedence.
    int from = seen[seen.size() / 2];
    for (const InfiniteScrollContent::ItemView* view : _countryListContent->Items())
        if (Engine::EventSystem::IsFramedIn(view->GetTransform()))
            from = view->DataIndex;
    // A page is one less than what is seen, so one record of the old page remains in view after a
    // step.
    const int found = FindByKey(from, static_cast<int>(seen.size()) - 1);
    if (found < 0)
        return;
    _countryListContent->ScrollTo(found, true, true, true);
    // The list is brought up to date at once, because the view of the found record is used right
    // below.
    _countryListContent->FullUpdate(0, false, false);
    if (!Engine::EventSystem::IsPointing())
        _countryListContent->GetViewByDataIndex(found)
            ->GetSceneObject()
            .GetComponentInChildren<Engine::Selectable>()
            ->Select();
}

void CountryPicker::OnItemClick(int dataIndex, int) {
    if (UIManager::Instance()->IsBusy())
        return;
    // A copy, since a listener may call Open, which replaces _countries. Closing comes before the
    // event for the same reason: the other way round it would shut a panel that was just opened
    // again.
    const CountryData country = _countries[dataIndex];
    Close();
    if (!country.isLocal)
        onSelect.Raise(country.countryCode);
}

} // namespace Game::UI
