/*
 * A device for tests whose advertisement is over within the call that shows it: it notes the sound
 * volume, lets the test act through meanwhile, then answers with the outcome that the test has
 * set.
 */
#pragma once

#include "core/audio/AudioConfig.h"
#include "engine/audio/AudioMixer.h"
#include "engine/device/SystemServices.h"

#include <memory>
#include <string>

// A device with advertisements, which end at once.
struct Films : Engine::SystemServices {
    static Films& Begin() {
        auto own = std::make_unique<Films>();
        // Taken before the move, which leaves own empty.
        Films& films = *own;
        Engine::SystemServices::Use(std::move(own));
        return films;
    }

    bool HasAdvertisements() const override { return true; }
    bool IsAdvertisementReady() const override { return isReady; }
    void ShowAdvertisement(const std::string&, const Engine::Action<Engine::AdvertisementAnswer>& answer) override {
        Game::AudioConfig::Instance().audioMixer->GetFloat("SoundsVolume", sounds);
        meanwhile();
        answer(wanted);
    }

    bool isReady = true;
    Engine::Action<> meanwhile;
    Engine::AdvertisementAnswer wanted = Engine::AdvertisementAnswer::Watched;
    float sounds = 0; // of the game during the last one, in decibels
};
