#pragma once

namespace Engine {

// When a letter found no place in its font's texture since the last call, all letters lose theirs: true, and all texts
// that are shown have to be laid out anew. The others have to when they are shown again.
bool MakeRoomInFonts();
// Whether that ever happened.
bool WasRoomMadeInFonts();

} // namespace Engine
