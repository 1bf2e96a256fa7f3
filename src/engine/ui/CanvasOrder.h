#pragma once

namespace Engine {

class Transform;

// The sorting order by which the canvas around this place is drawn.
int CanvasOrderOf(const Transform& place);

} // namespace Engine
