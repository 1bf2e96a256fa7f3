#pragma once

#include "config/ids/Ids.h"
#include "engine/scene/Component.h"

#include <string>

namespace Game {
class TaggedClanFlagData;
}

namespace Game::UI {

class AsynchronousImage;
class CustomText;

// A clan's flag, with the clan's tag on those that are made for it.
class ClanFlagView : public Engine::Component {
    REFLECTED(ClanFlagView)

public:
    void Load(Data::ClanFlagId flagId, const std::string& clanTag);
    void Unload();

    // Writes the tag as it stands on such a flag.
    static void SetupFlagLabel(CustomText& label, const std::string& clanTag, const TaggedClanFlagData& flag);

private:
    CustomText* _clanTagLabel = nullptr;
    AsynchronousImage* _clanFlagImage = nullptr;
};

} // namespace Game::UI
