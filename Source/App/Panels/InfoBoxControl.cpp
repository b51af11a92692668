/*
 * Turns the current selection into one line of text and shows it. Every notice that the class
 * listens to ends in Update, which builds the text anew from the selected parts and keeps no state
 * besides the text on show.
 */
#include "App/Panels/InfoBoxControl.h"
#include "Catalogue/BrickDatabase.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneSelection.h"
#include "Foundation/ValueText.h"
#include "Model/Brick.h"
#include "Model/PartSelection.h"
#include "Model/Scene.h"
#include "Program/Messages.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
static String ListColors(const Brick& brick) {
    // A set, so that a colour used on several faces or parts is named once: two parts in 21 and
    // one in 194 give two entries.
    BasicSet<unsigned> materials;
    for (const RefPointer<Part>& part : brick.GetParts())
        for (unsigned face = 0; face < part->GetMaterialCount(); ++face)
            materials.insert(part->GetMaterial(face));
    String list;
    for (const unsigned material : materials) {
        if (!list.IsEmpty())
            list += ", ";
        list += ToText(material) + " - " + LocalizedString("Material" + ToText(material));
    }
    return list;
}

static String DescribeSelection(const BrickConnectSceneControl& control) {
    BasicArray<RefPointer<Brick>> bricks;
    CollectBricksOfParts(control.GetSelection().GetParts(), bricks);
    if (bricks.IsEmpty())
        return FillText("TOTAL BRICKS INFO", ToText(control.GetScene().GetBricks().Size()));
    if (bricks.Size() > 1)
        return FillText("SELECTED BRICKS INFO", ToText(bricks.Size()));
    // Exactly one brick is left at this point. Its design number, name and colours are three
    // separate texts, joined by spaces.
    const unsigned design = bricks.Front()->GetDesignID();
    return FillText("SELECTED BRICK ID INFO", ToText(design)) + " " +
           FillText("SELECTED BRICK NAME INFO", control.GetSceneManager().GetDatabase().GetDesignName(design)) + " " +
           FillText("SELECTED BRICK COLOR INFO", ListColors(*bricks.Front()));
}

void InfoBoxControl::Update() {
    const String text = DescribeSelection(*GetSubject());
    // Different notices can lead to the same text; then neither the text nor the size is touched.
    if (text == GetText())
        return;
    SetText(text);
    ResizeToFitText();
}

void InfoBoxControl::OnFinalRelease() {
    BrickConnectSceneControlObserver::OnFinalRelease();
    RenderControl::OnFinalRelease();
}
}
