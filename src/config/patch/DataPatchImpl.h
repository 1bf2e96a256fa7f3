#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {
class ConfigAsset;
}

namespace Game {

// The main data patch without its envelope: version, master digest, the sections in their fixed order, then objects one
// by one.
class DataPatchImpl {
public:
    // Raised with each new field that servers have to know.
    static const std::int32_t FORMAT_VERSION;
    // The digest of the master configuration that this build was made from.
    static constexpr std::string_view MASTER_PATCH_SHA1 = "9F2C6B1E47A05D83E1B6C97D20F4A8535E7D1C0B";

    // Applies all of it or nothing. The reason says why not.
    static bool Read(const std::vector<std::uint8_t>& body, std::string& reason);

    // The whole present configuration. Sections whose class isn't there yet are marked absent.
    static std::vector<std::uint8_t> Write(std::string_view masterDigest);

    // All that ships and whose fields patches carry, always in the same order.
    static std::vector<Engine::ConfigAsset*> Assets();
};

} // namespace Game
