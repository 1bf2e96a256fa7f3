#pragma once

#include "engine/graphics/Window.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>

// Pictures that ship are drawn so many times as large, in both directions, and shrunk, so that their edges are smooth.
constexpr int Fineness = 3;

// Colours come multiplied by how much is seen of them.
inline Engine::Image Shrink(const Engine::Image& fine) {
    Engine::Image image{fine.width / Fineness, fine.height / Fineness, {}};
    image.pixels.reserve(std::size_t{4} * static_cast<std::size_t>(image.width * image.height));
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            int sums[4] = {};
            for (int i = 0; i < Fineness * Fineness; ++i) {
                const int row = y * Fineness + i / Fineness, column = x * Fineness + i % Fineness;
                for (int channel = 0; channel < 4; ++channel)
                    sums[channel] += fine.pixels[static_cast<std::size_t>((row * fine.width + column) * 4 + channel)];
            }
            for (int channel = 0; channel < 3; ++channel)
                image.pixels.push_back(
                    static_cast<std::uint8_t>(sums[3] == 0 ? 0 : std::min(255, sums[channel] * 255 / sums[3])));
            image.pixels.push_back(static_cast<std::uint8_t>(sums[3] / (Fineness * Fineness)));
        }
    return image;
}
