#include "engine/TestWorld.h"
#include "engine/graphics/Texture.h"

// A picture that a news page names on the web. It has a pixel for each that it claims, or is refused.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static TestWorld world;
    const auto object = Engine::Texture::FromPng("news", {reinterpret_cast<const char*>(data), size});
    if (const auto* texture = dynamic_cast<const Engine::Texture*>(object.get()))
        if (texture->Pixels().pixels.size() != static_cast<std::size_t>(texture->Width() * texture->Height()) * 4)
            std::abort();
    world.ForgetLog();
    return 0;
}
