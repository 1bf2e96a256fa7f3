/*
 * Keeps the counts of the last drawn picture and pairs each counter's name with a plain function
 * that reads it. A recorder looks its function up in that table by name, while a recording writes
 * the whole table as one line of text per frame. Switching the recording on opens the file and
 * writes the header, and the call registered for the draw phase then adds lines until the file is
 * closed.
 */
#include "engine/graphics/Profiler.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/world/World.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <iterator>

namespace Engine {

namespace {

const WorldLocal<RenderStatistics> last;

// Makes one function for each field, so that the table can hold bare function pointers.
template <std::int64_t RenderStatistics::* Field>
std::int64_t Drawing() {
    return (*last).*Field;
}

struct Counter {
    std::string_view name;
    std::int64_t (*read)();
};

// Header and lines both run through this table, so its order is the order of the columns.
constexpr Counter counters[] = {{"Draw Calls Count", &Drawing<&RenderStatistics::drawCalls>},
                                {"SetPass Calls Count", &Drawing<&RenderStatistics::passes>},
                                {"Shadow Casters Count", &Drawing<&RenderStatistics::shadowCasters>},
                                {"Vertices Count", &Drawing<&RenderStatistics::vertices>},
                                {"Triangles Count", &Drawing<&RenderStatistics::triangles>},
                                {"Render Textures Changes Count", &Drawing<&RenderStatistics::texturesDrawn>},
                                {"Vertex Buffer Upload In Frame Count", &Drawing<&RenderStatistics::uploads>},
                                {"Vertex Buffer Upload In Frame Bytes", &Drawing<&RenderStatistics::uploadedBytes>},
                                {"Texture Count", &Drawing<&RenderStatistics::textures>},
                                {"Texture Memory", &Drawing<&RenderStatistics::textureBytes>},
                                {"Gfx Used Memory", [] {
                                     return last->textureBytes + last->uploadedBytes;
                                 }},
                                {"Total Used Memory", [] {
                                     return static_cast<std::int64_t>(Device::AllocatedMemory());
                                 }}};

using FrameClock = std::chrono::steady_clock;

struct Recording {
    Recording() {
        // The call holds this object's address, so the object must not move while the world can
        // still make the call.
        World::Current().AddCall(Phase::Draw, [this] { WriteFrame(); });
    }

    void WriteFrame() {
        // The call stays registered while nothing is recorded, and a closed file is how it tells.
        if (!file.is_open())
            return;
        const FrameClock::time_point now = FrameClock::now();
        file << World::Current().clock.frame << ',' << std::chrono::duration<double, std::milli>(now - before).count();
        for (const Counter& counter : counters)
            file << ',' << counter.read();
        file << '\n';
        before = now;
    }

    std::string path = "profile.csv";
    std::ofstream file;
    FrameClock::time_point before;
};

const WorldLocal<Recording> recording;

} // namespace

RenderStatistics& RenderStatistics::Last() {
    return *last;
}

ProfilerRecorder::ProfilerRecorder(std::string_view counter) {
    // An unknown name leaves the pointer null, so Valid() has to be asked before LastValue().
    const auto* found = std::ranges::find(counters, counter, &Counter::name);
    if (found != std::end(counters))
        _read = found->read;
}

void Profiler::SetActive(bool isEnabled, bool writesToDisk) {
    std::ofstream& file = recording->file;
    // Ends a running recording first, since a stream that is still open can't be opened again.
    file.close();
    if (!isEnabled || !writesToDisk)
        return;
    // Empties a file that is already there. The path is read only here, so changing it later
    // leaves a running recording alone.
    file.open(recording->path);
    if (!file.is_open())
        return Log::Error("The profiler can't write {0}", recording->path);
    file << "Frame,Milliseconds";
    for (const Counter& counter : counters)
        file << ',' << counter.name;
    file << '\n';
    recording->before = FrameClock::now();
}

std::string& Profiler::LogFile() {
    return recording->path;
}

} // namespace Engine
