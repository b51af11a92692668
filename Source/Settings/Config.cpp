#include "Settings/Config.h"
#include "Foundation/TextConversion.h"
#include "Storage/SafeSave.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
// Such files are short, and texts of different lengths are told apart at once: no index is worth its while.
Config::Key* Config::Section::FindKey(const String& keyName) {
    for (Key& key : keys)
        if (key.name.EqualsNoCase(keyName))
            return &key;
    return nullptr;
}

Config::Key* Config::Section::AddKey(const String& keyName, const String& value) {
    return keyName.IsEmpty() ? nullptr : &keys.emplace_back(keyName, value);
}

bool Config::Section::RemoveKey(const String& keyName) {
    const Key* key = FindKey(keyName);
    return key && keys.remove_if([=](const Key& candidate) { return &candidate == key; });
}

void Config::Section::Enumerate(KeyEnumerator& enumerator) const {
    for (const Key& key : keys)
        if (!enumerator.OnKey(key.name, key.value))
            return;
}

void Config::Clear() {
    sections.Clear();
    heldFile = nullptr;
    path = Path();
}

Config::Section* Config::FindSection(const String& name) {
    for (Section& section : sections)
        if (section.name.EqualsNoCase(name))
            return &section;
    return nullptr;
}

Config::Section* Config::AddSection(const String& name) {
    if (FindSection(name))
        return nullptr;
    // The root section has no header, so its keys can only stand in front of all others.
    return &*sections.emplace(name.IsEmpty() ? sections.begin() : sections.end(), name);
}

bool Config::GetValue(const String& section, const String& key, String& value) const {
    const Section* found = FindSection(section);
    const Key* foundKey = found ? found->FindKey(key) : nullptr;
    value = foundKey ? foundKey->value : String();
    return foundKey;
}

bool Config::SetValue(const String& section, const String& key, const String& value) {
    if (key.IsEmpty())
        return false;
    Section* found = FindSection(section);
    if (!found)
        found = AddSection(section);
    if (Key* foundKey = found->FindKey(key))
        foundKey->value = value;
    else
        found->AddKey(key, value);
    return true;
}

// White space at the ends lasts only in quotes. Text in such quotes of its own would lose them, so it needs more.
static bool NeedsQuotes(const String& text) {
    int first = 0, last = static_cast<int>(text.Length()) - 1;
    while (last - first >= 2 && text.IsCharAt(first, '"') && text.IsCharAt(last, '"')) {
        ++first;
        --last;
    }
    return text.IsSpaceAt(first) || text.IsSpaceAt(last);
}

namespace {
// Reads an INI text from the front.
class ConfigReader {
public:
    explicit ConfigReader(const String& newText) : text(newText) {}

    // Passes over white space, empty lines and comments. False at the end.
    bool FindLine() {
        while (pos < text.Length())
            if (IsBlank(text[pos]))
                ++pos;
            else if (!SkipComment())
                return true;
        return false;
    }
    bool IsAt(char16_t unit) const { return text[pos] == unit; }

    // Reads "[name]", and passes over what follows on the line. False when nothing closes it.
    bool ReadHeader(String& name) {
        const unsigned start = pos + 1;
        unsigned end = pos = FindLineEnd();
        while (end > start && text[end - 1] != ']')
            --end;
        if (end == start)
            return false;
        name = Take(start, end - 1);
        return true;
    }
    // Reads up to the "=" or the end of the line.
    String ReadKey() {
        const unsigned start = pos, lineEnd = FindLineEnd();
        while (pos < lineEnd && text[pos] != '=')
            ++pos;
        return Unquote(Take(start, pos));
    }
    // Reads the rest of the line behind the "=". What looks like a comment belongs to the value.
    String ReadValue() {
        const unsigned start = pos + 1;
        pos = FindLineEnd();
        return Unquote(Take(start, pos));
    }

private:
    static bool IsBlank(char16_t unit) { return unit < 0x80 && IsSpace(unit); }

    unsigned FindLineEnd() const {
        const int end = text.FindFirstOf(u"\r\n", pos);
        return end < 0 ? text.Length() : static_cast<unsigned>(end);
    }
    bool SkipComment() {
        const auto isAt = [this](const String& mark) { return text.EqualsNoCaseAt(pos, mark.Length(), mark); };
        if (isAt(u"/*")) {
            const int end = text.Find(u"*/", pos + 2);
            pos = end < 0 ? text.Length() : static_cast<unsigned>(end) + 2;
            return true;
        }
        if (!isAt(u";") && !isAt(u"//") && !isAt(u"rem "))
            return false;
        pos = FindLineEnd();
        return true;
    }
    // The text between two places without the white space around it.
    String Take(unsigned start, unsigned end) const {
        while (start < end && IsBlank(text[start]))
            ++start;
        while (start < end && IsBlank(text[end - 1]))
            --end;
        return text.Substring(start, end - start);
    }
    // Takes away the quotes that Quote has added, and no others.
    static String Unquote(const String& text) {
        if (!text.IsCharAt(0, '"') || !text.EndsWithChar('"') || !NeedsQuotes(text))
            return text;
        return text.Substring(1, text.Length() - 2);
    }

    const String& text;
    unsigned pos = 0;
};
}

void Config::Parse(const String& text) {
    Section* section = AddSection(String());
    ConfigReader reader(text);
    while (reader.FindLine()) {
        if (reader.IsAt('[')) {
            String name;
            if (reader.ReadHeader(name) && !(section = FindSection(name)))
                section = AddSection(name);
            continue;
        }
        const String name = reader.ReadKey();
        Key* key = section->FindKey(name);
        if (!key)
            key = section->AddKey(name, String());
        if (!reader.IsAt('='))
            continue;
        const String value = reader.ReadValue();
        if (key)
            key->value = value;
    }
}

static String OnOneLine(String text) {
    text.ReplaceAll(u"\r", u" ");
    text.ReplaceAll(u"\n", u" ");
    return text;
}

static String Quote(const String& text) {
    const String line = OnOneLine(text);
    return NeedsQuotes(line) ? u"\"" + line + u"\"" : line;
}

String Config::Write() const {
    String text;
    for (const Section& section : sections) {
        if (!section.name.IsEmpty())
            text += u"[" + OnOneLine(section.name) + u"]\r\n";
        for (const Key& key : section.keys)
            text += Quote(key.name) + u"=" + Quote(key.value) + u"\r\n";
        text += u"\r\n";
    }
    return text;
}

// UTF-16 begins with a mark that tells its byte order. Without one, every byte is a character.
static String Decode(const AString& bytes) {
    const unsigned units = bytes.Length() / 2;
    if (bytes.Compare(0, 2, "\xFF\xFE", 2) == 0)
        return DecodeText(bytes.Data() + 2, TextEncoding::UTF16LittleEndian, units - 1);
    if (bytes.Compare(0, 2, "\xFE\xFF", 2) == 0)
        return DecodeText(bytes.Data() + 2, TextEncoding::UTF16BigEndian, units - 1);
    return bytes;
}

static AString Encode(const String& text) {
    const bool isAscii = std::none_of(text.begin(), text.end(), [](char16_t unit) { return unit > 127; });
    return isAscii ? text.ToAscii() : AString("\xFF\xFE") + EncodeText(text, 0, ToEnd, TextEncoding::UTF16LittleEndian);
}

bool Config::Load(const Path& newPath, AfterUse afterUse) {
    if (heldFile)
        return false;
    Clear();
    if (newPath.GetText().IsEmpty() || !newPath.FileExists())
        return false;
    const bool keepOpen = afterUse == AfterUse::KeepOpen;
    const RefPointer<File> file = newPath.OpenFile(keepOpen ? FileAccess::Alone : FileAccess::Reading);
    AString bytes;
    if (!file || !ReadWholeFile(*file, bytes))
        return false;
    Parse(Decode(bytes));
    path = newPath;
    if (keepOpen)
        heldFile = file;
    return true;
}

bool Config::Save(const Path& newPath, AfterUse afterUse) {
    const AString bytes = Encode(Write());
    if (heldFile) {
        if (!heldFile->WriteAt(0, bytes.Length(), bytes.Data()) || !heldFile->SetSize(bytes.Length()) ||
            !heldFile->Flush())
            return false;
    } else {
        if (!SaveFile(newPath, bytes.Length(), bytes.Data()))
            return false;
        if (afterUse == AfterUse::KeepOpen && !(heldFile = newPath.OpenFile(FileAccess::Alone)))
            return false;
    }
    path = newPath;
    return true;
}
}
