// What a match against bots brings.
#include "session/ClientManager.h"

#include "account/Account.h"
#include "account/ClaimActions.h"
#include "account/PlayerPrefs.h"
#include "battle/MatchResultHelper.h"
#include "core/startup/LaunchParams.h"
#include "core/util/PackedJson.h"
#include "core/util/UserUtils.h"
#include "engine/base/Random.h"
#include "engine/world/World.h"
#include "meta/ServerConnection.h"
#include "meta/messages/MatchMessages.h"
#include "progression/GameResultConfig.h"
#include "session/UnpaidTrainings.h"

#include <algorithm>

namespace Game {

namespace {

// The results of matches against bots by their numbers, until the server has answered what they bring.
constexpr const char* unpaidTrainings = "unpaid_trainings";
// Of the newest one, so that it is paid once, however often that is asked for.
const Engine::WorldLocal<std::string> trainingId;

Engine::Json Unpaid() {
    const Engine::Json kept = Utils::UnpackJson(PlayerPrefs::GetString(unpaidTrainings));
    return kept.IsObject() ? kept : Engine::Json::Object();
}

void ForgetUnpaid(const std::string& id) {
    Engine::Json kept = Unpaid();
    kept.Remove(id);
    if (kept.Size() == 0)
        PlayerPrefs::DeleteKey(unpaidTrainings);
    else
        PlayerPrefs::SetString(unpaidTrainings, Utils::PackJson(kept));
}

// As many as can be paid on the day of the next login.
bool KeepUnpaid(const std::string& id, const Engine::Json& document, int cash) {
    Engine::Json kept = Unpaid();
    if (!kept.Find(id) && static_cast<int>(kept.Size()) >= GameResultConfig::Instance().paidTrainingsPerDay)
        return false;
    Engine::Json training = Engine::Json::Object();
    training.Set("document", document);
    training.Set("cash", cash);
    kept.Set(id, training);
    PlayerPrefs::SetString(unpaidTrainings, Utils::PackJson(kept));
    return true;
}

// Before his first login he is known by his device.
Engine::Json UnderHisId(const Engine::Json& document) {
    const std::string device = Utils::UserUtils::DeviceId(), &own = Account::Instance().PlayerId();
    std::string text = document.ToText();
    for (std::size_t at = 0; (at = text.find(device, at)) != std::string::npos; at += own.size())
        text.replace(at, device.size(), own);
    return Engine::Json::Parse(text);
}

void ClaimPay(ClientManager& session, const std::string& id, const Engine::Json& document, int cash) {
    using enum ClientManager::TrainingPay;
    const auto tell = [&session, id](ClientManager::TrainingPay pay, int brought) {
        if (pay != Later)
            ForgetUnpaid(id);
        session.OnTrainingPaid.Raise(pay, brought);
    };
    ClaimActions::Instance().ClaimTrainingCash(
        document, cash, [tell, cash] { tell(Paid, cash); },
        [tell, cash](auto refusal) { tell(refusal ? UsedUp : Later, cash); });
}

struct Pay {
    Engine::Json document;
    int cash = 0;
    ClientManager::TrainingPay refusal = ClientManager::TrainingPay::Unearned; // without a document
};

// Of a match against bots. Zombies and the island have prizes of their own. Who did nothing or let a bot play gets no
// cash.
std::optional<Pay> PayFor(const MatchResultsData& result) {
    if (!LaunchParams::WithoutMeta() && !LaunchParams::HasOwnServers())
        return {}; // others don't pay for it
    const auto& players = result.Rounds.at(0).Players;
    const auto own = std::ranges::find(players, Account::Instance().PlayerId(), &PlayerResultData::PlayerId);
    if (result.MatchType != Meta::MatchType::Custom || own == players.end())
        return {};
    if (!own->PlayerIsFair)
        return Pay{.refusal = ClientManager::TrainingPay::Unfair};
    Engine::Json document = result.ToDocument();
    document.Set("training_id", *trainingId);
    const Engine::Json& player =
        document["rounds"][std::size_t{0}]["players"][static_cast<std::size_t>(own - players.begin())];
    if (!GameResultConfig::HasDoneAnything(player))
        return Pay();
    const int cash = GameResultConfig::Instance().GetTrainingCash(Data::LevelId(result.LevelId),
                                                                  own->Team == result.Winners, own->Kills()) +
                     GameResultConfig::GetWeaponsCash(player["lifes"], GameResultConfig::mostTrainingKills);
    return Pay{document, cash};
}

} // namespace

// Until its result is shown, should the game be closed meanwhile.
void ClientManager::KeepTrainingCash(const MatchResultsData& result) {
    *trainingId = Engine::NewGuid();
    if (const auto pay = PayFor(result); pay && !pay->document.IsNull() && !LaunchParams::WithoutMeta())
        KeepUnpaid(*trainingId, pay->document, pay->cash);
}

void ClientManager::ClaimTrainingCash(const MatchResultsData& result) {
    const auto pay = PayFor(result);
    if (!pay)
        return;
    if (pay->document.IsNull())
        OnTrainingPaid.Raise(pay->refusal, 0);
    else if (LaunchParams::WithoutMeta() || Meta::ServerConnection::Instance()->IsAuthed())
        ClaimPay(*this, *trainingId, pay->document, pay->cash);
    else
        OnTrainingPaid.Raise(Unpaid().Find(*trainingId) ? TrainingPay::Later : TrainingPay::UsedUp, pay->cash);
}

void ClaimUnpaidTrainings(ClientManager& session) {
    const Engine::Json unpaid = Unpaid();
    for (const auto& [id, training] : unpaid.Members())
        ClaimPay(session, id, UnderHisId(training["document"]), static_cast<int>(training["cash"].AsInt()));
}

} // namespace Game
