/*
 * Serves fixed answers over plain HTTP from a thread of its own. The constructor listens before it
 * starts the thread, so a client can connect as soon as the object stands. The answers aren't
 * changed afterwards, so the thread reads them without a lock.
 */
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <map>
#include <string>
#include <thread>

// Answers on the loopback with what lies at a path, one request after the other.
class HttpServer {
public:
    struct Answer {
        int status = 200;
        std::string body;
        std::string header; // further lines, each with its "\r\n"
    };

    explicit HttpServer(std::map<std::string, Answer> answers) : _answers(std::move(answers)) {
        // The port stays 0, so the system picks a free one, which getsockname then tells.
        sockaddr_in place = {};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        ::bind(_listener, reinterpret_cast<const sockaddr*>(&place), sizeof(place));
        ::listen(_listener, 8);
        socklen_t size = sizeof(place);
        ::getsockname(_listener, reinterpret_cast<sockaddr*>(&place), &size);
        _port = ntohs(place.sin_port);
        _thread = std::thread([this] { Serve(); });
    }
    ~HttpServer() {
        ::shutdown(_listener, SHUT_RDWR);
        // The shutdown makes the waiting accept fail, which ends the loop. Closing comes only
        // after the join, so the thread never uses a closed number.
        _thread.join();
        ::close(_listener);
    }

    std::string Address() const { return "http://127.0.0.1:" + std::to_string(_port); }

private:
    void Serve() {
        for (int client = 0; (client = ::accept(_listener, nullptr, nullptr)) >= 0; ::close(client)) {
            std::string request;
            char bytes[1024];
            while (request.find("\r\n\r\n") == std::string::npos) {
                const ssize_t count = ::recv(client, bytes, sizeof(bytes), 0);
                if (count <= 0)
                    break;
                request.append(bytes, static_cast<std::size_t>(count));
            }
            // In "GET /page HTTP/1.1" the path starts at 4 and ends before the space at 9. Without
            // a space, npos + 1 is 0 and the whole text counts as the path.
            const std::size_t start = request.find(' ') + 1;
            const auto found = _answers.find(request.substr(start, request.find(' ', start) - start));
            const Answer answer = found == _answers.end() ? Answer{404, "nothing here", ""} : found->second;
            // The empty line after the further headers ends the head. MSG_NOSIGNAL keeps a client
            // that has left early from ending the process with SIGPIPE.
            const std::string text =
                "HTTP/1.1 " + std::to_string(answer.status) +
                " X\r\nConnection: close\r\nContent-Length: " + std::to_string(answer.body.size()) + "\r\n" +
                answer.header + "\r\n" + answer.body;
            ::send(client, text.data(), text.size(), MSG_NOSIGNAL);
        }
    }

    std::map<std::string, Answer> _answers;
    int _listener = ::socket(AF_INET, SOCK_STREAM, 0);
    int _port = 0;
    std::thread _thread;
};
