#pragma once
#include "Workshop/Shapes.h"
#include <stdexcept>
#include <string>

namespace PLOQ::Workshop {
// Tells the file and line where a description is wrong.
struct DescriptionError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// One step of a description: its name, then words and numbers, then options such as r=0.2, then groups in parentheses.
class Step {
public:
    // `place` is told in errors.
    Step(std::string_view text, std::string newPlace);

    const std::string& Name() const { return name; }
    // The next plain word, number or place; an error when there is none.
    std::string Word();
    double Number();
    int Whole();
    Vec Place();
    // Whether plain words are left.
    bool HasMore() const { return next < words.size(); }
    // Whether the word stands anywhere behind; it is used up.
    bool Has(std::string_view word);
    double Option(std::string_view optionName, double otherwise);
    std::string Option(std::string_view optionName, const std::string& otherwise);
    // (0 0) (1.6 0 0.1) ...: the third number is the corner's radius.
    std::vector<Corner> Outline();
    // (0 0 0) (0 1 0 0.2) ...: the fourth number is the radius of the bend.
    std::vector<Bend> Path();
    const std::vector<std::vector<double>>& Groups() {
        usesGroups = true;
        return groups;
    }
    // The step behind the next words, for steps that do something to another step.
    Step Rest();
    // Carries it out with that work. A shape that can't be made is told with its place, and words that nobody asked for
    // are mistakes.
    template <class Work> void Do(Work work) {
        try {
            work(*this);
        } catch (const DescriptionError&) {
            throw;
        } catch (const std::exception& problem) {
            Fail(problem.what());
        }
        CheckAllUsed();
    }
    void CheckAllUsed() const;
    [[noreturn]] void Fail(const std::string& why) const;

private:
    std::string name, text, place;
    std::vector<std::string> words;
    std::vector<std::pair<std::string, std::string>> options;
    std::vector<std::vector<double>> groups;
    std::size_t next = 0;
    bool usesGroups = false;
};

// The lines of a text file of ours without comments ("#" to the end), each with its place for errors.
struct Line {
    std::string text, place;
    bool isIndented = false;
};
std::vector<Line> ReadLines(const std::string& path);
// Cuts at the separator and removes white space around the pieces; empty pieces vanish.
std::vector<std::string> SplitText(std::string_view text, char separator);
double ParseNumber(std::string_view text, const std::string& place);
}
