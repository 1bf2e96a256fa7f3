#pragma once

#include "core/text/Language.h"
#include "engine/base/Event.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Game {

// Keeps the configuration patches that the server sends: stores each one, applies it, and applies it again at the next
// start with the same content.
class DataUpdateManager {
public:
    // One kind of patch under its own name. What it holds is known to the derived classes.
    class AbstractPatch {
    public:
        // The resource is another one for each content that ships.
        AbstractPatch(std::string name, std::string defaultSha1, std::string shippedResource)
            : _name(std::move(name)), _defaultSha1(std::move(defaultSha1)),
              _shippedResource(std::move(shippedResource)) {}
        virtual ~AbstractPatch() = default;

        // The digest to report to the server: of the stored patch while it fits the content, otherwise the one of the
        // configuration that ships.
        std::string SavedSha1() const;
        const std::string& ShippedSha1() const { return _defaultSha1; }

        // Stores a received patch and applies it. A patch that can't be applied is not kept; one that can't be stored
        // is applied all the same. That of a server without a configuration of its own ends what was stored.
        bool HandleNewVersion(std::string_view sha1, const std::vector<std::uint8_t>& patch);

        // Applies the stored patch if it was stored with the same content. One that can't be applied is forgotten.
        void TryApplySave();
        // It isn't applied at the next start.
        void Forget();
        // Applies a patch that ships as a built-in resource.
        void TryApplySave(std::string_view savedAssetName);

        // All or nothing; raises the event once everything is in place.
        bool ApplyPatch(const std::vector<std::uint8_t>& patch);

        // A patch that holds the present configuration.
        std::vector<std::uint8_t> Create() const;

        // A patch that holds what differs from another one. None when that one can't be read, and for the main patch,
        // which always holds everything.
        std::optional<std::vector<std::uint8_t>>
        ExportDifferencePatch(const std::vector<std::uint8_t>& masterPatch) const;

    protected:
        using Body = std::vector<std::uint8_t>;
        virtual bool Read(const Body& body, std::string& reason) = 0;
        virtual Body Write() const = 0;
        virtual std::optional<Body> WriteDifference(const Body& master) const { return {}; }

    private:
        std::string PREFS_GAME_VERSION() const;
        std::string PREFS_PATCH_SHA1() const;
        std::string SavePath() const { return _name + ".bin"; }
        bool FitsContent() const;
        std::string PREFS_CONTENT() const;
        std::string ContentDigest() const;

        std::string _name;
        std::string _defaultSha1;
        std::string _shippedResource;
    };

    static AbstractPatch& dataPatch();
    // The texts of one language.
    static AbstractPatch& localizationPatches(Meta::Language language);

    // Raised after each applied patch, never in between. A handler that fails ends the raising.
    static Engine::Event<>& OnPatchApplied();
};

} // namespace Game
