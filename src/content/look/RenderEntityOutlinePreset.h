#pragma once

#include "config/model/AbstractDataCollection.h"
#include "engine/math/Color.h"

namespace Engine {
class Material;
}

namespace Game {

// An outline in previews: around one model, or over the whole picture.
class RenderEntityOutlinePreset : public Data::AbstractData {
    REFLECTED(RenderEntityOutlinePreset)

public:
    enum class Mode : std::uint8_t { SingleEntity = 0, EntireScene = 1 };
    enum class RenderEntityOutlineType : std::uint8_t { None = 0, Character = 1, Weapon = 2, Ability = 4, Props = 16 };

    struct ColorSettings {
        REFLECTED_RECORD(ColorSettings)

        std::string shaderFieldName;
        Engine::Color color = Engine::Color::White();
    };
    struct SizeSettings {
        REFLECTED_RECORD(SizeSettings)

        std::string shaderFieldName;
        float size = 0;
    };

    Data::RenderEntityOutlinePresetId RenderEntityOutlinePresetId() const {
        return Data::RenderEntityOutlinePresetId(id);
    }
    Mode OutlineMode() const { return _outlineMode; }
    // Whether that part of a model gets the outline.
    bool Covers(RenderEntityOutlineType part) const { return (_outlineType & static_cast<std::uint8_t>(part)) != 0; }
    Engine::Material* Shader() const { return _shader; } // for one model
    const std::vector<ColorSettings>& ColorsInfo() const { return _colorsInfo; }
    const std::vector<SizeSettings>& SizeInfo() const { return _sizeInfo; }
    Engine::Material* RenderImageMaterial() const { return _renderImageMaterial; } // for the whole picture

private:
    Mode _outlineMode = Mode::SingleEntity;
    std::uint8_t _outlineType = 0; // RenderEntityOutlineType
    Engine::Material* _shader = nullptr;
    std::vector<ColorSettings> _colorsInfo;
    std::vector<SizeSettings> _sizeInfo;
    Engine::Material* _renderImageMaterial = nullptr;
};

class RenderEntityOutlinePresetsDataCollection : public Data::DataCollection<RenderEntityOutlinePresetsDataCollection> {
    REFLECTED(RenderEntityOutlinePresetsDataCollection)
};

} // namespace Game
