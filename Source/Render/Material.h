#pragma once
#include "Foundation/Object.h"

namespace PLOQ {
class Render;

// How a surface is drawn. The renderer calls Begin before what has this material and End behind it; see
// Render::SetMaterial. End takes back whatever Begin changed.
class Material : public virtual Object {
public:
    // Counts the materials as they are made. Drawing sorts by it, and not by addresses, so that a picture comes out the
    // same every time.
    unsigned GetNumber() const { return number; }
    // Whether it hides everything behind it.
    virtual bool IsOpaque() const = 0;
    // Whether it lies on another surface, like a sticker.
    virtual bool IsDecal() const = 0;
    virtual void Begin(Render& render) = 0;
    virtual void End(Render& render) = 0;

protected:
    Material();
    // For decals: a little nearer, because their surface may come from another mesh, whose depths are rounded
    // otherwise.
    static void LiftDecal(Render& render, bool lift);

private:
    const unsigned number;
};
}
