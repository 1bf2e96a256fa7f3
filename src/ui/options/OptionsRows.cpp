/*
 * Fills and drives two kinds of list items in the options: the categories and the rows that belong
 * to them. The type in a row's data decides what it shows and what a tap does; the tables of
 * switches and commands map types to plain functions, and the remaining types are handled in
 * OnClick itself. OnDataSetWrapper paints an item from the settings as they are at that moment, so
 * a change shows once the data is set again. A category collects its rows in RowsOf and sums up
 * their state in StatusOf.
 */
#include "ui/options/OptionsRows.h"

#include "account/Account.h"
#include "characters/input/MappedInputManager.h"
#include "config/settings/VersionsConfig.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/LocalSwitch.h"
#include "core/startup/LaunchParams.h"
#include "core/text/Named.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/device/Device.h"
#include "engine/graphics/Sprite.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "guide/Operation.h"
#include "session/RegionPrioritiesConfig.h"
#include "ui/battle/SpectatorManager.h"
#include "ui/framework/UIManager.h"
#include "ui/options/OptionsActions.h"
#include "ui/options/OptionsScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/DeleteAccountPopup.h"
#include "ui/social/MergeAccount.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/TumblerSwitch.h"
#include "weapons/HapticsConfig.h"

#include <algorithm>
#include <optional>

namespace Game::UI {

// Fields are listed here by name, so a member that is renamed in its class has to be renamed here
// too.
REFLECT(OptionsToggleScrollItemView::Setting, Engine::NoBase, FIELD(name))
REFLECT(OptionsToggleScrollItemView::ItemData, Engine::NoBase, FIELD(type), FIELD(name), FIELD(setting),
        FIELD(nameIcon), FIELD(offlineOnly), FIELD(phonesOnly), FIELD(developersOnly), FIELD(language))
REFLECT(OptionsToggleScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_nameLabel),
        FIELD(_tumblerSwitch), FIELD(_mark), FIELD(_signOut), FIELD(_glow))
REFLECT(OptionsCategoryScrollItemView::ItemData, Engine::NoBase, FIELD(type), FIELD(name), FIELD(icon), FIELD(toggles))
REFLECT(OptionsCategoryScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_nameLabel),
        FIELD(_statusLabel), FIELD(_icon), FIELD(_chosen), FIELD(_gamepadNotConnectedLabel), FIELD(_extraToggles),
        FIELD(_musicToggle), FIELD(_soundToggle))

namespace {

using RowType = OptionsToggleScrollItemView::Type;
using Quality = GraphicsQualityManager;

// Gives one member of the haptic settings the Get and Set that a Switch needs. Set changes a copy
// of the whole struct and writes it back, so the other members keep their values. Whether haptics
// were off is read before the change: a second kind switched on while haptics already count as
// enabled gives no pulse.
template <bool LocalSettings::HapticSettings::* Field>
struct Haptic {
    static bool Get(const LocalSettings& settings) { return settings.Haptics().*Field; }
    static void Set(LocalSettings& settings, bool value) {
        LocalSettings::HapticSettings haptics = settings.Haptics();
        const bool wasOff = !haptics.HapticsEnabled();
        haptics.*Field = value;
        settings.SetHaptics(haptics);
        if (wasOff && value) // the player feels what he has switched on
            StandaloneHaptics::Haptic(HapticEffect::Success);
    }
};

// Wraps a getter and a setter of LocalSettings in static functions. Since both are template
// arguments, the result needs no object and fits the plain function pointers of Switch.
template <bool (LocalSettings::*Getter)() const, void (LocalSettings::*Setter)(bool)>
struct Flag {
    static bool Get(const LocalSettings& settings) { return (settings.*Getter)(); }
    static void Set(LocalSettings& settings, bool value) { (settings.*Setter)(value); }
};

// Like Flag, but for a getter that takes an argument. The rows Blood and ShowHumanBlood both read
// CanShowBlood(false) and differ in the setter they write through.
template <bool IsZombie, void (LocalSettings::*Setter)(bool)>
struct Blood {
    static bool Get(const LocalSettings& settings) { return settings.CanShowBlood(IsZombie); }
    static void Set(LocalSettings& settings, bool value) { (settings.*Setter)(value); }
};

// On means a new frame at every refresh of the screen, off at every second one: at 60 Hz that is
// 60 or 30 frames a second. Any other mode reads as off. The change goes through the quality
// manager, so the settings passed in aren't used.
struct FullRate {
    static bool Get(const LocalSettings& settings) { return settings.VSyncMode() == Quality::VSyncMode::EveryVBlank; }
    static void Set(LocalSettings&, bool value) {
        Quality::Instance().ChangeVSyncMode(value ? Quality::VSyncMode::EveryVBlank
                                                  : Quality::VSyncMode::EverySecondVBlank);
    }
};

// Reads the state from the display itself and not from the settings. While the quality manager is
// busy a tap is dropped, not queued.
struct Fullscreen {
    static bool Get(const LocalSettings&) { return Engine::Display::Current().isFullscreen; }
    static void Set(LocalSettings&, bool value) {
        if (!Quality::Instance().IsBusy())
            Quality::ChangeFullscreenMode(value);
    }
};

// What is on or off and has more to it than a LocalSwitch.
struct Switch {
    RowType type;
    bool (*get)(const LocalSettings&);
    void (*set)(LocalSettings&, bool);
};
// Takes the addresses of Get and Set, so a type serves as a Setting if it has both as static
// functions with these signatures.
template <class Setting>
constexpr Switch Of(RowType type) {
    return {type, &Setting::Get, &Setting::Set};
}
using S = LocalSettings;
// Searched by type from the front, so the order is free, but a type should stand here once: a
// second entry would not be reached.
constexpr Switch switches[] = {
    Of<Flag<&S::IsSoundEnabled, &S::SetIsSoundEnabled>>(RowType::Sound),
    Of<Flag<&S::IsMusicEnabled, &S::SetIsMusicEnabled>>(RowType::Music),
    Of<FullRate>(RowType::GraphicsFPS),
    Of<Fullscreen>(RowType::ResolutionFullscreenMode),
    Of<Flag<&S::TestMode, &S::SetTestMode>>(RowType::TestMode),
    Of<Flag<&S::ShouldApplyDataPatch, &S::SetShouldApplyDataPatch>>(RowType::DataPatchApplication),
    Of<Blood<false, &S::SetShowBlood>>(RowType::Blood),
    Of<Blood<false, &S::SetCanShowHumanBlood>>(RowType::ShowHumanBlood),
    Of<Blood<true, &S::SetCanShowZombieBlood>>(RowType::ShowZombieBlood),
    Of<Haptic<&S::HapticSettings::UiHaptics>>(RowType::EnableUIHaptics),
    Of<Haptic<&S::HapticSettings::WeaponHaptics>>(RowType::EnableWeaponHaptics),
    Of<Haptic<&S::HapticSettings::ExplosionHaptics>>(RowType::EnableExplosionHaptics)};

// Nothing for a row that isn't on or off.
std::optional<bool> IsOn(const OptionsToggleScrollItemView::ItemData& row) {
    // A LocalSwitch named in the data goes before the table. Turn has to look in the same order,
    // or a row would show one setting and change another.
    if (const LocalSwitch* setting = LocalSwitch::Find(row.setting.name))
        return setting->IsOn();
    const auto* found = std::ranges::find(switches, row.type, &Switch::type);
    return found == std::end(switches) ? std::nullopt : std::optional(found->get(LocalSettings::Instance()));
}

// To be called for a row for which IsOn gives a value. For other rows the search ends past the
// table, and what it finds there must not be used.
void Turn(const OptionsToggleScrollItemView::ItemData& row, bool isOn) {
    if (const LocalSwitch* setting = LocalSwitch::Find(row.setting.name))
        setting->Set(isOn);
    else
        std::ranges::find(switches, row.type, &Switch::type)->set(LocalSettings::Instance(), isOn);
}

// Leads to a page of its own.
template <class Tab>
void OpenTab() {
    // The screen is asked for the index by the type of the tab, so commands don't depend on the
    // order of the tabs.
    UIManager& manager = *UIManager::Instance();
    manager.ActivateOptionsScreen(manager.GetScreenInstance<OptionsScreen>()->GetTabIndex<Tab>());
}

// One of music and sound is enough to open the page. With both off there is nothing to set, so a
// message says so instead.
void OpenVolumes() {
    const LocalSettings& settings = LocalSettings::Instance();
    if (settings.IsMusicEnabled() || settings.IsSoundEnabled())
        OpenTab<VolumeSettingsTab>();
    else
        Say("dialog_message_volume_configuration_config_locked")();
}

struct Command {
    RowType type;
    void (*run)();
};
// What a tap runs when it does nothing but call a function without arguments. Rows that need their
// own data, such as a language or a region, can't stand here and are handled in OnClick. Google
// Play and Game Center share one action, since both are the account of the platform.
constexpr Command commands[] = {{RowType::ClearLocalPrefs, &OptionsActions::ClearLocalPrefs},
                                {RowType::GameVersion, &OptionsActions::ShowGameVersion},
                                {RowType::LaunchTest, &OptionsActions::LaunchTests},
                                {RowType::RedeemPromoCode, &OptionsActions::RedeemPromoCode},
                                {RowType::SocialGooglePlay, &OptionsActions::ChangeSocialAccount},
                                {RowType::SocialGameCenter, &OptionsActions::ChangeSocialAccount},
                                {RowType::SocialAppleId, &OptionsActions::ChangeAppleAccount},
                                {RowType::SocialVostrelinId, &OptionsActions::ChangeEmailAccount},
                                {RowType::SocialDeleteAccount, &DeleteAccountPopup::Open},
                                {RowType::WhoPlays, &WhoPlaysMessage::Open},
                                {RowType::EnterMatchmakingString, &OptionsActions::EnterMatchmakingString},
                                {RowType::TournamentLobby, &OptionsActions::EnterTournamentString},
                                {RowType::SpectatorMode, &SpectatorManager::EnterSpectatorMode},
                                {RowType::ControlsSensitivity, &OpenTab<SensitivityScreenTab>},
                                {RowType::ControlsLayout, &OpenTab<UILayoutScreenTab>},
                                {RowType::ControlsMapping, &OpenTab<ControlMappingScreenTab>},
                                {RowType::ControlsGamepadLayout, &OpenTab<GamepadLayoutScreenTab>},
                                {RowType::ButtonHintsOpacity, &OpenTab<ButtonHintsOpacityTab>},
                                {RowType::SoundAndMusicConfiguration, &OpenVolumes}};

// Empty for rows that don't stand for a preset, so that IsMarked and OnClick can ask it about any
// row.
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

bool IsChosenByHand(const std::string& region) {
    const Account& account = Account::Instance();
    return std::ranges::count(account.ManualPriorityRegions(), region) > 0;
}

// A region without data is shown by its raw name, so the label isn't left blank.
std::string NameOfRegion(const std::string& region) {
    const auto* data = RegionPrioritiesConfig::Instance().GetRegionData(region);
    return data ? TextsManager::GetText(data->localizationName) : region;
}

std::string FramesPerSecond(int rate) {
    return TextsManager::GetTextFormat("{0}FPS", rate);
}

std::string SizeOf(const Engine::DisplayMode& mode) {
    return Engine::Format("{0} x {1}", mode.width, mode.height);
}

// Both platform accounts are stored as the one type Social, so on a linked device this is true for
// the Google Play row as well as for the Game Center row. IsAvailable tells which of them belongs
// to the platform.
bool IsSignedIn(RowType account) {
    using enum LocalSettings::AuthenticationType;
    switch (account) {
    case RowType::SocialGooglePlay:
    case RowType::SocialGameCenter:
        return OptionsActions::IsLinked(Social);
    case RowType::SocialAppleId:
        return OptionsActions::IsLinked(AppleId);
    case RowType::SocialVostrelinId:
        return OptionsActions::IsLinked(VostrelinId);
    default:
        return false;
    }
}

// A language calls itself as its speakers do.
std::string NameOf(const OptionsToggleScrollItemView::ItemData& row) {
    using Utils::StringUtils;
    switch (row.type) {
    case RowType::ChangeLanguage:
        // The language goes to ToUpper as well, because capitals depend on it: in Turkish the
        // capital of i has a dot.
        return StringUtils::ToUpper(
            TextsManager::GetTextForced(TextsManager::GetLanguageNameKey(row.language), row.language), row.language);
    case RowType::SelectRegion:
        return NameOfRegion(row.name);
    case RowType::ResolutionChange:
        return SizeOf(row.resolution);
    // Here the name is the key of a text, while for a region it is the region's own name and for a
    // resolution it isn't used.
    default:
        return StringUtils::ToUpper(TextsManager::GetText(row.name));
    }
}

} // namespace

// The name is kept in either case; the result tells whether a LocalSwitch of that name exists.
bool OptionsToggleScrollItemView::Setting::ReadText(std::string_view text) {
    name = text;
    return LocalSwitch::Find(name);
}

bool OptionsToggleScrollItemView::IsAvailable(const ItemData& row) {
    const bool isDesktop = Engine::Device::Info().platform == Engine::Platform::Desktop;
    // Marks in the data rule a row out before its type is looked at. Example: a row with
    // phonesOnly is gone on the desktop, whatever its type says below.
    if ((row.offlineOnly && !LaunchParams::WithoutMeta()) || (row.developersOnly && LaunchParams::ReleaseVersion) ||
        (row.phonesOnly && isDesktop))
        return false;
    switch (row.type) {
    case Type::ControlsGamepadLayout:
        return MappedInputManager::Instance()->IsGamepadConnected();
    case Type::ControlsMapping:
    case Type::ButtonHintsOpacity: // fingers have neither
        return isDesktop || MappedInputManager::Instance()->IsGamepadConnected();
    case Type::SocialGooglePlay:
        return Engine::Device::Info().platform == Engine::Platform::Android;
    case Type::SocialGameCenter:
    case Type::SocialAppleId:
        return Engine::Device::Info().platform == Engine::Platform::IPhone;
    case Type::WhoPlays:
        return LaunchParams::WithoutMeta() || WhoPlaysMessage::IsPossible();
    default:
        return true;
    }
}

// Tells which of several rows is the current one. The tests can stand in one expression because
// each fails for rows of another kind; an empty QualityOf equals no preset.
bool OptionsToggleScrollItemView::IsMarked(const ItemData& row) {
    const LocalSettings& settings = LocalSettings::Instance();
    const Engine::DeviceInfo& device = Engine::Device::Info();
    return (row.type == Type::ChangeLanguage && settings.Language() == row.language) ||
           (row.type == Type::ResolutionChange && row.resolution.width == device.screenWidth &&
            row.resolution.height == device.screenHeight) ||
           IsSignedIn(row.type) || QualityOf(row.type) == settings.CurrentGraphicsQuality();
}

void OptionsToggleScrollItemView::OnInit() {
    _button->onClick.Add(this, &OptionsToggleScrollItemView::OnClick);
}

void OptionsToggleScrollItemView::EnableGlow() {
    _glow->Show();
}

// Hidden at once, as a fade on a disabled canvas would not be seen.
void OptionsToggleScrollItemView::OnCanvasDisabled() {
    _glow->Hide(Fade::None);
}

// Sets each part on or off explicitly, so that nothing stays behind from a record shown here
// before.
void OptionsToggleScrollItemView::OnDataSetWrapper(const ScrollRecord& record) {
    const auto& row = *record.As<const ItemData>();
    const bool isRegion = row.type == Type::SelectRegion;
    const bool isManual = Account::Instance().UseManualMatchmakingRegions();
    const std::optional<bool> onOff = IsOn(row);
    // Here onOff asks whether the row has a state at all, not whether it is on. The mode of the
    // regions, and a region in manual mode, have a switch too, but their state lies with the
    // account and so IsOn doesn't know it.
    const bool hasSwitch = onOff || row.type == Type::ManualRegionSelection || (isRegion && isManual);
    // Stays empty for rows without a colour of their own: the label then turns white, and the
    // switch is told that there is none.
    std::optional<Engine::Color> color;
    if (isRegion) {
        const RegionPrioritiesConfig& regions = RegionPrioritiesConfig::Instance();
        if (const auto* region = regions.GetRegionData(row.name))
            color = regions.GetRegionPriorityColor(region->priority);
    } else if (row.type == Type::SocialDeleteAccount) {
        color = UIConfig::Instance().redColor;
    }
    _button->SetInteractable(!isRegion || isManual); // else it only tells how near that region is
    const bool hasTwoLabels = row.type == Type::GraphicsFPS;
    // The switch carries the name itself, so the label would repeat it. The frame rate is the
    // exception: its switch shows two rates, and the label has to say what they are.
    _nameLabel->SetObjectActive(!hasSwitch || hasTwoLabels);
    _nameLabel->SetText(NameOf(row));
    _nameLabel->SetColor(color.value_or(Engine::Color::White()));
    _tumblerSwitch->SetActive(hasSwitch);
    _mark->SetActive(IsMarked(row));
    _signOut->SetActive(IsSignedIn(row.type));
    if (!hasSwitch)
        return;
    // Reached by three kinds of rows: those with a state from IsOn, single regions, and the mode
    // itself. Example: in manual mode with one region chosen, that region's row is on, the other
    // regions are off, and the mode's row is on.
    const bool isOn = onOff ? *onOff : isRegion ? IsChosenByHand(row.name) : isManual;
    if (hasTwoLabels)
        _tumblerSwitch->SetData({FramesPerSecond(Quality::GetMinFPS()), FramesPerSecond(Quality::GetMaxFPS())}, isOn);
    else
        _tumblerSwitch->SetData({NameOf(row)}, isOn, color, row.nameIcon);
}

// Tries the kinds of rows in turn and takes the first that fits. IsOn comes first, which also
// makes sure that Turn finds its setting. The new value is the opposite of what the switch shows.
void OptionsToggleScrollItemView::OnClick() {
    const auto* found = Data().As<const ItemData>();
    if (!found)
        return;
    const ItemData row = *found; // the list may be filled anew meanwhile
    if (IsOn(row))
        Turn(row, !_tumblerSwitch->IsSwitchOn);
    else if (const auto quality = QualityOf(row.type))
        Quality::Instance().ChangeGraphicsQuality(*quality);
    else if (const auto* command = std::ranges::find(commands, row.type, &Command::type); command != std::end(commands))
        command->run();
    else if (row.type == Type::ChangeLanguage)
        OptionsActions::ChangeLanguage(row.language);
    else if (row.type == Type::ManualRegionSelection)
        OptionsActions::ChangeRegionMode();
    else if (row.type == Type::SelectRegion)
        OptionsActions::ToggleRegion(row.name);
    else if (row.type == Type::ResolutionChange && !Quality::Instance().IsBusy())
        Quality::Instance().ChangeResolution(row.resolution);
    // Raised after the action, and also when the row did nothing, for instance when a resolution
    // was tapped while the quality manager was busy.
    onClick.Raise();
}

// Leaves out whole categories: those that need the server when playing without it, the resolution
// on phones, and notifications everywhere.
bool OptionsCategoryScrollItemView::IsAvailable(const ItemData& category) {
    switch (category.type) {
    case Type::None: // matches by a code
    case Type::Social:
        return !LaunchParams::WithoutMeta();
    case Type::Resolution:
        return Engine::Device::Info().platform == Engine::Platform::Desktop;
    default:
        return category.type != Type::Notification;
    }
}

// The rows from the data come first, in their order and without those that don't apply here.
// Regions and resolutions follow, built on the spot because their number isn't known to the data.
std::vector<OptionsToggleScrollItemView::ItemData> OptionsCategoryScrollItemView::RowsOf(const ItemData& category) {
    std::vector<OptionsToggleScrollItemView::ItemData> rows;
    std::ranges::copy_if(category.toggles, std::back_inserter(rows), &OptionsToggleScrollItemView::IsAvailable);
    if (category.type == Type::Region)
        for (const auto* region : RegionPrioritiesConfig::Instance().Ordered())
            rows.push_back({.type = RowType::SelectRegion, .name = region->name});
    if (category.type == Type::Resolution)
        for (const Engine::DisplayMode& mode : Quality::GetResolutionList())
            rows.push_back({.type = RowType::ResolutionChange, .resolution = mode});
    return rows;
}

void OptionsCategoryScrollItemView::OnInit() {
    _button->onClick.Add(this, [this] {
        constexpr double pause = 0.4; // seconds
        // Unscaled time runs on even when the game is paused or slowed. Example: after a press at
        // 10.0 one at 10.3 is ignored and doesn't prolong the pause, and one at 10.4 counts again.
        const double now = Engine::Time::UnscaledTime();
        if (now < _nextPressTime)
            return;
        _nextPressTime = now + pause;
        onClick.Raise();
    });
}

void OptionsCategoryScrollItemView::SetChosen(bool isChosen) {
    _chosen->SetActive(isChosen);
    // Presumably nothing else marks the button, so it has to follow the choice in both directions.
    _button->isDefault = isChosen;
}

namespace {

std::string OnOrOff(const OptionsToggleScrollItemView::ItemData& row) {
    const bool isOn = IsOn(row).value_or(false);
    return Named(NameOf(row), TextsManager::GetText(isOn ? "settings_enabled" : "settings_disabled"));
}

// One line for automatic mode, otherwise the names of the chosen regions. With none chosen the
// text is empty.
std::string ChosenRegions() {
    const Account& account = Account::Instance();
    if (!account.UseManualMatchmakingRegions())
        return TextsManager::GetText("settings_region_automatic");
    constexpr int most = 3;
    std::string text;
    int count = 0;
    // The counter moves for chosen regions alone, since the left side is tested first. Example:
    // with five chosen, the first three in the order of the list are named and the other two left
    // out.
    for (const auto* region : RegionPrioritiesConfig::Instance().Ordered())
        if (IsChosenByHand(region->name) && count++ < most)
            text += (text.empty() ? "" : "\n") + NameOfRegion(region->name);
    return text;
}

// How it is set: what is on or off says so, and of several the chosen one is named.
std::string StatusOf(const OptionsCategoryScrollItemView::ItemData& category) {
    using Type = OptionsCategoryScrollItemView::Type;
    const LocalSettings& settings = LocalSettings::Instance();
    std::string status;
    // Puts a line break between lines but not before the first, so a category with nothing to tell
    // gives an empty status.
    const auto add = [&](const std::string& line) {
        status += (status.empty() ? "" : "\n") + line;
    };
    switch (category.type) {
    case Type::Audio:
    case Type::Haptics:
        // The condition asks whether the row can be on or off; one that is off is listed as well,
        // as disabled. Other rows, such as the one that leads to the volumes, are passed over.
        for (const auto& row : category.toggles)
            if (IsOn(row))
                add(OnOrOff(row));
        break;
    case Type::Graphics:
        // The frame rate stands first, then the case below adds the chosen quality. Example: at
        // full rate with a maximum of 60 and the preset High, the status is 60FPS and under it the
        // name of that row.
        add(FramesPerSecond(FullRate::Get(settings) ? Quality::GetMaxFPS() : Quality::GetMinFPS()));
        [[fallthrough]];
    case Type::Language:
        for (const auto& row : category.toggles)
            if (OptionsToggleScrollItemView::IsMarked(row))
                add(NameOf(row));
        break;
    case Type::Social:
        add(Named(TextsManager::GetText("screen_social_type")));
        // Names the first linked account and stops there. Availability has to be asked too: with
        // the type Social both platform rows are marked, and without it an iPhone could show
        // Google Play.
        for (const auto& row : category.toggles)
            if (OptionsToggleScrollItemView::IsAvailable(row) && OptionsToggleScrollItemView::IsMarked(row))
                return status + "\n" +
                       (row.type == RowType::SocialAppleId // which is called by what it does
                            ? Utils::StringUtils::ToUpper(TextsManager::GetText("merge_account_apple"))
                            : NameOf(row));
        // Reached when no account is linked, so the progress is shown as belonging to this device.
        add(TextsManager::GetText("settings_this_device"));
        break;
    case Type::Controls:
        return TextsManager::GetText(Engine::Device::Info().platform == Engine::Platform::Desktop
                                         ? "settings_controls_category_label"
                                         : "settings_battle_buttons"); // a phone has no keys
    case Type::Developer:
        return TextsManager::GetText("settings_show_game_version") + " " + std::string(VersionsConfig::gameVersion);
    case Type::Region:
        return ChosenRegions();
    case Type::Resolution: {
        // The size comes from the device and not from the list of resolutions, so a window of an
        // unlisted size is named correctly too.
        const Engine::DeviceInfo& device = Engine::Device::Info();
        add(TextsManager::GetText(Fullscreen::Get(settings) ? "settings_resolution_fullscreen"
                                                            : "settings_resolution_window"));
        add(SizeOf({device.screenWidth, device.screenHeight}));
        break;
    }
    default:
        break;
    }
    return status;
}

} // namespace

// Paints the category from its data and the current settings. The status is written in capitals as
// a whole, so the parts that StatusOf joins needn't agree in case.
void OptionsCategoryScrollItemView::OnDataSetWrapper(const ScrollRecord& record) {
    const auto& category = *record.As<const ItemData>();
    _nameLabel->SetText(Utils::StringUtils::ToUpper(TextsManager::GetText(category.name)));
    _icon->SetSprite(category.icon);
    _statusLabel->SetText(Utils::StringUtils::ToUpper(StatusOf(category)));

    // A phone shakes by itself.
    const bool lacksGamepad = category.type == Type::Haptics &&
                              Engine::Device::Info().platform == Engine::Platform::Desktop &&
                              !MappedInputManager::Instance()->IsGamepadConnected();
    const bool isAudio = category.type == Type::Audio;
    _gamepadNotConnectedLabel->SetObjectActive(lacksGamepad);
    // Set even while the label is hidden, which does no harm and spares a condition. A gamepad
    // that is plugged in but not recognised gets a text of its own.
    _gamepadNotConnectedLabel->SetText(
        TextsManager::GetText(Engine::Input::HasUnknownGamepad() ? "settings_unknown_gamepad" : "settings_no_gamepad"));
    _extraToggles->SetActive(isAudio);
    const LocalSettings& settings = LocalSettings::Instance();
    // The two icons show the state by colour: white for on, dark gray for off.
    _musicToggle->SetColor(settings.IsMusicEnabled() ? Engine::Color::White() : UIConfig::Instance().darkGrayColor);
    _soundToggle->SetColor(settings.IsSoundEnabled() ? Engine::Color::White() : UIConfig::Instance().darkGrayColor);
    constexpr float above = 9; // makes room for what stands below the name
    Engine::RectTransform& name = *_nameLabel->GetComponent<Engine::RectTransform>();
    // Goes back to 0 when nothing stands below, since the item may have shown another category
    // before. The horizontal position is kept as it was laid out.
    name.SetAnchoredPosition({name.AnchoredPosition().x, lacksGamepad || isAudio ? above : 0});
}

} // namespace Game::UI
