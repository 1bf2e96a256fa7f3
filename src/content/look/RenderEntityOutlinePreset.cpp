#include "content/look/RenderEntityOutlinePreset.h"

#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "engine/graphics/Material.h"

DATA_ID_SOURCE(RenderEntityOutlinePresetId, RenderEntityOutlinePresetsDataCollection)

namespace Game {

REFLECT(RenderEntityOutlinePreset::ColorSettings, Engine::NoBase, FIELD(shaderFieldName), FIELD(color))
REFLECT(RenderEntityOutlinePreset::SizeSettings, Engine::NoBase, FIELD(shaderFieldName), FIELD(size))
REFLECT(RenderEntityOutlinePreset, Data::AbstractData, FIELD(_outlineMode), FIELD(_outlineType), FIELD(_shader),
        FIELD(_colorsInfo), FIELD(_sizeInfo), FIELD(_renderImageMaterial))
REFLECT(RenderEntityOutlinePresetsDataCollection, Data::AbstractDataCollection)

namespace {

const Data::ContentCheck outlineCheck(+[](const RenderEntityOutlinePreset& preset, std::string& message) {
    message = "the outline lacks its material";
    return preset.OutlineMode() == RenderEntityOutlinePreset::Mode::SingleEntity
               ? preset.Shader() != nullptr
               : preset.RenderImageMaterial() != nullptr;
});

} // namespace

} // namespace Game
