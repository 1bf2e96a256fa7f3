/*
 * Draws and operates the rows of the options menu. A table pairs each on/off row type with a
 * getter and a setter on LocalSettings, so a row shows its state and flips it through the same
 * entry; graphics presets, languages and the matchmaking string are handled beside it. The views
 * keep no copy of a setting: they read LocalSettings when a record is set, so a change shows only
 * once the lists are updated. A click therefore writes first and raises onClick afterwards.
 */
#include "ui/menu/OptionsRows.h"

#include "analytics/AnalyticsEvent.h"
#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "meta/MatchType.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <optional>

namespace Game::UI {

REFLECT(OptionsToggleScrollItemView::ItemData, Engine::NoBase, FIELD(type), FIELD(name), FIELD(language))
REFLECT(OptionsToggleScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_nameLabel), FIELD(_switch),
        FIELD(_switchOn), FIELD(_mark))
REFLECT(OptionsCategoryScrollItemView::ItemData, Engine::NoBase, FIELD(type), FIELD(name), FIELD(icon), FIELD(toggles))
REFLECT(OptionsCategoryScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_nameLabel),
        FIELD(_statusLabel), FIELD(_icon), FIELD(_chosen))

namespace {

using RowType = OptionsToggleScrollItemView::Type;
using Quality = GraphicsQualityManager;

// Get and Set for one flag of the haptics record, picked at compile time by a member pointer.
template <bool LocalSettings::HapticSettings::* Field>
struct Haptic {
    static bool Get(const LocalSettings& settings) { return settings.Haptics().*Field; }
    static void Set(LocalSettings& settings, bool value) {
        // The record is written back whole, so the copy has to start from the current one;
        // otherwise switching one flag would reset the others.
        LocalSettings::HapticSettings haptics = settings.Haptics();
        haptics.*Field = value;
        settings.SetHaptics(haptics);
    }
};

// For settings with a plain bool getter and setter. Both are template arguments, so each setting
// gets its own pair of static functions whose addresses fit the table below.
template <bool (LocalSettings::*Getter)() const, void (LocalSettings::*Setter)(bool)>
struct Flag {
    static bool Get(const LocalSettings& settings) { return (settings.*Getter)(); }
    static void Set(LocalSettings& settings, bool value) { (settings.*Setter)(value); }
};

// Reading goes through one getter that takes the kind, writing through a setter for each kind.
// IsZombie affects only Get, so it has to match the Setter passed beside it.
template <bool IsZombie, void (LocalSettings::*Setter)(bool)>
struct Blood {
    static bool Get(const LocalSettings& settings) { return settings.CanShowBlood(IsZombie); }
    static void Set(LocalSettings& settings, bool value) { (settings.*Setter)(value); }
};

// Shows the VSync mode as a switch: only EveryVBlank reads as on, and switching off writes
// EverySecondVBlank. On a 60 Hz display that allows 60 or 30 frames a second.
struct FullRate {
    static bool Get(const LocalSettings& settings) { return settings.VSyncMode() == Quality::VSyncMode::EveryVBlank; }
    static void Set(LocalSettings& settings, bool value) {
        settings.SetVSyncMode(value ? Quality::VSyncMode::EveryVBlank : Quality::VSyncMode::EverySecondVBlank);
        // Sent after the write, so the event carries the mode that the settings now report.
        Utils::AnalyticsEvent::Create("VSyncModeManualChange")
            .AddParams({{"value", Engine::EnumName(settings.VSyncMode())}})
            .Send();
        // Changing the rate also stores the preset in force as the user-defined one, even if the
        // player never picked a preset himself.
        settings.SetUserDefinedGraphicsQuality(settings.CurrentGraphicsQuality());
    }
};

// What is on or off.
struct Switch {
    RowType type;
    bool (*get)(const LocalSettings&);
    void (*set)(LocalSettings&, bool);
};
// Asks only for static Get and Set with these signatures, so a new kind of setting takes one
// struct and one entry in the table.
template <class Setting>
constexpr Switch Of(RowType type) {
    return {type, &Setting::Get, &Setting::Set};
}
using S = LocalSettings;
// A type listed here counts as a switch for drawing, clicking and the category summary alike. Any
// other type, such as GameVersion, shows none.
constexpr Switch switches[] = {
    Of<Flag<&S::IsSoundEnabled, &S::SetIsSoundEnabled>>(RowType::Sound),
    Of<Flag<&S::IsMusicEnabled, &S::SetIsMusicEnabled>>(RowType::Music),
    Of<FullRate>(RowType::GraphicsFPS),
    Of<Flag<&S::ShowInGameInterface, &S::SetShowInGameInterface>>(RowType::InGameInterface),
    Of<Flag<&S::ShowBulletTrace, &S::SetShowBulletTrace>>(RowType::BulletTrace),
    Of<Flag<&S::ShowMuzzleFlash, &S::SetShowMuzzleFlash>>(RowType::MuzzleFlash),
    Of<Blood<false, &S::SetCanShowHumanBlood>>(RowType::ShowHumanBlood),
    Of<Blood<true, &S::SetCanShowZombieBlood>>(RowType::ShowZombieBlood),
    Of<Flag<&S::FixedJoystick, &S::SetFixedJoystick>>(RowType::ControlsFixedJoystick),
    Of<Flag<&S::AlternativeCarControls, &S::SetAlternativeCarControls>>(RowType::ControlsAlternativeCarControls),
    Of<Haptic<&S::HapticSettings::UiHaptics>>(RowType::EnableUIHaptics),
    Of<Haptic<&S::HapticSettings::WeaponHaptics>>(RowType::EnableWeaponHaptics),
    Of<Haptic<&S::HapticSettings::ExplosionHaptics>>(RowType::EnableExplosionHaptics)};

// Null for whatever isn't on or off, which callers use as their test. The result points into the
// static table, so it stays valid.
const Switch* SwitchOf(RowType type) {
    const auto* found = std::ranges::find(switches, type, &Switch::type);
    return found == std::end(switches) ? nullptr : found;
}

// Empty for rows that aren't presets. An empty optional equals no preset value, so the comparisons
// below need no check of the type first: GraphicsHigh matches while High is in force, Sound never
// does.
std::optional<Quality::Preset> QualityOf(RowType type) {
    switch (type) {
    case RowType::GraphicsLow:
        return Quality::Preset::Low;
    case RowType::GraphicsMedium:
        return Quality::Preset::Medium;
    case RowType::GraphicsHigh:
        return Quality::Preset::High;
    case RowType::GraphicsVeryHigh:
        return Quality::Preset::Ultra;
    default:
        return {};
    }
}

// A language calls itself as its speakers do.
std::string NameOf(const OptionsToggleScrollItemView::ItemData& row) {
    // The row's own language is passed along, so the name doesn't depend on the language that is
    // set.
    return row.type == RowType::ChangeLanguage
               ? TextsManager::GetTextForced(TextsManager::GetLanguageNameKey(row.language), row.language)
               : TextsManager::GetText(row.name);
}

} // namespace

void OptionsToggleScrollItemView::Awake() {
    AbstractInfiniteScrollItemView::Awake();
    _button->onClick.Add(this, &OptionsToggleScrollItemView::OnClick);
}

// The record has to hold an ItemData. With sound on, a Sound row shows _switch, sets _switchOn
// active and hides the mark; a row for the current language hides the switch and shows the mark.
void OptionsToggleScrollItemView::OnDataSetWrapper(const ScrollRecord& record) {
    const auto& row = *record.As<const ItemData>();
    const LocalSettings& settings = LocalSettings::Instance();
    const Switch* onOff = SwitchOf(row.type);
    _nameLabel->SetText(Utils::StringUtils::ToUpper(NameOf(row)));
    _switch->SetActive(onOff);
    if (onOff)
        _switchOn->SetActive(onOff->get(settings), false, true);
    // Languages and presets share this mark. For a switch row both conditions are false.
    _mark->SetActive((row.type == Type::ChangeLanguage && settings.Language() == row.language) ||
                     QualityOf(row.type) == settings.CurrentGraphicsQuality());
}

// The kinds exclude each other and the table is asked first: a Sound row that reads true is set to
// false. A row of no handled kind, such as GameVersion, only raises onClick.
void OptionsToggleScrollItemView::OnClick() {
    const auto* row = Data().As<const ItemData>();
    if (!row)
        return;
    LocalSettings& settings = LocalSettings::Instance();
    if (const Switch* onOff = SwitchOf(row->type))
        onOff->set(settings, !onOff->get(settings));
    else if (const auto quality = QualityOf(row->type))
        ChangeGraphicsQuality(static_cast<int>(*quality));
    else if (row->type == Type::ChangeLanguage)
        settings.SetLanguage(row->language);
    else if (row->type == Type::EnterMatchmakingString)
        EnterMatchmakingString();
    // Comes after the write, so a listener that redraws reads the new value. For the matchmaking
    // string it doesn't depend on what is entered.
    onClick.Raise();
}

// preset is the number of a Quality::Preset; OnClick takes it from QualityOf.
void OptionsToggleScrollItemView::ChangeGraphicsQuality(int preset) {
    LocalSettings& settings = LocalSettings::Instance();
    const auto chosen = static_cast<Quality::Preset>(preset);
    // Has to precede the write, because valueOld is read from the settings; afterwards both values
    // would be the same.
    Utils::AnalyticsEvent::Create("GraphicsQualityManualChange")
        .AddParams({{"valueOld", Engine::EnumName(settings.UserDefinedGraphicsQuality())},
                    {"valueNew", Engine::EnumName(chosen)}})
        .Send();
    settings.SetUserDefinedGraphicsQuality(chosen);
}

void OptionsToggleScrollItemView::EnterMatchmakingString() {
    // The callback below keeps this reference, so the manager has to outlive the dialog.
    PopupMessageManager& popups = UIManager::Instance()->PopupMessages();
    popups.ShowDialogMessage({.message = TextsManager::GetText("dialog_message_enter_matchmaking_string"),
                              .confirm = {{.onEntered =
                                               [&popups](const std::string& code) {
                                                   // An empty code ends here with a message: the dialog
                                                   // isn't hidden by this callback and no match is
                                                   // started.
                                                   if (code.empty())
                                                       return popups.ShowEmptyInputFieldMessage();
                                                   popups.HideDialogMessage();
                                                   UIManager::Instance()->PlayButtonClick(Meta::MatchType::Custom,
                                                                                          code);
                                               }}},
                              .cancel = {{}},
                              .entry = {{.charsLimit = 50}}});
}

void OptionsCategoryScrollItemView::Awake() {
    AbstractInfiniteScrollItemView::Awake();
    // The view doesn't mark itself as chosen; the tab does that through SetChosen.
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void OptionsCategoryScrollItemView::SetChosen(bool isChosen) {
    _chosen->SetActive(isChosen);
}

// Uses the same table and helpers as the rows, so summary and rows agree. An Audio category with
// sound on and music off gets two lines, one enabled and one disabled; a Graphics category gets
// just the name of the current preset.
void OptionsCategoryScrollItemView::OnDataSetWrapper(const ScrollRecord& record) {
    const auto& category = *record.As<const ItemData>();
    const LocalSettings& settings = LocalSettings::Instance();
    _nameLabel->SetText(Utils::StringUtils::ToUpper(TextsManager::GetText(category.name)));
    _icon->SetSprite(category.icon);
    std::string status;
    // Breaks the line before every entry but the first, so the label has no blank line at either
    // end.
    const auto add = [&](const std::string& line) {
        status += (status.empty() ? "" : "\n") + line;
    };
    // What is on or off says so; of several, the chosen one is named.
    for (const auto& row : category.toggles) {
        // Switches outside Audio and Haptics add nothing, so a category made only of such rows has
        // an empty status.
        const Switch* onOff = SwitchOf(row.type);
        if ((row.type == RowType::ChangeLanguage && row.language == settings.Language()) ||
            QualityOf(row.type) == settings.CurrentGraphicsQuality())
            add(NameOf(row));
        else if (onOff && (category.type == Type::Audio || category.type == Type::Haptics))
            add(NameOf(row) + ": " +
                TextsManager::GetText(onOff->get(settings) ? "settings_enabled" : "settings_disabled"));
    }
    _statusLabel->SetText(Utils::StringUtils::ToUpper(status));
}

} // namespace Game::UI
