# Builds the folder "Assets" beside the program, from which it reads everything that it is given: what lies in
# Content/Assets, with the shaders joined to whole files, and the pictures that Tools/PaintPictures paints.
set(assetSource ${CMAKE_SOURCE_DIR}/Content/Assets)
set(assetTarget ${CMAKE_BINARY_DIR}/Assets)
set(joinShader ${CMAKE_SOURCE_DIR}/cmake/JoinShader.cmake)
file(GLOB_RECURSE assetFiles CONFIGURE_DEPENDS RELATIVE ${assetSource} ${assetSource}/*)
list(FILTER assetFiles EXCLUDE REGEX "README\\.md$")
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

file(GLOB paintSources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Tools/PaintPictures/*.cpp)
add_executable(PaintPictures ${paintSources})
set_target_properties(PaintPictures PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/Tools)
target_compile_options(PaintPictures PRIVATE -O2)
target_link_libraries(PaintPictures PRIVATE Workshop)
set(paintedPictures ${assetTarget}/Shaders/SSAOVectorTexture.png) # written last
add_custom_command(OUTPUT ${paintedPictures} COMMAND PaintPictures ${assetTarget} DEPENDS PaintPictures VERBATIM
    COMMENT "Painting the sky")

add_custom_target(Assets ALL DEPENDS ${builtAssets} ${paintedPictures})
