/*
 * Checks Json::Parse in both directions: what it accepts is written back as compact text, and what
 * it refuses gives a null value with one message that names the line.
 */
#include "engine/json/Json.h"

#include <gtest/gtest.h>

using Engine::Json;

namespace {

TEST(JsonTest, WhatWasReadIsWrittenSoundly) {
    // Comments and a comma after the last member are accepted when reading but never written. A
    // lone half of a surrogate pair becomes U+FFFD, while a complete pair becomes one character.
    const std::pair<const char*, const char*> cases[] = {
        {"[0e52, 1E+2, 0.1, -7]", "[0.0,100.0,0.1,-7]"},
        {R"(["\ude00", "\u00e4", "\ud83d\ude00\t"])",
         "[\"\uFFFD\",\"\u00e4\",\"\U0001F600\\t\"]"}, // half a letter is none
        {R"({"a": [], // why
             "b": null,})",
         R"({"a":[],"b":null})"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(Json::Parse(text).ToText(), expected);
}

TEST(JsonTest, AFaultyTextGivesNothingButItsFault) {
    const std::pair<std::string, const char*> cases[] = {
        {"", "line 1: The document is empty."},
        {"/* one\n two */ {\"a\": 1\n \"b\": 2}", "line 3: Missing a comma or '}' after an object member."},
        {"[1,\n, 2]", "line 2: Invalid value."},
        {"[01]", "line 1: Missing a comma or ']' after an array element."},
        {"[1.]", "line 1: Miss fraction part in number."},
        {"[1e999]", "line 1: Number too big to be stored in double."},
        {"\"\xE4\"", "line 1: Invalid encoding in string."},
        {"\"\\u12\"", "line 1: Incorrect hex digit after \\u escape in string."},
        {"\"one\ntwo\"", "line 1: Missing a closing quotation mark in string."},
        {"{} /* open", "line 1: The document root must not be followed by other values."},
        {std::string(1000, '['), "line 1: Too many values inside each other."},
    };
    for (const auto& [text, expected] : cases) {
        std::string error;
        EXPECT_TRUE(Json::Parse(text, &error).IsNull());
        EXPECT_EQ(error, expected) << text;
    }
}

} // namespace
