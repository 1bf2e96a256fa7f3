#pragma once

#include "engine/base/Function.h"
#include "servers/trial/Visitor.h"

#include <cstddef>
#include <deque>

// What players do with a configuration: those who are there come back, and with them a newcomer and somebody who has
// everything it takes. They buy and claim all there is and play, while days, weeks and events pass. It belongs into a
// Copy, for the server's own players take part.
class Life {
public:
    explicit Life(AccountServer& server);

    // Day by day, with an online match on each.
    void PassDays(int days);
    // Everything that the schedule has within a year, one day of each.
    void PassEvents();
    // A few seconds of a real battle in each, and its end.
    void PlayEachMode();

private:
    void Act(bool buys);
    void Play(Visitor& visitor, Data::LevelId level, const Engine::Function<void()>& fight);
    void PassTo(double moment);

    AccountServer& _server;
    std::deque<Visitor> _visitors; // the one who has everything last
    std::size_t _day = 0;
    bool _isEquipped = false;
};
