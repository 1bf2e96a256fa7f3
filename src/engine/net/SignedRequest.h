#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

namespace Engine {

// Something that is handed to a cloud service, which wants to know by its signature who sends it. The call waits, so it
// is for a thread of its own.
struct SignedRequest {
    enum class Failure : std::uint8_t {
        None,       // there is a status
        Unsent,     // nothing can have arrived
        AnswerLost, // it may have arrived
        Refused     // this side doesn't trust the other one, or the request is no good
    };
    struct Result {
        int status = 0; // such as 200 or 503
        Failure failure = Failure::None;
    };

    Result Send(const std::atomic<bool>& isCanceled) const;

    std::string address;
    std::string service, region; // by which it is signed
    std::string accessId, accessKey;
    std::vector<std::string> headers;
    std::string body;
    int timeoutMs = 10'000;
    std::string trustedCertificate; // a file, in place of those that the system trusts
};

} // namespace Engine
