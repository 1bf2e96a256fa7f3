#pragma once

#include "content/CountryCodes.h"
#include "engine/ui/EventSystem.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <vector>

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class InfiniteScrollContent;

class CountrySelectionElement : public InfiniteScrollItemView<const CountryData> {
    REFLECTED(CountrySelectionElement)

public:
    void OnInit() override;

protected:
    void OnDataSet(const CountryData* data) override;

private:
    Engine::Button* _button = nullptr;
    Engine::UIText* _countryNameLabel = nullptr;
    Engine::UIImage* _countryImage = nullptr;
    Engine::SceneObject* _checkmark = nullptr;
};

// A panel with all countries to choose one. It closes with the choice, or without one when the player presses beside
// it or goes elsewhere.
class CountryPicker : public Engine::Component, public Engine::IScrollHandler {
    REFLECTED(CountryPicker)

public:
    // Whoever didn't ask for it may also turn the page with which it came.
    void Open(std::string_view chosenCode, bool isAskedFor = true);
    bool IsAskedFor() const { return _isAskedFor; }
    void Close() { SetObjectActive(false); }

    void Awake() override;
    void Update() override;
    void OnScroll(Engine::PointerEventData& pointer) override; // beside the list

    Engine::Event<const std::string&> onSelect; // the code of another country than the chosen one

private:
    // Where the key leads that was just pressed; -1 for none.
    int FindByKey(int from, int page);
    int FindByLetters(int from) const;
    void OnItemClick(int dataIndex, int itemIndex);

    InfiniteScrollContent* _countryListContent = nullptr;
    Engine::Button* _hideButton = nullptr;

    bool _isAskedFor = true;
    std::vector<CountryData> _countries;
    std::string _typed;     // the first letters of a name
    double _typedUntil = 0; // from then on the next letter begins anew
};

} // namespace Game::UI
