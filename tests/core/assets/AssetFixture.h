#pragma once

#include "core/assets/AddressablesConfig.h"
#include "core/assets/GameResources.h"
#include "core/assets/SpriteReference.h"
#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Sprite.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/SceneBuilder.h"

#include <gmock/gmock.h>

// A world with a few assets made in memory: the templates "hat" and "flag" with a sprite each, "skin" with a texture,
// and the atlas "icons".
struct AssetFixture : testing::Test {
    AssetFixture() {
        texture = &Asset<Engine::Texture>("paint", Engine::Image{2, 1, std::vector<std::uint8_t>(8, 255)});
        hat = &Asset<Engine::Sprite>("hatSprite");
        hat->texture = texture;
        auto& gold = Asset<Engine::Sprite>("gold");
        Asset<Engine::SpriteAtlas>("icons").sprites = {&gold};
        Template("hat").AddComponent<Game::Addressables::SpriteReference>().SetSprite(hat);
        Template("flag").AddComponent<Game::Addressables::SpriteReference>().SetSprite(&gold);
        Template("skin").AddComponent<Game::Addressables::TextureReference>().SetTexture(texture);
        Template("empty");
    }

    template <class T, class... Args>
    T& Asset(const std::string& name, Args... args) {
        auto asset = std::make_unique<T>(args...);
        asset->name = name;
        return static_cast<T&>(Engine::Assets::Keep(std::move(asset), name));
    }

    Engine::SceneObject& Template(const std::string& name) {
        Engine::SceneObject& object = Engine::SceneBuilder::New(name);
        Engine::Assets::Keep(std::unique_ptr<Engine::Object>(&object), name);
        return object;
    }

    // Sets a field of the shipped configuration as a data patch would.
    template <class T>
    static void Configure(std::string_view field, const T& value) {
        auto& config = Game::AddressablesConfig::Instance();
        *static_cast<T*>(config.GetType().FindField(field)->In(&config)) = value;
    }

    TestWorld world;
    Engine::Texture* texture;
    Engine::Sprite* hat;
};
