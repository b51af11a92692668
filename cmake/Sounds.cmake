# Copies the sounds to the folder "Sound" beside the program.
file(GLOB sounds CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Content/Sound/*.mp3)
foreach(sound ${sounds})
    get_filename_component(name ${sound} NAME)
    set(copy ${CMAKE_BINARY_DIR}/Sound/${name})
    add_custom_command(OUTPUT ${copy} DEPENDS ${sound} VERBATIM COMMAND ${CMAKE_COMMAND} -E copy ${sound} ${copy})
    list(APPEND soundCopies ${copy})
endforeach()
add_custom_target(Sounds ALL DEPENDS ${soundCopies})
