#include "App/Panels/RecentModelsControl.h"
#include "Catalogue/PaletteBricksOfModel.h"
#include "Foundation/Clock.h"
#include "ModelFiles/ModelContainer.h"
#include "Program/ModelLoading.h"
#include "Render/PNGBitmapCodec.h"
#include "Storage/StandardDirectories.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"
#include "UI/Skin/Tooltips.h"
#include "View/SceneImage.h"
#include "View/SceneResources.h"
#include "View/StorageSceneControl.h"

namespace PLOQ {
using RecentModelControl = RecentModelsControl::RecentModelControl;

static Rect GetFrameRect(bool isLit) {
    return Rect({isLit ? 36.0f : 15.0f, 124}, 19, 101);
}

// At most that long, and without half a character at its end.
static String GetBeginning(const String& text, unsigned length) {
    const bool cutsPair = length > 0 && length < text.Length() && (text[length] & 0xFC00) == 0xDC00;
    return text.Substring(0, cutsPair ? length - 1 : length);
}

// Of names and places. A tooltip of more would not fit the window.
static constexpr unsigned LongestText = 120;

// Not every kind of file has a name inside, and one that has may make it as long as it likes.
static String GetModelName(const StorageScene2& model, const Path& file) {
    return GetBeginning(model.name.IsEmpty() ? file.GetText() : model.name, LongestText);
}

// The file with its folders, as far as they fit: the nearest tell the most.
static String DescribePlace(const Path& file) {
    const String place = StorageToNativePath(file.GetFullPath());
    if (place.Length() <= LongestText)
        return place;
    const unsigned start = place.Length() - LongestText;
    const bool cutsPair = (place[start] & 0xFC00) == 0xDC00;
    return u"…" + place.Substring(cutsPair ? start + 1 : start);
}

RecentModelControl::RecentModelControl(ControlManager& controlManager, SceneResources& resources, Texture& atlas,
                                       StorageScene2& model, Texture* picture, const Path& file, const String& realPath)
    : RenderControl(controlManager), path(file), place(realPath), name(GetModelName(model, file)),
      thumbnail(new StorageSceneControl(controlManager, resources)) {
    Create({.behaviour = TakesMouseInput, .isHitWithoutMask = true});
    SetCursor(CursorId::Clickable);
    SetDrawImageAsFrame(true);
    SetFrame({9, 0, 9}, {9, 0, 9});
    SetImage(&atlas, GetFrameRect(false));
    SetFont(QMZApplication::Get().GetFont(FontUse::Count));
    SetTextAlignment(HorizontalAlignment::Center, VerticalAlignment::Bottom);
    SetVAlignmentOffset(-3);
    SetText(name);

    if (picture)
        thumbnail->SetImage(picture);
    else
        thumbnail->SetStorageScene(model);
    thumbnail->MakeInteractive();
    thumbnail->SetVisible(false); // until its turn comes
    thumbnail->SetParent(this);
    thumbnail->SetCursor(GetCursor());
    thumbnail->SetBufferFormat({.resolutionScale = {2, 2}});
    thumbnail->AddBehaviour(KeepsBuffer);
    AddSubject(this);
    AddSubject(thumbnail.Get());
}

RecentModelControl::~RecentModelControl() = default;

void RecentModelControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    constexpr int margins = 6;
    if (GetSize() != oldSize && GetSize().x > margins && GetTextLayout()) {
        GetTextLayout()->SetMaxWidth(static_cast<int>(GetSize().x) - margins);
        ShowName();
    }
    RenderControl::RectangleChanged(oldPosition, oldSize);
}

// Gives the layout as much of the text as two lines hold, and answers how much higher than one line that is.
static float SetTwoLinesOf(const String& text, TextLayout& layout) {
    const auto measure = [&](const String& tried) {
        layout.SetText(tried);
        return layout.GetSize().y;
    };
    const float oneLine = measure("X"), twoLines = measure("X\nX");
    String kept = text;
    for (String tried = kept; measure(tried) > twoLines && !kept.IsEmpty(); tried = kept + u"…")
        kept = GetBeginning(kept, kept.Length() - 1);
    return layout.GetSize().y - oneLine;
}

// The picture leaves it room. A tooltip tells what is cut off, and which file it is: copies have the same name inside.
void RecentModelControl::ShowName() {
    const float below = 20 + Max(SetTwoLinesOf(name, *GetTextLayout()), 0.0f);
    // A stored picture stays square.
    const float beside = thumbnail->GetImage() ? Max(GetSize().x - GetSize().y + below, 0.0f) / 2 : 0;
    thumbnail->SetFillAnchors(-beside, beside, 0, below);
    for (Control* part : std::initializer_list<Control*>{this, thumbnail.Get()})
        CreateTextTooltip(*part, name + "\n" + DescribePlace(path));
}

void RecentModelControl::OnMouseEntered(Control&, const Vector2&) {
    SetImageRect(GetFrameRect(true));
}

void RecentModelControl::OnMouseLeft(Control&, const Vector2&) {
    SetImageRect(GetFrameRect(false));
}

void RecentModelControl::OnMouseClicked(Control&, const Vector2&, int button) {
    // A newer entry may take this one's place meanwhile.
    const HeldControl held(this);
    // The first click of two has opened the model that was meant, and may have brought another one here.
    if (button == LeftButton && !GetManager().IsSecondPress())
        QMZApplication::Get().OpenModel(path);
}

void RecentModelControl::OnFinalRelease() {
    ControlObserver::OnFinalRelease();
    RenderControl::OnFinalRelease();
}

class RecentModelsControl::Reading : public Operation {
public:
    Reading(const String& storagePath, const BrickDatabase& catalogue) : file(storagePath), database(catalogue) {}

    const String file;
    // The main thread's: what it waits for before the file is read, since when, and the answer.
    std::future<String> disk = FindRealPath(file);
    const std::uint64_t start = GetMilliseconds();
    String place;
    // The main thread's too: whether the application's list is to lose a file that can't be read.
    bool leavesListUnlessRead = false;
    std::atomic<bool> isFinished = false;
    // Once it is finished. Null when there is nothing to show.
    RefPointer<StorageScene2> model;
    Path path;
    // Empty unless the model is large.
    AString png;

protected:
    void Run() override {
        const RefPointer<StorageScene2> read(new StorageScene2);
        BasicArray<RefPointer<BrickPalette::Brick>> known;
        LoadedModel loaded;
        if (path.Append(file) && path.FileExists())
            loaded = LoadModelFile(path, *read, database, LoadErrors::Hide, HugeModels::AreUsable);
        if (loaded && BuildPaletteBricks(*read, database, known, InvalidBricks::DropFromModel) && !known.IsEmpty())
            model = read;
        if (model && (loaded.isHuge || model->bricks.Size() > MostBricksDrawn) && !ReadModelPicture(path, png))
            png = {};
        if (model && loaded.isHuge)
            model->bricks.Clear(); // a drawing would take the memory too
        isFinished = true;
    }

private:
    const BrickDatabase& database;
};

RecentModelsControl::RecentModelsControl(ControlManager& controlManager, SceneResources& caches)
    : MatrixLayoutControl(controlManager), resources(caches) {}

RecentModelsControl::~RecentModelsControl() {
    queue.Cancel();
}

bool RecentModelsControl::Initialize() {
    atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    if (!atlas || !Create({}))
        return false;
    const BasicArray<String> listed = QMZApplication::Get().GetRecentModels();
    for (unsigned i = std::min(listed.Size(), MostEntries); i-- > 0;)
        StartReading(listed[i]).leavesListUnlessRead = true;
    QMZApplicationObserver::SetSubject(&QMZApplication::Get());
    return true;
}

BasicArray<RecentModelControl*> RecentModelsControl::GetEntries() const {
    BasicArray<RecentModelControl*> entries;
    for (const RefPointer<Control>& listed : GetControls())
        if (auto* entry = dynamic_cast<RecentModelControl*>(listed.Get()))
            entries.PushBack(entry);
    return entries;
}

RecentModelsControl::Reading& RecentModelsControl::StartReading(const String& file) {
    const RefPointer<Reading> reading(new Reading(file, resources.GetDatabase()));
    readings.PushBack(reading);
    UpdateObserver::SetSubject(MainUpdater::Instance().Get());
    return *reading;
}

void RecentModelsControl::OnRecentModelsChanged(const Path& file) {
    StartReading(file.GetFullPath());
}

void RecentModelsControl::Update() {
    ReadWhatIsWithinReach();
    TakeReadings();
    if (wasDrawn && !ShowNextThumbnail() && !IsReading())
        UpdateObserver::Detach();
}

// One for each frame: the first drawing of a large model takes long, and the user's input is heard between frames.
bool RecentModelsControl::ShowNextThumbnail() {
    for (const RecentModelControl* entry : GetEntries()) {
        if (Control& thumbnail = entry->GetThumbnail(); !thumbnail.IsVisible()) {
            thumbnail.SetVisible(true);
            wasDrawn = false;
            Invalidate();
            return true;
        }
    }
    return false;
}

// What lies on a share that is out of reach stays in the list: another start may find it.
void RecentModelsControl::ReadWhatIsWithinReach() {
    constexpr unsigned patienceMs = 5000;
    for (const RefPointer<Reading>& reading : readings) {
        if (!reading->disk.valid())
            continue;
        const bool hasAnswered = reading->disk.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        if (!hasAnswered && GetMilliseconds() - reading->start <= patienceMs)
            continue;
        if (hasAnswered)
            reading->place = reading->disk.get();
        reading->disk = {};
        if (!reading->place.IsEmpty()) {
            queue.Add(*reading);
        } else {
            reading->leavesListUnlessRead = false;
            reading->isFinished = true;
        }
    }
}

// All at once, so that no entry moves away under the pointer while others come.
void RecentModelsControl::TakeReadings() {
    for (const RefPointer<Reading>& reading : readings)
        if (!reading->isFinished)
            return;
    BasicArray<String> dropped;
    for (const RefPointer<Reading>& reading : std::exchange(readings, {})) {
        if (reading->model)
            PutInFront(*reading, dropped);
        else if (reading->leavesListUnlessRead)
            dropped.PushBack(reading->file);
    }
    // A later look may have found it, and one file may have been opened by two names in turn.
    for (const RecentModelControl* entry : GetEntries())
        dropped.EraseRange(std::remove(dropped.begin(), dropped.end(), entry->GetPath().GetFullPath()), dropped.end());
    if (!dropped.IsEmpty())
        QMZApplication::Get().RemoveRecentModels(dropped);
}

// Null for anything but a small, sound PNG file.
static RefPointer<Texture> DecodePicture(const AString& png, Render& render) {
    constexpr unsigned longestSide = 1024;
    const RefPointer<BitmapCodec> codec(new PNGBitmapCodec);
    auto* const bytes = reinterpret_cast<std::uint8_t*>(const_cast<char*>(png.Data())); // only read
    codec->SetStream(new DataStream(bytes, png.Length(), DataStream::Ownership::Borrowed));
    const BitmapCodec::Header* header = png.IsEmpty() ? nullptr : codec->GetHeader();
    if (!header || header->width > longestSide || header->height > longestSide)
        return nullptr;
    Bitmap bitmap(header->width, header->height);
    Texture::CreateArgs2D arguments;
    arguments.alphaMode = Texture::AlphaMode::AlphaChannel;
    arguments.bitmap = bitmap.GetSettings();
    return codec->Decode(arguments.bitmap) ? render.CreateTexture(arguments) : nullptr;
}

void RecentModelsControl::PutInFront(const Reading& reading, BasicArray<String>& replaced) {
    const RefPointer<Texture> picture = DecodePicture(reading.png, GetManager().GetRender());
    BasicArray<RefPointer<Control>> entries = {new RecentModelControl(GetManager(), resources, *atlas, *reading.model,
                                                                      picture.Get(), reading.path, reading.place)};
    for (RecentModelControl* entry : GetEntries()) {
        const String name = entry->GetPath().GetFullPath();
        const bool isSameFile = name == reading.file || entry->GetPlace() == reading.place;
        if (isSameFile)
            replaced.PushBack(name);
        if (entries.Size() < MostEntries && !isSameFile)
            entries.PushBack(entry);
        else
            entry->SetParent(nullptr);
    }
    for (const RefPointer<Control>& listed : GetControls())
        if (!dynamic_cast<RecentModelControl*>(listed.Get()))
            entries.PushBack(listed);
    SetControls(std::move(entries));
}

void RecentModelsControl::OnFinalRelease() {
    QMZApplicationObserver::OnFinalRelease();
    UpdateObserver::OnFinalRelease();
    MatrixLayoutControl::OnFinalRelease();
}
}
