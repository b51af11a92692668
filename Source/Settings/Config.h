#pragma once
#include "Foundation/Containers.h"
#include "Foundation/String.h"
#include "Storage/File.h"
#include "Storage/Path.h"

namespace PLOQ {
// An INI file in memory: sections of keys with values, in their order in the file. Sections and keys are found in any
// letter case and keep the one in which they came.
//
//     ; a comment
//     language=en
//     [Window]
//     width=1024
//
// Keys in front of the first header belong to the root section, whose name is empty. A text with characters beyond
// ASCII is written as UTF-16.
class Config {
public:
    // Visits keys. Answer true to go on.
    class KeyEnumerator {
    public:
        virtual ~KeyEnumerator() = default;
        virtual bool OnKey(const String& name, const String& value) = 0;
    };

    struct Key {
        String name, value;
    };

    class Section {
    public:
        explicit Section(const String& newName) : name(newName) {}

        const String& GetName() const { return name; }
        // The first one of that name, or null.
        Key* FindKey(const String& keyName);
        const Key* FindKey(const String& keyName) const { return const_cast<Section*>(this)->FindKey(keyName); }
        // At the end. Null when the name is empty.
        Key* AddKey(const String& keyName, const String& value);
        bool RemoveKey(const String& keyName);
        void Enumerate(KeyEnumerator& enumerator) const;

    private:
        friend class Config;
        String name;
        BasicList<Key> keys;
    };

    // Whether the file stays open, for us alone, until Clear. Every Save goes into it meanwhile, and Load fails.
    enum class AfterUse { Close, KeepOpen };

    Config() = default;
    Config(const Config&) = delete;
    Config& operator=(const Config&) = delete;
    virtual ~Config() = default;

    // Replaces everything. False, with nothing left, when there is no such file or it can't be read.
    [[nodiscard]] virtual bool Load(const Path& newPath, AfterUse afterUse = AfterUse::Close);
    // Unless the file is open already, the old one stays whole when anything fails.
    [[nodiscard]] virtual bool Save(const Path& newPath, AfterUse afterUse = AfterUse::Close);
    void Clear();
    // Of the file that was loaded or saved last.
    const Path& GetPath() const { return path; }

    // Null when there is none.
    Section* FindSection(const String& name);
    const Section* FindSection(const String& name) const { return const_cast<Config*>(this)->FindSection(name); }
    // Null when there is one already.
    Section* AddSection(const String& name);
    // False, and `value` empty, when there is none.
    bool GetValue(const String& section, const String& key, String& value) const;
    // Adds what is missing. False when the key has no name.
    bool SetValue(const String& section, const String& key, const String& value);

private:
    void Parse(const String& text);
    String Write() const;

    BasicList<Section> sections;
    Path path;
    RefPointer<File> heldFile;
};

// Collects keys in any letter case; of equal ones the last.
class ListKeyEnumerator : public Config::KeyEnumerator {
public:
    bool OnKey(const String& name, const String& value) override {
        values[name] = value;
        return true;
    }

    BasicMap<String, String, StringCaseInsensitiveLess<String>> values;
};
}
