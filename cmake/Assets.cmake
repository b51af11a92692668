# Builds the folder "Assets" beside the program, from which it reads everything that it is given: what lies in
# Content/Assets, with the shaders joined to whole files, the drawings of Content/Artwork as pictures, and those that
# Tools/PaintPictures paints.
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

find_program(RSVG rsvg-convert REQUIRED)
set(artwork ${CMAKE_SOURCE_DIR}/Content/Artwork)
set(drawPicture ${CMAKE_SOURCE_DIR}/cmake/DrawPicture.cmake)
file(GLOB icons CONFIGURE_DEPENDS ${artwork}/Icons/*.svg)
function(draw_picture name from picture)
    string(REGEX REPLACE "\\.svg$" ".png" to ${assetTarget}/${name})
    add_custom_command(OUTPUT ${to} DEPENDS ${from} ${picture} ${icons} ${drawPicture} VERBATIM
        COMMAND ${CMAKE_COMMAND} -DFROM=${from} -DTO=${to} -DICONS=${artwork}/Icons -DRSVG=${RSVG} -DPICTURE=${picture}
            -P ${drawPicture})
    set(builtAssets ${builtAssets} ${to} PARENT_SCOPE)
endfunction()
file(GLOB_RECURSE atlases CONFIGURE_DEPENDS RELATIVE ${artwork} ${artwork}/Graphics/*.svg)
foreach(atlas ${atlases})
    draw_picture(${atlas} ${artwork}/${atlas} "")
endforeach()
file(GLOB dividers CONFIGURE_DEPENDS RELATIVE ${artwork} ${artwork}/Dividers/*.svg)
foreach(divider ${dividers})
    draw_picture(Graphics/EditScreen/${divider} ${artwork}/DividerCard.svg ${artwork}/${divider})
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
