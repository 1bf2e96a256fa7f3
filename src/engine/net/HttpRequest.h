#pragma once

#include <memory>
#include <string>

namespace Engine {

// Something that is being fetched from the web, on the main thread, a little in each frame. It is given up when the
// request ends before its answer.
class HttpRequest {
public:
    // For http and https. The answer may be at most so many bytes long.
    explicit HttpRequest(const std::string& address, std::size_t longestAnswer = 32 << 20);
    ~HttpRequest();

    bool IsDone() const;
    // An answer that says that all is well.
    bool HasSucceeded() const;
    int Status() const; // such as 200 or 404; 0 without an answer
    const std::string& Error() const;
    // Whole once it is done.
    const std::string& Body() const;

private:
    struct Exchange;

    std::unique_ptr<Exchange> _exchange;
};

} // namespace Engine
