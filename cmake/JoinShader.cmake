# cmake -DSHADERS=folder -DFROM=file -DTO=file -P JoinShader.cmake
#
# Copies the source of a shader and puts what it includes in its place: GLSL itself knows no #include. Names are
# relative to the folder of all shaders.
file(READ ${FROM} text)
while(text MATCHES "#include \"([^\"]+)\"")
    set(line "${CMAKE_MATCH_0}")
    file(READ ${SHADERS}/${CMAKE_MATCH_1} part)
    string(REPLACE "${line}" "${part}" text "${text}")
endwhile()
file(WRITE ${TO} "${text}")
