#pragma once

#include "engine/graphics/Picture.h"
#include "engine/object/Object.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Engine {

// An image that materials and the interface show. A .png file below content/ is one.
class Texture : public Object {
    REFLECTED(Texture)

public:
    // From the top.
    struct Rows {
        int first = 0;
        int count = 0;
    };

    Texture() = default;
    explicit Texture(Image image) : _image(std::move(image)) {}

    // Null when the bytes are no sound PNG file.
    static std::unique_ptr<Object> FromPng(std::string_view path, std::string_view bytes);
    // For files of our own, most of which are never looked at: the pixels are read when somebody asks for them, and
    // stay clear when they are damaged.
    static std::unique_ptr<Object> FromPngFile(std::string_view path, const std::string& file);

    int Width() const { return _image.width; }
    int Height() const { return _image.height; }

    const Image& Pixels() const {
        if (!_file.empty())
            ReadFile();
        return _image;
    }
    void SetPixels(Image image) {
        _file.clear();
        _image = std::move(image);
        MarkChanged();
    }
    // Changes pixels of these rows in place, which costs no more than they do.
    template <class Change>
    void ChangeRows(Rows rows, Change&& change) {
        Pixels();
        change(_image);
        MarkChanged();
        _changedRows = rows;
    }
    // Rises whenever the pixels change.
    std::uint32_t Version() const { return _version; }
    // Where this version differs from the one before.
    Rows ChangedRows() const { return _changedRows; }
    // What is drawn in place of pixels; null for a texture that has some.
    virtual const Picture* Drawn() const { return nullptr; }

    // What a back end made of the pixels; it goes with the texture.
    mutable std::shared_ptr<void> backEndData;

protected:
    void MarkChanged() {
        ++_version;
        _changedRows = {0, Height()};
    }

private:
    void ReadFile() const;

    mutable Image _image;
    mutable std::string _file; // that holds the pixels, until they are read
    std::uint32_t _version = 0;
    Rows _changedRows;
};

} // namespace Engine
