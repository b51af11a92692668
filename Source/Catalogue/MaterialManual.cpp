/*
 * Keeps the colour and finish of each material by its number and answers questions about them. The
 * constructor fills the material table from "Materials.xml", or from the built-in tables if that
 * can't be loaded, and then reads the set of current materials. The lookups only read these two:
 * colour, finish and transparency come from the table, retirement from the set alone. The display
 * order depends on neither; it comes from a fixed list that is turned into a map on first use.
 */
#include "Catalogue/MaterialManual.h"
#include "Catalogue/MaterialTypeNames.h"
#include "Settings/XMLAttributeReaders.h"
#include "Storage/WholeFile.h"
#include <iterator>

namespace PLOQ {
// Both tables serve when the catalogue has none of its own. Old models name many of these numbers.
struct BuiltInMaterial {
    unsigned id;
    // From 0 to 255. An alpha below 255 makes the material transparent: the 150 of material 40
    // becomes about 0.59, which IsTransparent finds to be less than 1.
    unsigned char red, green, blue, alpha;
    // Rows that name no type are shiny plastic, which is why the first table leaves it out.
    MaterialManual::MaterialType type = MaterialManual::ShinyPlastic;
};
static constexpr BuiltInMaterial BuiltInPlastics[] = {
    {1, 244, 244, 244, 255},   {2, 135, 135, 135, 255},      {3, 151, 191, 63, 255},    {4, 169, 73, 55, 255},
    {5, 134, 86, 54, 255},     {6, 116, 179, 81, 255},       {7, 223, 139, 29, 255},    {8, 223, 168, 59, 255},
    {9, 149, 83, 156, 255},    {10, 255, 255, 189, 150},     {11, 67, 102, 172, 255},   {12, 227, 145, 59, 255},
    {13, 245, 140, 20, 255},   {14, 129, 203, 83, 255},      {15, 114, 168, 47, 255},   {16, 175, 103, 178, 255},
    {17, 178, 116, 176, 255},  {18, 134, 91, 58, 255},       {19, 102, 59, 44, 255},    {20, 178, 106, 141, 150},
    {21, 180, 0, 0, 255},      {22, 152, 102, 180, 255},     {23, 80, 136, 185, 255},   {24, 214, 223, 64, 255},
    {25, 114, 70, 51, 255},    {26, 27, 42, 52, 255},        {27, 127, 95, 150, 255},   {28, 56, 118, 40, 255},
    {29, 96, 158, 66, 255},    {36, 247, 216, 92, 255},      {37, 80, 148, 56, 255},    {38, 131, 92, 65, 255},
    {39, 45, 79, 131, 255},    {40, 227, 227, 227, 150},     {41, 147, 30, 26, 150},    {42, 171, 116, 139, 150},
    {43, 220, 128, 169, 150},  {44, 213, 146, 171, 150},     {45, 55, 92, 157, 255},    {47, 196, 119, 143, 150},
    {48, 193, 127, 153, 150},  {49, 185, 112, 133, 150},     {50, 181, 121, 142, 255},  {100, 132, 56, 33, 255},
    {101, 142, 61, 42, 255},   {102, 65, 104, 145, 255},     {103, 148, 148, 148, 255}, {104, 75, 91, 130, 255},
    {105, 196, 118, 31, 255},  {106, 237, 154, 64, 255},     {107, 85, 196, 196, 255},  {108, 128, 82, 59, 255},
    {109, 125, 89, 161, 255},  {110, 80, 139, 181, 255},     {111, 196, 110, 154, 150}, {112, 57, 98, 144, 255},
    {113, 187, 102, 145, 150}, {114, 135, 90, 148, 150},     {115, 66, 160, 118, 255},  {116, 99, 204, 195, 255},
    {117, 231, 231, 231, 150}, {118, 82, 166, 194, 255},     {119, 149, 214, 103, 255}, {120, 88, 184, 168, 255},
    {121, 233, 164, 60, 255},  {122, 234, 187, 57, 255},     {123, 169, 53, 45, 255},   {124, 72, 88, 138, 255},
    {125, 217, 171, 64, 255},  {126, 171, 103, 131, 150},    {128, 186, 122, 63, 255},  {133, 169, 56, 41, 255},
    {134, 70, 166, 142, 255},  {135, 47, 84, 130, 255},      {136, 72, 88, 126, 255},   {137, 224, 142, 58, 255},
    {138, 148, 102, 73, 255},  {140, 89, 156, 189, 255},     {141, 74, 136, 49, 255},   {143, 187, 121, 140, 150},
    {151, 53, 122, 39, 255},   {153, 141, 43, 45, 255},      {154, 99, 24, 30, 255},    {157, 170, 126, 139, 150},
    {158, 219, 140, 167, 150}, {176, 118, 34, 37, 255},      {178, 117, 82, 56, 255},   {180, 204, 138, 73, 255},
    {182, 206, 138, 164, 150}, {188, 41, 74, 120, 255},      {190, 190, 217, 69, 255},  {191, 252, 184, 67, 255},
    {192, 123, 72, 47, 255},   {193, 199, 62, 50, 255},      {194, 104, 104, 104, 255}, {195, 67, 116, 161, 255},
    {196, 58, 120, 167, 255},  {197, 89, 84, 140, 255},      {198, 86, 70, 135, 255},   {199, 31, 31, 31, 255},
    {208, 164, 164, 164, 255}, {209, 128, 87, 53, 255},      {210, 64, 112, 50, 255},   {211, 83, 192, 201, 255},
    {212, 77, 107, 163, 255},  {213, 56, 114, 172, 255},     {216, 117, 31, 36, 255},   {217, 116, 68, 41, 255},
    {218, 81, 81, 140, 255},   {219, 78, 67, 135, 255},      {220, 94, 76, 130, 255},   {221, 169, 126, 187, 255},
    {222, 177, 109, 190, 255}, {223, 202, 129, 196, 255},    {224, 251, 208, 66, 255},  {225, 241, 184, 69, 255},
    {226, 91, 147, 51, 255},   {227, 193, 129, 159, 150},    {228, 67, 151, 168, 150},  {229, 182, 122, 148, 150},
    {230, 179, 99, 141, 150},  {231, 170, 116, 136, 150},    {232, 55, 97, 166, 255},   {233, 104, 177, 74, 255},
    {234, 207, 123, 153, 150}, {236, 200, 109, 151, 150},    {268, 70, 92, 152, 255},   {269, 51, 89, 139, 255},
    {283, 203, 193, 51, 255},  {284, 138, 109, 178, 150},    {285, 216, 216, 216, 150}, {294, 173, 101, 136, 150},
    {308, 112, 71, 53, 255},   {311, 79, 182, 116, 150},     {312, 143, 105, 71, 255},  {321, 72, 193, 68, 255},
    {322, 83, 184, 99, 255},   {323, 74, 94, 135, 255},      {324, 74, 84, 135, 255},   {325, 82, 86, 130, 255},
    {326, 120, 225, 89, 255},  {100001, 156, 163, 168, 255},
};
// Materials with another finish, so each row names its type. No number may stand in both tables:
// they are written into the same map one after the other, and a row here would replace the
// plastic.
static constexpr BuiltInMaterial OtherBuiltInMaterials[] = {
    {127, 239, 223, 206, 255, MaterialManual::ShinySteel}, {129, 67, 84, 147, 255, MaterialManual::Glitter},
    {131, 160, 160, 160, 255, MaterialManual::ShinySteel}, {139, 174, 155, 145, 255, MaterialManual::ShinySteel},
    {145, 166, 141, 154, 255, MaterialManual::ShinySteel}, {146, 96, 90, 93, 255, MaterialManual::ShinySteel},
    {147, 129, 108, 120, 255, MaterialManual::ShinySteel}, {148, 215, 196, 211, 255, MaterialManual::ShinySteel},
    {149, 146, 120, 142, 255, MaterialManual::ShinySteel}, {150, 179, 161, 172, 255, MaterialManual::ShinySteel},
    {168, 106, 85, 99, 255, MaterialManual::ShinySteel},   {179, 164, 164, 164, 255, MaterialManual::ShinySteel},
    {183, 192, 158, 180, 255, MaterialManual::ShinySteel}, {184, 123, 111, 118, 255, MaterialManual::ShinySteel},
    {185, 156, 127, 143, 255, MaterialManual::ShinySteel}, {186, 188, 169, 180, 255, MaterialManual::ShinySteel},
    {187, 119, 116, 118, 255, MaterialManual::ShinySteel}, {189, 184, 177, 170, 255, MaterialManual::ShinySteel},
    {200, 140, 116, 130, 255, MaterialManual::ShinySteel}, {296, 186, 186, 186, 255, MaterialManual::ShinySteel},
    {297, 218, 210, 212, 255, MaterialManual::ShinySteel}, {298, 149, 149, 149, 255, MaterialManual::ShinySteel},
    {309, 154, 139, 143, 255, MaterialManual::ShinySteel}, {310, 186, 183, 184, 255, MaterialManual::ShinySteel},
    {315, 145, 122, 137, 255, MaterialManual::ShinySteel}, {316, 232, 213, 226, 255, MaterialManual::ShinySteel},
};

// Colours side by side as people look for them: from black to white, then from red through the rainbow.
static constexpr unsigned MaterialOrder[] = {
    26,  199, 298, 179, 194, 2,   296, 131, 103, 208, 285, 117, 1,   40,  299, 300, 10,  154, 216, 176, 153, 21,
    41,  123, 193, 133, 4,   101, 100, 19,  308, 25,  192, 108, 139, 217, 138, 5,   38,  178, 18,  209, 312, 189,
    128, 214, 180, 127, 137, 12,  106, 105, 13,  7,   121, 191, 225, 125, 122, 224, 36,  283, 24,  190, 3,   15,
    226, 141, 151, 28,  210, 37,  233, 29,  6,   14,  119, 326, 321, 322, 311, 115, 134, 120, 116, 107, 211, 228,
    118, 140, 110, 196, 129, 23,  195, 213, 102, 112, 135, 269, 188, 39,  232, 45,  212, 11,  323, 136, 104, 268,
    124, 324, 325, 218, 197, 219, 198, 220, 284, 109, 27,  22,  221, 114, 222, 9,   16,  17,  223, 149, 148, 316,
    168, 315, 150, 183, 184, 187, 147, 200, 186, 185, 145, 146, 230, 113, 111, 20,  294, 227, 236, 43,  229, 42,
    126, 48,  182, 231, 44,  234, 50,  158, 47,  157, 49,  143, 309, 297, 310,
};

// ReadType uses the position of a name as the value of the type, so each type needs a name. This
// checks only the count; the names must also stand in the order of the enum.
static_assert(std::size(MaterialTypeNames) == MaterialManual::MaterialTypeCount);

MaterialManual::MaterialManual(Directory& folder) {
    AString text;
    // The built-in tables serve only as a whole. Once the file is loaded, a material that it
    // doesn't list is unknown, even if a built-in row has its number.
    if (LoadTextFile(folder, "Materials.xml", text))
        ReadMaterials(text);
    else
        UseBuiltInTable();
    ReadCurrentMaterials(folder);
}

void MaterialManual::UseBuiltInTable() {
    const auto use = [this](const BuiltInMaterial& row) {
        materialTable[row.id] = {Color::FromBytes(row.red, row.green, row.blue, row.alpha), row.type};
    };
    std::ranges::for_each(BuiltInPlastics, use);
    std::ranges::for_each(OtherBuiltInMaterials, use);
}

// Calls `take` with each element "Material" that has a number.
template <class Take> static void ForEachMaterial(const AString& text, Take take) {
    const RefPointer<XMLDOMAString> root(new XMLDOMAString);
    // Text that can't be parsed leads to no call at all, just like a file without materials.
    if (!root->Parse(text))
        return;
    for (const auto& element : root->children) {
        unsigned id = 0;
        // Only direct children of the root are looked at. An element without a readable number is
        // passed over, and the others still count.
        if (element->name == "Material" && ReadIntAttribute("MatID", *element, id))
            take(id, *element);
    }
}

// The type is the attribute's beginning, compared without regard to case; whatever follows the
// comma or space after it is ignored. A missing attribute or an unknown name gives shiny plastic.
static MaterialManual::MaterialType ReadType(const XMLDOMNodeAString& element) {
    const AString* text = FindAttribute("MaterialType", element);
    for (unsigned type = 0; text && type < std::size(MaterialTypeNames); ++type) {
        const unsigned length = StrLen(MaterialTypeNames[type]);
        // The end of the text counts as a comma, so a name that fills the whole attribute passes
        // the same test as one with more behind it. Without a look at the next character, a name
        // would also match a longer word that merely begins with it.
        const char next = text->Length() > length ? (*text)[length] : ',';
        if (text->EqualsNoCaseAt(0, length, MaterialTypeNames[type]) && (next == ',' || IsSpace(next)))
            return static_cast<MaterialManual::MaterialType>(type);
    }
    return MaterialManual::ShinyPlastic;
}

void MaterialManual::ReadMaterials(const AString& text) {
    ForEachMaterial(text, [&](unsigned id, const XMLDOMNodeAString& element) {
        unsigned red = 0, green = 0, blue = 0, alpha = 255;
        ReadIntAttribute("Red", element, red);
        ReadIntAttribute("Green", element, green);
        ReadIntAttribute("Blue", element, blue);
        ReadIntAttribute("Alpha", element, alpha);
        // Capped before the division, so a channel never exceeds 1: 51 becomes 0.2, and both 255
        // and 300 become 1.
        const auto channel = [](unsigned value) { return static_cast<float>(std::min(value, 255u)) / 255; };
        // If a number occurs twice, the later element wins.
        materialTable[id] = {Color(channel(red), channel(green), channel(blue), channel(alpha)), ReadType(element)};
    });
}

void MaterialManual::ReadCurrentMaterials(Directory& folder) {
    AString text;
    // Without this file the set stays empty, which IsRetired takes to mean that nothing is
    // retired. The numbers aren't compared with the material table, so the set may name materials
    // that have no colour.
    if (LoadTextFile(folder, "CurrentMaterials.xml", text))
        ForEachMaterial(text, [&](unsigned id, const XMLDOMNodeAString&) { currentMaterials.insert(id); });
}

// Leaves `colors` untouched when the material is unknown, so the result must be tested before they
// are used.
bool MaterialManual::GetMaterialColors(unsigned material, MaterialColors& colors) const {
    const auto found = materialTable.find(material);
    if (found == materialTable.end())
        return false;
    const Color& color = found->second.first;
    colors.diffuse = color;
    // Only the diffuse and ambient colours depend on the material: ambient is a tenth of the
    // diffuse colour, so a red of 0.8 gives 0.08, and its alpha is 1 even for a transparent
    // material. Highlight and emission are the same for all, whatever the finish.
    colors.ambient = {0.1f * color.r, 0.1f * color.g, 0.1f * color.b, 1};
    colors.specular = Color::White();
    colors.emission = Color::Transparent();
    colors.shininess = 100;
    return true;
}

// Leaves `type` untouched when the material is unknown. MaterialGrid passes in a variable without
// a value and relies on testing the result first.
bool MaterialManual::GetMaterialType(unsigned material, MaterialType& type) const {
    const auto found = materialTable.find(material);
    if (found == materialTable.end())
        return false;
    type = found->second.second;
    return true;
}

// Retired materials are listed too, since only the material table is asked.
BasicArray<unsigned> MaterialManual::ListMaterials() const {
    BasicArray<unsigned> materials;
    for (const auto& entry : materialTable)
        materials.PushBack(entry.first);
    return materials;
}

bool MaterialManual::IsTransparent(unsigned material) const {
    const auto found = materialTable.find(material);
    // An unknown material counts as opaque. The tolerance keeps an alpha that misses 1 only by
    // rounding from making a material transparent.
    return found != materialTable.end() && IsLessBy(found->second.first.a, 1, Epsilon);
}

bool MaterialManual::IsRetired(unsigned material) const {
    // An empty set means that there is no list to go by; without the first test every material
    // would then be retired. Once there is a list, any number missing from it is retired, even one
    // that the material table doesn't know.
    return !currentMaterials.IsEmpty() && !currentMaterials.Contains(material);
}

unsigned MaterialManual::GetOrderIndex(unsigned material) {
    // By material. Asked for in every comparison of two colours.
    static const BasicMap<unsigned, unsigned> places = [] {
        // Filled on the first call only; the language makes sure that other threads wait until it
        // is done. Material 26 gets place 0 and 199 gets place 1. A material must stand in the
        // list just once, or its last place would count.
        BasicMap<unsigned, unsigned> byMaterial;
        for (unsigned place = 0; place < std::size(MaterialOrder); ++place)
            byMaterial[MaterialOrder[place]] = place;
        return byMaterial;
    }();
    const auto found = places.find(material);
    // Unlisted materials come behind all listed ones, ordered by number. The list fills the places
    // 0 to 168, so the unlisted material 8 gets 8 + 169 = 177 and can't share a place with a
    // listed one.
    return found != places.end() ? found->second : material + static_cast<unsigned>(std::size(MaterialOrder));
}
}
