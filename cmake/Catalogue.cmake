# Builds the folder "db", its archive "db.qar", the folder "Palettes" and the file "ldraw.xml" beside the program from the
# descriptions in Content.
file(GLOB workshopSources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Tools/Workshop/*.cpp)
add_library(Workshop STATIC ${workshopSources})
# Of Source it takes only tables: headers that include nothing.
target_include_directories(Workshop PUBLIC ${CMAKE_SOURCE_DIR}/Tools ${CMAKE_SOURCE_DIR}/Source)
target_link_libraries(Workshop PUBLIC PNG::PNG Threads::Threads)
# It runs in every build, so it is fast in every build.
target_compile_options(Workshop PRIVATE -O2)

foreach(tool BuildCatalogue DrawSheet)
    add_executable(${tool} Tools/${tool}/${tool}.cpp)
    set_target_properties(${tool} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/Tools)
    target_link_libraries(${tool} PRIVATE Workshop)
endforeach()

file(GLOB descriptions CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Content/*.txt ${CMAKE_SOURCE_DIR}/Content/Designs/*.txt)
set(catalogue ${CMAKE_BINARY_DIR}/ldraw.xml) # written last
add_custom_command(OUTPUT ${catalogue} COMMAND BuildCatalogue ${CMAKE_SOURCE_DIR}/Content ${CMAKE_BINARY_DIR}
    DEPENDS BuildCatalogue ${descriptions} COMMENT "Making the bricks" VERBATIM)
set(archive ${CMAKE_BINARY_DIR}/db.qar)
add_custom_command(OUTPUT ${archive} COMMAND PackQar ${CMAKE_BINARY_DIR}/db ${archive} DEPENDS PackQar ${catalogue}
    COMMENT "Packing the bricks" VERBATIM)
add_custom_target(BrickCatalogue ALL DEPENDS ${catalogue} ${archive})

# The sample models: one file for each description in Content/Models.
add_executable(BuildModels Tools/BuildModels/BuildModels.cpp Tools/BuildModels/ModelCheck.cpp)
set_target_properties(BuildModels PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/Tools)
target_link_libraries(BuildModels PRIVATE Workshop Model PhysicsKit)
file(GLOB modelDescriptions CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Content/Models/*.txt)
file(GLOB modelPictures CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Content/Models/*.png)
set(models ${modelDescriptions})
list(TRANSFORM models REPLACE ".*/(.*)\\.txt" "${CMAKE_BINARY_DIR}/Models/\\1.qbf")
add_custom_command(OUTPUT ${models} COMMAND BuildModels ${CMAKE_SOURCE_DIR}/Content ${CMAKE_BINARY_DIR}
    DEPENDS BuildModels ${catalogue} ${modelDescriptions} ${modelPictures} COMMENT "Building the sample models" VERBATIM)
add_custom_target(SampleModels ALL DEPENDS ${models})
