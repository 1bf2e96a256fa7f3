#include "engine/net/HttpRequest.h"

#include "engine/net/Curl.h"
#include "engine/world/World.h"

namespace Engine {

struct HttpRequest::Exchange {
    // The handle that drives all exchanges of a world. The last of these ends it.
    using Driver = std::shared_ptr<CURLM>;

    struct Drivers {
        Drivers() {
            World::Current().AddCall(Phase::Input, [this] { Drive(); });
        }

        void Drive() {
            int count = 0;
            curl_multi_perform(driver.get(), &count);
            while (const CURLMsg* message = curl_multi_info_read(driver.get(), &count)) {
                Exchange* exchange = nullptr;
                curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &exchange);
                exchange->Finish(message->data.result);
            }
        }

        Driver driver{curl_multi_init(), [](CURLM* handle) {
                          curl_multi_cleanup(handle);
                      }};
    };
    static constinit const WorldLocal<Drivers> drivers;

    Exchange(const std::string& address, std::size_t longest) : longestAnswer(longest) {
        const auto set = [this](CURLoption option, auto value) {
            curl_easy_setopt(handle, option, value);
        };
        set(CURLOPT_URL, address.c_str());
        set(CURLOPT_PRIVATE, this);
        // Addresses come from servers: they must not open local files.
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 5L);
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L); // without waiting for the look-up of a name
        set(CURLOPT_CONNECTTIMEOUT, 15L);
        // A line that brings nothing for so long is dead.
        set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        set(CURLOPT_LOW_SPEED_TIME, 30L);
        set(CURLOPT_ACCEPT_ENCODING, "");
        set(CURLOPT_WRITEDATA, this);
        set(CURLOPT_WRITEFUNCTION, &Exchange::Receive);
        curl_multi_add_handle(driver.get(), handle);
    }
    ~Exchange() {
        curl_multi_remove_handle(driver.get(), handle);
        curl_easy_cleanup(handle);
    }

    static std::size_t Receive(const char* bytes, std::size_t size, std::size_t count, Exchange* exchange) {
        if (exchange->body.size() + size * count > exchange->longestAnswer)
            return 0;
        exchange->body.append(bytes, size * count);
        return size * count;
    }

    void Finish(CURLcode result) {
        isDone = true;
        if (result != CURLE_OK)
            error = curl_easy_strerror(result);
        long code = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &code);
        status = static_cast<int>(code);
    }

    Driver driver = drivers->driver;
    CURL* handle = curl_easy_init();
    std::size_t longestAnswer;
    bool isDone = false;
    int status = 0;
    std::string error, body;
};

constinit const WorldLocal<HttpRequest::Exchange::Drivers> HttpRequest::Exchange::drivers;

HttpRequest::HttpRequest(const std::string& address, std::size_t longestAnswer)
    : _exchange(std::make_unique<Exchange>(address, longestAnswer)) {}

HttpRequest::~HttpRequest() = default;

bool HttpRequest::IsDone() const {
    return _exchange->isDone;
}

bool HttpRequest::HasSucceeded() const {
    return IsDone() && Error().empty() && Status() >= 200 && Status() < 300;
}

int HttpRequest::Status() const {
    return _exchange->status;
}

const std::string& HttpRequest::Error() const {
    return _exchange->error;
}

const std::string& HttpRequest::Body() const {
    return _exchange->body;
}

} // namespace Engine
