/*
 * Fills the global table "base" with functions for scripts. Those for preferences go straight to
 * the shared Preferences on each call, so nothing is cached here; the application's version is
 * turned into text once, at registration. Failed lookups come back as an empty optional rather
 * than as a default value.
 */
#include "Scripting/BaseFunctions.h"
#include "Foundation/Clock.h"
#include "Foundation/StandardFolders.h"
#include "Foundation/Version.h"
#include "Scripting/LuaClass.h"
#include "Settings/LocalizedString.h"
#include "Settings/Preferences.h"

namespace PLOQ {
static std::optional<String> GetPreference(const String& key) {
    String text;
    return Preferences::Instance()->GetString(key, text) ? std::optional(text) : std::nullopt;
}

static std::optional<bool> GetPreferenceAsBool(const String& key) {
    bool value = false;
    return Preferences::Instance()->GetBool(key, value) ? std::optional(value) : std::nullopt;
}

// Parses the stored text, so a number that was set as a string reads just as well. A missing key
// is parsed as empty text.
static std::optional<double> GetPreferenceAsNumber(const String& key) {
    unsigned pos = 0;
    double number = 0;
    return GetPreference(key).value_or("").ParseDouble(pos, number) ? std::optional(number) : std::nullopt;
}

static void SetPreference(const String& key, const LuaObject& value, LuaArguments& arguments) {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    // Nil deletes the key, so scripts need no separate function for that. Types without a case,
    // such as tables, are refused, naming argument 2, the value.
    switch (value.GetType()) {
    case LuaType::Nil: return preferences->Remove(key);
    case LuaType::Boolean: return preferences->SetBool(key, value.GetBoolean());
    case LuaType::String: return preferences->SetString(key, value.ToText());
    case LuaType::Number: {
        // Numbers are stored as text, the form that GetPreferenceAsNumber parses.
        String text;
        text.AppendDouble(arguments.GetNumber(2));
        return preferences->SetString(key, text);
    }
    default: arguments.Refuse(2, AString("Cannot set preference values of type ") + value.GetTypeName() + ".");
    }
}

void RegisterBaseFunctions(LuaState& state, const Version& applicationVersion) {
    String version;
    applicationVersion.ToString(version);
    const LuaObject base = state.GetOrCreateTable("base");
    // With this entry, require "base" returns the same table instead of searching for a module
    // file.
    state.GetOrCreateTable("package.loaded").SetField("base", base);
    // The version is captured by value because the local text is gone by the time scripts call the
    // function.
    LuaClass(base)
        .Add("MillisecCurrentTime", [] { return static_cast<std::uint32_t>(GetMilliseconds()); })
        .Add("GetPlatformShortName", [] { return PlatformName; })
        .Add("GetPreference", GetPreference)
        .Add("GetPreferenceAsBool", GetPreferenceAsBool)
        .Add("GetPreferenceAsNumber", GetPreferenceAsNumber)
        .Add("SetPreference", SetPreference)
        .Add("GetApplicationVersion", [version] { return version; })
        .Add("GetLocText", [](const String& key) -> String { return LocalizedString(key); })
        .Add("GetBuildType", [] { return "RELEASE"; });
}
}
