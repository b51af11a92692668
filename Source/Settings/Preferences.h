#pragma once
#include "Foundation/Notifier.h"
#include "Foundation/Rect.h"
#include "Foundation/Uuid.h"
#include "Settings/Config.h"

namespace PLOQ {
class Preferences;

// Hears of every change of a setting, on the thread that makes it.
class PreferencesObserver : public Observer<Preferences, PreferencesObserver> {
public:
    virtual void OnPreferenceChanged(const String&) {}
};

// The program's settings: texts by name, in any letter case. A value is looked for in four places, of which the first
// one that has it counts: the command line, the user's file, the file of defaults beside the program, and the defaults
// that the program brings along. Changes go to the user's file.
//
//     if (Preferences::Instance()->GetBoolOr("PlaySound", true))
//         ...
//
// The main thread changes settings, before or between the work of other threads that read them: there is no lock.
class Preferences : public Notifier<PreferencesObserver> {
public:
    using Values = BasicMap<String, String, StringCaseInsensitiveLess<String>>;

    static RefPointer<Preferences> Instance();

    Preferences() = default;
    // Saves what has changed since the last Save.
    ~Preferences() override;

    // Once, when the program starts. Takes the options out of the arguments: each "-name" with the argument behind it.
    // Settings such as "assetsDirectory" move the standard folders, but only from the command line or the built-in
    // defaults.
    void Init(const String& applicationName, BasicArray<String>& arguments, const Values& newBuiltInDefaults);

    // These answer false when there is no such setting or its text is no such value. `value` is then empty or nil for a
    // String or Uuid, and otherwise as it was.
    bool GetString(const String& key, String& value) const;
    bool GetBool(const String& key, bool& value) const;
    bool GetInt(const String& key, std::uint32_t& value) const;
    bool GetFloat(const String& key, float& value) const;
    bool GetVector2(const String& key, Vector2& value) const;
    bool GetUuid(const String& key, Uuid& value) const;
    bool GetBoolOr(const String& key, bool otherwise) const;

    // These tell the observers, also when a value from the command line still stands above the new one.
    void SetString(const String& key, const String& value);
    void SetBool(const String& key, bool value);
    void SetUInt(const String& key, std::uint32_t value);
    void SetFloat(const String& key, float value);
    void SetRect(const String& key, const Rect& value);
    // Back to the default.
    void Remove(const String& key);

    // Writes the user's file. False when that fails, and before Init.
    bool Save();

    // Every setting with the value that counts.
    void GetAll(Values& values) const;
    // Appends them as lines of "key = value".
    void Dump(String& text) const;

private:
    void TakeOptions(BasicArray<String>& arguments);
    void MoveStandardFolders();
    void LoadDefaultsFile();
    void LoadUserFile(const String& applicationName);

    Values options;
    Config defaultsFile;
    Config userFile;
    Values builtInDefaults;
    // Empty before Init, and when there is no place for the file.
    Path userPath;
    bool isSaved = false;
};
}
