/*
 * Moves the edited model between the scene control and files: new, open, save, export and a last
 * rescue. Save and SaveAs end in SaveTo, which, like Export, has Store wait for the disk and copy
 * the scene into a storage model before anything is written. Open reads the file before it asks
 * about unsaved changes, so an unreadable file costs nothing, and only then replaces the scene.
 * The path, the permission to save over it and the window's title change together in SetPath.
 */
#include "App/Shell/DocumentFile.h"
#include "App/Modes/ModeSwitch.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/ModelLoadProgress.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneDocument.h"
#include "Editing/SceneRenderer.h"
#include "Foundation/Clock.h"
#include "Foundation/ValueText.h"
#include "Instructions/BIStorage.h"
#include "ModelFiles/ModelContainer.h"
#include "ModelFiles/ModelSaverLDraw.h"
#include "ModelFiles/ModelSaverQBFML4.h"
#include "Platform/Platform.h"
#include "Program/Messages.h"
#include "Program/ModelFileDialogs.h"
#include "Program/ModelLoading.h"
#include "Settings/LocalizedString.h"
#include "Storage/StandardDirectories.h"
#include "UI/ControlManager.h"
#include "UI/Skin/ProgressBarDialog.h"
#include "View/SceneImage.h"

namespace PLOQ {
// The last dot counts: "tower.v2.qbf" gives "tower.v2". A name without a dot comes back whole.
static String GetNameWithoutExtension(const Path& file) {
    const String& name = file.GetText();
    const size_t dot = std::u16string_view(name.Data(), name.Length()).rfind('.');
    return dot == std::u16string_view::npos ? name : name.Substring(0, dot);
}

static void AddNameAndBrand(StorageScene2& model, const Path& file) {
    model.name = GetNameWithoutExtension(file);
    if (String brand; BrandToName(QMZApplication::Get().GetBrand(), brand))
        model.metas.PushBack({{{"name", brand}}, "Brand", {}});
}

// The result is false in every case, so that a caller can report and fail in one statement.
static bool TellSaveProblem(const Path& file, const String& problem) {
    TellUser(ErrorMessage, FillText("SaveFailed", StorageToNativePath(file.GetFullPath())) + "\n" + problem,
             "SaveFailedTitle");
    return false;
}

namespace {
// Whether the disk of a file answers. One that sleeps takes seconds. A share that is out of reach may take minutes, and
// whoever saves there holds up the program meanwhile, so that the model can be brought to safety nowhere else.
class DiskQuestion : private ModalUpdateReciever {
public:
    DiskQuestion(const Path& file, ProgressBarDialog& shownIn)
        : dialog(shownIn), answer(FindRealPath(file.GetFullPath())) {}

    // False when it takes too long, or the user won't wait.
    bool WaitForAnswer() {
        // A disk that answers within two seconds spares the user the dialog.
        if (HasAnswerWithin(std::chrono::seconds(2)))
            return true;
        dialog.SetProgress(0, 1);
        dialog.ShowProgress(LocalizedString("SaveWaitsForDisk"));
        // Blocks until ModalUpdate calls EndModal.
        QMZApplication::Get().RunModal(&dialog.GetManager().GetWindow(), this);
        dialog.Hide();
        // Asks once more instead of noting why the wait ended, so an answer that comes together
        // with a cancel still counts.
        return HasAnswerWithin({});
    }

private:
    bool HasAnswerWithin(std::chrono::milliseconds time) const {
        return answer.wait_for(time) == std::future_status::ready;
    }
    void ModalUpdate() override {
        constexpr std::uint64_t patienceMs = 10'000;
        // Counted from construction, so the two silent seconds are part of the ten: the bar starts
        // at about a fifth, and the dialog stays for some eight seconds at most.
        const std::uint64_t waitedMs = GetMilliseconds() - start;
        dialog.SetProgress(waitedMs, patienceMs);
        const bool isOver = HasAnswerWithin({}) || dialog.IsCancelled() || waitedMs >= patienceMs;
        // The exchange lets EndModal be called only once, even if another update comes before the
        // modal loop has ended. A second call could end a modal loop that isn't ours.
        if (isOver && std::exchange(isWaiting, false))
            QMZApplication::Get().EndModal();
    }

    ProgressBarDialog& dialog;
    const std::uint64_t start = GetMilliseconds();
    // Only its readiness matters; the path that it brings is never read.
    const std::future<String> answer;
    bool isWaiting = true;
};
}

DocumentFile::DocumentFile(BrickConnectSceneControl& edited, ModeSwitch& modeSwitch, ProgressBarDialog& loadDialog)
    : control(edited), modes(modeSwitch), progressDialog(loadDialog), window(edited.GetManager().GetWindow()),
      newModelFocalLengthMm(edited.GetCamera().GetCamera().GetFocalLength()) {
    SetSubject(&control);
}

bool DocumentFile::AskSaveChanges() {
    // What a tool is in the middle of may be a change.
    control.GetSceneManager().SetCurrentTool(nullptr);
    if (!control.IsModified())
        return true;
    // Escape takes the second button, which must lose nothing.
    enum { SaveButton, CancelButton, DiscardButton };
    const int button = QMZApplication::Get().ShowMessage(
        QuestionMessage, LocalizedString("SaveChanges"), LocalizedString("SaveChangesTitle"),
        LocalizedString("SaveButton"), LocalizedString("CANCEL"), LocalizedString("DontSaveButton"));
    // A save that fails or is cancelled gives false, like the cancel button, so the caller keeps
    // the model.
    return button == SaveButton ? Save() : button == DiscardButton;
}

bool DocumentFile::New() {
    if (!AskSaveChanges())
        return false;
    modes.EnterFirst();
    control.GetDocument().ClearScene();
    control.GetCamera().SetFocalLength(newModelFocalLengthMm);
    control.GetCamera().FitCameraToScene();
    // Without a path and the permission, the next Save asks for a name.
    SetPath({}, false);
    return true;
}

bool DocumentFile::Open() {
    const Path file = AskForModelFile("OpenTitle", window);
    return !file.IsEmpty() && Open(file);
}

bool DocumentFile::Open(const Path& named) {
    const Path file = named; // the caller's may go while the user is asked
    const BrickDatabase& database = control.GetSceneManager().GetDatabase();
    RefPointer<StorageScene2> model(new StorageScene2);
    LoadedModel loaded = control.IsLoading() ? LoadedModel() : LoadModelFile(file, *model, database, LoadErrors::Show);
    // AskSaveChanges returns true for saved and for discarded changes alike. Only this count tells
    // them apart: when it has moved, the model read above may be older than its file.
    const unsigned savedBefore = saveCount;
    if (!loaded || !AskSaveChanges())
        return false;
    // The changes may have been saved into this very file, which may go by another name too.
    if (saveCount != savedBefore) {
        // A fresh one, since the first already holds what was read before the save.
        model = new StorageScene2;
        // What is wrong with a file that was read before has been told, and the user has agreed to its size.
        loaded = LoadModelFile(file, *model, database, LoadErrors::Hide, HugeModels::AreUsable);
        if (!loaded) {
            TellUser(WarningMessage, loaded.problems, "UNABLETOLOADFILE");
            return false;
        }
    }

    modes.EnterFirst();
    // From here on the old model is being replaced. If the load breaks off, a path that was still
    // set would let Save write the remains over the old file.
    SetPath({}, false);
    SceneDocument& document = control.GetDocument();
    if (!ModelLoadProgress(progressDialog).Load(document, *model))
        return false;
    const ModelLoaderProgressBarThread& thread = *document.GetLoaderThread();
    if (thread.IsGuideLeftOut())
        TellUser(WarningMessage,
                 LocalizedString(thread.GetBuildingGuide()->IsEmpty() ? "ModelGuideUnfit" : "ModelGuidesLeftOut"),
                 "UNABLETOLOADFILE");
    // A model that lost something on the way counts as modified and can't be saved in place, so
    // its fuller file isn't replaced without a question. A whole sample is unmodified, but saving
    // it asks for a name too.
    const bool isWhole = loaded.CanBeSavedOver() && thread.GetMissingBricks().IsEmpty() &&
                         thread.GetUnplacedBricks().IsEmpty() && !thread.IsGuideLeftOut();
    control.SetModified(!isWhole);
    SetPath(file, isWhole && !IsSampleModel(file));
    QMZApplication::Get().AddRecentModel(file);
    return true;
}

bool DocumentFile::Save() {
    return savesWithoutAsking ? SaveTo(path) : SaveAs();
}

bool DocumentFile::SaveAs() {
    const Path file = AskForTarget(GetModelName(), "SaveTitle", "ModelFiles", "qbf");
    return !file.IsEmpty() && SaveTo(file);
}

bool DocumentFile::SaveTo(const Path& file) {
    const RefPointer<StorageScene2> model(new StorageScene2);
    if (!Store(*model, file))
        return false;
    if (String problem; !SaveModelFile(file, *model, TakePicture(), problem))
        return TellSaveProblem(file, problem);
    // Open compares this count to learn whether a save took place while it asked.
    ++saveCount;
    control.GetDocument().MarkSaved();
    // Save passes the path member itself, so file may be the very object that SetPath assigns to.
    SetPath(file, true);
    QMZApplication::Get().AddRecentModel(path);
    return true;
}

bool DocumentFile::Rescue(const String& title) {
    enum { SaveButton, DiscardButton };
    // An edit that broke off may have left bricks elsewhere, so the model's own file is better kept.
    const String name = FillText("RescuedModel", GetModelName());
    String problem;
    // Each round asks anew. A cancelled file dialog leads back to this question, and a failed
    // write puts its message above the next one. Choosing not to save leaves with true.
    while (control.IsModified()) {
        const std::optional<int> button =
            Platform::Get().ShowChoiceBox(title, problem + LocalizedString("SaveBeforeEnding"),
                                          {LocalizedString("SaveButton"), LocalizedString("DontSaveButton")});
        // Without an answer the optional is empty. It then differs from both buttons, and the
        // result is false.
        if (button != SaveButton)
            return button == DiscardButton;
        const Path file = AskForTarget(name, "SaveTitle", "ModelFiles", "qbf");
        if (file.IsEmpty())
            continue;
        // Made anew in each round, so that nothing of a failed attempt is stored twice.
        const RefPointer<StorageScene2> model(new StorageScene2);
        if (!control.GetDocument().RescueToStorageScene(*model))
            break;
        AddNameAndBrand(*model, file);
        if (SaveModelFile(file, *model, {}, problem))
            break;
        problem += "\n\n";
    }
    return true;
}

bool DocumentFile::Export(ExportFormat format) {
    const bool isLDraw = format == ExportFormat::LDraw;
    const Path file = isLDraw ? AskForTarget(GetModelName(), "ExportTitle", "LDrawFiles", "ldr")
                              : AskForTarget(GetModelName(), "ExportTitle", "Version4Files", "qbfml");
    const RefPointer<StorageScene2> model(new StorageScene2);
    if (file.IsEmpty() || !Store(*model, file))
        return false;
    ModelSaverLDraw lDraw;
    ModelSaverQBFML4 version4;
    // The cast gives both branches the base type, so the reference is bound to one of the two
    // savers above.
    ModelSaverStorageScene& saver = isLDraw ? static_cast<ModelSaverStorageScene&>(lDraw) : version4;
    if (!saver.Save(file, *model))
        return TellSaveProblem(file, saver.message);
    if (const unsigned leftOut = saver.leftOutBricks + lDraw.leftOutParts; leftOut != 0)
        TellUser(WarningMessage, FillText("ExportLeftOut", ToText(leftOut)), "ExportTitle");
    return true;
}

void DocumentFile::SetPath(const Path& file, bool mayBeReplaced) {
    path = file;
    // The path may be set while this is false. It then still serves the title and the suggested
    // name, but Save goes through SaveAs.
    savesWithoutAsking = mayBeReplaced;
    UpdateTitle();
}

void DocumentFile::UpdateTitle() {
    window.SetDocumentPath(path);
    window.SetModifiedMark(control.IsModified());
}

String DocumentFile::GetModelName() const {
    return path.IsEmpty() ? LocalizedString("UntitledModel") : GetNameWithoutExtension(path);
}

Path DocumentFile::AskForTarget(const String& name, const char* titleKey, const char* filterKey,
                                const char* extension) const {
    Path chosen;
    unsigned filter = 0;
    const bool isChosen = Platform::Get().ShowSaveFileDialog(chosen, GetModelDirectory().Get(), name + "." + extension,
                                                             {{LocalizedString(filterKey), extension}}, filter, &window,
                                                             LocalizedString(titleKey));
    return isChosen ? chosen : Path();
}

bool DocumentFile::Store(StorageScene2& model, const Path& file) const {
    // The wait comes before the scene is copied, so a silent disk costs no work and leaves the
    // model as it was.
    if (!DiskQuestion(file, progressDialog).WaitForAnswer())
        return TellSaveProblem(file, LocalizedString("SaveDiskSilent"));
    if (!control.GetDocument().SaveToStorageScene(model))
        return false;
    AddNameAndBrand(model, file);
    return true;
}

// Empty when there is none to be had; the model is saved all the same.
AString DocumentFile::TakePicture() const {
    constexpr unsigned side = 128;
    Bitmap image(side, side);
    const bool isDrawn =
        control.GetRenderer().RenderToImage(image, {.fitCamera = true, .allBricks = true, .withEffect = false});
    const RefPointer<DataStream> png = isDrawn ? EncodePNG(image) : nullptr;
    // The size is passed along because PNG data contains zero bytes, at which a plain C string
    // would end.
    return png ? AString(reinterpret_cast<const char*>(png->GetData()), png->GetSize()) : AString();
}
}
