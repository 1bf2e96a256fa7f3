#pragma once

#include "engine/base/Function.h"
#include "engine/base/Log.h"
#include "engine/json/Json.h"

#include <atomic>
#include <condition_variable>
#include <initializer_list>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

namespace Log {

enum class SendResult : std::uint8_t {
    Success,
    BadRequest,         // these records will never be taken
    TemporalFailure,    // they may have arrived
    TemporalSendFailure // they can't have arrived
};

// Where the cloud takes records. Nothing is sent without an address; all of it comes from the environment.
struct AwsConfig {
    // QUELLBRIM_CLOUD_ADDRESS, _REGION, _ACCESS_ID and _ACCESS_KEY, and _CERTIFICATE for a server of one's own.
    static AwsConfig FromEnvironment();

    std::string address, region = "us-west-2", accessId, accessKey, certificate;
    std::string logsStream = "client_logs", analyticsStream = "client_analytics";
    int timeoutMs = 10'000;
};

// Collects records and sends them in batches, one at a time. When the other side fails it waits, longer each time.
class LogStream {
public:
    using Sender = Engine::Function<SendResult(const std::string& stream, const std::vector<std::string>& records)>;

    static constexpr int MAX_RETRIES = 3;
    static constexpr double DEFAULT_BACKOFF_TIMEOUT = 4, MAX_BACKOFF_TIMEOUT = 32; // seconds

    LogStream(std::string name, std::size_t maxBufferSize, Sender sender)
        : _name(std::move(name)), _maxBufferSize(maxBufferSize), _sender(std::move(sender)) {}

    // From any thread. Forgotten while too many wait already.
    void Send(std::string record);
    // From one thread only; the time is in seconds.
    void Update(double now);

private:
    struct RetryableRecord {
        std::string record;
        int remainingRetries = MAX_RETRIES;
    };

    void TakeMessages();
    void KeepForRetry(std::vector<RetryableRecord> records, bool changeRemainingRetries, double now);

    const std::string _name;
    const std::size_t _maxBufferSize;
    const Sender _sender;
    std::mutex _mutex;
    std::vector<std::string> _messages; // guarded by the mutex
    std::vector<RetryableRecord> _waitingRecords;
    double _backOffTimeout = DEFAULT_BACKOFF_TIMEOUT;
    double _nextSendTime = 0;
};

// Sends the log and the analytics events to the cloud, each from a thread of its own.
class LogAggregator {
public:
    enum class Mode : std::uint8_t { All, Analytics }; // the log from all levels, or from warnings on

    LogAggregator(AwsConfig config, std::string sourceId, Mode mode);
    ~LogAggregator() { Stop(); }

    // What every record has from now on. A "timestamp" among them gives way to the record's own.
    void SetCommonFields(Engine::Json fields);
    void HandleAnalyticEvent(std::string_view eventName, const Engine::Json& eventData);
    // What is not sent yet is lost: nobody waits for it.
    void Stop();

private:
    void HandleLog(Engine::LogLevel level, std::string_view text);
    // Begins with whose record it is and what it is about.
    Engine::Json NewRecord(std::initializer_list<std::pair<std::string_view, std::string_view>> subject);
    SendResult Send(const std::string& stream, const std::vector<std::string>& records) const;
    void Run(LogStream& stream);

    const AwsConfig _config;
    const std::string _sourceId;
    const Mode _mode;
    LogStream _logStream, _analyticsStream;
    std::mutex _mutex; // of the two below
    std::condition_variable _exitEvent;
    Engine::Json _commonFields = Engine::Json::Object();
    std::atomic<bool> _isStopped = false;
    int _listener = -1;
    std::thread _logThread, _analyticsThread;
};

} // namespace Log
