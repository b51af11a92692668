/*
 * Joins paths into one line of text and splits them again, escaping a path just where the
 * separator, or text that reads like its escape, occurs in it.
 */
#include "Program/RecentModelList.h"

namespace PLOQ {
// "#", or what escaping makes of it, once or several times: "%23", "%2523", ...
static bool NeedsEscapes(const String& path) {
    const std::u16string_view text(path.Data(), path.Length());
    for (size_t place = text.find('%'); place != text.npos; place = text.find('%', place + 1)) {
        std::u16string_view rest = text.substr(place + 1);
        while (rest.starts_with(u"25"))
            rest.remove_prefix(2);
        if (rest.starts_with(u"23"))
            return true;
    }
    return text.find('#') != text.npos;
}

static String Escape(String path) {
    if (NeedsEscapes(path)) {
        // Percent signs go first, or the "%23" made from "#" would itself turn into "%2523".
        path.ReplaceAll("%", "%25");
        path.ReplaceAll("#", "%23");
    }
    return path;
}

static String Unescape(const String& path) {
    String plain = path;
    plain.ReplaceAll("%23", "#");
    plain.ReplaceAll("%25", "%");
    // Text that Escape would not have written stays as it is: "50%25" would become "50%", which
    // Escape leaves alone, so the path really was "50%25".
    return Escape(plain) == path ? plain : path;
}

String RecentModelsToText(const BasicArray<String>& paths) {
    String text;
    for (const String& path : paths)
        text += (text.IsEmpty() ? "" : "#") + Escape(path);
    return text.IsEmpty() ? "none" : text;
}

BasicArray<String> RecentModelsFromText(const String& text) {
    BasicArray<String> pieces, paths;
    if (text != "none")
        text.Split(u'#', pieces);
    for (const String& piece : pieces)
        if (!piece.IsEmpty())
            paths.PushBack(Unescape(piece));
    return paths;
}
}
