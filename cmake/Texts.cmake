# Builds Assets/LANGUAGE/localizedStrings.loc beside the program from the lists in Content/Texts/LANGUAGE.
add_executable(PackTexts Tools/PackTexts/PackTexts.cpp)
set_target_properties(PackTexts PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/Tools)

add_custom_target(Texts ALL)
file(GLOB languages CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/Content/Texts ${CMAKE_SOURCE_DIR}/Content/Texts/*)
file(GLOB englishLists CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Content/Texts/en/*.txt)
foreach(language ${languages})
    file(GLOB lists CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Content/Texts/${language}/*.txt)
    if(lists)
        set(packed ${CMAKE_BINARY_DIR}/Assets/${language}/localizedStrings.loc)
        add_custom_command(OUTPUT ${packed} COMMAND PackTexts ${packed} ${lists} --like ${englishLists}
            DEPENDS PackTexts ${lists} ${englishLists}
            COMMENT "Packing the texts of \"${language}\"" VERBATIM)
        add_custom_target(Texts_${language} DEPENDS ${packed})
        add_dependencies(Texts Texts_${language})

        list(APPEND offeredLanguages ${language})
        foreach(list ${lists})
            file(STRINGS ${list} nameLine ENCODING UTF-8 REGEX "^LanguageName *=")
            if(nameLine)
                string(REPLACE LanguageName ${language} nameLine "${nameLine}")
                string(APPEND languageNames "${nameLine}\n")
                set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${list})
            endif()
        endforeach()
    endif()
endforeach()

# Assets/Languages.loc lists them for the preferences, each with the name that its text "LanguageName" gives it.
list(JOIN offeredLanguages "," offeredLanguages)
set(languageList ${CMAKE_BINARY_DIR}/Languages.txt)
file(GENERATE OUTPUT ${languageList} CONTENT "Languages = ${offeredLanguages}\n${languageNames}")
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/Assets/Languages.loc DEPENDS PackTexts ${languageList} VERBATIM
    COMMAND PackTexts ${CMAKE_BINARY_DIR}/Assets/Languages.loc ${languageList})
add_custom_target(LanguageList DEPENDS ${CMAKE_BINARY_DIR}/Assets/Languages.loc)
add_dependencies(Texts LanguageList)
