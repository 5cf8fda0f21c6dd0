# Functions that create the targets of this project: layers, programs, tests and benchmarks.

include(GoogleTest)

# vesk_add_layer(<name> <files>): creates the static library of a layer. Its headers are included relative to the folder
# of the layer. Subfolders add their files with target_sources().
function(vesk_add_layer name)
    add_library(${name} STATIC ${ARGN})
    target_include_directories(${name} PUBLIC ${CMAKE_CURRENT_SOURCE_DIR})
    target_compile_options(${name} PRIVATE ${VESK_WARNINGS})
    if(VESK_JOIN_SOURCES)
        # Do this at the end of the configuration, when all source files are known.
        cmake_language(EVAL CODE
            "cmake_language(DEFER DIRECTORY [[${PROJECT_SOURCE_DIR}]] CALL vesk_join_sources ${name})")
    endif()
endfunction()

# Joins the source files of each folder, so that they are compiled together. Large folders are divided into several
# parts.
function(vesk_join_sources target)
    set(most_sources 14)
    get_target_property(base ${target} SOURCE_DIR)
    get_target_property(sources ${target} SOURCES)
    foreach(source IN LISTS sources)
        cmake_path(ABSOLUTE_PATH source BASE_DIRECTORY ${base})
        cmake_path(GET source PARENT_PATH folder)
        cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${base})
        string(MAKE_C_IDENTIFIER ${folder} group)
        list(APPEND members_${group} ${source})
        list(LENGTH members_${group} count)
        math(EXPR part "(${count} - 1) / ${most_sources} + 1")
        set_source_files_properties(${source} TARGET_DIRECTORY ${target} PROPERTIES UNITY_GROUP ${group}${part})
    endforeach()
    set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
    # GCC thinks that the joined source files are headers, and would warn about their unnamed namespaces.
    target_compile_options(${target} PRIVATE -Wno-subobject-linkage)
endfunction()

# vesk_compile_alone(<target> <files>): compiles these source files separately. Use this if their names, or those in
# their headers, conflict with names in other files.
function(vesk_compile_alone target)
    set_source_files_properties(${ARGN} TARGET_DIRECTORY ${target} PROPERTIES SKIP_UNITY_BUILD_INCLUSION ON)
endfunction()

# The target `programs` builds all programs except for tests and benchmarks.
add_custom_target(programs)

# vesk_add_program(<name> LINK <libraries> SOURCES <files>): creates a program in the folder bin/.
function(vesk_add_program name)
    cmake_parse_arguments(ARG "" "" "LINK;SOURCES" ${ARGN})
    add_executable(${name} ${ARG_SOURCES})
    target_link_libraries(${name} PRIVATE ${ARG_LINK})
    target_compile_options(${name} PRIVATE ${VESK_WARNINGS})
endfunction()

# vesk_add_tool(<name> LINK <libraries> SOURCES <files>): creates a program that the target `programs` builds.
function(vesk_add_tool name)
    vesk_add_program(${name} ${ARGN})
    add_dependencies(programs ${name})
endfunction()

# vesk_add_tests(<label> LINK <libraries> SOURCES <files>): adds tests to the program <label>_tests. CTest runs each
# test in a separate process. To run only the tests with this label, use `ctest -L <label>`.
function(vesk_add_tests label)
    cmake_parse_arguments(ARG "" "" "LINK;SOURCES" ${ARGN})
    set(target ${label}_tests)
    if(NOT TARGET ${target})
        vesk_add_program(${target} LINK test_main)
        # Don't optimise the code of the tests, because this would take longer than it saves.
        target_compile_options(${target} PRIVATE -O0 -U_FORTIFY_SOURCE)
        gtest_discover_tests(${target} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
            PROPERTIES LABELS ${label} TIMEOUT 600)
    endif()
    target_sources(${target} PRIVATE ${ARG_SOURCES})
    target_link_libraries(${target} PRIVATE ${ARG_LINK})
endfunction()

# vesk_add_benchmarks(<label> LINK <libraries> SOURCES <files>): adds benchmarks to the program <label>_bench. To build
# all benchmarks, build the target `bench`.
add_custom_target(bench)
function(vesk_add_benchmarks label)
    cmake_parse_arguments(ARG "" "" "LINK;SOURCES" ${ARGN})
    set(target ${label}_bench)
    if(NOT TARGET ${target})
        vesk_add_program(${target} LINK bench_main)
        set_target_properties(${target} PROPERTIES EXCLUDE_FROM_ALL ON)
        add_dependencies(bench ${target})
    endif()
    target_sources(${target} PRIVATE ${ARG_SOURCES})
    target_link_libraries(${target} PRIVATE ${ARG_LINK})
endfunction()
