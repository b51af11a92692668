#include "Settings/Preferences.h"
#include "Foundation/ErrorRoot.h"
#include "Foundation/ObjectRegistry.h"
#include "Foundation/TraceHook.h"
#include "Foundation/ValueText.h"
#include "Storage/RootDirectory.h"
#include "Storage/StandardDirectories.h"

namespace PLOQ {
// Neither of the two files has sections.
static const char* const Root = "";
static const char* const FileName = "preferences.ini";

RefPointer<Preferences> Preferences::Instance() {
    return GetRegistered<Preferences>(FourCharacterCode("PREF"));
}

Preferences::~Preferences() {
    if (!isSaved && !userPath.IsEmpty() && !Save())
        TraceLine("The preferences could not be saved to " + userPath.GetFullPath());
}

void Preferences::Init(const String& applicationName, BasicArray<String>& arguments, const Values& newBuiltInDefaults) {
    builtInDefaults = newBuiltInDefaults;
    TakeOptions(arguments);
    MoveStandardFolders();
    LoadDefaultsFile();
    LoadUserFile(applicationName);

    String traceName;
    if (GetString("TraceName", traceName))
        TraceHook::Instance().SetTraceName(traceName);
    if (GetBoolOr("VerboseTrace", false))
        TraceHook::Instance().SetFlag(TraceHook::Verbose);
}

void Preferences::TakeOptions(BasicArray<String>& arguments) {
    BasicArray<String> others;
    for (unsigned i = 0; i < arguments.Size(); ++i) {
        if (!arguments[i].StartsWithDash()) {
            others.PushBack(arguments[i]);
            continue;
        }
        String& value = options[arguments[i].Substring(1)];
        ++i;
        value = i < arguments.Size() ? arguments[i] : String();
    }
    arguments = std::move(others);
}

void Preferences::MoveStandardFolders() {
    using enum StandardDirectoryKind;
    static constexpr struct {
        const char* key;
        StandardDirectoryKind kind;
    } folders[] = {
        {"appDirectory", App},
        {"tempDirectory", Temp},
        {"appDataDirectory", AppData},
        {"documentDirectory", Documents},
        {"favoriteDirectory", Favorites},
        {"pictureDirectory", Pictures},
        {"musicDirectory", Music},
        {"movieDirectory", Video},
        {"resourceDirectory", Resource},
        {"assetsDirectory", Assets},
    };
    for (const auto& folder : folders) {
        String native;
        if (!GetString(folder.key, native))
            continue;
        if (const RefPointer<Directory> directory = OpenNativeDirectory(native))
            SetStandardDirectory(folder.kind, directory);
        else
            ReportError(0, String("Preferences could not open ") + folder.key + " with path: " + native);
    }
}

void Preferences::LoadDefaultsFile() {
    const auto folder = GetStandardDirectory(StandardDirectoryKind::Resource);
    // It may be missing.
    if (folder)
        std::ignore = defaultsFile.Load(Path(FileName, folder.Get()));
}

void Preferences::LoadUserFile(const String& applicationName) {
    RefPointer<Directory> folder = GetStandardDirectory(StandardDirectoryKind::AppData);
    for (const String& name : {String("PLOQ Company"), applicationName})
        if (folder)
            folder = folder->OpenDirectory(name, IfMissing::Create);
    if (!folder)
        return;
    const Path path(FileName, folder.Get());
    // What is there but can't be read must not be written over.
    if (userFile.Load(path) || !path.Exists())
        userPath = path;
}

bool Preferences::GetString(const String& key, String& value) const {
    const auto find = [&](const Values& values) {
        const auto place = values.find(key);
        value = place == values.end() ? String() : place->second;
        return place != values.end();
    };
    return find(options) || userFile.GetValue(Root, key, value) || defaultsFile.GetValue(Root, key, value) ||
           find(builtInDefaults);
}

// Reads the setting as a value of another type; leaves `value` alone when it can't.
template <class Value> static bool Get(const Preferences& preferences, const String& key, Value& value) {
    String text;
    Value read = Value();
    if (!preferences.GetString(key, text) || !ParseValue(text, read))
        return false;
    value = read;
    return true;
}

bool Preferences::GetBool(const String& key, bool& value) const {
    return Get(*this, key, value);
}

bool Preferences::GetInt(const String& key, std::uint32_t& value) const {
    return Get(*this, key, value);
}

bool Preferences::GetFloat(const String& key, float& value) const {
    return Get(*this, key, value);
}

bool Preferences::GetVector2(const String& key, Vector2& value) const {
    return Get(*this, key, value);
}

bool Preferences::GetUuid(const String& key, Uuid& value) const {
    value = Uuid();
    return Get(*this, key, value);
}

bool Preferences::GetBoolOr(const String& key, bool otherwise) const {
    GetBool(key, otherwise);
    return otherwise;
}

void Preferences::SetString(const String& key, const String& value) {
    isSaved = false;
    userFile.SetValue(Root, key, value);
    Notify(&PreferencesObserver::OnPreferenceChanged, key);
}

void Preferences::SetBool(const String& key, bool value) {
    SetString(key, ToText(value));
}

void Preferences::SetUInt(const String& key, std::uint32_t value) {
    SetString(key, ToText(value));
}

void Preferences::SetFloat(const String& key, float value) {
    SetString(key, ToText(value));
}

void Preferences::SetRect(const String& key, const Rect& value) {
    SetString(key, ToText(value));
}

void Preferences::Remove(const String& key) {
    isSaved = false;
    if (Config::Section* section = userFile.FindSection(Root))
        section->RemoveKey(key);
    Notify(&PreferencesObserver::OnPreferenceChanged, key);
}

bool Preferences::Save() {
    isSaved = !userPath.IsEmpty() && userFile.Save(userPath);
    return isSaved;
}

void Preferences::GetAll(Values& values) const {
    ListKeyEnumerator list;
    for (const auto& [key, value] : builtInDefaults)
        list.OnKey(key, value);
    for (const Config* file : {&defaultsFile, &userFile})
        if (const Config::Section* section = file->FindSection(Root))
            section->Enumerate(list);
    for (const auto& [key, value] : options)
        list.OnKey(key, value);
    values = std::move(list.values);
}

void Preferences::Dump(String& text) const {
    Values values;
    GetAll(values);
    for (const auto& [key, value] : values)
        text += key + " = " + value + "\n";
}
}
