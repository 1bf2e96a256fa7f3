/*
 * Sends account and clan commands to the meta server and reads the values typed for them. SetValue
 * first puts the text into the parameters, converting dates and sale ends into offsets in seconds;
 * Send then picks the way by the command. Clan commands are answered with a new clan state and the
 * others with a new account state, which replace the local ones on success. Without a meta server
 * the account handles the command itself.
 */
#include "devtools/cheats/MetaCheat.h"

#include "account/Account.h"
#include "core/startup/LaunchParams.h"
#include "core/text/StringUtils.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/world/Application.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/SessionMessages.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/Clan.h"
#include "ui/framework/UIManager.h"

#include <ctime>

namespace Game {

using Engine::Log;
using Meta::CheatType;
using Utils::StringUtils;

namespace {

// Decides which request carries the command. A new clan command must be listed here, or it goes
// out as an account request.
bool IsAboutClan(CheatType command) {
    switch (command) {
    case CheatType::ExpireClanMissions:
    case CheatType::GenerateClanMembers:
    case CheatType::ParticipateInClanSale:
    case CheatType::SetClanSaleCount:
    case CheatType::SetClanSaleParticipationCount:
    case CheatType::GiveClanCurrency:
    case CheatType::MoveClanSaleEndTime:
    case CheatType::SetClanSaleRequestersCount:
        return true;
    default:
        return false;
    }
}

void ChangeClan(CheatType command, const MetaCheat::Parameters& parameters) {
    Meta::UseClanCheatRequest request;
    request.type = command;
    request.parameters = parameters;
    Meta::ServerConnection::Instance()->Send(request, [](Meta::UseClanCheatRequest::Response& response) {
        // The answer carries the whole clan, which replaces the local state; after any other
        // result that stays as it was.
        if (response.result == Meta::UseClanCheatRequest::ResponseType::Success)
            Clan::Instance().Init(response.clan, response.membershipVersion, true);
    });
}

// The command is captured by value because the answer arrives after this function has returned.
void ChangeAccount(CheatType command, const MetaCheat::Parameters& parameters) {
    Meta::UseCheatRequest request;
    request.type = command;
    request.parameters = parameters;
    Meta::ServerConnection::Instance()->Send(request, [command](Meta::UseCheatRequest::Response& response) {
        if (response.result != Meta::UseCheatRequest::ResponseType::Success)
            return;
        Account::Instance().Init(response.account, true);
        // The next login tells the new time.
        if (command == CheatType::ChangeServerTime)
            Meta::ServerConnection::Instance()->Disconnect(true);
    });
}

// Writes the numbers of the text into the date where the pattern has "dd", "MM", "yyyy", "HH" and "mm".
bool TryParseDate(std::string_view text, std::string_view pattern, std::tm& date) {
    // Equal length lets one index serve both texts and makes leading zeros necessary: "1.2" does
    // not fit "dd.MM".
    if (text.size() != pattern.size())
        return false;
    int day = 0, month = 0, year = 0, hour = 0, minute = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        int* part = nullptr;
        switch (pattern[i]) {
        case 'd':
            part = &day;
            break;
        case 'M':
            part = &month;
            break;
        case 'y':
            part = &year;
            break;
        case 'H':
            part = &hour;
            break;
        case 'm':
            part = &minute;
            break;
        default:
            // Separators must stand exactly where the pattern has them.
            if (text[i] != pattern[i])
                return false;
            continue;
        }
        if (text[i] < '0' || text[i] > '9')
            return false;
        *part = *part * 10 + (text[i] - '0');
    }
    // Without a year in the pattern, the one already in the date stays, which is the current year.
    if (pattern.find('y') != pattern.npos)
        date.tm_year = year - 1900;
    // Parts that the pattern lacks are written as zero, so "dd.MM.yyyy" means midnight.
    date.tm_mday = day;
    // The tm structure counts months from 0 and years from 1900: "05.03.2025" gives day 5, month 2
    // and year 125.
    date.tm_mon = month - 1;
    date.tm_hour = hour;
    date.tm_min = minute;
    // Only the time is checked here, so 24:00 is refused; whether the day exists is left to
    // ToTime.
    return hour < 24 && minute < 60;
}

// Nothing for a day that the calendar lacks.
std::optional<std::time_t> ToTime(std::tm date) {
    const int day = date.tm_mday, month = date.tm_mon;
    // Lets mktime find out whether summer time applies on that day, instead of taking over today's
    // setting.
    date.tm_isdst = -1;
    const std::time_t time = std::mktime(&date);
    // mktime carries surplus days over: 31.04 becomes 1 May, and the changed day and month give it
    // away.
    if (date.tm_mday != day || date.tm_mon != month)
        return {};
    return time;
}

} // namespace

std::optional<std::int64_t> MetaCheat::TryParseCheatDate(std::string_view str) {
    const std::time_t now = Meta::ServerTime::UtcNowTimestamp(); // which may have been changed before
    std::tm today;
    // The typed date is read in the device's time zone, so today has to be local as well.
    localtime_r(&now, &today);
    // The four patterns differ in length, so at most one fits a text.
    for (const std::string_view pattern : {"dd.MM.yyyy HH:mm", "dd.MM.yyyy", "dd.MM HH:mm", "dd.MM"}) {
        std::tm date = today;
        // Typed times mean the full minute: at 12:00:30, "13:00" on the same day is 3570 seconds
        // away.
        date.tm_sec = 0;
        if (!TryParseDate(str, pattern, date))
            continue;
        // The parser has set the time to zero; a bare day and month means that day at the present
        // hour and minute.
        if (pattern == "dd.MM") {
            date.tm_hour = today.tm_hour;
            date.tm_min = today.tm_min;
        }
        if (const auto time = ToTime(date))
            return *time - now;
        // The text had the form of a date but names no real day, so it is not tried as a number.
        return {};
    }
    // A plain number is already the offset. "86400" is as long as "dd.MM" but has no dot in the
    // middle, so it arrives here.
    return StringUtils::ParseInteger(str);
}

bool MetaCheat::AllowEnterTextValues() const {
    // A date needs dots, a colon and a space, which a field for whole numbers would not accept.
    return _command == CheatType::ChangeServerTime;
}

bool MetaCheat::IsAvailable() const {
    return _command != CheatType::TestServerPushes || Engine::Device::Info().platform != Engine::Platform::Desktop;
}

void MetaCheat::Send() {
    // Checked first, as every way below needs more than the local account. The parameters are not
    // passed on here.
    if (LaunchParams::WithoutMeta()) {
        Account::Instance().HandleCheatCommand(_command);
        return Account::Instance().Update();
    }
    if (IsAboutClan(_command))
        return ChangeClan(_command, _cheatParams);
    // These two tests have ways of their own and must branch off before the general account
    // request.
    if (_command == CheatType::TestRateMe)
        return HandleTestRateMeRequest();
    if (_command == CheatType::TestBr) {
        if (UIManager* manager = UIManager::Instance())
            manager->PlayButtonClick(Meta::MatchType::BattleRoyale, "");
        return;
    }
    ChangeAccount(_command, _cheatParams);
    // The application quits right after the request is handed over, without waiting for the
    // answer.
    if (_command == CheatType::TestServerPushes)
        Engine::Application::Quit();
}

bool MetaCheat::SetValue(std::string_view str) {
    std::size_t place = 0;
    std::string value(str);
    switch (_command) {
    case CheatType::TakeCompetitionPlace:
    case CheatType::SetRewardPassProgress:
        // Place 0 keeps its configured parameter, and the typed value follows it: {"7"} and a
        // typed 3 make {"7", "3"}.
        place = 1;
        break;
    case CheatType::MoveClanSaleEndTime:
        return SetSaleEnd(str);
    case CheatType::ChangeServerTime: {
        // Sent as an offset from the server's present time, not as a date.
        const auto offset = TryParseCheatDate(str);
        if (!offset) {
            Log::Error("Cheat require date format in 'dd.MM.yyyy hh:ss', 'dd.MM.yyyy' or 'dd.MM hh:ss' or '<offset in "
                       "seconds>' format!");
            return false;
        }
        value = std::to_string(*offset);
        break;
    }
    default:
        break;
    }
    // Grows the list only when needed, so configured parameters further on survive; places skipped
    // over become empty texts.
    if (_cheatParams.size() <= place)
        _cheatParams.resize(place + 1);
    _cheatParams[place] = std::move(value);
    return true;
}

// The server wants to know by how much the end moves.
bool MetaCheat::SetSaleEnd(std::string_view secondsFromNow) {
    // The sale's state has to be the first configured dependency; the cast gives null for any
    // other asset.
    const auto* sale =
        _dependencies.empty() ? nullptr : dynamic_cast<const ActiveClanSaleState*>(_dependencies.front());
    if (!sale) {
        Log::Error("Cheat require ActiveClanSaleState dependency.");
        return false;
    }
    // Text that is no number counts as 0, which moves the end to the present moment.
    const int seconds = StringUtils::ParseInteger(secondsFromNow).value_or(0);
    _cheatParams.resize(std::max<std::size_t>(_cheatParams.size(), 1));
    // With the time at 1000, the end at 1600 and 60 typed, this gives 1000 + 60 - 1600 = -540. The
    // sum is taken in 64 bits.
    _cheatParams[0] = std::to_string(std::int64_t{Meta::ServerTime::UtcNowTimestamp()} + seconds - sale->EndTime());
    return true;
}

// Changes nothing locally: the answer, or the failure to get one, is only logged.
void MetaCheat::HandleTestRateMeRequest() {
    using Request = Meta::RateMeRequest;
    Log::Info("Makinng test request RateMeRequest");
    Request request;
    request.rateMeEvent = Request::EventType::Rate;
    Meta::ServerConnection::Instance()->Send(
        request,
        [](Request::Response& response) {
            static constexpr const char* meanings[] = {"Got Success", "Timeout Did Not Expire", "Viewed All Placements",
                                                       "Last Version"};
            Log::Info("Result {0}", Engine::EnumName(response.result));
            // The result comes from outside and serves as an index, so a value beyond the table is
            // logged by name alone.
            if (const auto result = static_cast<std::size_t>(response.result); result < std::size(meanings))
                Log::Info("{0}", meanings[result]);
        },
        [] { Log::Info("Failed request"); });
}

} // namespace Game
