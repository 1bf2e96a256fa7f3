#pragma once

#include "account/Account.h"
#include "engine/reflect/Reflect.h"

#include <string>

namespace Game {

// Advertisements for rewards. The system around the application has none as a rule, and nothing that needs them is then
// shown.
class AdvertisingManager {
public:
    static bool IsEnabled();

    // Shows one, and then has the server give what it pays. A request that got lost can be sent again.
    //     ShowRewardedAd<Meta::ClaimInstantAdsRewardRequest>("ShopScreen", ask, take);
    template <class Request>
    static void
    ShowRewardedAd(const std::string& placement,
                   const Engine::Action<Account::Answered<Request>, Account::Unanswered<Request>>& sendRequest,
                   const Account::Answered<Request>& success) {
        Watch(placement, [=] { Claim<Request>(sendRequest, success); });
    }
    // For one that he has watched already, where no answer came.
    template <class Request>
    static void ClaimAgain(const Engine::Action<Account::Answered<Request>, Account::Unanswered<Request>>& sendRequest,
                           const Account::Answered<Request>& success) {
        Claim<Request>(sendRequest, success, 1);
    }

private:
    template <class Request, class Send>
    static void Claim(const Send& sendRequest, const Account::Answered<Request>& success, int retries = 0) {
        using Response = typename Request::Response;
        Wait();
        const auto report = [retries](bool isSuccess) {
            ReportResult(isSuccess, retries, Engine::DottedName(Engine::NameOf<Request>()) + "+Response");
        };
        sendRequest(
            [=](const Response& response) {
                report(true);
                Succeed([=] { success(response); });
            },
            [=](const Response* refusal) {
                if (refusal)
                    return Refuse(retries);
                report(false);
                OfferRetry([=] { Claim<Request>(sendRequest, success, retries + 1); });
            });
    }

    static void Watch(const std::string& placement, const Engine::Action<>& watched);
    static void Wait();
    static void ReportResult(bool isSuccess, int retries, const std::string& responseType);
    static void Succeed(const Engine::Action<>& success);
    static void Refuse(int retries);
    static void OfferRetry(const Engine::Action<>& retry);
};

} // namespace Game
