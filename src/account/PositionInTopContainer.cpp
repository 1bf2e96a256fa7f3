#include "account/PositionInTopContainer.h"

#include "account/Account.h"
#include "account/PlayerLocal.h"
#include "account/ServiceActions.h"
#include "core/startup/LaunchParams.h"
#include "engine/world/Time.h"
#include "meta/messages/LeaderboardMessages.h"

namespace Game::UI {

namespace {

struct Place {
    int position = 0; // not in the table, or not heard of yet
    int askedAtRating = 0;
    double askedAt = 0; // Unix seconds
};
constinit const PlayerLocal<Place> place;

} // namespace

void PositionInTopContainer::GetPositionInRating(
    Engine::Action<int> success, Engine::Action<std::optional<Meta::GetTopPositionRequest::ResponseType>> failure,
    bool force) {
    const Account& account = Account::Instance();
    const double now = Engine::Time::UtcNow();
    const bool isKnown = !force && place->position > 0 && now - place->askedAt <= UPDATE_PLACE_IN_RATING_TIMER &&
                         account.Rating() == place->askedAtRating;
    if (LaunchParams::WithoutMeta() || isKnown)
        return success(LaunchParams::WithoutMeta() ? 1 : place->position);
    place->askedAt = now;
    place->askedAtRating = account.Rating();
    ServiceActions::Instance().GetTopPosition(
        {},
        [success](int position) {
            place->position = position;
            success(position);
        },
        failure);
}

void PositionInTopContainer::ForceUpdatePosition(int newPosition) {
    place->position = newPosition;
}

} // namespace Game::UI
