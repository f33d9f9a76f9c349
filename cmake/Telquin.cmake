# How a folder of the house becomes a target.
#
#   telquin_library(name STATIC|SHARED ...)  an ordinary library
#   telquin_module(name PARTS part...)       a plug-in that the host loads, placed in <build>/modules or
#                                            in another FOLDER; its parts are OBJECT libraries, missing
#                                            ones are passed over
#   telquin_test(folder ...)                 the tests of tests/<folder>, labelled with its name
#   telquin_bench(name ...)                  one program of benchmarks
#
# All but modules take SOURCES (default: every .cpp, .h, .ui and .qrc of the folder and of those below
# it that have no CMakeLists.txt of their own), LINK, and WIDGETS for what draws.

function(telquin_add_folders)
    foreach(folder ${ARGN})
        if(EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/CMakeLists.txt)
            add_subdirectory(${folder})
        endif()
    endforeach()
endfunction()

# One precompiled header for what has no windows, one for what has.
function(telquin_precompiled name)
    set(source ${CMAKE_BINARY_DIR}/${name}.cpp)
    if(NOT EXISTS ${source})
        file(WRITE ${source} "")
    endif()
    add_library(${name} OBJECT ${source})
    set_target_properties(${name} PROPERTIES AUTOMOC OFF AUTOUIC OFF
        CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/precompile.sh)
    target_link_libraries(${name} PRIVATE ${ARGN})
    target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/${name}.h)
endfunction()

function(telquin_setup target)
    cmake_parse_arguments(ARG "WIDGETS" "" "SOURCES;LINK" ${ARGN})
    if(NOT ARG_SOURCES)
        file(GLOB_RECURSE ARG_SOURCES CONFIGURE_DEPENDS
            ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp ${CMAKE_CURRENT_SOURCE_DIR}/*.h
            ${CMAKE_CURRENT_SOURCE_DIR}/*.ui ${CMAKE_CURRENT_SOURCE_DIR}/*.qrc)
        file(GLOB_RECURSE projects ${CMAKE_CURRENT_SOURCE_DIR}/*/CMakeLists.txt)
        foreach(project ${projects})
            get_filename_component(folder ${project} DIRECTORY)
            list(FILTER ARG_SOURCES EXCLUDE REGEX "^${folder}/")
        endforeach()
    endif()
    target_sources(${target} PRIVATE ${ARG_SOURCES})
    set_target_properties(${target} PROPERTIES DEFINE_SYMBOL "")
    # Ninja does not see that a new header needs moc.
    if(NOT "${ARG_SOURCES}" STREQUAL "${SOURCES_OF_${target}}")
        file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
        set(SOURCES_OF_${target} "${ARG_SOURCES}" CACHE INTERNAL "")
    endif()
    # Nor that a form's header is made anew in the same run.
    foreach(form ${ARG_SOURCES})
        if(form MATCHES "\\.ui$")
            string(REGEX REPLACE "ui$" "cpp" source ${form})
            set_property(SOURCE ${source} APPEND PROPERTY OBJECT_DEPENDS ${form})
        endif()
    endforeach()
    target_link_libraries(${target} PUBLIC ${ARG_LINK})
    if(ARG_WIDGETS)
        target_link_libraries(${target} PUBLIC Qt6::Widgets Qt6::Svg)
        target_precompile_headers(${target} REUSE_FROM precompiled_widgets)
    else()
        target_link_libraries(${target} PUBLIC Qt6::Core)
        target_precompile_headers(${target} REUSE_FROM precompiled_core)
    endif()
endfunction()

function(telquin_library target kind)
    add_library(${target} ${kind})
    telquin_setup(${target} ${ARGN})
endfunction()

function(telquin_module target)
    cmake_parse_arguments(ARG "" "FOLDER" "PARTS" ${ARGN})
    if(NOT ARG_FOLDER)
        set(ARG_FOLDER modules)
    endif()
    foreach(part ${ARG_PARTS})
        if(TARGET ${part})
            list(APPEND parts ${part})
        endif()
    endforeach()
    if(NOT parts)
        return()
    endif()
    add_library(${target} MODULE)
    target_link_libraries(${target} PRIVATE ${parts} module_entry frame)
    set_target_properties(${target} PROPERTIES PREFIX "" LINKER_LANGUAGE CXX
        LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/${ARG_FOLDER})
    target_link_options(${target} PRIVATE -Wl,--no-undefined) # what is missing shows now, not when it is loaded
    set_property(GLOBAL APPEND PROPERTY TELQUIN_MODULES ${target})
endfunction()

function(telquin_test folder)
    set(target test_${folder})
    add_executable(${target})
    telquin_setup(${target} ${ARGN})
    target_link_libraries(${target} PRIVATE fixtures GTest::gtest GTest::gmock)
    set_target_properties(${target} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
    include(GoogleTest)
    gtest_discover_tests(${target} TEST_PREFIX ${folder}. DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
        PROPERTIES LABELS ${folder} ENVIRONMENT "QT_QPA_PLATFORM=offscreen")
endfunction()

function(telquin_bench name)
    set(target bench_${name})
    add_executable(${target})
    telquin_setup(${target} ${ARGN})
    target_link_libraries(${target} PRIVATE fixtures)
    set_target_properties(${target} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/benchmarks)
endfunction()
