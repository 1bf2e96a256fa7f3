/*
 * Builds the cheat panel from the configured data and opens and closes it. Awake creates all views
 * once, while the panel is hidden; each gets its label and command before it is first shown. A
 * click on the toggle then flips the panel and lets every view check anew whether its command is
 * available.
 */
#include "devtools/cheats/CheatsManager.h"

#include "core/util/SceneObjectUtils.h"
#include "devtools/cheats/CheatViews.h"
#include "devtools/cheats/CheatsData.h"
#include "engine/ui/UIText.h"

namespace Game::UI {

using Cheats::AbstractCheatData;
using Utils::SceneObjectUtils;

REFLECT(DebugInfoOverlay::CheatsManager, Engine::Component, FIELD(_cheatData), FIELD(_buttonTemplate),
        FIELD(_toggleTemplate), FIELD(_categoryViewTemplate), FIELD(_cheatsPanel), FIELD(_panel), FIELD(_cheatsToggle))

void DebugInfoOverlay::CheatsManager::Awake() {
    // Hidden before the views are made. In a visible panel their Awake could run during
    // Instantiate, before they have a command.
    _panel->SetActive(false);
    _cheatsToggle->onClick.Add(this, &CheatsManager::CheatsToggleClick);
    _cheatViews = CreateViews();
}

std::vector<AbstractCheatView*> DebugInfoOverlay::CheatsManager::CreateViews() {
    std::vector<AbstractCheatView*> views;
    // A description whose view type is unknown gives null and is left out.
    for (const auto& data : _cheatData->cheats)
        if (AbstractCheatView* view = data->IsMultiValuesCheat() ? CategoryView(*data) : CheatView(*data))
            views.push_back(view);
    return views;
}

AbstractCheatView* DebugInfoOverlay::CheatsManager::GetAbstractView(const AbstractCheatData& data) {
    switch (data.View()) {
    case AbstractCheatData::ViewType::Button:
        return &SceneObjectUtils::Instantiate(*_buttonTemplate, &_cheatsPanel->GetTransform());
    case AbstractCheatData::ViewType::Toggle: {
        CheatToggle& view = SceneObjectUtils::Instantiate(*_toggleTemplate, &_cheatsPanel->GetTransform());
        // The command is assigned later, in CheatView, so a change reported by the toggle at this
        // point sends nothing.
        view.SetIsOn(data.IsEnableToggle());
        return &view;
    }
    }
    return nullptr;
}

AbstractCheatView* DebugInfoOverlay::CheatsManager::CheatView(const AbstractCheatData& data) {
    AbstractCheatView* view = GetAbstractView(data);
    if (!view)
        return nullptr;
    view->Label()->SetText(data.Label());
    view->Cheat = data.CreateCheat();
    return view;
}

AbstractCheatView* DebugInfoOverlay::CheatsManager::CategoryView(const AbstractCheatData& data) {
    CheatCategoryView& view = SceneObjectUtils::Instantiate(*_categoryViewTemplate, &_cheatsPanel->GetTransform());
    // Needed before the view's Awake, which places the values panel beside this one.
    view.CheatsPanel = _cheatsPanel;
    view.Label()->SetText(data.Label());
    // This command belongs to the field for typed values; the buttons below get their own.
    view.Cheat = data.CreateCheat();
    // These buttons are not added to the views that get updated: they show and hide with the
    // values panel.
    for (const auto& [cheat, label] : data.CreateCheatList()) {
        CheatButton& button = SceneObjectUtils::Instantiate(*_buttonTemplate, &view.ValuesPanel()->GetTransform());
        button.Label()->SetText(label);
        button.Cheat = cheat;
    }
    return &view;
}

void DebugInfoOverlay::CheatsManager::CheatsToggleClick() {
    _panel->SetActive(!_panel->IsActiveSelf());
    // Done on closing, too, since it also shuts the values panels, which stand outside the panel
    // of commands.
    for (AbstractCheatView* view : _cheatViews)
        view->UpdateCheat();
}

} // namespace Game::UI
