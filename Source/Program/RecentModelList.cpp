#include "Program/RecentModelList.h"
#include <string>

namespace PLOQ {
using Text = std::u16string;

static Text ReplaceAll(Text text, const Text& from, const Text& to) {
    for (size_t place = text.find(from); place != Text::npos; place = text.find(from, place + to.size()))
        text.replace(place, from.size(), to);
    return text;
}

// "#", or what escaping makes of it, once or several times: "%23", "%2523", ...
static bool NeedsEscapes(const Text& path) {
    for (size_t place = path.find(u'%'); place != Text::npos; place = path.find(u'%', place + 1)) {
        size_t next = place + 1;
        while (path.compare(next, 2, u"25") == 0)
            next += 2;
        if (path.compare(next, 2, u"23") == 0)
            return true;
    }
    return path.find(u'#') != Text::npos;
}

static Text Escape(const Text& path) {
    return NeedsEscapes(path) ? ReplaceAll(ReplaceAll(path, u"%", u"%25"), u"#", u"%23") : path;
}

static Text Unescape(const Text& path) {
    const Text plain = ReplaceAll(ReplaceAll(path, u"%23", u"#"), u"%25", u"%");
    return Escape(plain) == path ? plain : path;
}

String RecentModelsToText(const BasicArray<String>& paths) {
    Text text;
    for (const String& path : paths)
        text += (text.empty() ? u"" : u"#") + Escape(Text(path.Data(), path.Length()));
    return text.empty() ? String("none") : String(text.c_str());
}

BasicArray<String> RecentModelsFromText(const String& text) {
    BasicArray<String> paths;
    if (text == "none")
        return paths;
    const Text all(text.Data(), text.Length());
    for (size_t begin = 0, end; begin < all.size(); begin = end + 1) {
        end = std::min(all.find(u'#', begin), all.size());
        if (end > begin)
            paths.PushBack(String(Unescape(all.substr(begin, end - begin)).c_str()));
    }
    return paths;
}
}
