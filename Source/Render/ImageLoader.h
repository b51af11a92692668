#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Object.h"
#include "Foundation/Rect.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"

namespace PLOQ {
class Path;
class Render;
class Texture;
class XMLDOMNode;

// Knows the images of the user interface by their names. A descriptions file says which image file each lies in, and
// where, so that many small images share one:
//
//     <Images>
//         <Buttons file="Graphics/buttons.png" subRect="0,0,256,64">
//             <Close subPosSize="4,4,16,16"/>
//         </Buttons>
//     </Images>
//
// Here "Buttons.Close" is the square at (4, 4) of the sheet. Places count from the corner of the element around;
// without a rectangle an element has that of the one around it, and without a file its file. Main thread only.
class ImageLoader : public virtual Object {
public:
    ImageLoader();
    ~ImageLoader() override;

    // The one of the process.
    static RefPointer<ImageLoader> GetInstance();

    void SetRender(Render* renderer);
    // Adds to what is known already. False when the file can't be read or is no XML.
    [[nodiscard]] bool LoadDescriptions(const Path& path);
    // Loads the image's file when it is first asked for, and keeps it. `rect` becomes the image's place in it, in
    // pixels. Null, with `rect` as it was, for a name that nobody knows; null also when the file can't be loaded.
    RefPointer<Texture> LoadTexture(const String& name, Rect& rect);

private:
    struct Image {
        // In the assets folder.
        String file;
        Rect rect;
        RefPointer<Texture> texture;
    };

    void AddImages(const XMLDOMNode& parent, const Image& around, const String& prefix);
    RefPointer<Texture> LoadFile(const String& file) const;

    RefPointer<Render> render;
    BasicMap<String, Image> images;
};
}
