#pragma once

#include "config/ids/Ids.h"
#include "engine/base/Function.h"
#include "engine/math/Color.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine {
class RectTransform;
class Sprite;
} // namespace Engine

namespace Game {
class KitReward;
class ProductPlacement;
} // namespace Game

namespace Game::UI {

// What a question is about, for its picture: a thing, a product, or what is in a list. Or nothing.
struct DialogThing {
    std::shared_ptr<const KitReward> reward;
    const ProductPlacement* product = nullptr;
    Data::KitItemsListId list;
    Data::KitBundleViewTemplateId look;
};

// What a confirmation takes from the player. Its button says so by its colour.
enum class DialogStake : std::int32_t { Nothing, Price, Loss };

// What the interface's one dialog says and asks.
struct DialogContent {
    static constexpr int CHARS_LIMIT = 13;

    struct Button {
        std::string label; // empty: "Confirm", "OK" or "Cancel"
        // It closes the dialog itself when its work is done. Without one, OK and cancel do.
        Engine::Action<> onClick;
        // In its place where the dialog asks for a text, which it gets.
        Engine::Action<const std::string&> onEntered;
    };
    struct TextEntry {
        std::string defaultText;
        int charsLimit = CHARS_LIMIT;
        std::string tip;
    };
    struct Toggle {
        std::string text;
        Engine::Sprite* sprite = nullptr; // the template's own look when not set
        Engine::Color enableIconColor, disableIconColor;
    };
    struct Checkbox {
        std::string label;
        bool isOn = false;
    };

    std::string message;
    DialogStake stake{};
    DialogThing thing{};
    // Without any of them the dialog says that something goes on.
    std::optional<Button> confirm, ok, cancel;
    Engine::Action<> onTextClick;
    std::optional<TextEntry> entry;
    // Choices, of which at least one is needed for the confirmation; it then gets one flag for each.
    std::vector<Toggle> toggles;
    Engine::Action<const std::vector<bool>&> onToggles;
    // A division to be chosen, by its place; the confirmation gets its least rating.
    std::optional<int> ratingLevel;
    Engine::Action<int> onRating;
    Engine::RectTransform* picture = nullptr; // the dialog takes it over and grows with it
    // The buttons act only while it is on.
    std::optional<Checkbox> checkbox;
    bool useOnShowAudio = true;
    bool opaque = false;
    bool canBeHided = true;
    bool scrollableMessage = false;
    bool isOnceMore = false; // he may only be pressing on and on, and begins with the way back
    bool isPassing = false;  // what the player sees besides: once he can have read it, the dialog closes by itself
    bool isRefusal = false;  // of what he has just tried; he hears it
    // There is nothing to ask any more, as somebody else or another device was quicker: the dialog closes then.
    Engine::Function<bool()> isOver;
    // Another screen has closed it before he could answer. Whoever has none asks anew where he needs to.
    Engine::Action<> onUnread;
};

} // namespace Game::UI
