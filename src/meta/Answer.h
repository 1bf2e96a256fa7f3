#pragma once

#include <optional>

namespace Meta {

// What callbacks get of an answer. Who only declares such a callback needs nothing of the request but its name, so that
// a new request rebuilds only those who send or answer it.

// The server's reason; nothing when no answer came.
template <class Request>
struct Refusal : std::optional<decltype(Request::Response::result)> {
    using Reason = std::optional<decltype(Request::Response::result)>;
    using Reason::Reason;
    Refusal(const Reason& reason) : Reason(reason) {}
};

template <class Request>
struct Answer {
    Answer(const typename Request::Response& response) : _response(response) {}
    operator const typename Request::Response &() const { return _response; }
    const typename Request::Response* operator->() const { return &_response; }

private:
    const typename Request::Response& _response;
};

// Null when none came.
template <class Request>
struct AnswerIfAny {
    AnswerIfAny(const typename Request::Response* response = nullptr) : _response(response) {}
    operator const typename Request::Response *() const { return _response; }

private:
    const typename Request::Response* _response;
};

} // namespace Meta
