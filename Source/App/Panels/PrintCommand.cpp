/*
 * Renders the model into a square bitmap and sends it to a print job as one page, with any failure
 * on the way ending in a single message.
 */
#include "App/Panels/PrintCommand.h"
#include "Editing/SceneRenderer.h"
#include "Platform/PrintJob.h"
#include "Program/Messages.h"
#include "Settings/LocalizedString.h"
#include "UI/ControlManager.h"
#include "View/SceneImage.h"

namespace PLOQ {
PrintCommand::PrintCommand(BrickConnectSceneControl& control)
    : EditorCommand(control, HasBricks, [this] { Print(); }) {}

static bool PrintPage(PrintJob& job, BrickConnectSceneControl& control) {
    const Vector2 window = control.GetManager().GetWindow().GetClientSize();
    // The window's shorter side, at most 2048, rounded down to a multiple of 16: 1920 by 1080
    // gives 1072.
    const int side = static_cast<int>(std::min({window.x, window.y, 2048.0f})) / 16 * 16;
    Bitmap image(side, side, Bitmap::Alpha::With);
    const SceneImageSettings wholeModel{.fitCamera = true, .allBricks = control.IsBuildingGuideMode()};
    if (!job.StartDocument("QMZ Print Screenshot") || !control.GetRenderer().RenderToImage(image, wholeModel))
        return false;
    const float square = std::min(job.GetPageSize().x, job.GetPageSize().y);
    // Four bytes for each pixel make a row 4 * side bytes long.
    const PrintJob::Picture picture{image.GetPixels(), side, side, 4 * side, PrintJob::Picture::Format::BGRA};
    return job.StartPage() && job.DrawPicture(Rect(Vector2(square, square)), picture, Rect(Vector2(side, side))) &&
           job.EndDocument();
}

void PrintCommand::Print() {
    PrintJob job;
    // If the dialog returns false, nothing is printed or reported. Only a page that fails
    // afterwards aborts the job.
    if (job.ShowDialog(&GetSceneControl().GetManager().GetWindow()) && !PrintPage(job, GetSceneControl())) {
        job.Abort();
        TellUser(ErrorMessage, LocalizedString("PrintFailed") + "\n" + job.GetProblem(), "PrintTitle");
    }
}
}
