#pragma once

#include "core/text/Language.h"
#include "engine/graphics/Display.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;
class TumblerSwitch;

// One setting of a category: a switch, or a button that does something.
class OptionsToggleScrollItemView : public AbstractInfiniteScrollItemView {
    REFLECTED(OptionsToggleScrollItemView)

public:
    enum class Type : std::uint8_t {
        None = 0,
        Sound = 3,
        Music = 4,
        GraphicsLow = 5,
        GraphicsMedium = 6,
        GraphicsHigh = 7,
        ClearLocalPrefs = 10,
        GameVersion = 11,
        GraphicsVeryHigh = 15,
        GraphicsFPS = 16,
        TestMode = 17,
        ControlsSensitivity = 23,
        ControlsLayout = 24,
        EnableUIHaptics = 27,
        EnableWeaponHaptics = 28,
        EnableExplosionHaptics = 29,
        Blood = 31,
        ChangeLanguage = 34,
        RedeemPromoCode = 35,
        EnterMatchmakingString = 36,
        SpectatorMode = 37,
        ManualRegionSelection = 38,
        SelectRegion = 39,
        SocialGooglePlay = 44,
        SocialGameCenter = 45,
        SocialVostrelinId = 46,
        TournamentLobby = 47,
        ControlsGamepadLayout = 48,
        SoundAndMusicConfiguration = 49,
        DataPatchApplication = 50,
        SocialAppleId = 52,
        ShowHumanBlood = 53,
        ShowZombieBlood = 54,
        ResolutionChange = 66,
        ResolutionFullscreenMode = 67,
        ControlsMapping = 68,
        LaunchTest = 69, // not in release builds
        ButtonHintsOpacity = 70,
        SocialDeleteAccount = 71,
        WhoPlays = 72,
    };
    // A LocalSwitch by its name. One for which nobody asks can't be written.
    struct Setting {
        REFLECTED_RECORD(Setting)
        bool ReadText(std::string_view text);

        std::string name;
    };
    struct ItemData {
        REFLECTED_RECORD(ItemData)

        OptionsToggleScrollItemView::Type type = Type::None;
        Setting setting;                    // in place of the type
        std::string name;                   // key; a region's own name; a language needs none
        Engine::Sprite* nameIcon = nullptr; // beside the text of a switch
        bool offlineOnly = false;           // not there while the client knows a meta server
        bool phonesOnly = false;
        bool developersOnly = false;
        Meta::Language language = Meta::Language::English; // of ChangeLanguage
        Engine::DisplayMode resolution;                    // of ResolutionChange
    };

    // Whether the player can do this here and now.
    static bool IsAvailable(const ItemData& row);
    // Of several, the chosen one.
    static bool IsMarked(const ItemData& row);
    // Points the player to this row.
    void EnableGlow();

    void OnInit() override;

protected:
    void OnCanvasDisabled() override;
    void OnDataSetWrapper(const ScrollRecord& record) override;

private:
    void OnClick();

    Engine::Button* _button = nullptr;
    Engine::UIText* _nameLabel = nullptr; // of rows without a switch
    TumblerSwitch* _tumblerSwitch = nullptr;
    Engine::SceneObject* _mark = nullptr;    // on what is chosen among several
    Engine::SceneObject* _signOut = nullptr; // says what a press on the marked account does
    CustomCanvasGroup* _glow = nullptr;
};

// What belongs together, with a summary of how it is set.
class OptionsCategoryScrollItemView : public AbstractInfiniteScrollItemView {
    REFLECTED(OptionsCategoryScrollItemView)

public:
    enum class Type : std::uint8_t {
        None = 0,
        Language = 1,
        Audio = 2,
        Graphics = 3,
        Developer = 5,
        Controls = 7,
        Haptics = 8,
        Social = 9,
        Region = 10,
        Notification = 11,
        Resolution = 12
    };
    struct ItemData {
        REFLECTED_RECORD(ItemData)

        OptionsCategoryScrollItemView::Type type = Type::None;
        std::string name; // key
        Engine::Sprite* icon = nullptr;
        std::vector<OptionsToggleScrollItemView::ItemData> toggles;
    };

    static bool IsAvailable(const ItemData& category);
    // As the category has them now: regions and resolutions are known only here.
    static std::vector<OptionsToggleScrollItemView::ItemData> RowsOf(const ItemData& category);

    void SetChosen(bool isChosen);

    void OnInit() override;

protected:
    void OnDataSetWrapper(const ScrollRecord& record) override;

private:
    Engine::Button* _button = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _statusLabel = nullptr;
    Engine::UIImage* _icon = nullptr;
    Engine::SceneObject* _chosen = nullptr;
    Engine::UIText* _gamepadNotConnectedLabel = nullptr;
    Engine::SceneObject* _extraToggles = nullptr; // what is heard
    Engine::UIImage* _musicToggle = nullptr;
    Engine::UIImage* _soundToggle = nullptr;

    double _nextPressTime = 0; // unscaled seconds
};

} // namespace Game::UI
