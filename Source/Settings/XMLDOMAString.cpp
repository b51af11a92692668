/*
 * Builds trees of UTF-8 texts, with an optional tester that can turn a document away at its root.
 * Both Load methods read the whole file and pass it to Parse, which runs a builder made for that
 * one call.
 */
#include "Settings/XMLDOMAString.h"
#include "Settings/XMLTreeBuilder.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
// Asks the tester about the root.
class TestedTreeBuilder : public XMLTreeBuilder<XMLDOMNodeAString> {
public:
    TestedTreeBuilder(XMLDOMNodeAString& document, XMLDOMNodeAStringTester* newTester)
        : XMLTreeBuilder(document), tester(newTester) {}

private:
    // A false here stops the parser, so Build fails and empties the document.
    bool IsWelcome(const XMLDOMNodeAString& root) override { return !tester || tester->Test(root); }

    XMLDOMNodeAStringTester* tester;
};

bool XMLDOMAString::Parse(const AString& xml, XMLDOMNodeAStringTester* tester, const char* clippedSection) {
    TestedTreeBuilder builder(*this, tester);
    // Must come before Build, which compares the name as elements start.
    builder.SetClippedSection(clippedSection);
    return builder.Build(xml);
}

bool XMLDOMAString::Load(const Path& path, XMLDOMNodeAStringTester* tester) {
    AString xml;
    return LoadTextFile(path, xml) && Parse(xml, tester);
}

bool XMLDOMAString::Load(File& file, XMLDOMNodeAStringTester* tester) {
    AString xml;
    return ReadWholeFile(file, xml) && Parse(xml, tester);
}

String XMLDOMNodeAString::Decode(const AString& bytes) {
    return FromUTF8(bytes);
}
}
