#pragma once

#include "ui/framework/ScreenView.h"

#include <vector>

namespace Game::UI {

class AsynchronousCustomMeshUIElement;
class AsynchronousImage;

// Loads the picture of its object while its screen is shown.
class AsyncImageLoader : public AbstractScreenView {
    REFLECTED(AsyncImageLoader)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;

private:
    AsynchronousImage* _asyncImage = nullptr;
};

// The same for several pictures.
class AsyncLoaderView : public AbstractScreenView {
    REFLECTED(AsyncLoaderView)

protected:
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;

private:
    std::vector<AsynchronousImage*> _asyncImages;
    std::vector<AsynchronousCustomMeshUIElement*> _asyncMeshUIElements;
};

} // namespace Game::UI
