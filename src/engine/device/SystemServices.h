#pragma once

#include "engine/base/Function.h"
#include "engine/device/TouchKeyboard.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Engine {

enum class PermissionAnswer : std::uint8_t { Granted, Denied, DeniedForGood };

enum class PurchaseAnswer : std::uint8_t { Paid, Canceled, Unavailable };

enum class AdvertisementAnswer : std::uint8_t { Watched, Canceled, Unavailable };

// What only the system around the application can do. The base is a machine without any of it: links lead nowhere, and
// there is nothing that would need a permission.
class SystemServices {
public:
    virtual ~SystemServices() = default;

    // Opens a web address in the user's browser. False when that is not possible.
    virtual bool OpenLink(const std::string& address);
    virtual bool HasPermission(std::string_view permission) { return true; }
    // Asks the user, and answers on the main thread.
    virtual void RequestPermission(std::string_view permission, const Action<PermissionAnswer>& answer) {
        answer(PermissionAnswer::Granted);
    }

    // The platform's store: what a product costs there, as users read it, and the way to pay for it, which answers on
    // the main thread. There is no price where the store doesn't sell it.
    virtual std::string ProductPrice(const std::string& productId) const { return {}; }
    virtual void BuyProduct(const std::string& productId, const Action<PurchaseAnswer>& answer) {
        answer(PurchaseAnswer::Unavailable);
    }

    // Advertisements that users watch for something. The place is where they are offered.
    virtual bool HasAdvertisements() const { return false; }
    virtual bool IsAdvertisementReady() const { return true; } // the next one has been loaded
    virtual void ShowAdvertisement(const std::string& place, const Action<AdvertisementAnswer>& answer) {
        answer(AdvertisementAnswer::Unavailable);
    }

    // The user's clipboard; without one, a text that only this application sees.
    virtual std::string ClipboardText() const { return _clipboard; }
    virtual void SetClipboardText(const std::string& text) { _clipboard = text; }
    // What is selected anywhere on the desktop; the middle button inserts it.
    virtual std::string SelectedText() const { return {}; }

    // Phones type on the screen.
    virtual bool HasTouchKeyboard() const { return false; }
    virtual std::unique_ptr<TouchKeyboard> OpenTouchKeyboard(const TouchKeyboard::Settings& settings);

    // The player's account with the platform and with Apple; empty while nobody is signed in.
    virtual std::string SocialUserId() const { return {}; }
    virtual std::string AppleUserId() const { return {}; }
    virtual std::string AppleIdentityToken() const { return {}; }
    // Asks him to sign in with Apple, and answers on the main thread whether he did.
    virtual void SignInWithApple(const Action<bool>& answer) { answer(false); }

    static SystemServices& Current();
    static void Use(std::unique_ptr<SystemServices> services);

private:
    std::string _clipboard;
};

// The user's own desktop.
class DesktopServices : public SystemServices {
public:
    bool OpenLink(const std::string& address) override;
    std::string ClipboardText() const override;
    void SetClipboardText(const std::string& text) override;
    std::string SelectedText() const override;
};

} // namespace Engine
