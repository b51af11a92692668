// PackTexts OUT.loc TEXTS.txt... [--like ENGLISH.txt...]
//
// Builds the file from which the program reads its texts in one language, out of the lists in Content/Texts. See the
// README.md there for the form of a list. Every key of the lists behind "--like" must be there.
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <string>

namespace {
struct Problem {
    std::string place, text;
};

std::string Trimmed(const std::string& text) {
    const char* const blanks = " \t\r";
    const std::size_t first = text.find_first_not_of(blanks);
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// "\n" stands for a new line, "\\" for a "\".
std::string Unescaped(const std::string& text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i)
        if (text[i] == '\\' && i + 1 < text.size())
            result += text[++i] == 'n' ? '\n' : text[i];
        else
            result += text[i];
    return result;
}

// The packed texts of one language: the version 2, then keys and values, each ended by a 0.
class Texts {
public:
    void AddList(const std::string& path) {
        std::ifstream list(path);
        if (!list)
            throw Problem{path, "can't be read"};
        std::string line;
        for (int number = 1; std::getline(list, line); ++number) {
            line = Trimmed(line);
            if (!line.empty() && line[0] != '#')
                AddLine(path + ":" + std::to_string(number), line);
        }
    }
    void RequireKeysOf(const Texts& other, const std::string& place) const {
        std::string missing;
        for (const auto& [key, entry] : other.entries)
            if (!entries.contains(key))
                missing += "\n  " + entry.key + " (" + entry.place + ")";
        if (!missing.empty())
            throw Problem{place, "texts are missing:" + missing};
    }
    void Write(const std::string& path) const {
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        std::ofstream file(path, std::ios::binary);
        // The reader takes no key from the last three bytes.
        file << packed << std::string(3, '\0');
        file.close();
        if (!file)
            throw Problem{path, "can't be written"};
    }

private:
    void AddLine(const std::string& place, const std::string& line) {
        const std::size_t equals = line.find('=');
        const std::string key = Trimmed(line.substr(0, equals));
        const std::string value = equals == std::string::npos ? "" : Unescaped(Trimmed(line.substr(equals + 1)));
        if (key.empty() || value.empty())
            throw Problem{place, "a line must have the form KEY = text"};
        std::string lowerKey;
        for (const char character : key) {
            if (static_cast<unsigned char>(character) >= 0x80)
                throw Problem{place, "a key must be ASCII"};
            lowerKey += character >= 'A' && character <= 'Z' ? static_cast<char>(character + 32) : character;
        }
        const auto [first, isNew] = entries.try_emplace(lowerKey, Entry{key, place});
        if (!isNew)
            throw Problem{place, key + " is there already, at " + first->second.place};
        packed += key + '\0' + value + '\0';
    }

    std::string packed = std::string("2") + '\0';
    struct Entry {
        std::string key, place;
    };
    // By their keys in lower case: letter case makes no difference between them.
    std::map<std::string, Entry> entries;
};
}

int main(int count, char** arguments) {
    if (count < 2) {
        std::cerr << "PackTexts OUT.loc TEXTS.txt... [--like ENGLISH.txt...]\n";
        return 2;
    }
    try {
        Texts texts, english;
        Texts* filled = &texts;
        for (int i = 2; i < count; ++i)
            if (arguments[i] == std::string("--like"))
                filled = &english;
            else
                filled->AddList(arguments[i]);
        texts.RequireKeysOf(english, arguments[1]);
        texts.Write(arguments[1]);
    } catch (const Problem& problem) {
        std::cerr << problem.place << ": " << problem.text << '\n';
        return 1;
    }
}
