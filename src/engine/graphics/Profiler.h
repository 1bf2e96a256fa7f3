#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

// What the last picture took to draw.
struct RenderStatistics {
    static RenderStatistics& Last();

    std::int64_t drawCalls = 0;
    std::int64_t passes = 0; // changes of how things are drawn
    std::int64_t shadowCasters = 0;
    std::int64_t vertices = 0, triangles = 0;
    std::int64_t texturesDrawn = 0; // anew, for this picture
    std::int64_t uploads = 0, uploadedBytes = 0;
    std::int64_t textures = 0, textureBytes = 0; // on the graphics card
};

// Reads one of the engine's counters from its start on. One for a counter that the engine lacks isn't valid.
class ProfilerRecorder {
public:
    ProfilerRecorder() = default; // reads nothing
    explicit ProfilerRecorder(std::string_view counter);

    bool Valid() const { return _read != nullptr; }
    // Of the last whole frame.
    std::int64_t LastValue() const { return _read(); }

private:
    std::int64_t (*_read)() = nullptr;
};

// Writes down what each frame takes, one line for each, with all counters.
class Profiler {
public:
    // Both have to be on.
    static void SetActive(bool isEnabled, bool writesToDisk);
    // Where the next recording goes.
    static std::string& LogFile();
};

} // namespace Engine
