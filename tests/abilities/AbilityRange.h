/*
 * Prepares a shooting range in which a test can invent buffs, exchange the player's first ability
 * or dash and press his buttons. Invented buffs go into the game's shared table and are taken out
 * again when the fixture is destroyed. A test fails at its end if the match has complained about
 * anything that the test didn't clear.
 */
#pragma once

#include "abilities/AbstractAbility.h"
#include "characters/AbilityLogic.h"
#include "characters/HealthLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "content/ReadRecord.h"
#include "weapons/ShootingRange.h"

// The player can be given any ability and any buff.
struct AbilityRange : ShootingRange {
    AbilityRange() : buffs(*own->buffLogic), first(*own->firstAbility) {
        // What a match would do by itself is not the subject here.
        own->healthRegeneration->_disableRegeneration = true;
    }

    // A buff that the game's tables do not have.
    Data::BuffId Define(const char* fields) {
        auto& data = Read<Game::BuffData>(fields);
        Game::BuffsDataCollection& table = Game::BuffsDataCollection::Instance();
        // One more than the id of the last item, which is free as long as the table is in
        // ascending order.
        data.id = table.GetItems().back()->id + 1;
        added.push_back(&data);
        table.elements.push_back(&data);
        // The table finds its items through a cache, which has to be dropped whenever the elements
        // change.
        table.ResetCache();
        LetConfigurationRest();
        return data.BuffId();
    }
    // Gives the buff's duration after upgrades, or 0 if it was refused.
    float Give(Data::BuffId id, const Game::BuffsLogic::Upgrades& upgrades = {}, Game::Character* dealer = nullptr) {
        return buffs.ApplyBuff(id, {dealer, Game::DamageType::Pistol}, upgrades);
    }
    float Speed() { return buffs.GetBuffedValue(10, 20, Game::BuffData::Type::Movement); }

    void TearDown() override { EXPECT_THAT(match.complaints, testing::IsEmpty()); }
    ~AbilityRange() override {
        // The table outlives the fixture, so a buff left in it would be found by later tests.
        std::erase_if(Game::BuffsDataCollection::Instance().elements,
                      [&](auto* data) { return std::find(added.begin(), added.end(), data) != added.end(); });
        Game::BuffsDataCollection::Instance().ResetCache();
    }

    // The player's own first ability from now on.
    template <class T>
    T& Equip(Data::AbilityId id, std::vector<Game::CharacterSpawnData::Ability::Upgrade> upgrades = {}) {
        Game::CharacterSpawnData::Ability order;
        order.id = id;
        order.upgrades = std::move(upgrades);
        first.ReplaceAbility(Game::AbstractAbility::Spawn(*own, order, nextId));
        // A cast to a reference throws if the id belongs to another type of ability, so a wrong
        // pair of id and type can't go unnoticed.
        return dynamic_cast<T&>(*first.Ability());
    }
    // The player's dash from now on.
    template <class T>
    T& EquipDash(Data::AbilityId id) {
        own->dash->SetAbilityId(id);
        // Makes the ability for the id just set, so it has to come before the cast.
        own->dash->OnStart(nextId);
        return dynamic_cast<T&>(*own->dash->Ability());
    }
    void Press(bool Game::PlayerActionInput::* button) {
        Game::PlayerActionInput press;
        press.*button = true;
        own->input->ApplyActionInput(press);
    }

    Game::CharacterLogic::CharacterBuffsLogic& buffs;
    Game::CharacterLogic::AbilityLogic& first;
    std::vector<Game::BuffData*> added;
};
