#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/String.h"
#include "Render/SingleMesh.h"
#include "Storage/Directory.h"

namespace PLOQ {
class Texture;

// The landscape around a scene: six pictures on the inside of a cube, whose middle is always where the eye is.
//
// The root folder has a folder for each sky box, and this has exactly six images whose names begin with "1" to "6": the
// front (-z), back, left, right, up and down. They are seen from inside; the lower edge of "up" and the upper edge of
// "down" meet the front. Sides must be powers of two, up to 1024.
//
//     RefPointer<Skybox> skybox(new Skybox(render, folder));
//     if (skybox->Scan())
//         ... skybox->Render(), first thing in every frame, with the view and projection matrices set ...
class Skybox : public virtual Object {
public:
    Skybox(class Render& renderer, Directory& rootFolder);
    ~Skybox() override;

    // Finds the sky boxes and takes the first. False when there is none.
    [[nodiscard]] virtual bool Scan();
    virtual void Render();
    // Passes over what can't be used.
    virtual void Next();
    // False when there is none of this name, or none that can be used.
    virtual bool Select(const String& folderName);

    // Empty when there is none.
    String GetName() const;

protected:
    // False when they aren't six.
    [[nodiscard]] virtual bool LoadTextures(BasicArray<RefPointer<Texture>>& textures, const String& folderName);

private:
    bool Show(unsigned folder);
    bool BuildBox();

    class Render& render;
    const RefPointer<Directory> root;
    BasicArray<String> folders;
    unsigned current = 0;
    // Six, or none.
    BasicArray<RefPointer<SingleMesh>> faces;
};
}
