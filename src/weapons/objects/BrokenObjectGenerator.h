#pragma once

#include "engine/graphics/SceneView.h"

namespace Game {

// Cuts the whole shape of a thing into the pieces that are left of it, while it is made: content_tool writes them as a
// template. In a match it does nothing.
class BrokenObjectGenerator : public Engine::Component {
    REFLECTED(BrokenObjectGenerator)

public:
    // Lying around, seen from the thing. The same thing always breaks alike.
    std::vector<Engine::SkinnedRenderer::Part> Generate() const;
    const std::string& PathToGeneratedMeshes() const { return _pathToGeneratedMeshes; }

private:
    Engine::SceneObject* _meshObjectToBreak = nullptr; // a box
    std::string _pathToGeneratedMeshes = "templates/props/pieces";
};

} // namespace Game
