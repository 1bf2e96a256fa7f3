#include "engine/json/Json.h"

#include <gtest/gtest.h>

using Engine::Json;

namespace {

TEST(JsonTest, WhatWasReadIsWrittenSoundly) {
    const std::pair<const char*, const char*> cases[] = {
        {"[0e52, 1E+2, 0.1, -7]", "[0.0,100.0,0.1,-7]"},
        {R"(["\ude00", "\u00e4"])", "[\"\uFFFD\",\"\u00e4\"]"}, // half a letter is none
        {R"({"a": [], // why
             "b": null,})",
         R"({"a":[],"b":null})"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(Json::Parse(text).ToText(), expected);
}

} // namespace
