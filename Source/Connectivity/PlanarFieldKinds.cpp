/*
 * Builds the grids of flat brick faces, with one class for each layout.
 * CreatePlanarConnectionField picks the class by subtype, then has the grid built, where MakeCell
 * tells the content of a place from its column and row alone. A face of width w and height h has w
 * + 1 by h + 1 cells, since both borders count. The layouts test the border first, so the rules
 * for the inside need not allow for it.
 */
#include "Connectivity/ConnectionFieldPlanar.h"

// The kinds of flat face that a brick can have. Each one tells what is in a cell of its grid. Where column and row are
// both odd is the place of a knob, or the room for one.
namespace PLOQ {
namespace {
ConnectionPoint Cell(CellType type, unsigned char capacity = 4) {
    ConnectionPoint cell;
    cell.type = type;
    // A new cell has all its capacity left; the two values must start out equal.
    cell.remaining = cell.capacity = capacity;
    if (IsKnobCell(type))
        cell.flags = ConnectionPoint::HasKnob;
    return cell;
}

ConnectionPoint NoCell() {
    return Cell(EmptyCell, 0);
}

bool IsOdd(int place) {
    return place % 2 != 0;
}

class Face : public ConnectionFieldPlanar {
protected:
    using ConnectionFieldPlanar::ConnectionFieldPlanar;

    bool IsBorderColumn(int column) const { return column == 0 || column == GetWidth(); }
    bool IsBorderRow(int row) const { return row == 0 || row == GetHeight(); }
    bool IsBorder(int column, int row) const { return IsBorderColumn(column) || IsBorderRow(row); }
    bool IsNextToBorderColumn(int column) const { return column == 1 || column == GetWidth() - 1; }

    // Between four knobs meet the corners of up to four bricks; at the border there is room for fewer.
    ConnectionPoint MakeKnobArrayCell(CellType knob, int column, int row) const {
        // The corner must be asked about before the borders, as it lies on both. In a grid of 4 by
        // 4, cell (0,0) takes 1, (2,0) takes 2 and (2,2) takes 4, while (1,0) and (2,1) are edges
        // and (1,1) is a knob.
        if (IsBorderColumn(column) && IsBorderRow(row))
            return Cell(JunctionCell, 1);
        if (IsBorderColumn(column))
            return IsOdd(row) ? Cell(EdgeCell) : Cell(JunctionCell, 2);
        if (IsBorderRow(row))
            return IsOdd(column) ? Cell(EdgeCell) : Cell(JunctionCell, 2);
        if (IsOdd(column) != IsOdd(row))
            return Cell(EdgeCell);
        return IsOdd(column) ? Cell(knob) : Cell(JunctionCell);
    }
};

template <class Kind> class FaceKind : public Face {
public:
    FaceKind(const Matrix3D& transformation, int subtype) : Face(transformation, subtype) {}
    // Copies the object as its real class, so each kind must pass its own name as Kind; the cast
    // is wrong with another one.
    RefPointer<ConnectionField> Clone() const override { return new Kind(static_cast<const Kind&>(*this)); }
};

class KnobArrayConnectionField : public FaceKind<KnobArrayConnectionField> {
    using FaceKind::FaceKind;
    ConnectionPoint MakeCell(int column, int row) const override { return MakeKnobArrayCell(KnobCell, column, row); }
};

class AxlonKnobArrayConnectionField : public FaceKind<AxlonKnobArrayConnectionField> {
    using FaceKind::FaceKind;
    ConnectionPoint MakeCell(int column, int row) const override {
        return MakeKnobArrayCell(AxlonKnobCell, column, row);
    }
};

class TubeArrayConnectionField : public FaceKind<TubeArrayConnectionField> {
    using FaceKind::FaceKind;
    ConnectionPoint MakeCell(int column, int row) const override {
        if (IsBorder(column, row))
            return Cell(RibCell);
        if (IsOdd(column) != IsOdd(row))
            return Cell(EdgeCell);
        return Cell(IsOdd(column) ? ReceptacleCell : TubeCell);
    }
};

// Ribs run along every fourth column and row; tubes stand where two ribs cross and in the middle between them.
class TubeRibArrayConnectionField : public FaceKind<TubeRibArrayConnectionField> {
    using FaceKind::FaceKind;
    ConnectionPoint MakeCell(int column, int row) const override {
        if (IsBorder(column, row))
            return Cell(RibCell);
        if (IsOdd(column) && IsOdd(row))
            return Cell(ReceptacleCell);
        // Inside the border, (4,1) and (4,2) are ribs because only the column is on one; (4,4) and
        // (2,2) are tubes, and (2,1) is an edge.
        const bool isOnRibColumn = column % 4 == 0, isOnRibRow = row % 4 == 0;
        if (isOnRibColumn != isOnRibRow)
            return Cell(RibCell);
        return Cell(IsOdd(column) || IsOdd(row) ? EdgeCell : TubeCell);
    }
};

class SecondaryPinArrayConnectionField : public FaceKind<SecondaryPinArrayConnectionField> {
    using FaceKind::FaceKind;
    ConnectionPoint MakeCell(int column, int row) const override {
        if (IsBorder(column, row))
            return Cell(RibCell);
        // The border rule differs from the inner one only at an even column, which needs an odd
        // width: with width 3, cell (2,1) gets room for a knob where the inner rule would put a
        // pin.
        const bool isRoomForKnob = IsNextToBorderColumn(column) ? IsOdd(row) : IsOdd(column) == IsOdd(row);
        return Cell(isRoomForKnob ? ReceptacleCell : SecondaryPinCell);
    }
};

class NoTubeArrayConnectionField : public FaceKind<NoTubeArrayConnectionField> {
    using FaceKind::FaceKind;
    ConnectionPoint MakeCell(int column, int row) const override {
        if (IsBorder(column, row))
            return Cell(RibCell);
        // Beside the side borders the places between receptacles are edges; further in they stay
        // empty. With width 4, (1,2) is an edge and (2,1) is empty.
        if (IsNextToBorderColumn(column))
            return Cell(IsOdd(row) ? ReceptacleCell : EdgeCell);
        return IsOdd(column) == IsOdd(row) ? Cell(ReceptacleCell) : NoCell();
    }
};

// The middle of a face of one knob's width.
constexpr int SingleCell = 4;

class SecondaryPinConnectionField : public FaceKind<SecondaryPinConnectionField> {
    using FaceKind::FaceKind;
    ConnectionPoint MakeCell(int column, int row) const override {
        // On a face of 2 by 2 there are three cells in a row, so index 4 is column 1, row 1.
        return GetCellIndex(column, row) == SingleCell ? Cell(SecondaryPinCell) : NoCell();
    }
};

class TubeConnectionField : public FaceKind<TubeConnectionField> {
    using FaceKind::FaceKind;
    ConnectionPoint MakeCell(int column, int row) const override {
        return GetCellIndex(column, row) == SingleCell ? Cell(SingleTubeCell) : NoCell();
    }
};

// Starts empty; its cells are set one by one.
class CustomPlanarConnectionField : public FaceKind<CustomPlanarConnectionField> {
    using FaceKind::FaceKind;
    ConnectionPoint MakeCell(int, int) const override { return NoCell(); }
};

RefPointer<ConnectionFieldPlanar> MakeKind(const Matrix3D& transformation, int subtype) {
    switch (subtype) {
    case 3: return new KnobArrayConnectionField(transformation, subtype);
    case 5: return new AxlonKnobArrayConnectionField(transformation, subtype);
    case 10: return new TubeRibArrayConnectionField(transformation, subtype);
    case 12: return new TubeArrayConnectionField(transformation, subtype);
    case 14: return new SecondaryPinArrayConnectionField(transformation, subtype);
    case 16: return new SecondaryPinConnectionField(transformation, subtype);
    case 18: return new TubeConnectionField(transformation, subtype);
    case 20: return new NoTubeArrayConnectionField(transformation, subtype);
    case 22:
    case 23: return new CustomPlanarConnectionField(transformation, subtype);
    }
    return nullptr;
}
}

RefPointer<ConnectionFieldPlanar> CreatePlanarConnectionField(const Matrix3D& transformation, int subtype, int width,
                                                              int height) {
    RefPointer<ConnectionFieldPlanar> field = MakeKind(transformation, subtype);
    if (!field || width < 0 || height < 0)
        return nullptr;
    // Not done by the constructor: while a base is being constructed, a virtual call cannot reach
    // the MakeCell of the kind.
    field->BuildGrid(width, height);
    // Nothing is connected yet, so a full field here has no room from the start. A face of 1 by 1
    // has only cells 0 to 3 and never gets its single pin or tube.
    const bool isSingle = subtype == 16 || subtype == 18;
    return isSingle && field->IsFull() ? nullptr : field;
}
}
