/*
 * Builds file addresses for the bundled pages and takes command links apart. The error handler
 * uses the first of these: a failed navigation only books an update, and Update then loads the
 * error page. Its flag is set from that load until a navigation to some other page.
 */
#include "App/Panels/LocalPages.h"
#include "Settings/TextLocale.h"
#include "Storage/StandardDirectories.h"
#include <cstring>

namespace PLOQ {
static const char* const ErrorPage = "error.html";

static Path GetPagePath(String language, const String& page) {
    language.ToLower();
    return Path("HTML/" + language + "/" + page, GetStandardDirectory(StandardDirectoryKind::Resource));
}

String GetLocalPageURL(const String& page) {
    Path path = GetPagePath(TextLocale::Instance()->GetLanguage(), page);
    // The fallback isn't tested, so a page that is missing in both languages still yields an
    // address.
    if (!path.FileExists())
        path = GetPagePath(TextLocale::FirstLanguage, page);
    const AString native = StorageToNativePath(path.GetFullPath()).ToUTF8();
    std::string url = "file://";
    for (const unsigned char byte : std::string_view(native.Data(), native.Length())) {
        // Works on single UTF-8 bytes: a space becomes %20, and "é" becomes %C3%A9. The test for
        // 128 keeps isalnum, which depends on the locale, away from the bytes of such characters.
        if ((byte < 128 && std::isalnum(byte)) || std::strchr("/-._~", byte))
            url += byte;
        else
            url += {'%', "0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    }
    return url.c_str();
}

bool ParseCommandURL(const String& url, String& command, BasicMap<String, String>& arguments) {
    const String scheme("QMZCommand:");
    if (!url.EqualsNoCaseAt(0, scheme.Length(), scheme))
        return false;
    const std::u16string_view text(url.Data(), url.Length());
    // Gives the text's end when nothing is found, so the positions below can be compared and
    // subtracted without a special case.
    const auto find = [&](char16_t sought, size_t from) { return std::min(text.find(sought, from), text.size()); };
    size_t end = find('?', scheme.Length());
    command = url.Substring(scheme.Length(), end - scheme.Length());
    while (end < text.size()) {
        // For "?a=1&b" this stores "1" under "a" and skips "b", which has no equals sign before
        // its end. Only the first equals sign divides, so "a=1=2" gives "1=2". A repeated key
        // keeps its last value.
        const size_t begin = end + 1, equals = find('=', begin);
        end = find('&', begin);
        if (equals < end)
            arguments[url.Substring(begin, equals - begin)] = url.Substring(equals + 1, end - equals - 1);
    }
    return true;
}

bool QMZWebBrowserErrorHandler::OnBeforeNavigate(const String& url) {
    // Compares the last ten characters; for a shorter address the minimum makes the start 0
    // instead of letting it wrap round.
    if (!url.EqualsNoCaseAt(url.Length() - std::min(url.Length(), StrLen(ErrorPage)), StrLen(ErrorPage), ErrorPage))
        isLoadingErrorPage = false;
    return true;
}

void QMZWebBrowserErrorHandler::OnNavigateError() {
    // When that page fails too, it would be loaded for ever.
    if (!isLoadingErrorPage)
        UpdateObserver::SetSubject(MainUpdater::Instance().Get());
}

void QMZWebBrowserErrorHandler::Update() {
    UpdateObserver::Detach();
    // Set before the load, so that a failure reported during LoadURL already finds it.
    isLoadingErrorPage = true;
    if (WebBrowserControl* browser = WebBrowserControlObserver::GetSubject())
        browser->LoadURL(GetLocalPageURL(ErrorPage));
}

void QMZWebBrowserErrorHandler::OnFinalRelease() {
    WebBrowserControlObserver::OnFinalRelease();
    UpdateObserver::OnFinalRelease();
}
}
