/*
 * Pings the configured regions over UDP on a background thread and turns the median answer times
 * into ranks. Start hands the thread a list of regions, and Update later takes finished ranks and
 * failed pings from it and passes them on outside the lock. Both sides meet in Worker, under its
 * mutex. A version number that grows with each new list lets the thread discard a round begun with
 * an older one.
 */
#include "session/RegionPrioritiesCalculator.h"

#include "config/patch/DataUpdateManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Random.h"
#include "engine/net/UdpPing.h"
#include "engine/reflect/Reflect.h"
#include "session/RegionPrioritiesConfig.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <thread>

namespace Game {

REFLECT(RegionPrioritiesCalculator, Engine::Component)

namespace {

constexpr std::int64_t PriorityLatencyInterval = 40; // milliseconds
constexpr int MaximumMeasurements = 15;              // of a region in one go
// A region with this many answers is passed over for the rest of the round, so the fifteen passes
// are needed only where pings fail.
constexpr std::size_t DesiredSuccessfulMeasurements = 6;

const Engine::WorldLocal<Engine::Event<const RegionPrioritiesCalculator::Ranks&>> updated;
const Engine::WorldLocal<RegionPrioritiesCalculator::Settings> currentSettings;

struct LatencyMeasurementError {
    std::string region, endPoint;
    Engine::UdpPing ping;
    int regionErrorsCount; // so far, this one included
};

} // namespace

// Everything below the mutex is shared with the thread.
struct RegionPrioritiesCalculator::Worker {
    // The shared list holds names and addresses; latencies and errors grow only in the copy that a
    // round works on, so each round counts from zero.
    struct Region {
        std::string name;
        std::vector<std::string> addresses;
        std::vector<std::int64_t> latencies{};
        int errors = 0;
    };

    explicit Worker(const Settings& settings) : settings(settings) {}
    // The thread holds a bare pointer to this object, so it has to be joined before the members
    // go.
    ~Worker() { Stop(); }

    void Stop() {
        {
            // The flag is atomic, but without the lock it could change just after the thread had
            // checked it and before it slept. The notification would then be lost, and the join
            // would last until the timeout.
            const std::scoped_lock lock(mutex);
            isStopped = true;
        }
        wake.notify_all();
        // Stop may come more than once, from the quit and from the destructor; after the first
        // join there is nothing left to wait for.
        if (thread.joinable())
            thread.join();
    }
    // The lock is held throughout except during Measure, which may take many seconds.
    void Run() {
        std::unique_lock lock(mutex);
        while (!isStopped) {
            int pause = settings.pausedUpdateTimeout;
            const int measuredVersion = version;
            if (!isPaused) {
                // Measuring works on a copy, because ReadRegions may replace the list while the
                // lock is open.
                std::vector<Region> measured = regions;
                lock.unlock();
                const Latencies latencies = Measure(std::move(measured));
                lock.lock();
                // The regions were replaced meanwhile: these results are dropped and the new list
                // is measured at once, without a pause.
                if (measuredVersion != version)
                    continue;
                // A round without a single answer leaves ranks that Update has not fetched yet as
                // they are.
                if (!latencies.empty())
                    ranks = CalculatePriorities(latencies);
                pause = latencies.empty() ? settings.failureUpdateTimeout : settings.successUpdateTimeout;
            }
            // A stop or a new list ends the wait early. A change of isPaused doesn't; it is read
            // when the wait is over.
            wake.wait_for(lock, std::chrono::milliseconds(pause),
                          [&] { return isStopped || measuredVersion != version; });
        }
    }
    // Regions with several addresses are asked at each in turn.
    Latencies Measure(std::vector<Region> measured) {
        // Passes are the outer loop, so the pings of one region are spread over the round instead
        // of following one another.
        for (int pass = 0; pass < MaximumMeasurements; ++pass)
            for (Region& region : measured) {
                if (region.latencies.size() >= DesiredSuccessfulMeasurements)
                    continue;
                // With two addresses, even passes ask the first and odd ones the second. The
                // remainder needs at least one address, which ReadRegions sees to.
                const std::string& address = region.addresses[static_cast<std::size_t>(pass) % region.addresses.size()];
                const Engine::UdpPing ping =
                    Engine::UdpPing::Send(address, settings.port, "ping", "pong", settings.receiveTimeout, isStopped);
                // Taken only after the ping, so that Update needn't wait for a slow answer. It
                // guards the shared errors.
                const std::scoped_lock lock(mutex);
                if (isStopped)
                    return {};
                if (ping.milliseconds)
                    region.latencies.push_back(*ping.milliseconds);
                else
                    errors.push_back({region.name, address, ping, ++region.errors});
            }
        Latencies latencies;
        for (Region& region : measured)
            if (!region.latencies.empty()) {
                // The middle value keeps single outliers from counting. With an even number it is
                // the upper of the two: of 10, 20, 30, 40, 50, 60 it takes index 3, which is 40. A
                // region that never answered is left out and gets no rank.
                std::ranges::sort(region.latencies);
                latencies.emplace_back(region.name, region.latencies[region.latencies.size() / 2]);
            }
        return latencies;
    }

    // A copy made at Start, which the thread can read without the lock; later changes to
    // settings() don't reach it.
    const Settings settings;
    std::mutex mutex;
    std::condition_variable wake;
    std::atomic<bool> isStopped = false;
    bool isPaused = false;
    std::vector<Region> regions;
    int version = 0;            // of them
    std::optional<Ranks> ranks; // not told yet
    std::vector<LatencyMeasurementError> errors;
    std::thread thread;
};

// Both are defined here because the unique_ptr needs the complete Worker, which the header only
// declares.
RegionPrioritiesCalculator::RegionPrioritiesCalculator() = default;
RegionPrioritiesCalculator::~RegionPrioritiesCalculator() = default;

Engine::Event<const RegionPrioritiesCalculator::Ranks&>& RegionPrioritiesCalculator::RegionPrioritiesUpdated() {
    return *updated;
}

RegionPrioritiesCalculator::Settings& RegionPrioritiesCalculator::settings() {
    return *currentSettings;
}

// Counts bands of 40 ms from the nearest region, not gaps between neighbours. Latencies of 20, 55,
// 70 and 150 give a first bound of 60, so the first two get rank 1; 70 moves it to 100 and gets 2;
// 150 moves it to 140 and 180 and gets 4. A latency equal to the bound still belongs to the band.
RegionPrioritiesCalculator::Ranks RegionPrioritiesCalculator::CalculatePriorities(Latencies latencies) {
    Ranks ranks;
    std::ranges::sort(latencies, {}, &Latencies::value_type::second);
    int rank = 1;
    std::int64_t bound = latencies.empty() ? 0 : latencies.front().second + PriorityLatencyInterval;
    for (const auto& [region, latency] : latencies) {
        for (; bound < latency; bound += PriorityLatencyInterval)
            ++rank;
        ranks[region] = rank;
    }
    return ranks;
}

void RegionPrioritiesCalculator::Start() {
    _worker = std::make_unique<Worker>(settings());
    // Before the thread starts, so that its first round already has regions to measure.
    ReadRegions();
    DataUpdateManager::OnPatchApplied().Add(this, &RegionPrioritiesCalculator::ReadRegions);
    _worker->thread = std::thread([worker = _worker.get()] { worker->Run(); });
}

// What was measured before a patch counts no more. A region without addresses can't be asked.
void RegionPrioritiesCalculator::ReadRegions() {
    if (!_worker)
        return;
    std::vector<Worker::Region> regions;
    for (const RegionPrioritiesConfig::RegionData& data : RegionPrioritiesConfig::Instance().regions) {
        Worker::Region region{.name = data.name, .addresses = {}};
        for (const RegionPrioritiesConfig::IPData& address : data.IPs)
            region.addresses.push_back(address.ToString());
        if (!region.addresses.empty())
            regions.push_back(std::move(region));
    }
    // The list is built before the lock is taken, so the thread is held up only for the exchange.
    const std::scoped_lock lock(_worker->mutex);
    _worker->regions = std::move(regions);
    // The new version makes a running round void and ends a wait; ranks that are finished but not
    // yet told go with the reset below.
    ++_worker->version;
    _worker->ranks.reset();
    _worker->wake.notify_all();
}

void RegionPrioritiesCalculator::Update() {
    if (!_worker)
        return;
    std::optional<Ranks> ranks;
    std::vector<LatencyMeasurementError> errors;
    {
        const std::scoped_lock lock(_worker->mutex);
        // Swapping with empty ones takes the results out, so each is handled once.
        ranks.swap(_worker->ranks);
        errors.swap(_worker->errors);
    }
    // Raised after the lock is released: a handler that came back to a method taking this mutex
    // would otherwise block itself.
    if (ranks)
        RegionPrioritiesUpdated().Raise(*ranks);
    // A percentage, drawn for each error separately; at 0 none is reported.
    const float share = RegionPrioritiesConfig::Instance().percentageOfSendingLatencyMeasurementError;
    for (const LatencyMeasurementError& error : errors)
        if (Engine::Random::Looks().Range(0.0f, 100.0f) < share)
            Report("LatencyMeasurementError",
                   {{"measuredRegion", error.region},
                    {"endPoint", error.endPoint},
                    {"errorCode", error.ping.errorCode != 0 ? Engine::Json(error.ping.errorCode) : nullptr},
                    {"errorMessage", error.ping.error},
                    {"latency", error.ping.waited},
                    {"errorsCount", error.regionErrorsCount}});
}

void RegionPrioritiesCalculator::OnApplicationPause(bool paused) {
    if (!_worker)
        return;
    const std::scoped_lock lock(_worker->mutex);
    // A round under way goes on to its end; the thread looks at this before the next one.
    _worker->isPaused = paused;
}

void RegionPrioritiesCalculator::Stop() {
    if (_worker)
        _worker->Stop();
}

void RegionPrioritiesCalculator::OnApplicationQuit() {
    SingletonCrossSceneAutoCreate::OnApplicationQuit();
    Stop();
}

} // namespace Game
