# Builds the folder "Assets" beside the program, from which it reads everything that it is given: what lies in
# Content/Assets, with the shaders joined to whole files.
set(assetSource ${CMAKE_SOURCE_DIR}/Content/Assets)
set(assetTarget ${CMAKE_BINARY_DIR}/Assets)
set(joinShader ${CMAKE_SOURCE_DIR}/cmake/JoinShader.cmake)
file(GLOB_RECURSE assetFiles CONFIGURE_DEPENDS RELATIVE ${assetSource} ${assetSource}/*)
set(shaderParts ${assetFiles})
list(FILTER shaderParts INCLUDE REGEX "\\.glsl$")
list(REMOVE_ITEM assetFiles ${shaderParts})
list(TRANSFORM shaderParts PREPEND ${assetSource}/)

foreach(file ${assetFiles})
    set(from ${assetSource}/${file})
    set(to ${assetTarget}/${file})
    if(file MATCHES "\\.(vert|frag)$")
        add_custom_command(OUTPUT ${to} DEPENDS ${from} ${shaderParts} ${joinShader} VERBATIM
            COMMAND ${CMAKE_COMMAND} -DSHADERS=${assetSource}/Shaders -DFROM=${from} -DTO=${to} -P ${joinShader})
    else()
        add_custom_command(OUTPUT ${to} DEPENDS ${from} VERBATIM COMMAND ${CMAKE_COMMAND} -E copy ${from} ${to})
    endif()
    list(APPEND builtAssets ${to})
endforeach()
add_custom_target(Assets ALL DEPENDS ${builtAssets})
