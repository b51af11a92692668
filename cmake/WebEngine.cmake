# What shows web pages is a library of its own, which the program loads with the first page. Everything else builds and
# runs without it. It must not be linked with a room: it would get a second copy of all that there is one of.
find_package(Qt6 QUIET OPTIONAL_COMPONENTS WebEngineWidgets QuickWidgets)
if(TARGET Qt6::WebEngineWidgets)
    add_library(WebPageEngine MODULE Source/UI/WebEngine/EnginePage.cpp)
    set_target_properties(WebPageEngine PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR})
    target_include_directories(WebPageEngine PRIVATE Source)
    target_link_libraries(WebPageEngine PRIVATE Qt6::WebEngineWidgets Qt6::QuickWidgets)
    add_dependencies(UI WebPageEngine) # whatever may show a page finds it built
else()
    message(STATUS "Without qt6-webengine-dev no web pages will be shown.")
endif()
