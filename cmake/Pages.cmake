# Copies the local pages to the folder "HTML" beside the program, where each language has a folder of its own.
file(GLOB_RECURSE pages CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/Content ${CMAKE_SOURCE_DIR}/Content/HTML/*)
foreach(page ${pages})
    add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/${page} DEPENDS ${CMAKE_SOURCE_DIR}/Content/${page} VERBATIM
        COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_SOURCE_DIR}/Content/${page} ${CMAKE_BINARY_DIR}/${page})
endforeach()
list(TRANSFORM pages PREPEND ${CMAKE_BINARY_DIR}/)
add_custom_target(Pages ALL DEPENDS ${pages})
