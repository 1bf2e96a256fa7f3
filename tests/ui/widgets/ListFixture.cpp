/*
 * Sets up a scroll view, its list and an item template, and gives tests the means to move the list
 * and read what it shows. The constructor wires the parts but leaves the list asleep, so a test
 * can set more fields before WakeList; after that come data, then Run or ScrollBy, then Shown or
 * PlaceOf.
 */
#include "ui/widgets/ListFixture.h"

using Engine::Vector2;
using Game::UI::AbstractInfiniteScrollItemView;

REFLECT(EntryView, AbstractInfiniteScrollItemView)

ListFixture::ListFixture() {
    // With the upper left corner as pivot, the place (-250, 250) below centres the 500 x 500 view,
    // and PlaceOf can measure from that corner.
    for (Engine::RectTransform* corner : {&scroll.GetRectTransform(), &list.GetRectTransform()})
        corner->SetPivot({0, 1});
    scroll.GetRectTransform().SetAnchoredPosition({-250, 250});
    scroll.GetSceneObject().AddComponent<Engine::Graphic>();
    scroll.content = &list.GetRectTransform();

    itemTemplate.GetRectTransform().SetAnchors({0, 1}, {0, 1});
    SetField(itemTemplate, "_canvas", &itemTemplate.GetSceneObject().AddComponent<Engine::Canvas>());
    itemTemplate.GetSceneObject().AddComponent<Engine::GraphicRaycaster>();
    itemTemplate.GetSceneObject().AddComponent<Engine::Graphic>();
    SetField(list, "_scrollRect", static_cast<Engine::ScrollRect*>(&scroll));
    SetField(list, "_itemViewTemplate", static_cast<AbstractInfiniteScrollItemView*>(&itemTemplate));
}

void ListFixture::WakeList(bool isHorizontal) {
    // The direction is settled before the list wakes.
    scroll.horizontal = isHorizontal;
    scroll.vertical = !isHorizontal;
    Wake(list);
}

void ListFixture::Run(float seconds) {
    // The small tolerance keeps a rounding remainder from adding a step. A time shorter than a
    // step still makes one, which Frame() relies on.
    for (float left = seconds; left > 1e-5f; left -= Engine::World::FixedDeltaTime) {
        world.Step();
        list.UpdateContent();
    }
}

std::vector<int> ListFixture::Shown() const {
    std::vector<std::pair<int, int>> shown;
    for (const AbstractInfiniteScrollItemView* item : list.Items())
        if (item->CanvasEnabled())
            shown.emplace_back(item->DataIndex, item->Data().As<const Entry>()->number);
    // The list's items needn't be in data order, so they are sorted by index first.
    std::ranges::sort(shown);
    std::vector<int> numbers;
    for (const auto& [index, number] : shown)
        numbers.push_back(number);
    return numbers;
}

Vector2 ListFixture::PlaceOf(int dataIndex) const {
    // The record must have a view at the moment. Places below the corner have a negative y.
    const Engine::Vector3 place = scroll.GetTransform().InverseTransformPoint(ViewOf(dataIndex).WorldPosition());
    return {place.x, place.y};
}

void ListFixture::ScrollBy(float distance) {
    Engine::RectTransform& content = list.GetRectTransform();
    content.SetAnchoredPosition(content.AnchoredPosition() +
                                (scroll.vertical ? Vector2{0, distance} : Vector2{-distance, 0}));
    list.UpdateContent();
}
