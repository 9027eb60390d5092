# The few kinds of target that the project has. Each takes the sources of the folder that declares it
# (and of the folders below it that have no CMakeLists.txt), unless SOURCES names them.

include(GoogleTest)

# The built tree, as the box sees it at /opt/velmo.
set(VELMO_TREE ${PROJECT_BINARY_DIR}/velmo)

# Enters each folder, or, where it has no CMakeLists.txt, the folders below it that have one.
function(velmo_add_folders)
    foreach(folder IN LISTS ARGN)
        cmake_path(ABSOLUTE_PATH folder)
        if(EXISTS ${folder}/CMakeLists.txt)
            add_subdirectory(${folder})
        elseif(IS_DIRECTORY ${folder})
            file(GLOB children CONFIGURE_DEPENDS ${folder}/*)
            file(GLOB watched CONFIGURE_DEPENDS ${folder}/*/CMakeLists.txt)
            velmo_add_folders(${children})
        endif()
    endforeach()
endfunction()

# A target that stands for all that the folders entered so far build.
function(velmo_collect_targets name)
    add_custom_target(${name})
    get_directory_property(folders SUBDIRECTORIES)
    while(folders)
        list(POP_FRONT folders folder)
        get_directory_property(below DIRECTORY ${folder} SUBDIRECTORIES)
        get_directory_property(targets DIRECTORY ${folder} BUILDSYSTEM_TARGETS)
        list(APPEND folders ${below})
        foreach(target IN LISTS targets)
            get_target_property(on_request ${target} EXCLUDE_FROM_ALL)
            if(NOT on_request)
                add_dependencies(${name} ${target})
            endif()
        endforeach()
    endwhile()
endfunction()

function(_velmo_folder_sources result)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp *.h)
    file(GLOB_RECURSE nested RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} */CMakeLists.txt)
    list(FILTER nested INCLUDE REGEX "/")
    foreach(list_file IN LISTS nested)
        cmake_path(GET list_file PARENT_PATH folder)
        list(FILTER sources EXCLUDE REGEX "^${folder}/")
    endforeach()
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

# What all kinds share: SOURCES or EXCEPT (files of the folder to leave out), USES (libraries that
# the headers need too), PRIVATE (libraries that only the sources need), QT (run moc).
function(_velmo_target name)
    cmake_parse_arguments(ARG "QT" "" "SOURCES;EXCEPT;USES;PRIVATE" ${ARGN})
    if(NOT ARG_SOURCES)
        _velmo_folder_sources(ARG_SOURCES)
        list(REMOVE_ITEM ARG_SOURCES ${ARG_EXCEPT} "")
    endif()
    target_sources(${name} PRIVATE ${ARG_SOURCES})
    target_include_directories(${name} PRIVATE ${CMAKE_CURRENT_SOURCE_DIR})
    target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE ${ARG_PRIVATE})
    set_target_properties(${name} PROPERTIES AUTOMOC ${ARG_QT})
    if(ARG_QT)
        # CMake runs moc again when a list file has changed, but not when a glob has found a new header.
        file(CONFIGURE OUTPUT ${name}_sources.cmake CONTENT "# ${ARG_SOURCES}\n")
        include(${CMAKE_CURRENT_BINARY_DIR}/${name}_sources.cmake)
    endif()

    # Log lines name their source file relative to the target's folder; ccache passes relative paths.
    file(RELATIVE_PATH relative ${PROJECT_BINARY_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    target_compile_options(${name} PRIVATE
        -fmacro-prefix-map=${CMAKE_CURRENT_SOURCE_DIR}/= -fmacro-prefix-map=${relative}/=)
endfunction()

# velmo_library(name [STATIC] [INTO folder] ...): a shared library in the tree's lib/.
# Its users see its include/ folder, or else its headers as <folder/header.h>.
function(velmo_library name)
    cmake_parse_arguments(ARG "STATIC" "INTO" "" ${ARGN})
    if(ARG_STATIC)
        add_library(${name} STATIC)
    else()
        add_library(${name} SHARED)
        if(NOT ARG_INTO)
            set(ARG_INTO lib)
        endif()
        set_target_properties(${name} PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${VELMO_TREE}/${ARG_INTO})
    endif()
    _velmo_target(${name} ${ARG_UNPARSED_ARGUMENTS})
    if(IS_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}/include)
        target_include_directories(${name} PUBLIC include)
    else()
        cmake_path(GET CMAKE_CURRENT_SOURCE_DIR PARENT_PATH parent)
        target_include_directories(${name} INTERFACE ${parent})
    endif()
endfunction()

# velmo_program(name [INTO folder] ...): a program at the top of the tree. The tree's top and its bin/
# are on the box's PATH.
function(velmo_program name)
    cmake_parse_arguments(ARG "" "INTO" "" ${ARGN})
    add_executable(${name})
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${VELMO_TREE}/${ARG_INTO})
    _velmo_target(${name} ${ARG_UNPARSED_ARGUMENTS})
endfunction()

# velmo_files(folder file...): copies files of the current folder into a folder of the tree.
function(velmo_files folder)
    foreach(file IN LISTS ARGN)
        configure_file(${file} ${VELMO_TREE}/${folder}/${file} COPYONLY)
    endforeach()
endfunction()

# velmo_test(name [ON_PC] [LONG] [BOX options of tools/box...] ...): a GoogleTest program, name_test.
# Each of its cases runs as a process of its own in a fresh box. ON_PC is for tests that start boxes
# themselves; LONG ones are only built, and started by hand.
function(velmo_test name)
    cmake_parse_arguments(ARG "ON_PC;LONG" "" "BOX;SOURCES;EXCEPT;USES" ${ARGN})
    set(target ${name}_test)
    add_executable(${target})
    if(QT IN_LIST ARG_UNPARSED_ARGUMENTS)
        set(moc QT)
    endif()
    _velmo_target(${target} ${moc} SOURCES ${ARG_SOURCES} EXCEPT ${ARG_EXCEPT} USES ${ARG_USES} testsupport)
    target_compile_options(${target} PRIVATE -O0)
    set_target_properties(${target} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${VELMO_TREE}/tests)
    if(ARG_LONG)
        return()
    endif()
    if(NOT ARG_ON_PC)
        set_target_properties(${target} PROPERTIES
            CROSSCOMPILING_EMULATOR "${PROJECT_SOURCE_DIR}/tools/box;--tree;${VELMO_TREE};${ARG_BOX};--")
    endif()
    gtest_discover_tests(${target} TEST_PREFIX "${name}." DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
        PROPERTIES TIMEOUT 600)
endfunction()

# velmo_benchmark(name ...): a Google Benchmark program, bench/name_bench in the tree.
function(velmo_benchmark name)
    velmo_program(${name}_bench INTO bench ${ARGN})
    target_link_libraries(${name}_bench PRIVATE benchmark::benchmark_main)
endfunction()

# velmo_fuzzer(name ...): a libFuzzer target, which tools/fuzz builds and runs. Other builds only compile it.
function(velmo_fuzzer name)
    if(VELMO_SANITIZER STREQUAL "fuzzer")
        velmo_program(${name}_fuzz INTO fuzz ${ARGN})
        target_link_options(${name}_fuzz PRIVATE -fsanitize=fuzzer)
    else()
        add_library(${name}_fuzz OBJECT)
        _velmo_target(${name}_fuzz ${ARGN})
    endif()
endfunction()
