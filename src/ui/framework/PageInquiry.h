#pragma once

#include "guide/Operation.h"

#include <memory>
#include <utility>

namespace Game::UI {

// What a page asks the server for by itself, such as a list when it opens. Whoever has no line then, or loses it over
// the question, sees the answer once there is one again, without pressing anything.
class PageInquiry {
public:
    // Asks now. What the page asked for before counts no longer.
    template <class Request, class Ask>
    void Run(Operation<Request> operation, const Engine::Action<>& again, Ask ask) const {
        Later(again);
        operation.unanswered = [*this, again, tell = std::move(operation.unanswered)] {
            Later(again);
            tell();
        };
        operation.Run([*this, ask](auto done, auto refused) {
            Forget();
            ask(done, refused);
        });
    }
    // As soon as there is a line and nothing lies over the page.
    void Later(Engine::Action<> ask) const { *_awaited = std::move(ask); }
    void Forget() const { Later({}); } // when the page closes
    void Update() const;               // in each frame of the page

private:
    // An answer may come to a page that is gone.
    std::shared_ptr<Engine::Action<>> _awaited = std::make_shared<Engine::Action<>>();
};

} // namespace Game::UI
