/*
 * Connects a matrix control with layouts and scripts. Layout applies the attributes that are
 * present and then the list of items, while the registered methods change the same settings at run
 * time. Settings that are not given keep their value, except the automatic size mode set by a
 * script, which falls back to Height.
 */
#include "ScriptedUI/LuaMatrixLayoutControl.h"
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/ControlListMethods.h"
#include "Scripting/LayoutElement.h"
#include "UI/MatrixLayoutControl.h"

namespace PLOQ {
using Matrix = MatrixLayoutControl;

void LuaMatrixLayoutControl::Layout(const LayoutElement& element, LayoutContext& context) {
    // Held for the whole method, so that the matrix outlives whatever the layout runs. Without a
    // matrix, the base layout is skipped too.
    const RefPointer<Matrix> matrix = GetControlAs<Matrix>();
    if (!matrix)
        return;
    LayoutAutoSizeMode(*matrix, element, ParseMatrixAutoSizeMode);
    LuaControl::Layout(element, context);
    if (const auto cellSize = element.ReadPair("matrixSize"))
        matrix->SetMatrixSize(*cellSize);
    if (const auto beginsLeft = element.ReadBool("leftToRight"))
        matrix->SetLeftToRight(*beginsLeft);
    if (const auto beginsAtTop = element.ReadBool("topToBottom"))
        matrix->SetTopToBottom(*beginsAtTop);
    if (const auto spacing = element.ReadNumber("spacing"))
        matrix->SetSpacing(*spacing);
    // Comes last, so that the items meet the cell size, directions and spacing of this layout.
    LayoutList(*matrix, element, context);
}

static void SetAutoSizeMode(Matrix& matrix, std::optional<unsigned> mode) {
    // None is the highest number accepted. The check comes before the cast, so no number above it
    // becomes a mode.
    const bool isKnown = mode && *mode <= static_cast<unsigned>(Matrix::AutoSizeMode::None);
    matrix.SetAutoSizeMode(isKnown ? static_cast<Matrix::AutoSizeMode>(*mode) : Matrix::AutoSizeMode::Height);
}

// Create keeps a reference to the manager, which must outlive its use by scripts.
void RegisterMatrixControlClass(LuaState& state, ControlManager& manager) {
    LuaClass matrixClass = RegisterClass(state, "MatrixControl", "Control");
    AddListMethods<Matrix>(matrixClass)
        .Add("Create",
             [&manager](const NewInstance& self, const LuaObject& parent) {
                 (new LuaMatrixLayoutControl)->CreateControl(self, parent, new Matrix(manager));
             })
        .Add("GetMatrixSize", &Matrix::GetMatrixSize)
        .Add("SetMatrixSize",
             [](Matrix& matrix, std::optional<float> width, std::optional<float> height) {
                 // A missing side keeps its length: with 50 by 40, a call with only a height of 20
                 // gives 50 by 20.
                 const Vector2 old = matrix.GetMatrixSize();
                 matrix.SetMatrixSize({width.value_or(old.x), height.value_or(old.y)});
             })
        .Add("SetAutoSizeMode", SetAutoSizeMode)
        .Add("SetLeftToRight", [](Matrix& matrix, TrueByDefault beginsLeft) { matrix.SetLeftToRight(beginsLeft); })
        .Add("SetTopToBottom", [](Matrix& matrix, TrueByDefault beginsAtTop) { matrix.SetTopToBottom(beginsAtTop); });
}
}
