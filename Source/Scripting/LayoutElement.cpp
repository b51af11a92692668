/*
 * Builds elements from XML and reads typed values from their attributes. Parse lets the Builder
 * fill in file, line and code of each element. Every typed read goes through ReadWith and so
 * through ReadText, which marks the attribute as asked for; WarnOfUnread later reports what was
 * never marked. These marks are mutable, so even const reads change the element.
 */
#include "Scripting/LayoutElement.h"
#include "Foundation/TraceHook.h"
#include "Settings/XMLTreeBuilder.h"

namespace PLOQ {
static String PlaceText(const String& fileName, unsigned line) {
    String place = fileName + ":";
    place.AppendUInt(line);
    return place;
}

// Keeps references to the file name and the problem text, so it must not outlive the call of Parse
// that makes it.
class LayoutElement::Builder : public XMLTreeBuilder<LayoutElement> {
public:
    Builder(LayoutElement& root, const String& name, String& told) : XMLTreeBuilder(root), file(name), problem(told) {}

private:
    void OnElement(LayoutElement& element) override {
        element.fileName = file;
        element.line = GetLine();
    }
    // Lines lose their indentation and keep their numbers, also behind empty lines and comments.
    void OnText(LayoutElement& element, std::string_view piece) override {
        constexpr const char* blanks = " \t\r\n";
        const std::size_t start = piece.find_first_not_of(blanks);
        // Blank pieces are dropped before any code and when they end a line. Others may stand
        // between two words of the same line and are looked at further below.
        if (start == piece.npos && (element.code.IsEmpty() || piece.ends_with('\n')))
            return;
        const unsigned pieceLine = GetLine();
        // A later line than the last one with code: leading blanks are indentation here, and a
        // piece of nothing else is dropped. As lastCodeLine starts at 0, the first code comes this
        // way too.
        if (pieceLine > element.lastCodeLine) {
            if (start == piece.npos)
                return;
            piece.remove_prefix(start);
            if (element.code.IsEmpty())
                element.firstCodeLine = pieceLine;
            else
                element.code.AppendChars(pieceLine - element.lastCodeLine, '\n');
            element.lastCodeLine = pieceLine;
        }
        element.code.Append(piece.data(), static_cast<unsigned>(piece.size()));
    }
    void OnRefused(const char* reason) override { problem = PlaceText(file, GetLine()) + ": " + reason; }

    const String& file;
    String& problem;
};

RefPointer<LayoutElement> LayoutElement::Parse(const AString& xml, const String& fileName, String& problem) {
    const RefPointer<LayoutElement> root(new LayoutElement);
    return Builder(*root, fileName, problem).Build(xml) ? root : nullptr;
}

// The list grows only as far as needed: index 2 on an empty list adds three entries. The old mark
// is returned inverted, so the answer is true just once for each attribute.
bool LayoutElement::NoticeAttribute(unsigned index) const {
    while (isAttributeNoticed.Size() <= index)
        isAttributeNoticed.PushBack(false);
    return !std::exchange(isAttributeNoticed[index], true);
}

std::optional<String> LayoutElement::ReadText(const char* attribute) const {
    // Set even when the attribute is missing: somebody knew the element, so its parent won't call
    // it meaningless.
    isNoticed = true;
    for (unsigned index = 0; index < attributes.Size(); ++index)
        if (attributes[index].first == attribute) {
            NoticeAttribute(index);
            return attributes[index].second;
        }
    return std::nullopt;
}

std::optional<AttributeReader> LayoutElement::GetReader(const char* attribute) const {
    const std::optional<String> value = ReadText(attribute);
    return value ? std::optional(AttributeReader(*value)) : std::nullopt;
}

// A missing attribute gives nothing silently; one that is there but can't be read also warns. What
// follows the values read is not checked, so a surplus value causes no warning.
template <class Read> auto LayoutElement::ReadWith(const char* attribute, Read read) const {
    std::optional<AttributeReader> reader = GetReader(attribute);
    const auto value = reader ? read(*reader) : std::nullopt;
    if (reader && !value)
        WarnOfValue(attribute);
    return value;
}

std::optional<bool> LayoutElement::ReadBool(const char* attribute) const {
    return ReadWith(attribute, [](AttributeReader& reader) { return reader.ReadBool(); });
}

std::optional<int> LayoutElement::ReadInteger(const char* attribute) const {
    return ReadWith(attribute, [](AttributeReader& reader) { return reader.ReadInteger(); });
}

std::optional<float> LayoutElement::ReadNumber(const char* attribute) const {
    return ReadWith(attribute, [](AttributeReader& reader) { return reader.ReadNumber(); });
}

std::optional<Vector2> LayoutElement::ReadPair(const char* attribute) const {
    return ReadWith(attribute, [](AttributeReader& reader) {
        // Declarators are evaluated from left to right, so x is read before y. As arguments of one
        // call, the two reads could happen in either order.
        const std::optional<float> x = reader.ReadNumber(), y = reader.ReadNumber();
        return x && y ? std::optional(Vector2(*x, *y)) : std::nullopt;
    });
}

std::optional<Rect> LayoutElement::ReadRect(const char* attribute) const {
    return ReadWith(attribute, [](AttributeReader& reader) {
        const std::optional<float> x0 = reader.ReadNumber(), y0 = reader.ReadNumber(), x1 = reader.ReadNumber(),
                                   y1 = reader.ReadNumber();
        return x0 && y0 && x1 && y1 ? std::optional(Rect(*x0, *y0, *x1, *y1)) : std::nullopt;
    });
}

std::optional<Rect> LayoutElement::ReadRect(const char* attribute, const Rect& kept) const {
    return ReadWith(attribute, [&](AttributeReader& reader) {
        // Works on a copy, so a failed read gives no half-changed rectangle. With 0, 0, 50, 50
        // kept, "#,10,#,20" gives 0, 10, 50, 20.
        Rect rect = kept;
        return reader.ReadEach({&rect.x0, &rect.y0, &rect.x1, &rect.y1}) ? std::optional(rect) : std::nullopt;
    });
}

std::optional<unsigned> LayoutElement::ReadKeyword(const char* attribute,
                                                   std::initializer_list<const char*> keywords) const {
    return ReadWith(attribute, [&](AttributeReader& reader) { return reader.ReadKeyword(keywords); });
}

AString LayoutElement::GetCode() const {
    return code.IsEmpty() ? code : AString(firstCodeLine - 1, '\n') + code;
}

String LayoutElement::GetPlace() const {
    return PlaceText(fileName, line);
}

void LayoutElement::Warn(const String& problem) const {
    // An element that has been warned about counts as noticed, so WarnOfUnread of its parent
    // doesn't report it again.
    isNoticed = true;
    TraceLine("<Layout> " + GetPlace() + ": " + name + ": " + problem);
}

void LayoutElement::WarnOfValue(const char* attribute) const {
    Warn(String("can't use ") + attribute + "=\"" + ReadText(attribute).value_or("") + "\"");
}

void LayoutElement::WarnOfUnread() const {
    for (unsigned index = 0; index < attributes.Size(); ++index) {
        const String& attribute = attributes[index].first;
        // The class is only asked for when an object is to be made.
        if (NoticeAttribute(index) && attribute != "class" && attribute != SourceFileAttribute)
            Warn("the attribute \"" + attribute + "\" means nothing here");
    }
    // One with attributes may be a layout of its own, for later.
    for (const RefPointer<LayoutElement>& child : children)
        if (!child->isNoticed && child->attributes.IsEmpty())
            child->Warn("it means nothing in " + name);
}
}
