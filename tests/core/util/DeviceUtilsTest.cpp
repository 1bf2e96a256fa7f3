/*
 * Checks the helpers that touch storage, the network, the device and byte formats. A fixture
 * supplies a TestWorld and one filled Settings record, which goes through two routes: as JSON into
 * the preferences and back, and as compressed JSON for sending. The remaining tests look at real
 * effects, such as the stored preferences file, a port that is really bound and directories on
 * disk.
 */
#include "core/util/BinaryWriterExtension.h"
#include "core/util/DirectoryUtils.h"
#include "core/util/Encryption.h"
#include "core/util/NetworkUtils.h"
#include "core/util/PrefsUtils.h"
#include "core/util/ProtocolHelper.h"
#include "core/util/UserUtils.h"
#include "engine/TestWorld.h"
#include "engine/base/Gzip.h"
#include "engine/device/Device.h"

#include <gmock/gmock.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <fstream>

using namespace Utils;
using testing::ElementsAre;
namespace fs = std::filesystem;

namespace {

enum class Colour : std::uint8_t { Red, Green };

// Mixes kinds of fields that need different handling in JSON: text, a float, a one-byte number, an
// enum, a list and an optional. The capitals inside seenURLIndices also test the change to snake
// case.
struct Settings {
    REFLECTED_RECORD(Settings)

    std::string playerName;
    float soundVolume = 1;
    std::int8_t offset = 0;
    Colour favourite = Colour::Red;
    std::vector<int> seenURLIndices;
    std::optional<int> lastLevel;
};
REFLECT(Settings, Engine::NoBase, FIELD(playerName), FIELD(soundVolume), FIELD(offset), FIELD(favourite),
        FIELD(seenURLIndices), FIELD(lastLevel))

struct DeviceUtilsTest : testing::Test {
    TestWorld world;
    // The values follow the order of the fields. The last one leaves lastLevel empty, which has to
    // survive as null.
    const Settings settings{"J\u00fcrgen", 0.1f, -3, Colour::Green, {4, 5}, {}};
};

TEST_F(DeviceUtilsTest, PreferencesSaveAtOnceUnlessBatched) {
    // Counts the entries in the stored file, not those in memory, so it shows when a save really
    // happened.
    const auto saved = [] {
        std::vector<std::uint8_t> bytes;
        Engine::Storage::Read("preferences.json", bytes);
        return Engine::Json::Parse({reinterpret_cast<const char*>(bytes.data()), bytes.size()}).Size();
    };
    // The last argument holds back the save. The next setter saves without being told to, and
    // takes this value along: the file goes from 0 entries to 2.
    PrefsUtils::SetInt("a", 1, false);
    EXPECT_EQ(saved(), 0u);
    PrefsUtils::SetDateTimeAsUnix("day", PrefsUtils::DateTime(std::chrono::days(1)));
    EXPECT_EQ(saved(), 2u);
    EXPECT_EQ(PrefsUtils::GetInt("day"), 86400);
    EXPECT_EQ(PrefsUtils::GetDateTimeFromUnix("none"), PrefsUtils::DateTime());
    PrefsUtils::Clear();
    // Clear empties the preferences in memory, while the stored file still has its two entries at
    // this point.
    EXPECT_EQ(saved(), 2u);
    EXPECT_FALSE(PrefsUtils::HasKey("a"));
}

TEST_F(DeviceUtilsTest, ObjectsComeBackFromTheirText) {
    PrefsUtils::SaveInstanceUsingJson("settings", settings);
    Settings read;
    // Set beforehand, so that the empty optional in the text has to overwrite it.
    read.lastLevel = 9;
    Engine::FromJson(Engine::Json::Parse(PrefsUtils::GetString("settings")), read);
    EXPECT_EQ(read.playerName, settings.playerName);
    // Compared exactly: 0.1f must come back from its text as the same float.
    EXPECT_EQ(read.soundVolume, settings.soundVolume);
    EXPECT_EQ(read.offset, -3);
    EXPECT_EQ(read.favourite, Colour::Green);
    EXPECT_EQ(read.seenURLIndices, settings.seenURLIndices);
    EXPECT_FALSE(read.lastLevel);

    // Written by another version: what can't be used keeps its value.
    Engine::FromJson(Engine::Json::Parse(R"({"gone": 1, "offset": "far", "soundVolume": 0.5})"), read);
    // Text can't become a number, so the offset stays. Neither that nor the unknown name stops the
    // volume after them from being read.
    EXPECT_EQ(read.offset, -3);
    EXPECT_EQ(read.soundVolume, 0.5f);
}

TEST_F(DeviceUtilsTest, DeviceIdStaysUntilThePreferencesAreCleared) {
    const std::string id = UserUtils::DeviceId();
    EXPECT_FALSE(id.empty());
    // The stored id wins over a changed device until the preferences are cleared; after that the
    // device is asked again.
    Engine::Device::Info().uniqueId = "other";
    EXPECT_EQ(UserUtils::DeviceId(), id);
    PrefsUtils::Clear();
    EXPECT_EQ(UserUtils::DeviceId(), "other");
}

TEST_F(DeviceUtilsTest, PackedObjectIsCompressedSnakeCaseJson) {
    const std::vector<std::uint8_t> packed = ProtocolHelper::ToByteArray(settings);
    const auto text = Engine::Decompress(packed.data(), packed.size(), 1000);
    ASSERT_TRUE(text);
    const std::string json(text->begin(), text->end());
    EXPECT_THAT(json, testing::StartsWith("{\"player_name\":\"J\u00fcrgen\",\"sound_volume\":0.1,"));
    // The enum is written as its number and the empty optional as null rather than being left out.
    EXPECT_THAT(json, testing::EndsWith(R"("favourite":1,"seen_url_indices":[4,5],"last_level":null})"));
    EXPECT_THAT(world.Logged(Engine::LogLevel::Info),
                ElementsAre(Engine::Format("Settings json length: {0}", json.size() - 1)));
    EXPECT_THAT(ProtocolHelper::ToBase64(settings), testing::StartsWith("H4sI"));
}

TEST_F(DeviceUtilsTest, CollectionIsCountedInSixteenBits) {
    Engine::ByteWriter writer;
    const auto writeByte = [&](int value) {
        writer.Write(static_cast<std::uint8_t>(value));
    };
    BinaryWriterExtension::WriteCollection(writer, std::vector<int>(), writeByte);
    BinaryWriterExtension::WriteCollection(writer, std::vector{7, 8}, writeByte);
    // The count comes first in two bytes, low byte first, then the elements as the callback writes
    // them. The empty list is just 0, 0.
    EXPECT_THAT(writer.Bytes(), ElementsAre(0, 0, 2, 0, 7, 8));
    // One more than the 65535 that sixteen bits can hold.
    EXPECT_THROW(BinaryWriterExtension::WriteCollection(writer, std::vector<int>(65536), writeByte), std::length_error);
}

TEST_F(DeviceUtilsTest, PortInUseIsNotOffered) {
    const int port = NetworkUtils::GetFreePort();
    // The end of the range is excluded, so this offers exactly one port and the next line none,
    // which gives 0.
    EXPECT_EQ(NetworkUtils::GetFreePortInRange(port, port + 1), port);
    EXPECT_EQ(NetworkUtils::GetFreePortInRange(port, port), 0);
    const int socket = ::socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in address = {.sin_family = AF_INET, .sin_port = htons(static_cast<std::uint16_t>(port))};
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    // Takes the port with a UDP socket on the loopback address. The socket has to stay open until
    // the check after it, or the port would be free again.
    ASSERT_EQ(::bind(socket, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    EXPECT_EQ(NetworkUtils::GetFreePortInRange(port, port + 1), 0);
    ::close(socket);
}

TEST_F(DeviceUtilsTest, DirectoryIsCopiedEvenIntoItself) {
    const fs::path source = fs::path(Engine::Storage::Folder()) / "source";
    fs::create_directories(source / "sub" / "empty");
    std::ofstream(source / "a") << "1";
    std::ofstream(source / "sub" / "b") << "2";

    // Without the last argument set, files directly in the source are copied and subdirectories
    // are not. The missing parent directory flat is created on the way.
    DirectoryUtils::Copy(source.string(), (source / "../flat/deep").string(), false);
    EXPECT_TRUE(fs::exists(source / "../flat/deep/a"));
    EXPECT_FALSE(fs::exists(source / "../flat/deep/sub"));
    // The target lies inside the source. The copy must not pick up its own output, or it would
    // nest into itself, as the last of the three checks shows.
    DirectoryUtils::Copy(source.string(), (source / "sub/copy").string(), true);
    EXPECT_TRUE(fs::exists(source / "sub/copy/sub/b"));
    EXPECT_TRUE(fs::exists(source / "sub/copy/sub/empty"));
    EXPECT_FALSE(fs::exists(source / "sub/copy/sub/copy"));

    // The same copy as the first one now meets an existing file and throws instead of overwriting
    // it.
    EXPECT_THROW(DirectoryUtils::Copy(source.string(), (source / "../flat/deep").string(), false),
                 fs::filesystem_error);
    EXPECT_THROW(DirectoryUtils::Copy("/nowhere", source.string(), true), fs::filesystem_error);
}

TEST(EncryptionTest, DigestOfTextIsThatOfItsAsciiForm) {
    EXPECT_EQ(Encryption::CreateMD5("abc"), "900150983CD24FB0D6963F7D28E17F72");
    // A character outside ASCII becomes one question mark, however many bytes it has in UTF-8.
    // Different texts can therefore share a digest.
    EXPECT_EQ(Encryption::CreateMD5("J\u00fcrgen \u20ac"), Encryption::CreateMD5("J?rgen ?"));
}

} // namespace
