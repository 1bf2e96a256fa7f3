#pragma once

class RequestServer;

namespace Calendar {

// Ends what is over for everybody, and begins what has begun.
void Update(RequestServer& server);

} // namespace Calendar
