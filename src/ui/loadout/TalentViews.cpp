/*
 * Draws the nodes of a talent tree as list rows, each with its talents, price and lock state.
 * OnDataSet fills a row and hands each TalentView its talent. Presses depend on the lock: a locked
 * node is pressed as a whole by the row's button, a bought one by its talents, which report to the
 * row's onClick and then to the node's onTalentClick.
 */
#include "ui/loadout/TalentViews.h"

#include "content/heroes/TalentTreeData.h"
#include "content/look/UIConfig.h"
#include "core/text/Named.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

namespace Game::UI {

// The two labels may be absent, so SetData tests them before use.
REFLECT(TalentView, Engine::Component, FIELD(_button), FIELD(_icon), FIELD(_lockGroup), FIELD(_chosenGroup),
        FIELD(_talentNameLabel, Engine::MayBeMissing), FIELD(_talentDescLabel, Engine::MayBeMissing))
REFLECT(TalentsNodeScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_backgroundImage),
        FIELD(_border), FIELD(_talentViews), FIELD(_priceGroup), FIELD(_boughtGroup), FIELD(_priceLabel),
        FIELD(_arrowImage))

namespace {

// With the values that its author chose.
std::string Description(const TalentData& talent) {
    // The values of all modificators go into one list, in order. If the first shows only its value
    // 1 and the second its value 0, these fill the first and second place in the text.
    std::vector<std::string> values;
    for (std::size_t i = 0; i < talent.DescriptionModificators().size() && i < talent.Modificators().size(); ++i) {
        const std::vector<std::uint8_t>& shown = talent.DescriptionModificators()[i].values;
        for (std::size_t value = 0; value < shown.size(); ++value)
            if (shown[value])
                values.push_back(talent.Modificators()[i]->GetValueDescription(static_cast<int>(value), {}));
    }
    return values.empty() ? TextsManager::GetText(talent.Description())
                          : TextsManager::GetTextFormat(talent.Description(), values);
}

} // namespace

void TalentView::Awake() {
    _button->onClick.Add(this, [this] { onClick(); });
}

void TalentView::SetData(const TalentData* talent, bool isLocked, bool isChosen) {
    SetObjectActive(talent);
    if (!talent)
        return;
    _icon->Load(talent->spriteReference);
    _lockGroup->SetActive(isLocked);
    _chosenGroup->SetActive(isChosen);
    // Locked talents take no presses.
    _button->SetInteractable(!isLocked);
    _button->TargetGraphic()->raycastTarget = !isLocked; // whoever presses it means what is behind it
    if (_talentNameLabel)
        _talentNameLabel->SetText(TextsManager::GetText(talent->Name()));
    if (_talentDescLabel)
        _talentDescLabel->SetText(Description(*talent));
}

void TalentsNodeScrollItemView::OnInit() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
    // Data() is read at the press and not captured, so the click concerns the node that the row
    // holds then.
    for (std::size_t i = 0; i < _talentViews.size(); ++i)
        _talentViews[i]->onClick = [this, i] {
            onClick.Raise();
            Data()->onTalentClick(Data()->nodeId, static_cast<int>(i));
        };
}

void TalentsNodeScrollItemView::OnDataSet(TalentNodeData* data) {
    const Engine::Color color = UIConfig::Instance().GetRarityColorSet(data->node->Rarity()).color;
    // Views beyond the node's talents get null and hide: with 3 views and 2 talents, the third
    // disappears. A locked node has -1 chosen, which matches none.
    for (std::size_t i = 0; i < _talentViews.size(); ++i) {
        const int talent = static_cast<int>(i);
        _talentViews[i]->SetData(talent < data->node->TalentsCount() ? data->node->GetTalent(talent) : nullptr,
                                 data->isLocked, talent == data->chosenTalent);
    }
    // The rarity colour at 45 percent, fully opaque, so that the border stands out against it.
    _backgroundImage->SetColor({color.r * 0.45f, color.g * 0.45f, color.b * 0.45f, 1});
    _border->SetColor(color);
    _priceGroup->SetActive(data->isLocked);
    _boughtGroup->SetActive(!data->isLocked);
    const std::string price = Named(data->node->Name(), // so the question whether to buy it is understood
                                    UIConfig::FormatIntelCurrency(data->node->PriceInIntels(), data->node->Rarity()));
    // What still stands in the way of buying goes on a second, smaller line.
    _priceLabel->SetText(data->condition.empty() ? price
                                                 : Engine::Format("{0}\n<size=17>{1}</size>", price, data->condition));
    _button->SetEnabled(data->isLocked); // then it is pressed by its talents
    _arrowImage->SetActive(data->isLocked && !data->isLast);
}

} // namespace Game::UI
