// BuildCatalogue CONTENT OUT
//
// Makes the brick database, the palettes and the LDraw names from the descriptions in Content.
#include "Workshop/Catalogue.h"
#include <iostream>

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "BuildCatalogue CONTENT OUT\n";
        return 2;
    }
    try {
        PLOQ::Workshop::Catalogue(arguments[1]).Write(arguments[2]);
    } catch (const std::exception& problem) {
        std::cerr << problem.what() << '\n';
        return 1;
    }
}
