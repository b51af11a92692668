#include "Platform/KeyboardExtension.h"
#include <QGuiApplication>
#include <memory>
// The header is C, and names a field so.
#define explicit explicitComponents
#include <xcb/xkb.h>
#undef explicit

namespace PLOQ {
// Qt has already agreed with the server on using the extension.
static xcb_connection_t* GetConnection() {
    const auto* x11 = qGuiApp ? qGuiApp->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
    if (!x11)
        return nullptr;
    const xcb_query_extension_reply_t* extension = xcb_get_extension_data(x11->connection(), &xcb_xkb_id);
    return extension && extension->present ? x11->connection() : nullptr;
}

void KeyboardExtension::RepeatWithoutReleases() {
    xcb_connection_t* connection = GetConnection();
    if (!connection)
        return;
    constexpr std::uint32_t flag = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;
    const auto request = xcb_xkb_per_client_flags(connection, XCB_XKB_ID_USE_CORE_KBD, flag, flag, 0, 0, 0);
    xcb_discard_reply(connection, request.sequence);
}

bool KeyboardExtension::WritesForeignAlphabet(unsigned nativeModifiers) {
    xcb_connection_t* connection = GetConnection();
    if (!connection)
        return false;
    // Every layout has a letter there.
    constexpr xcb_keycode_t placeOfS = 39;
    const auto request = xcb_xkb_get_map(connection, XCB_XKB_ID_USE_CORE_KBD, 0, XCB_XKB_MAP_PART_KEY_SYMS, 0, 0,
                                         placeOfS, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
    const std::unique_ptr<xcb_xkb_get_map_reply_t, decltype(&std::free)> reply(
        xcb_xkb_get_map_reply(connection, request, nullptr), &std::free);
    if (!reply || reply->nKeySyms != 1)
        return false;
    // The key has `width` symbols for each layout, the plain one first.
    const auto* key = static_cast<const xcb_xkb_key_sym_map_t*>(xcb_xkb_get_map_map(reply.get()));
    if (key->nSyms == 0)
        return false;
    const unsigned layout = nativeModifiers >> 13 & 3;
    constexpr xcb_keysym_t firstAfterLatin = 0x400;
    return xcb_xkb_key_sym_map_syms(key)[layout * key->width % key->nSyms] >= firstAfterLatin;
}
}
