/*
 * Asks a page's waiting question once the connection is authorised and the moment is free.
 */
#include "ui/framework/PageInquiry.h"

#include "guide/Announcements.h"
#include "meta/ServerConnection.h"

namespace Game::UI {

void PageInquiry::Update() const {
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    // Emptied before the call, so the question may put itself back.
    if (*_awaited && connection && connection->IsAuthed() && Announcements::Is(Moment::Free))
        std::exchange(*_awaited, {})();
}

} // namespace Game::UI
