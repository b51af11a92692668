# What tests and measurements need beyond what `room` gives them, and the tests that belong to no room. The program
# builds without this file, so a library that only tests use is looked for here.
enable_testing()

add_library(SupportHeaders INTERFACE)
target_include_directories(SupportHeaders INTERFACE Tests)
target_compile_definitions(SupportHeaders INTERFACE BUILD_FOLDER="${CMAKE_BINARY_DIR}") # where the built content is
add_library(TestSupport INTERFACE)
target_sources(TestSupport INTERFACE Tests/Support/MainThread.cpp Tests/Support/LeaksOfLibraries.cpp)
target_link_libraries(TestSupport INTERFACE SupportHeaders GTest::gtest_main)
add_library(BenchSupport STATIC Bench/Support/Figure.cpp Bench/Support/Main.cpp)
target_include_directories(BenchSupport PUBLIC Bench)
target_link_libraries(BenchSupport PUBLIC SupportHeaders Foundation)
add_dependencies(BenchSupport BrickCatalogue)
# As objects, they take the place of the `main` in the libraries.
add_library(TestMainWithDisplay OBJECT Tests/Support/MainWithDisplay.cpp)
target_link_libraries(TestMainWithDisplay PUBLIC Platform GTest::gtest)
add_library(BenchMainWithDisplay OBJECT EXCLUDE_FROM_ALL Bench/Support/MainWithDisplay.cpp)
target_link_libraries(BenchMainWithDisplay PUBLIC Platform BenchSupport)

# They count requests for memory, or refuse some.
foreach(program ConnectivityTests ModelTests)
    target_sources(${program} PRIVATE Tests/Support/Allocations.cpp)
endforeach()
add_dependencies(SettingsTests Texts)
add_dependencies(PlatformTests Sounds)
add_dependencies(RenderBench BrickCatalogue)
add_dependencies(OpenGLRenderTests Assets BrickCatalogue)
add_dependencies(ModelTests BrickCatalogue)
add_dependencies(ModelBench SampleModels)
add_dependencies(ShellBench QMZ)

# Each test of the whole program needs a process and a display to itself: Tests/App/NAMETest.cpp makes NAMETests.
file(GLOB wholeProgramTests CONFIGURE_DEPENDS Tests/App/*Test.cpp)
foreach(file ${wholeProgramTests})
    string(REGEX REPLACE ".*/(.*)Test.cpp" "\\1" name ${file})
    test_program(${name} FILES ${file} USES ShellSupport DISPLAY)
    add_dependencies(${name}Tests QMZ)
endforeach()
pkg_check_modules(SESSIONS REQUIRED IMPORTED_TARGET sm ice)
target_link_libraries(EndingTests PRIVATE PkgConfig::SESSIONS)

file(GLOB workshopTests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Tests/Workshop/*.cpp)
add_executable(WorkshopTests ${workshopTests})
set_target_properties(WorkshopTests PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/Tests)
target_link_libraries(WorkshopTests PRIVATE Workshop Foundation TestSupport)
add_test(NAME Workshop COMMAND WorkshopTests --gtest_brief=1)

# Does what was built load, and does it fit together?
file(GLOB contentTests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Tests/Content/*.cpp)
add_executable(ContentTests ${contentTests})
set_target_properties(ContentTests PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/Tests)
target_link_libraries(ContentTests PRIVATE Model PhysicsKit TestSupport)
add_dependencies(ContentTests BrickCatalogue Texts SampleModels)
add_test(NAME Content COMMAND ContentTests --gtest_brief=1)

# A language that has only one of the English lists is refused, with the keys that it lacks.
set(english ${CMAKE_SOURCE_DIR}/Content/Texts/en)
add_test(NAME PackTexts COMMAND PackTexts ${CMAKE_BINARY_DIR}/Tests/Incomplete.loc ${english}/Menu.txt
    --like ${english}/Menu.txt ${english}/Materials.txt)
set_tests_properties(PackTexts PROPERTIES PASS_REGULAR_EXPRESSION "texts are missing:\n  Material1 ")

add_test(NAME Installing COMMAND ${CMAKE_SOURCE_DIR}/Tests/Script/InstallingTest.sh)
