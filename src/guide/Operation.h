#pragma once

#include "content/Price.h"
#include "engine/base/Function.h"
#include "guide/DialogContent.h"

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Game::UI {

// Something that the player wants to pay for.
struct Purchase {
    // False, and he is told the level that he needs, or where to get the currency, when he has too little of it.
    bool CanPay() const;
    Engine::Action<> SayNotEnough() const;
    // For a refusal: by now he has it, or has spent his money, perhaps on another device.
    Engine::Action<> SayOwned() const;
    // "Buy this for that?"
    std::string Question() const;
    DialogThing Thing() const;

    std::string itemName; // a key, or as it is shown
    Price price{};
    bool isUpgrade = false;
    int minPlayerLevel = 0; // below it nobody gets it
    std::string gain{};     // what an upgrade adds, as the question's last words
    // What it is; one of them or none.
    Data::WeaponId weaponId{};
    Data::AbilityId abilityId{};
    Data::HeroId heroId{};
    Data::HatId hatId{};
    Data::HeroEmotionId emotionId{};
};

// What he asked about, or what is done.
Engine::Action<> Explain(std::string_view textKey);
// Reactions to a refusal: the dialog says this text (and then, for instance, asks again), says that there is no
// connection, or closes.
Engine::Action<> Say(std::string_view textKey, const Engine::Action<>& then = {});
Engine::Action<> SayDisconnected();
// The same after a request: what has a price may be paid for by then.
Engine::Action<> SayUnanswered(DialogStake stake);
// For what a list shows anyway: nobody has to press anything to go on.
Engine::Action<> SayInPassing(std::string_view textKey);
Engine::Action<> CloseDialog();

// What operations of all kinds share.
namespace OperationSteps {
void Start(DialogContent question, const Engine::Action<>& inTestMode, const Engine::Action<>& ask);
void Wait(std::string_view textKey, bool isHeard);
void Succeed(DialogStake stake, const Engine::Action<>& done);
} // namespace OperationSteps

// Why the server refuses such a request; nothing where it doesn't say.
template <class Request>
struct RefusalOf {
    using Type = std::monostate;
};
template <class Request>
    requires requires(typename Request::Response response) { response.result; }
struct RefusalOf<Request> {
    using Type = decltype(Request::Response::result);
};

// Something that the player has the server do. He confirms it where there is a question, waits for the answer, and is
// told why it was refused:
//
//     Operation<Meta::BuyHatRequest>{.question = text, .refusals = {{Result::PriceChanged, Say("dialog_price")}}}.Run(
//         [=](auto done, auto refused) { LoadoutActions::Instance().BuyHat(id, currency, price, done, refused); });
template <class Request>
struct Operation {
    using Result = typename RefusalOf<Request>::Type;

    std::string question{};            // as it is shown; none: at once
    DialogThing thing{};               // what it is about
    DialogStake stake{};               // of a yes to it; a price rings the till once it is paid
    Engine::Function<bool()> isOver{}; // the question has settled itself
    Engine::Action<> inTestMode{};     // in place of it, in test mode without a meta server
    std::string_view waiting = "dialog_message_performing_operation";
    bool isWaitingHeard = false;
    Engine::Action<> done{}; // once the dialog closes
    std::vector<std::pair<Result, Engine::Action<>>> refusals{};
    Engine::Action<> otherwise = Say("dialog_message_error_during_perform_operation");
    Engine::Action<> unanswered = SayUnanswered(stake);

    template <class Ask>
    void Run(Ask ask) const {
        OperationSteps::Start(
            {.message = question, .stake = stake, .thing = thing, .isOver = isOver}, inTestMode, [self = *this, ask] {
                OperationSteps::Wait(self.waiting, self.isWaitingHeard);
                ask([stake = self.stake, done = self.done](const auto&...) { OperationSteps::Succeed(stake, done); },
                    [self](std::optional<Result> result = {}) { self.Reaction(result)(); });
            });
    }

private:
    const Engine::Action<>& Reaction(std::optional<Result> result) const {
        if (!result)
            return unanswered;
        for (const auto& [refusal, reaction] : refusals)
            if (refusal == *result)
                return reaction;
        return otherwise;
    }
};

} // namespace Game::UI
