# cmake -DFROM=atlas.svg -DTO=atlas.png -DICONS=folder -DRSVG=rsvg-convert [-DPICTURE=drawing.svg] -P DrawPicture.cmake
#
# Fills each empty <symbol id="icon-NAME"/> with the drawing ICONS/NAME.svg, and <symbol id="picture"/> with PICTURE,
# then draws the whole.
file(READ ${FROM} atlas)

function(fill id file)
    file(READ ${file} drawing)
    string(REGEX REPLACE ".*</title>(.*)</svg>.*" "\\1" drawing "${drawing}")
    string(REGEX MATCH "(<symbol[^>]* id=\"${id}\"[^>]*)/>" empty "${atlas}")
    string(REPLACE "${empty}" "${CMAKE_MATCH_1}>${drawing}</symbol>" atlas "${atlas}")
    set(atlas "${atlas}" PARENT_SCOPE)
endfunction()

string(REGEX MATCHALL "id=\"icon-[A-Za-z0-9]+\"" icons "${atlas}")
list(TRANSFORM icons REPLACE "id=\"icon-(.*)\"" "\\1")
foreach(icon ${icons})
    fill(icon-${icon} ${ICONS}/${icon}.svg)
endforeach()
if(PICTURE)
    fill(picture ${PICTURE})
endif()

file(WRITE ${TO}.svg "${atlas}")
execute_process(COMMAND ${RSVG} ${TO}.svg -o ${TO} COMMAND_ERROR_IS_FATAL ANY)
file(REMOVE ${TO}.svg)
