#pragma once

#include "account/MismatchedAccount.h"
#include "engine/base/Event.h"
#include "ui/popups/PopupMessage.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {
class Button;
class Graphic;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class AvatarView;

// One of the accounts between which the player chooses.
class MergeAccountView : public Engine::Component {
    REFLECTED(MergeAccountView)

public:
    // By what the player gets to an account.
    enum class SocialType : std::int32_t { Local = 0, GooglePlay = 1, GameCenter = 2, VostrelinId = 3, AppleId = 4 };
    struct SocialData {
        REFLECTED_RECORD(SocialData)

        SocialType type{};
        std::string name; // a key
        Engine::Sprite* logo = nullptr;
    };

    // Of this device now.
    static SocialType GetCurrentSocialType();
    static SocialType GetSocialType(MismatchedAccount::AccountType type);

    // An alert is a question that he has to confirm first.
    void SetData(const MismatchedAccount& account, SocialType socialType, Engine::Action<> onClick,
                 std::string alertMessage = {});

    void Awake() override;

private:
    void OnClick();

    Engine::Button* _button = nullptr;
    Engine::Graphic* _border = nullptr;
    Engine::SceneObject* _clubPassImage = nullptr; // of a premium account
    Engine::UIImage* _flagImage = nullptr;
    AvatarView* _avatarView = nullptr;
    Engine::UIText* _nicknameLabel = nullptr;
    Engine::UIText* _softCurrencyLabel = nullptr;
    Engine::UIText* _hardCurrencyLabel = nullptr;
    Engine::UIText* _levelLabel = nullptr;
    Engine::UIText* _ratingLabel = nullptr;
    Engine::UIImage* _ratingFrontImage = nullptr;
    Engine::UIImage* _socialLogo = nullptr;
    Engine::UIText* _socialNameLabel = nullptr;
    std::vector<SocialData> _socials;

    Engine::Action<> _onClick;
    std::string _alertMessage;
};

// The player waits until the server has answered all that it was asked about his account, also by a login.
void AwaitAnswers(std::string_view waiting);

// The account of this device at the left, the one that a login found at the right.
class MergeAccountDialogButtons : public Engine::Component {
    REFLECTED(MergeAccountDialogButtons)

public:
    // To switch is up to the caller; he calls SwitchAccount when the server has agreed.
    void SetData(const MismatchedAccount& found, Engine::Action<> onSwitch, Engine::Action<> onKeep = {});
    // Forgets whom the old account knew, and logs in again: as that player, or as whom the server takes him for.
    static void LogInAs(std::string_view playerId);
    void SwitchAccount();

    Engine::Event<> OnDone; // one of them was chosen

private:
    MergeAccountView* _leftView = nullptr;
    MergeAccountView* _rightView = nullptr;
};

// The platform knows this player by another account than this device. He has to choose one.
class MergeAccountDialogMessage : public AbstractPopupMessage {
    REFLECTED(MergeAccountDialogMessage)

public:
    // Opens whenever a login finds that.
    static void Watch();

    void Close(bool immediately) override;
    void OnInit() override;

private:
    void Ask(const MismatchedAccount& found);
    void Switch(bool isApple);

    MergeAccountDialogButtons* _buttons = nullptr;
    MismatchedAccount _found;
};

// Several people play on this device, each with an account of his own. Who opens the game says which one he is.
class WhoPlaysMessage : public AbstractPopupMessage {
    REFLECTED(WhoPlaysMessage)

public:
    static bool IsPossible();
    // Opens after the first login when the server knows others here who aren't playing.
    static void Watch();
    // For who gives the machine to somebody else.
    static void Open();

    void Close(bool immediately) override;
    void OnInit() override;

private:
    struct Person {
        std::string playerId; // empty for whom the server took him
        MismatchedAccount account;
    };
    using People = std::vector<Person>;

    static void FindOthers(const Engine::Action<const People&>& found, const Engine::Action<>& unanswered = {});
    // For what he has pressed: until the answer comes he can't go elsewhere.
    static void FindWhileHeWaits(std::string_view waiting, const Engine::Action<const People&>& found,
                                 const Engine::Action<>& unanswered);
    static void Ask();
    static void AskAmong(const People& others);
    static Engine::Routine ComeAsAnother();
    void ShowPeople();
    void Choose(const Person& person);

    std::vector<MergeAccountView*> _cards;
    Engine::Button* _nextButton = nullptr; // to those for whom there is no card left
    Engine::Button* _newcomerButton = nullptr;
    Engine::Button* _closeButton = nullptr;

    People _people;
    std::size_t _first = 0; // who stands on the first card
};

} // namespace Game::UI
