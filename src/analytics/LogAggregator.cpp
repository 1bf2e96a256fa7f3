#include "analytics/LogAggregator.h"

#include "engine/base/Bytes.h"
#include "engine/base/Digest.h"
#include "engine/base/Format.h"
#include "engine/device/Environment.h"
#include "engine/net/SignedRequest.h"

#include <chrono>
#include <ctime>

namespace Log {

using Engine::Json;

namespace {

constexpr std::size_t logCapacity = 25, analyticsCapacity = 100;

// "2021-03-04T05:06:07.1234567Z"
std::string Now() {
    using namespace std::chrono;
    const auto now = system_clock::now().time_since_epoch();
    const std::time_t time = duration_cast<seconds>(now).count();
    std::tm parts{};
    ::gmtime_r(&time, &parts);
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%S.", &parts);
    return text + Engine::Format("{0:0000000}Z", duration_cast<nanoseconds>(now).count() / 100 % 10'000'000);
}

// Letters of other scripts stand only in texts, where their numbers mean the same.
std::string ToAscii(std::string_view json) {
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    text.reserve(json.size());
    for (const char16_t unit : Engine::ToUtf16(json))
        if (unit <= '~')
            text += static_cast<char>(unit);
        else
            for (text += "\\u"; const int shift : {12, 8, 4, 0})
                text += digits[unit >> shift & 15];
    return text;
}

} // namespace

AwsConfig AwsConfig::FromEnvironment() {
    AwsConfig config;
    config.address = Engine::Environment("QUELLBRIM_CLOUD_ADDRESS");
    config.region = Engine::Environment("QUELLBRIM_CLOUD_REGION", config.region);
    config.accessId = Engine::Environment("QUELLBRIM_CLOUD_ACCESS_ID");
    config.accessKey = Engine::Environment("QUELLBRIM_CLOUD_ACCESS_KEY");
    config.certificate = Engine::Environment("QUELLBRIM_CLOUD_CERTIFICATE");
    return config;
}

void LogStream::Send(std::string record) {
    const std::scoped_lock lock(_mutex);
    if (_messages.size() <= _maxBufferSize)
        _messages.push_back(std::move(record));
}

void LogStream::TakeMessages() {
    const std::scoped_lock lock(_mutex);
    const std::size_t room = _maxBufferSize - std::min(_waitingRecords.size(), _maxBufferSize);
    const auto end = _messages.begin() + static_cast<std::ptrdiff_t>(std::min(room, _messages.size()));
    for (auto message = _messages.begin(); message != end; ++message)
        _waitingRecords.push_back({std::move(*message)});
    _messages.erase(_messages.begin(), end);
}

void LogStream::Update(double now) {
    TakeMessages();
    if (now < _nextSendTime || _waitingRecords.empty())
        return;
    std::vector<RetryableRecord> sent = std::exchange(_waitingRecords, {});
    std::vector<std::string> records;
    for (const RetryableRecord& record : sent)
        records.push_back(record.record);
    const SendResult result = _sender(_name, records);
    if (result == SendResult::Success || result == SendResult::BadRequest)
        _backOffTimeout = DEFAULT_BACKOFF_TIMEOUT;
    else
        KeepForRetry(std::move(sent), result == SendResult::TemporalFailure, now);
}

void LogStream::KeepForRetry(std::vector<RetryableRecord> records, bool changeRemainingRetries, double now) {
    for (RetryableRecord& record : records)
        if (record.remainingRetries > 0) {
            record.remainingRetries -= changeRemainingRetries;
            _waitingRecords.push_back(std::move(record));
        }
    _backOffTimeout = std::min(_backOffTimeout * 2, MAX_BACKOFF_TIMEOUT);
    _nextSendTime = now + _backOffTimeout;
}

LogAggregator::LogAggregator(AwsConfig config, std::string sourceId, Mode mode)
    : _config(std::move(config)), _sourceId(std::move(sourceId)), _mode(mode),
      _logStream(_config.logsStream, logCapacity, {this, &LogAggregator::Send}),
      _analyticsStream(_config.analyticsStream, analyticsCapacity, {this, &LogAggregator::Send}) {
    Engine::Log::Info("Launch Kinesis logging in mode {0}", _mode == Mode::All ? "All" : "Analytics");
    _listener = Engine::Log::AddListener({this, &LogAggregator::HandleLog});
    _logThread = std::thread([this] { Run(_logStream); });
    _analyticsThread = std::thread([this] { Run(_analyticsStream); });
}

void LogAggregator::Stop() {
    {
        const std::scoped_lock lock(_mutex);
        if (_isStopped)
            return;
        _isStopped = true;
    }
    Engine::Log::RemoveListener(_listener);
    _exitEvent.notify_all();
    _logThread.join();
    _analyticsThread.join();
}

void LogAggregator::SetCommonFields(Json fields) {
    const std::scoped_lock lock(_mutex);
    _commonFields = std::move(fields);
}

Json LogAggregator::NewRecord(std::initializer_list<std::pair<std::string_view, std::string_view>> subject) {
    Json record = Json::Object();
    record.Set("sourceId", _sourceId);
    for (const auto& [key, value] : subject)
        record.Set(key, value);
    {
        const std::scoped_lock lock(_mutex);
        for (const auto& [key, value] : _commonFields.Members())
            record.Set(key, value);
    }
    record.Set("timestamp", Now());
    return record;
}

void LogAggregator::HandleLog(Engine::LogLevel level, std::string_view text) {
    if (level == Engine::LogLevel::Info && _mode == Mode::Analytics)
        return;
    const std::string_view type = level == Engine::LogLevel::Error     ? "Error"
                                  : level == Engine::LogLevel::Warning ? "Warning"
                                                                       : "Log";
    _logStream.Send(ToAscii(NewRecord({{"type", type}, {"message", text}}).ToText()));
}

void LogAggregator::HandleAnalyticEvent(std::string_view eventName, const Json& eventData) {
    Json record = NewRecord({{"event", eventName}});
    for (const auto& [key, value] : eventData.Members())
        record.Set(key, value);
    _analyticsStream.Send(ToAscii(record.ToText()));
}

void LogAggregator::Run(LogStream& stream) {
    const auto start = std::chrono::steady_clock::now();
    std::unique_lock lock(_mutex);
    while (!_exitEvent.wait_for(lock, std::chrono::seconds(1), [this] { return _isStopped.load(); })) {
        lock.unlock();
        const double now = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        stream.Update(now);
        lock.lock();
    }
}

SendResult LogAggregator::Send(const std::string& stream, const std::vector<std::string>& records) const {
    Json list = Json::Array();
    for (const std::string& record : records) {
        Json entry = Json::Object();
        entry.Set("Data", Engine::ToBase64({reinterpret_cast<const std::uint8_t*>(record.data()), record.size()}));
        list.Add(std::move(entry));
    }
    Json batch = Json::Object();
    batch.Set("DeliveryStreamName", stream);
    batch.Set("Records", std::move(list));
    const Engine::SignedRequest request{
        .address = _config.address,
        .service = "firehose",
        .region = _config.region,
        .accessId = _config.accessId,
        .accessKey = _config.accessKey,
        .headers = {"Content-Type: application/x-amz-json-1.1", "X-Amz-Target: Firehose_20150804.PutRecordBatch"},
        .body = batch.ToText(),
        .timeoutMs = _config.timeoutMs,
        .trustedCertificate = _config.certificate};
    using Failure = Engine::SignedRequest::Failure;
    const auto answer = request.Send(_isStopped);
    switch (answer.failure) {
    case Failure::Unsent:
        return SendResult::TemporalSendFailure;
    case Failure::AnswerLost:
        return SendResult::TemporalFailure;
    case Failure::Refused:
        return SendResult::BadRequest;
    default:
        return answer.status == 200   ? SendResult::Success
               : answer.status >= 500 ? SendResult::TemporalFailure
                                      : SendResult::BadRequest;
    }
}

} // namespace Log
