/*
 * Cuts the text of a description into lines and steps and reads words, numbers and places from
 * them. ReadLines drops comments and empty lines and notes where each line stands; the constructor
 * of a step sorts its text into words, options and groups. The methods that read then use these
 * up: words by moving on or erasing, options by erasing, groups all at once. CheckAllUsed comes
 * last and makes an error of what is left, so a misspelt option isn't passed over in silence.
 */
#include "Workshop/Description.h"
#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>

namespace PLOQ::Workshop {
double ParseNumber(std::string_view text, const std::string& place) {
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be used up, so "12mm" fails, and so do an empty text and a number too
    // large for a double.
    if (error != std::errc() || end != text.data() + text.size())
        throw DescriptionError(place + ": \"" + std::string(text) + "\" is not a number");
    return value;
}

std::vector<std::string> SplitText(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    while (!text.empty()) {
        std::string_view piece = text.substr(0, text.find(separator));
        // The last piece has no separator behind it, so one more than its length would go past the
        // end. Pieces stay valid, as they point into the same characters.
        text.remove_prefix(std::min(text.size(), piece.size() + 1));
        while (!piece.empty() && std::isspace(static_cast<unsigned char>(piece.front())))
            piece.remove_prefix(1);
        while (!piece.empty() && std::isspace(static_cast<unsigned char>(piece.back())))
            piece.remove_suffix(1);
        if (!piece.empty())
            pieces.emplace_back(piece);
    }
    return pieces;
}

std::vector<Line> ReadLines(const std::string& path) {
    std::ifstream file(path);
    if (!file)
        throw DescriptionError("cannot read " + path);
    std::vector<Line> lines;
    int number = 0;
    for (std::string text; std::getline(file, text);) {
        ++number;
        // Looked at before trimming, which removes the white space at the front.
        const bool isIndented = !text.empty() && std::isspace(static_cast<unsigned char>(text[0]));
        // There is no line break left in the text, so this split just trims it. Empty lines and
        // mere comments give no piece and are skipped, but have been counted.
        const std::vector<std::string> trimmed = SplitText(text.substr(0, text.find('#')), '\n');
        if (!trimmed.empty())
            lines.push_back({trimmed[0], std::filesystem::path(path).filename().string() + ":" + std::to_string(number),
                             isIndented});
    }
    return lines;
}

Step::Step(std::string_view newText, std::string newPlace) : text(newText), place(std::move(newPlace)) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Groups are taken out first, because they contain blanks that would tear them apart when
        // the words are split.
        if (text[i] != '(') {
            plain += text[i];
            continue;
        }
        const std::size_t end = text.find(')', i);
        if (end == std::string::npos)
            Fail("a parenthesis is not closed");
        groups.emplace_back();
        for (const std::string& number : SplitText(std::string_view(text).substr(i + 1, end - i - 1), ' '))
            groups.back().push_back(ParseNumber(number, place));
        i = end;
    }
    // Options may stand between the words without disturbing their order: "pin 1 r=0.2 5" gives
    // the words pin, 1 and 5 and the option r.
    for (const std::string& word : SplitText(plain, ' ')) {
        const std::size_t equals = word.find('=');
        if (equals == std::string::npos)
            words.push_back(word);
        else
            options.emplace_back(word.substr(0, equals), word.substr(equals + 1));
    }
    if (words.empty())
        Fail("the name of a step is missing");
    name = words[0];
    next = 1;
}

void Step::Fail(const std::string& why) const {
    throw DescriptionError(place + ": " + text + ": " + why);
}

std::string Step::Word() {
    if (next == words.size())
        Fail("something is missing at the end");
    return words[next++];
}

double Step::Number() {
    return ParseNumber(Word(), place);
}

int Step::Whole() {
    const double value = Number();
    // The limit keeps the value in the range of an int, where the conversion is defined. An
    // infinite number fails here as well.
    if (value != std::floor(value) || std::abs(value) > 1e8)
        Fail("a whole number is needed");
    return static_cast<int>(value);
}

Vec Step::Place() {
    const double x = Number(), y = Number(), z = Number();
    return {x, y, z};
}

bool Step::Has(std::string_view word) {
    // Starts at the next unread word, so used ones are not found again, and erasing behind `next`
    // leaves it valid. One occurrence goes at a time; a second is left for CheckAllUsed.
    const auto found = std::find(words.begin() + static_cast<std::ptrdiff_t>(next), words.end(), word);
    if (found == words.end())
        return false;
    words.erase(found);
    return true;
}

std::string Step::Option(std::string_view optionName, const std::string& otherwise) {
    const auto found =
        std::find_if(options.begin(), options.end(), [&](const auto& o) { return o.first == optionName; });
    if (found == options.end())
        return otherwise;
    // Copied, because erasing destroys the entry that `found` points to.
    const std::string value = found->second;
    options.erase(found);
    return value;
}

double Step::Option(std::string_view optionName, double otherwise) {
    // The std::string picks the overload for text, which also removes the option.
    const std::string value = Option(optionName, std::string());
    return value.empty() ? otherwise : ParseNumber(value, place);
}

std::vector<Corner> Step::Outline() {
    std::vector<Corner> corners;
    for (const std::vector<double>& group : Groups()) {
        if (group.size() != 2 && group.size() != 3)
            Fail("a corner is (x y) or (x y radius)");
        corners.push_back({group[0], group[1], group.size() == 3 ? group[2] : 0});
    }
    return corners;
}

std::vector<Bend> Step::Path() {
    std::vector<Bend> path;
    for (const std::vector<double>& group : Groups()) {
        if (group.size() != 3 && group.size() != 4)
            Fail("a bend is (x y z) or (x y z radius)");
        const Vec corner{group[0], group[1], group[2]};
        path.push_back({corner, group.size() == 4 ? group[3] : 0});
    }
    if (path.size() < 2)
        Fail("a path needs two places");
    return path;
}

// Hands the unread part of the text to a new step. This works while words were read one after
// another from the front, with no options or groups between them: after two words of "turn 90 box
// 1 2", the new step is "box 1 2".
Step Step::Rest() {
    // The words used so far stand in front of it in the text.
    std::size_t at = 0;
    for (std::size_t i = 0; i < next; ++i) {
        at = text.find_first_not_of(' ', at);
        at = std::min(text.find(' ', at), text.size());
    }
    // All that is left belongs to the new step now. Without this, CheckAllUsed would complain here
    // about words that are the other's to use.
    next = words.size();
    options.clear();
    usesGroups = true;
    return {std::string_view(text).substr(at), place};
}

void Step::CheckAllUsed() const {
    if (next < words.size())
        Fail("\"" + words[next] + "\" is not expected here");
    if (!options.empty())
        Fail("there is no option \"" + options[0].first + "\" here");
    if (!groups.empty() && !usesGroups)
        Fail("no parentheses are expected here");
}
}
