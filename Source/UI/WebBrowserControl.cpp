/*
 * Puts a web page into a control: input goes to the page, and the page's picture comes back as
 * textures. The control passes its place, visibility, focus, mouse and keys to the page and then
 * lets RenderControl handle them too. In return the page calls PictureChanged, CanNavigate,
 * CommandChosen and LoadFailed. A new picture is only marked as old at first; the next Draw
 * fetches it and copies the strips that differ. Until CreateBrowserWindow has succeeded there is
 * no page, and the control behaves as a plain RenderControl.
 */
#include "UI/WebBrowserControl.h"
#include "Foundation/TextConversion.h"
#include "Platform/EventGuard.h"
#include "Platform/KeyMap.h"
#include "Platform/QtText.h"
#include "Platform/QtWindow.h"
#include "Render/BitmapObject.h"
#include "Render/Render.h"
#include "Settings/LocalizedString.h"
#include "Storage/File.h"
#include "Storage/StandardDirectories.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"
#include <QFileInfo>
#include <QUrl>
#include <QWindow>
#include <cstring>

namespace PLOQ {
// A picture is cut into strips of this many rows, so that a small change on the page renews only
// the strips it touches.
static constexpr int StripHeight = 256, BytesPerPixel = 4;

static std::u16string ToStandard(const String& text) {
    return {text.Data(), text.Length()};
}

static String FromStandard(const std::u16string& text) {
    return {text.data(), static_cast<unsigned>(text.size())};
}

// A lost mouse is farther away than an int can count.
static int ToPixel(float coordinate) {
    // Clamped before the cast, because casting a float beyond the range of an int is undefined.
    // 12.7 becomes 12, and 1e30 becomes 1000000.
    return static_cast<int>(std::clamp(coordinate, -1e6f, 1e6f));
}

static bool BeginsLike(const String& text, const String& prefix) {
    // The length is compared first, so a text shorter than the prefix never matches; an empty
    // prefix matches every text.
    return text.Length() >= prefix.Length() && text.EqualsNoCaseAt(0, prefix.Length(), prefix);
}

WebBrowserControl::WebBrowserControl(ControlManager& controlManager) : RenderControl(controlManager) {
    AddBehaviour(TakesMouseInput | TakesKeyboardFocus);
    SetMinSize({1, 1});
}

WebBrowserControl::~WebBrowserControl() = default;

bool WebBrowserControl::CreateBrowserWindow() {
    // A second call keeps the page and only brings it up to date. After a failure the pointer is
    // still null, so a later call tries again.
    if (!page)
        page = WebPage::Create(*this);
    if (!page) {
        SayUnavailable();
        return false;
    }
    // The control may have been moved, shown or focused before there was a page to tell, so the
    // page gets all three now.
    PlacePage();
    page->SetShown(IsEffectivelyVisible());
    page->SetFocus(HasKeyboardFocus());
    return true;
}

// Makes the control itself show a message. With no page there are no strips, so Draw leaves the
// drawing to RenderControl, which has the text.
void WebBrowserControl::SayUnavailable() {
    Font::SystemTypeFontArgs arguments(Font::SystemType::Message);
    arguments.color = Color::Black();
    AddBehaviour(WrapsText);
    SetFont(GetManager().GetRender().CreateObject<Font>(arguments).Get());
    SetTextAlignment(HorizontalAlignment::Center, VerticalAlignment::Center);
    SetText(LocalizedString("WEBPAGESUNAVAILABLE"));
}

void WebBrowserControl::LoadURL(const String& url) {
    // Kept even without a page, in which case nothing is loaded here.
    currentURL = url;
    if (!page)
        return;
    if (BeginsLike(url, "http:") || BeginsLike(url, "file:"))
        page->LoadURL(ToStandard(url));
    else
        LoadFile(url);
}

// Reads the file here and gives the page its text, decoded as UTF-8, instead of letting the page
// open it.
void WebBrowserControl::LoadFile(const String& nativeName) {
    constexpr std::uint64_t mostBytes = 2 << 20; // what the engine takes as a text
    const RefPointer<File> file = OpenNativePath(nativeName).OpenFile(FileAccess::Reading);
    if (!file)
        return;
    BasicArray<char> bytes;
    // The size is capped before memory is taken, so a huge file costs no more than 2 MiB before it
    // is refused below.
    bytes.Resize(std::min(file->GetSize(), mostBytes));
    // A file of exactly 2097152 bytes still passes; one byte more counts as a failed load.
    if (file->GetSize() > mostBytes || !file->Read(bytes.Size(), bytes.Data()))
        return LoadFailed();
    // The page gets the file's own address along with the text. It is made absolute first, since a
    // relative name gives no full file URL.
    const QUrl place = QUrl::fromLocalFile(QFileInfo(ToQt(nativeName)).absoluteFilePath());
    page->LoadText(ToStandard(DecodeText(bytes.Data(), TextEncoding::UTF8, bytes.Size())),
                   place.toString(QUrl::FullyEncoded).toStdU16String());
}

void WebBrowserControl::Refresh() {
    if (page)
        page->Refresh();
}

bool WebBrowserControl::GoBack() {
    return page && page->GoBack();
}

bool WebBrowserControl::GoForward() {
    return page && page->GoForward();
}

bool WebBrowserControl::IsURLAllowed(const String& url) {
    // An observer may release the control while it is being asked.
    const HeldControl held(this);
    // Without filters every address passes this step. Otherwise it must begin with one of them, in
    // any letter case.
    bool isAllowed = filters.IsEmpty() ||
                     std::ranges::any_of(filters, [&](const String& filter) { return BeginsLike(url, filter); });
    // Observers can only forbid, never allow again. After the first refusal the others are not
    // asked.
    Notifier<WebBrowserControlObserver>::Notify(
        [&](WebBrowserControlObserver& observer) { isAllowed = isAllowed && observer.OnBeforeNavigate(url); });
    return isAllowed;
}

bool WebBrowserControl::CanNavigate(const std::u16string& url) {
    // Starts as a refusal, so the answer stays no if the check doesn't run to its end.
    bool isAllowed = false;
    GuardEvent([&] { isAllowed = IsURLAllowed(FromStandard(url)); });
    return isAllowed;
}

// Whether it is a file in the program's folder of pages.
static bool IsOwnPage(const std::u16string& address) {
    // Only a file address without a host can count; one that names another machine is turned down
    // before the disk is looked at.
    const QUrl url(QString::fromStdU16String(address));
    const RefPointer<Directory> program = GetStandardDirectory(StandardDirectoryKind::Resource);
    if (!program || !url.isLocalFile() || !url.host().isEmpty())
        return false;
    // Canonical paths have links and ".." resolved, so both sides are compared by where they
    // really lie. The path is empty when the folder doesn't exist, and then no page counts.
    const QString pages = QFileInfo(ToQt(StorageToNativePath(program->GetPath())) + "/HTML").canonicalFilePath();
    // The slash keeps out a neighbour such as "HTML2", whose path also begins with that of "HTML".
    return !pages.isEmpty() && QFileInfo(url.toLocalFile()).canonicalFilePath().startsWith(pages + "/");
}

void WebBrowserControl::CommandChosen(const std::u16string& link, const std::u16string& pageURL) {
    // The observers run it when they are asked; there is nowhere to go, whatever they answer.
    if (IsOwnPage(pageURL))
        CanNavigate(link);
}

void WebBrowserControl::LoadFailed() {
    // An observer may release the control when it hears of the error.
    const HeldControl held(this);
    GuardEvent([this] { Notifier<WebBrowserControlObserver>::Notify(&WebBrowserControlObserver::OnNavigateError); });
}

void WebBrowserControl::PictureChanged() {
    // Only marked here. Several changes between two draws thus cost one copy, made by Draw.
    isPictureOld = true;
    Invalidate();
}

// The place on the screen only matters to the lists that the page drops down, so it needn't follow every move.
void WebBrowserControl::PlacePage() {
    if (!page)
        return;
    const Vector2 corner = GetRootPosition();
    // Without a Qt surface the position in the window has to do. The corner is rounded to the
    // nearest pixel, while the size below is cut down to whole ones.
    QPoint onScreen = QPointF(corner.x, corner.y).toPoint();
    if (const QWindow* surface = FindQtSurface(&GetManager().GetWindow()))
        onScreen = surface->mapToGlobal(onScreen);
    page->SetPlace(onScreen.x(), onScreen.y(), static_cast<int>(GetSize().x), static_cast<int>(GetSize().y));
}

void WebBrowserControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    PlacePage();
    RenderControl::RectangleChanged(oldPosition, oldSize);
}

void WebBrowserControl::Shown() {
    if (page)
        page->SetShown(true);
    RenderControl::Shown();
}

void WebBrowserControl::Hidden() {
    // Giving up the focus can set off other code, so the visibility is asked for afterwards
    // instead of being taken as false.
    SetKeyboardFocus(false);
    if (page)
        page->SetShown(IsEffectivelyVisible());
    RenderControl::Hidden();
}

void WebBrowserControl::CursorFollower::Update() {
    // IsListening must be false while there is no page: here and in the input methods the page is
    // used right after it without another check.
    const WebCursor wanted = browser.IsListening() ? browser.page->GetCursor() : WebCursor::Arrow;
    const CursorId shape = wanted == WebCursor::Hand   ? CursorId::Grabable
                           : wanted == WebCursor::Busy ? CursorId::Busy
                                                       : CursorId::Pointer;
    // Runs at each update while the mouse is inside, so the cursor is only set when it differs.
    if (shape != browser.GetCursor())
        browser.SetCursor(shape);
}

void WebBrowserControl::MouseEntered(const Vector2& point) {
    // The page's cursor may change while the mouse rests, so it is looked up at each update until
    // MouseLeft detaches this.
    cursorFollower.SetSubject(&GetManager().GetUpdater());
    if (IsListening())
        page->MouseMoved(ToPixel(point.x), ToPixel(point.y));
    RenderControl::MouseEntered(point);
}

void WebBrowserControl::MouseLeft(const Vector2& point) {
    cursorFollower.Detach();
    // While a button is held, as when a selection is dragged past the edge, the page isn't told
    // that the mouse has gone.
    if (page && !GetPressedButtons())
        page->MouseLeft();
    RenderControl::MouseLeft(point);
}

void WebBrowserControl::MouseMoved(const Vector2& point) {
    // A lost mouse has no real position, so the page keeps the last one it was told.
    if (IsListening() && !GetManager().IsMouseLost())
        page->MouseMoved(ToPixel(point.x), ToPixel(point.y));
    RenderControl::MouseMoved(point);
}

void WebBrowserControl::MousePressed(const Vector2& point, int button) {
    // The page may drop down a list on this press and needs its present place on the screen for
    // it. KeyPressed does the same for lists opened by key.
    PlacePage();
    if (IsListening())
        page->MouseButtonDown(ToPixel(point.x), ToPixel(point.y), button);
    RenderControl::MousePressed(point, button);
}

void WebBrowserControl::MouseReleased(const Vector2& point, int button) {
    // Doesn't ask IsListening: a page that got the press must also get the release, or it would go
    // on believing that the button is down.
    if (page)
        page->MouseButtonUp(ToPixel(point.x), ToPixel(point.y), button);
    RenderControl::MouseReleased(point, button);
}

void WebBrowserControl::MouseWheel(int axis, float delta) {
    // The wheel event brings no position, so the mouse's is asked for relative to this control.
    // Only axis 0 reaches the page.
    if (const Vector2 point = GetManager().GetMousePosition(*this); IsListening() && axis == 0)
        page->MouseWheel(ToPixel(point.x), ToPixel(point.y), delta);
    RenderControl::MouseWheel(axis, delta);
}

void WebBrowserControl::KeyboardFocusGained(FocusReason reason, Control* previous, int modifiers) {
    if (page) {
        page->SetFocus(true);
        keyKeeper.Observe(&GetManager().GetWindow());
    }
    RenderControl::KeyboardFocusGained(reason, previous, modifiers);
}

void WebBrowserControl::KeyboardFocusLost(Control* next) {
    // Done even without a page, whereas observing only begins with one.
    keyKeeper.StopObserving();
    if (page)
        page->SetFocus(false);
    RenderControl::KeyboardFocusLost(next);
}

void WebBrowserControl::KeyPressed(Key key, int modifiers, bool repeated) {
    PlacePage();
    if (IsListening())
        page->KeyDown(ToQtKey(key), modifiers, repeated);
    RenderControl::KeyPressed(key, modifiers, repeated);
    // Asks for the page and not for IsListening, so editing keys are kept even while the page
    // takes no input.
    if (page && IsEditingKey(key, modifiers))
        GetManager().KeepInput();
}

void WebBrowserControl::KeyReleased(Key key, int modifiers) {
    if (IsListening() && key != Key::None)
        page->KeyUp(ToQtKey(key), modifiers);
    RenderControl::KeyReleased(key, modifiers);
    if (page && IsEditingKey(key, modifiers))
        GetManager().KeepInput();
}

void WebBrowserControl::Char(char16_t character, int modifiers, bool repeated) {
    if (IsListening())
        page->Char(character, modifiers, repeated);
    RenderControl::Char(character, modifiers, repeated);
}

static BasicArray<RefPointer<Texture>> MakeStrips(Render& render, const WebPicture& picture) {
    BasicArray<RefPointer<Texture>> strips;
    Texture::MutableCreateArgs2D arguments;
    arguments.wrapMode = Texture::WrapMode::ClampToEdge;
    arguments.pixelFormat = PixelFormats::BGRA;
    arguments.width = static_cast<unsigned>(picture.width);
    // The last strip takes what is left: a picture 600 high gives strips of 256, 256 and 88 rows.
    for (int top = 0; top < picture.height; top += StripHeight) {
        arguments.height = static_cast<unsigned>(std::min(StripHeight, picture.height - top));
        // If one texture can't be made, none is kept. Draw then finds no strips and draws the
        // plain control instead of a picture with a gap.
        strips.PushBack(render.CreateTexture(arguments));
        if (!strips.Back())
            return {};
    }
    return strips;
}

// Compares against the pixels that the strip still holds from the last time, and commits it only
// if a row differs. Picture and strip must be equally wide.
static void CopyIfChanged(const WebPicture& picture, int top, BitmapObject& strip) {
    const std::size_t rowBytes = static_cast<std::size_t>(picture.width) * BytesPerPixel;
    // The picture's rows lie one behind the other without gaps: at a width of 100, the strip at
    // row 256 begins at byte 102400. The strip's rows are its own pitch apart, so the two pointers
    // advance by different steps.
    const char* from = static_cast<const char*>(picture.pixels) + top * rowBytes;
    char* to = static_cast<char*>(strip.GetSettings().pixels);
    bool hasChanged = false;
    for (int row = top; row < std::min(top + StripHeight, picture.height);
         ++row, from += rowBytes, to += strip.GetSettings().pitch)
        if (hasChanged || std::memcmp(to, from, rowBytes) != 0) {
            // From the first differing row on, the rest is copied without comparing, as the strip
            // will be committed anyway.
            std::memcpy(to, from, rowBytes);
            hasChanged = true;
        }
    if (hasChanged)
        strip.Commit();
}

void WebBrowserControl::TakePicture() {
    const WebPicture picture = page->GetPicture();
    // The page has nothing to give yet; the strips stay as they were until it reports another
    // change.
    if (!picture.pixels)
        return;
    const Vector2 sizeNow(static_cast<float>(picture.width), static_cast<float>(picture.height));
    // New textures are needed only when the size changes; otherwise the old ones are reused, and
    // with them the pixels to compare with.
    if (std::exchange(pictureSize, sizeNow) != sizeNow)
        strips = MakeStrips(GetManager().GetRender(), picture);
    for (unsigned i = 0; i < strips.Size(); ++i)
        CopyIfChanged(picture, static_cast<int>(i) * StripHeight, *strips[i]->GetBitmap(0));
}

void WebBrowserControl::Draw(ControlDrawContext& context) {
    // The mark is cleared before the picture is taken, so a change reported meanwhile brings
    // another copy at the next draw.
    if (std::exchange(isPictureOld, false))
        TakePicture();
    // White where there is no picture yet. That may be a little behind when the size changes.
    if (strips.IsEmpty())
        return RenderControl::Draw(context);
    context.SetViewport(ViewportMode::TwoD);
    const Color color = GetEffectiveColor();
    // The parts that the picture doesn't reach. In a control of 300 by 200 with a picture of 280
    // by 150, these are 20 by 150 at the right and 300 by 50 along the bottom. Where the picture
    // is as large or larger, nothing is left to fill.
    for (const Rect& rest :
         {Rect(pictureSize.x, 0, GetSize().x, pictureSize.y), Rect(0, pictureSize.y, GetSize().x, GetSize().y)})
        if (rest.HasArea())
            context.FillRect(color, rest);
    for (unsigned i = 0; i < strips.Size(); ++i) {
        const Vector2 stripSize = strips[i]->GetSize();
        // Each strip is drawn at its own size, never stretched, at the height where it was cut:
        // the third begins at 512.
        context.DrawImagePart(Rect({0, static_cast<float>(i * StripHeight)}, stripSize), *strips[i], Rect(stripSize),
                              color);
    }
}

void WebBrowserControl::OnFinalRelease() {
    // The control is a subject twice over, as a Notifier and as a Control, and both bases must
    // hear of its end.
    Notifier<WebBrowserControlObserver>::OnFinalRelease();
    RenderControl::OnFinalRelease();
}
}
