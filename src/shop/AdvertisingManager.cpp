/*
 * Plays a rewarded advertisement and leads the player through waiting, failure and payment. Watch
 * bars a second showing and starts a routine that waits for a ready advertisement; its answer ends
 * the waiting, refuses, or counts the view and runs the callback. For ShowRewardedAd that callback
 * sends the claim, whose outcome returns here through Succeed, Refuse or OfferRetry.
 */
#include "shop/AdvertisingManager.h"

#include "core/audio/GameAudioManager.h"
#include "core/frame/RoutinesHelper.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/device/SystemServices.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "guide/OnceInMenu.h"
#include "guide/Operation.h"

#include <algorithm>
#include <array>

namespace Game {

namespace {

// As analytics know the places that offer one.
constexpr std::array<std::pair<std::string_view, std::string_view>, 11> placements{{
    {"QuestChange", "changeQuest"},
    {"ShopScreen", "videoRewardKit"},
    {"RandomKit", "luckyKit"},
    {"LevelUp", "levelUp"},
    {"RouletteSpin", "roulette"},
    {"UpgradeHeroShards", "upgradeHero"},
    {"WeaponModulesScreen", "speedUpUninstallMod"},
    {"ZombieModeScreen", "keycardZombie"},
    {"CommonQuestX2", "commonQuestX2"},
    {"PeriodicQuestX2", "periodicQuestX2"},
    {"PeriodicRewardX2", "periodicRewardX2"},
}};

std::string NameForAnalytics(const std::string& placement) {
    // A placement without a row above is reported as "unknown", so a new place needs its row.
    const auto found = std::ranges::find(placements, placement, &decltype(placements)::value_type::first);
    return std::string(found == placements.end() ? "unknown" : found->second);
}

// The const holds for the handle alone; Watch changes the value through it.
const Engine::WorldLocal<bool> isWatching;

// Both parameters are taken by value, as the routine goes on after its caller has returned.
Engine::Routine ShowOnceReady(std::string placement, Engine::Action<Engine::AdvertisementAnswer> answered) {
    // Twenty pauses of half a second make 10 seconds; the look after the last pause gives up.
    constexpr int patience = 20;
    for (int looks = 0; !Engine::SystemServices::Current().IsAdvertisementReady(); ++looks) {
        if (looks == patience)
            co_return answered(Engine::AdvertisementAnswer::Unavailable);
        co_await Engine::Seconds(0.5f);
        if (!Popups().IsAnyPopupVisible()) // a match has begun meanwhile
            co_return answered(Engine::AdvertisementAnswer::Canceled);
    }
    Engine::SystemServices::Current().ShowAdvertisement(placement, answered);
}

} // namespace

bool AdvertisingManager::IsEnabled() {
    return Engine::SystemServices::Current().HasAdvertisements();
}

void AdvertisingManager::Watch(const std::string& placement, const Engine::Action<>& watched) {
    // Stands before the flag is set: a return from here after that would leave it true and bar
    // later showings.
    if (IScreens::Current()->TryToShowConnectionWarning())
        return;
    // Sets the flag and looks at its old value in one step. A second call is refused and leaves
    // the flag to the showing that runs.
    if (std::exchange(*isWatching, true))
        return Refuse(0);
    UI::OperationSteps::Wait("dialog_message_loading_rewarded_ad", false);
    // An advertisement has its own sound.
    if (auto* audio = AudioManager::Instance())
        audio->UpdateAudio(false, false, 0);
    // Captures copies, since the answer can come after Watch has returned. The flag falls first,
    // so whatever the answer, the next showing is possible.
    const auto answered = [=](Engine::AdvertisementAnswer answer) {
        *isWatching = false;
        if (auto* audio = AudioManager::Instance())
            audio->UpdateAudio(0);
        if (answer == Engine::AdvertisementAnswer::Canceled)
            return Popups().EndWaiting();
        if (answer == Engine::AdvertisementAnswer::Unavailable)
            return Refuse(0);
        // The view counts once it was watched, even if the claim that follows gets lost.
        Account::Instance().AdsViewsInfo().AddView(AdsType::Any);
        Report("InGameAdsWatch", {{"placement", NameForAnalytics(placement)}});
        watched();
    };
    Utils::RoutinesHelper::Instance()->StartRoutine(ShowOnceReady(placement, answered));
}

void AdvertisingManager::Wait() {
    if (Popups().IsAnyPopupVisible()) // no match has begun during it
        UI::OperationSteps::Wait("dialog_message_performing_operation", false);
}

void AdvertisingManager::ReportResult(bool isSuccess, int retries, const std::string& responseType) {
    Report("AdsClaimResult", {{"success", isSuccess}, {"retryCount", retries}, {"responseType", responseType}});
}

void AdvertisingManager::Succeed(const Engine::Action<>& success) {
    UI::OperationSteps::Succeed({}, success);
}

void AdvertisingManager::Refuse(int retries) {
    // Who asks again has it: only the answer got lost.
    UI::OnceInMenu(UI::Say(retries > 0 ? "str_battlepass_error_already_claimed" : "expect_new_ads"));
}

void AdvertisingManager::OfferRetry(const Engine::Action<>& retry) {
    // The copy of retry lives as long as the dialog may need it. Cancel has no action, so the
    // claim is then not sent again.
    UI::OnceInMenu([retry] {
        Popups().ShowDialogMessage({.message = TextsManager::GetText("dialog_message_rewarded_ad_failed_to_claim"),
                                    .confirm = {{.onClick = retry}},
                                    .cancel = {{}}});
    });
}

} // namespace Game
