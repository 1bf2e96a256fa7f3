#include "ui/framework/CountryPicker.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>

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

void CountryPicker::Open(std::string_view chosenCode) {
    _countries = CountryCodes::Instance().GetCountryData(chosenCode);
    SetObjectActive(true);
    _countryListContent->SetData(_countries);
    const auto chosen = std::ranges::find_if(_countries, &CountryData::isLocal);
    if (chosen != _countries.end())
        _countryListContent->ScrollTo(static_cast<int>(chosen - _countries.begin()), true, true, true);
}

void CountryPicker::Update() {
    _countryListContent->UpdateContent();
}

void CountryPicker::OnItemClick(int dataIndex, int) {
    if (UIManager::Instance()->IsBusy())
        return;
    const CountryData country = _countries[dataIndex];
    Close();
    if (!country.isLocal)
        onSelect.Raise(country.countryCode);
}

} // namespace Game::UI
