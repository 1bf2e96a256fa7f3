/*
 * Reads JSON text as a content asset, resolves its references and returns it as Asset, throwing
 * std::bad_cast for another type.
 */
#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/assets/ContentReader.h"

#include <string_view>

// An asset as a developer writes it.
template <class Asset>
Asset& Written(std::string_view text) {
    Engine::ContentReader reader("Test");
    auto& asset = reader.ReadAsset(Engine::Json::Parse(text), nullptr, {});
    reader.ResolveReferences({});
    return dynamic_cast<Asset&>(asset);
}
