/*
 * Checks how AddressablesConfig is read from a data patch and written back, and how mistakes in
 * its asset whitelist are reported. The patch is built by hand, byte by byte, so that it pins the
 * layout independently of PatchWriter.
 */
#include "core/assets/AddressablesConfig.h"
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/PatchCodec.h"
#include "core/util/UserUtils.h"
#include "engine/TestWorld.h"

#include <gmock/gmock.h>

using namespace Game;
using Engine::AssetReference;

namespace {

TEST(AddressablesConfigTest, PatchLayoutAndPersonalSettings) {
    TestWorld world;
    Engine::ByteWriter patch;
    // The length takes one byte, so this serves for texts of up to 255 bytes.
    const auto text = [&patch](std::string_view value) {
        patch.Write(static_cast<std::uint8_t>(value.size()));
        patch.Write(value.data(), value.size());
    };
    // Only the fourth flag is false, and it is the one that IsUnloadingDisabled is checked against
    // below.
    for (const bool disabled : {true, true, true, false, true})
        patch.Write(static_cast<std::uint8_t>(disabled));
    for (const float seconds : {5.0f, 2.5f, 0.25f})
        patch.Write(seconds);
    text("");
    patch.Write(std::int32_t{0});
    patch.Write(std::uint8_t{0});
    patch.Write(std::int32_t{2});
    const std::string own = Utils::UserUtils::DeviceId();
    // The other device comes first, so the settings have to be found by id and not by place.
    for (const std::string& device : {std::string("another"), own}) {
        text(device);
        patch.Write(std::int32_t{2});
        patch.Write(std::uint8_t{1});
    }

    auto& objects = Engine::ConfigAsset::Create<Utils::DataPatchObjectDatabase>();
    auto& config = Engine::ConfigAsset::Create<AddressablesConfig>();
    EXPECT_EQ(config.AnalyzerLogLevel(), AddressablesAnalyzer::LogLevel::None);
    Utils::PatchReader reader(patch.Bytes().data(), patch.Size(), objects);
    EXPECT_TRUE(reader.ReadFields(AddressablesConfig::StaticType, &config)) << reader.Reason();
    // Nothing is left over, so the fields account for the whole patch.
    EXPECT_EQ(reader.in.Left(), 0u);
    EXPECT_EQ(config.UnloadDelay(), 2.5f);
    EXPECT_EQ(config.FadeDisplayLoadingTimeThreshold(), 0.25f);
    EXPECT_FALSE(config.IsUnloadingDisabled());
    // The first record was asked for its log level before the patch was read; this one is asked
    // only afterwards.
    auto& fresh = Engine::ConfigAsset::Create<AddressablesConfig>();
    Utils::PatchReader again(patch.Bytes().data(), patch.Size(), objects);
    again.ReadFields(AddressablesConfig::StaticType, &fresh);
    EXPECT_EQ(fresh.AnalyzerLogLevel(), AddressablesAnalyzer::LogLevel::Warning);

    Utils::PatchWriter writer(objects);
    writer.WriteFields(AddressablesConfig::StaticType, &config);
    EXPECT_EQ(writer.out.Bytes(), patch.Bytes());
}

TEST(AddressablesConfigTest, WhitelistMistakesNameTheirPlace) {
    const AssetReference a("a"), b("b"), none;
    const struct {
        std::vector<AssetReference> list;
        std::string message;
    } cases[] = {{{a, b}, ""},
                 {{a, a, none}, "AssetReference at 2 is invalid"},
                 {{a, b, b, a}, "AssetReference at 0 has duplicate at 3"}};
    for (const auto& [list, expected] : cases) {
        std::string message;
        EXPECT_EQ(AddressablesConfig::ValidateServerAssetsWhitelist(list, message), expected.empty());
        EXPECT_EQ(message, expected);
    }
}

} // namespace
