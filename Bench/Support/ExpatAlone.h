#pragma once
#include <expat.h>
#include <string_view>

namespace Bench {
// The least that reading an XML text takes: expat with handlers that do nothing.
inline bool ParseWithExpatAlone(std::string_view text) {
    const XML_Parser parser = XML_ParserCreate(nullptr);
    XML_SetElementHandler(parser, [](void*, const char*, const char**) {}, [](void*, const char*) {});
    XML_SetCharacterDataHandler(parser, [](void*, const char*, int) {});
    const bool isWhole = XML_Parse(parser, text.data(), static_cast<int>(text.size()), 1) == XML_STATUS_OK;
    XML_ParserFree(parser);
    return isWhole;
}
}
