/*
 * Declares the two kinds of row in the options menu: a category and a single setting within it.
 * ItemData only describes a row; whether the setting is on or chosen is read from the local
 * settings when a record is set. A category holds its settings by value, and the scroll records
 * are made from the addresses of these elements, so the vectors must not change while a list shows
 * them.
 */
#pragma once

#include "core/text/Language.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <vector>

namespace Engine {
class Button;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;

// One setting of a category: a switch, or a button that does something.
class OptionsToggleScrollItemView : public AbstractInfiniteScrollItemView {
    REFLECTED(OptionsToggleScrollItemView)

public:
    // The numbers are spelled out and have gaps, so an added entry doesn't shift the others.
    // ItemData exposes this type to reflection.
    enum class Type : std::uint8_t {
        None = 0,
        Sound = 3,
        Music = 4,
        GraphicsLow = 5,
        GraphicsMedium = 6,
        GraphicsHigh = 7,
        InGameInterface = 9,
        GameVersion = 11,
        GraphicsVeryHigh = 15,
        GraphicsFPS = 16,
        ControlsFixedJoystick = 25,
        ControlsAlternativeCarControls = 26,
        EnableUIHaptics = 27,
        EnableWeaponHaptics = 28,
        EnableExplosionHaptics = 29,
        BulletTrace = 32,
        MuzzleFlash = 33,
        ChangeLanguage = 34,
        EnterMatchmakingString = 36,
        ShowHumanBlood = 53,
        ShowZombieBlood = 54
    };
    struct ItemData {
        REFLECTED_RECORD(ItemData)

        OptionsToggleScrollItemView::Type type = Type::None;
        std::string name; // key; a language needs none
        // Read only when type is ChangeLanguage; in other rows the default has no meaning.
        Meta::Language language = Meta::Language::English;
    };

    void Awake() override;

protected:
    void OnDataSetWrapper(const ScrollRecord& record) override;

private:
    void OnClick();
    // Takes the preset as a number, so this header needs no knowledge of the quality manager.
    static void ChangeGraphicsQuality(int preset);
    static void EnterMatchmakingString();

    // Assigned through reflection and used without a null check: the button from Awake on, the
    // rest from the first record.
    Engine::Button* _button = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::SceneObject* _switch = nullptr; // only of what is on or off
    // Updated only for rows that have a switch; for others it keeps its last state, unseen inside
    // the hidden _switch.
    CustomCanvasGroup* _switchOn = nullptr;
    Engine::SceneObject* _mark = nullptr; // on what is chosen among several
};

// What belongs together, with a summary of how it is set.
class OptionsCategoryScrollItemView : public AbstractInfiniteScrollItemView {
    REFLECTED(OptionsCategoryScrollItemView)

public:
    // Only Audio and Haptics change how the summary is built: their switches are listed there one
    // by one.
    enum class Type : std::uint8_t { None = 0, Language = 1, Audio = 2, Graphics = 3, Controls = 7, Haptics = 8 };
    struct ItemData {
        REFLECTED_RECORD(ItemData)

        OptionsCategoryScrollItemView::Type type = Type::None;
        std::string name; // key
        Engine::Sprite* icon = nullptr;
        std::vector<OptionsToggleScrollItemView::ItemData> toggles;
    };

    // Called by the tab, since the view doesn't know which category is open.
    void SetChosen(bool isChosen);

    void Awake() override;

protected:
    void OnDataSetWrapper(const ScrollRecord& record) override;

private:
    Engine::Button* _button = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _statusLabel = nullptr;
    Engine::UIImage* _icon = nullptr;
    Engine::SceneObject* _chosen = nullptr;
};

} // namespace Game::UI
