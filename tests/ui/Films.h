#pragma once

#include "engine/device/SystemServices.h"

#include <memory>
#include <string>

// A device with advertisements, which end at once.
struct Films : Engine::SystemServices {
    static Films& Begin() {
        auto own = std::make_unique<Films>();
        Films& films = *own;
        Engine::SystemServices::Use(std::move(own));
        return films;
    }

    bool HasAdvertisements() const override { return true; }
    void ShowAdvertisement(const std::string&, const Engine::Action<Engine::AdvertisementAnswer>& answer) override {
        answer(wanted);
    }

    Engine::AdvertisementAnswer wanted = Engine::AdvertisementAnswer::Watched;
};
