/*
 * Both classes change the process's surroundings in the constructor and put them back in the
 * destructor: one makes a folder and deletes it with its contents, the other sets an environment
 * variable.
 */
#pragma once
#include <filesystem>
#include <stdlib.h>
#include <string>

namespace PLOQ {
// An empty folder of the test's own, which goes with it.
class TemporaryFolder {
public:
    TemporaryFolder() {
        std::string name = std::filesystem::temp_directory_path() / "QMZTest-XXXXXX";
        // mkdtemp writes the unique name over the six X's, so it needs a buffer that can be
        // changed.
        path = mkdtemp(name.data());
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder() { std::filesystem::remove_all(path); }

    const std::filesystem::path& GetPath() const { return path; }

private:
    std::filesystem::path path;
};

// Gives an environment variable another value while it lives.
class Environment {
public:
    Environment(const char* newName, const std::string& value) : name(newName) {
        if (const char* present = getenv(name))
            old = present;
        // Tells a variable that was absent from one that was empty; the destructor removes the
        // first and restores the second.
        wasSet = getenv(name);
        setenv(name, value.c_str(), true);
    }
    Environment(const Environment&) = delete;
    Environment& operator=(const Environment&) = delete;
    ~Environment() {
        if (wasSet)
            setenv(name, old.c_str(), true);
        else
            unsetenv(name);
    }

private:
    const char* name;
    bool wasSet;
    std::string old;
};
}
