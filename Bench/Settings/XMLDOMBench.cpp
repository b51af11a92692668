/*
 * Measures how long two document classes take to read a 20 MB XML text, and XMLDOM to write it, as
 * ratios to plainer work on the same text: expat with empty handlers, or one memcpy. The text is
 * made at the first call of Model and shared by the figures.
 */
#include "Settings/XMLDOM.h"
#include "Settings/XMLDOMAString.h"
#include "Support/ExpatAlone.h"
#include "Support/Figure.h"
#include <optional>
#include <random>

using namespace PLOQ;
using namespace Bench;

// A model of bricks with one part each, as the program saves it, of 20 MB.
static AString MakeModel() {
    // The generator keeps its default seed, so each process makes the same model.
    std::mt19937 random;
    std::uniform_real_distribution<float> place(-20, 20);
    AString xml("<QBFML versionMajor=\"5\" versionMinor=\"0\">\r\n\t<Bricks>\r\n");
    for (unsigned id = 0; xml.Length() < 20'000'000; ++id) {
        String number, placement;
        number.AppendUInt(id);
        for (int i = 0; i < 12; ++i) {
            placement += i == 0 ? "" : ",";
            placement.AppendFloat(place(random));
        }
        const String brick = "\t\t<Brick refID=\"" + number +
                             "\" designID=\"3001\" itemNos=\"300121\">\r\n\t\t\t<Part refID=\"" + number +
                             "\" designID=\"3001\" materials=\"21,0\">\r\n\t\t\t\t<Bone refID=\"" + number +
                             "\" transformation=\"" + placement + "\"/>\r\n\t\t\t</Part>\r\n\t\t</Brick>\r\n";
        xml += brick.ToAscii();
    }
    return xml += "\t</Bricks>\r\n</QBFML>\r\n";
}

static const AString& Model() {
    // A timed run may be the one that makes the model. TimeRatio keeps the best of several runs,
    // so this doesn't show in the result.
    static const AString model = MakeModel();
    return model;
}

static void ReadWithExpatAlone() {
    Keep(ParseWithExpatAlone({Model().Data(), Model().Length()}));
}

// Only the reading, without letting go of the document.
template <class Document> static double MeasureReading() {
    // Holds the document beyond the timed call, so that its destruction falls into the clean-up.
    std::optional<Document> document;
    return TimeRatio([&] { Keep(document.emplace().Parse(Model())); }, [&] { document.reset(); }, ReadWithExpatAlone);
}

FIGURE("XMLDOM: reading a 20 MB model, against expat alone", AtMost(2.0)) {
    return MeasureReading<XMLDOM>();
}

FIGURE("XMLDOMAString: reading a 20 MB model, against expat alone", AtMost(2.0)) {
    return MeasureReading<XMLDOMAString>();
}

FIGURE("XMLDOM: reading a 20 MB model and letting go of it, against expat alone", Report()) {
    // The temporary dies within the timed call, so here its destruction counts.
    return TimeRatio([] { Keep(XMLDOM().Parse(Model())); }, ReadWithExpatAlone);
}

FIGURE("XMLDOM: writing a 20 MB model, against copying its text once", Report()) {
    XMLDOM document;
    Keep(document.Parse(Model()));
    // The copy has its full length beforehand, so the timed part only has to overwrite its bytes.
    AString written, copy(Model().Data(), Model().Length());
    return TimeRatio([&] { Keep(document.SaveToString(written)); },
                     [&] {
                         std::memcpy(copy.GetBuffer(), Model().Data(), Model().Length());
                         Keep(copy);
                     });
}
