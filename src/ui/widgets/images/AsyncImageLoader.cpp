/*
 * Ties the loading of pictures to the screen they are on: they load when the parent is enabled and
 * unload when it is disabled.
 */
#include "ui/widgets/images/AsyncImageLoader.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

namespace Game::UI {

REFLECT(AsyncImageLoader, AbstractScreenView, FIELD(_asyncImage, Engine::MayBeMissing))
REFLECT(AsyncLoaderView, AbstractScreenView, FIELD(_asyncImages), FIELD(_asyncMeshUIElements))

void AsyncImageLoader::OnInit(IViewRoot*) {
    // A component set in the template wins over the one on the same object.
    if (!_asyncImage)
        _asyncImage = GetComponent<AsynchronousImage>();
    // A missing image is only logged, which is why both handlers below check for null.
    if (!_asyncImage)
        Engine::Log::Error("Can't find AsynchronousImage component. {0}", *static_cast<Engine::Component*>(this));
}

void AsyncImageLoader::OnParentEnable(const EnableSate&) {
    if (_asyncImage)
        _asyncImage->Load();
}

void AsyncImageLoader::OnParentDisable() {
    if (_asyncImage)
        _asyncImage->Unload();
}

void AsyncLoaderView::OnParentEnable(const EnableSate&) {
    // Entries are used without a check, so each one in both lists has to be set.
    for (AsynchronousImage* image : _asyncImages)
        image->Load();
    for (AsynchronousCustomMeshUIElement* element : _asyncMeshUIElements)
        element->Load();
}

void AsyncLoaderView::OnParentDisable() {
    for (AsynchronousImage* image : _asyncImages)
        image->Unload();
    for (AsynchronousCustomMeshUIElement* element : _asyncMeshUIElements)
        element->Unload();
}

} // namespace Game::UI
