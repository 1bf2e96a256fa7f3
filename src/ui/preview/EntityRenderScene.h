#pragma once

#include "engine/base/Function.h"
#include "ui/preview/RenderEntity.h"
#include "ui/preview/RenderSceneBase.h"

#include "ui/preview/RenderSceneObjectsPlacer.h"

#include <algorithm>
#include <map>
#include <memory>

namespace Game::UI {

// A preview scene for models of one kind. Whoever wants some of them to be shown hands over their descriptions, gets a
// section at once and is told when all of it is there.
template <class TRenderEntity>
class EntityRenderSceneBase : public RenderSceneBase {
public:
    using DisplayData = typename TRenderEntity::Description;
    using SectionCallback = Engine::Function<void(int renderSectionIndex)>;

    // With too many sections in use it never comes to the callback.
    int SetupEntities(const std::vector<DisplayData>& displayData, const RenderSceneLighting* lightingOverrideTemplate,
                      SectionCallback sceneLoaded, UsageContext usageContext) {
        const int section = SetupNewRenderSection(lightingOverrideTemplate, usageContext);
        if (!IsRenderSectionInitialized(section))
            return section;
        PrepareObjectRoots(displayData.size(), section);
        SetupEntitiesInternal(displayData, section, std::move(sceneLoaded));
        return section;
    }

    void Clear(int renderSectionIndex) override {
        _entities.erase(renderSectionIndex);
        RenderSceneBase::Clear(renderSectionIndex);
    }

protected:
    using Entities = std::vector<std::unique_ptr<TRenderEntity>>;

    struct Section {
        Entities displayed;
        Entities pool; // loaded ones that aren't seen now
    };

    virtual void SetupEntitiesInternal(const std::vector<DisplayData>& displayData, int section,
                                       SectionCallback sceneLoaded) = 0;
    virtual std::unique_ptr<TRenderEntity> Create(Engine::Transform& root, const DisplayData& displayData) {
        if constexpr (std::is_constructible_v<TRenderEntity, Engine::Transform&, const DisplayData&>)
            return std::make_unique<TRenderEntity>(root, displayData);
        return nullptr; // it needs more, which its scenes know
    }

    static void PrepareForDisplay(TRenderEntity& entity) {
        entity.UpdateActiveLayer(false);
        entity.SetActive(true);
    }

    void Place(int section) {
        if (!_renderObjectsPlacer)
            return;
        std::vector<RenderEntity*> displayed;
        for (const auto& entity : _entities[section].displayed)
            displayed.push_back(entity.get());
        _renderObjectsPlacer->PlaceObjects(ObjectRoots(section), displayed, SectionUsageContext(section));
    }

    static bool AreLoaded(const Entities& entities) {
        return std::ranges::none_of(entities, [](const auto& entity) { return entity->IsLoading(); });
    }

    void EnableRenderSection(int index, bool isEnabled) override {
        for (const auto& entity : _entities[index].displayed)
            entity->UpdateActiveLayer(isEnabled);
    }

    std::map<int, Section> _entities;
};

// For pictures that are taken once. Whoever was shown before is kept, in case that he is asked for again.
template <class TRenderEntity>
class StaticEntityRenderScene : public EntityRenderSceneBase<TRenderEntity> {
public:
    using Base = EntityRenderSceneBase<TRenderEntity>;
    using typename Base::DisplayData;
    using typename Base::SectionCallback;

    void Clear(int renderSectionIndex) override {
        this->StopAllRoutines();
        Base::Clear(renderSectionIndex);
    }

protected:
    using typename Base::Entities;

    void SetupEntitiesInternal(const std::vector<DisplayData>& displayData, int section,
                               SectionCallback sceneLoaded) override {
        this->StartRoutine(Setup(displayData, section, std::move(sceneLoaded)));
    }

    // One that was shown before is shown again.
    virtual void Restart(TRenderEntity& entity) {}

    void EnableRenderSection(int index, bool isEnabled) override {
        Base::EnableRenderSection(index, isEnabled);
        if (!isEnabled)
            MoveToPool(index);
    }

private:
    // Pictures may be asked for while others load; each waits for its own models.
    Engine::Routine Setup(std::vector<DisplayData> displayData, int section, SectionCallback sceneLoaded) {
        Entities shown;
        for (std::size_t i = 0; i < displayData.size(); ++i) {
            Engine::Transform& root = *this->ObjectRoots(section)[i];
            std::unique_ptr<TRenderEntity> entity = TakeFromPool(displayData[i], section);
            if (entity) {
                entity->SetRoot(root);
                entity->SetActive(true); // else his hands don't reach for what he holds
                Restart(*entity);
            } else {
                entity = this->Create(root, displayData[i]);
            }
            this->PrepareForDisplay(*entity);
            shown.push_back(std::move(entity));
        }
        while (!this->AreLoaded(shown))
            co_await Engine::NextFrame();
        MoveToPool(section);
        // Other pictures may have taken the roots meanwhile.
        const auto& roots = this->PrepareObjectRoots(shown.size(), section);
        for (std::size_t i = 0; i < shown.size(); ++i)
            shown[i]->SetRoot(*roots[i]);
        this->_entities[section].displayed = std::move(shown);
        this->Place(section);
        sceneLoaded(section);
    }

    std::unique_ptr<TRenderEntity> TakeFromPool(const DisplayData& displayData, int section) {
        Entities& pool = this->_entities[section].pool;
        const auto found =
            std::ranges::find_if(pool, [&](const auto& entity) { return entity->DisplayData() == displayData; });
        if (found == pool.end())
            return nullptr;
        std::unique_ptr<TRenderEntity> taken = std::move(*found);
        pool.erase(found);
        return taken;
    }

    void MoveToPool(int section) {
        auto& [displayed, pool] = this->_entities[section];
        for (auto& entity : displayed) {
            entity->UpdateActiveLayer(false);
            entity->SetActive(false);
            entity->SetRoot(this->GetTransform());
            pool.push_back(std::move(entity));
        }
        displayed.clear();
    }
};

// For live previews, each with a section of its own.
template <class TRenderEntity>
class DynamicEntityRenderScene : public EntityRenderSceneBase<TRenderEntity> {
public:
    using Base = EntityRenderSceneBase<TRenderEntity>;
    using typename Base::DisplayData;
    using typename Base::SectionCallback;

    bool CanHaveRenderSections() const override { return true; }
    void Clear(int renderSectionIndex) override {
        ++_setups[renderSectionIndex];
        Base::Clear(renderSectionIndex);
    }

protected:
    void SetupEntitiesInternal(const std::vector<DisplayData>& displayData, int section,
                               SectionCallback sceneLoaded) override {
        auto& displayed = this->_entities[section].displayed;
        displayed.clear();
        for (std::size_t i = 0; i < displayData.size(); ++i) {
            displayed.push_back(this->Create(*this->ObjectRoots(section)[i], displayData[i]));
            this->PrepareForDisplay(*displayed.back());
        }
        OnDisplayed(section);
        this->Place(section);
        if (sceneLoaded)
            this->StartRoutine(WaitUntilLoaded(section, ++_setups[section], std::move(sceneLoaded)));
    }

    // Before they are placed.
    virtual void OnDisplayed(int section) {}

private:
    Engine::Routine WaitUntilLoaded(int section, int setup, SectionCallback sceneLoaded) {
        while (!this->AreLoaded(this->_entities[section].displayed))
            co_await Engine::NextFrame();
        if (_setups[section] == setup)
            sceneLoaded(section);
    }

    std::map<int, int> _setups; // how often each section was set up or cleared
};

} // namespace Game::UI
