#pragma once
#include "Catalogue/BrickPalette.h"
#include "Model/Brick.h"
#include "Model/BrickConnect.h"

namespace PLOQ {
// A brick of the program's scenes: it remembers the entry of the palette that it is counted and priced as.
class QMZBrick : public Brick {
public:
    using Brick::Brick;

    // For any brick that a QMZBrickConnect has made.
    static QMZBrick& From(Brick& brick) { return static_cast<QMZBrick&>(brick); }
    static const QMZBrick& From(const Brick& brick) { return static_cast<const QMZBrick&>(brick); }

    // Null until somebody has matched it with the palette.
    const BrickPalette::Brick* GetPaletteBrick() const { return paletteBrick.Get(); }
    // Takes over its item numbers too.
    void SetPaletteBrick(const BrickPalette::Brick* entry);
    // Whether it can be bought as its entry says, or else in the colours that it has now. For that, the application's
    // palette may get a new entry. False without an entry.
    bool IsBuyable(const BrickDatabase& database) const;

private:
    RefPointer<const BrickPalette::Brick> paletteBrick;
};

class QMZBrickConnect : public BrickConnect {
public:
    using BrickConnect::BrickConnect;

    RefPointer<Brick> CreateBrick(unsigned designID) override;
    // With the entry of the palette.
    RefPointer<Brick> CopyBrick(const AbstractBrick& source) override;
};
}
