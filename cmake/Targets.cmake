# The kinds of target that the project has.

include(GoogleTest)

# A layer: one static library whose folder is its include root. Its folders add their files with target_sources().
function(vesk_add_layer name)
    add_library(${name} STATIC ${ARGN})
    target_include_directories(${name} PUBLIC ${CMAKE_CURRENT_SOURCE_DIR})
    target_compile_options(${name} PRIVATE ${VESK_WARNINGS})
endfunction()

# What users start, and what lies beside it. The target `programs` builds all of them.
add_custom_target(programs)

# vesk_add_program(<name> LINK <libraries> SOURCES <files>): an executable in bin/.
function(vesk_add_program name)
    cmake_parse_arguments(ARG "" "" "LINK;SOURCES" ${ARGN})
    add_executable(${name} ${ARG_SOURCES})
    target_link_libraries(${name} PRIVATE ${ARG_LINK})
    target_compile_options(${name} PRIVATE ${VESK_WARNINGS})
endfunction()

# vesk_add_tool(<name> LINK <libraries> SOURCES <files>): one of the `programs`.
function(vesk_add_tool name)
    vesk_add_program(${name} ${ARGN})
    add_dependencies(programs ${name})
endfunction()

# vesk_add_tests(<label> LINK <libraries> SOURCES <files>): adds to the program <label>_tests, whose tests CTest runs
# under that label, each in a process of its own.
function(vesk_add_tests label)
    cmake_parse_arguments(ARG "" "" "LINK;SOURCES" ${ARGN})
    set(target ${label}_tests)
    if(NOT TARGET ${target})
        vesk_add_program(${target} LINK test_main)
        # Optimising the tests' own code takes longer than running it.
        target_compile_options(${target} PRIVATE -O0)
        gtest_discover_tests(${target} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
            PROPERTIES LABELS ${label} TIMEOUT 600)
    endif()
    target_sources(${target} PRIVATE ${ARG_SOURCES})
    target_link_libraries(${target} PRIVATE ${ARG_LINK})
endfunction()

# vesk_add_benchmarks(<label> LINK <libraries> SOURCES <files>): adds to the program <label>_bench. The target `bench`
# builds all of them.
add_custom_target(bench)
function(vesk_add_benchmarks label)
    cmake_parse_arguments(ARG "" "" "LINK;SOURCES" ${ARGN})
    set(target ${label}_bench)
    if(NOT TARGET ${target})
        vesk_add_program(${target} LINK bench_main)
        add_dependencies(bench ${target})
    endif()
    target_sources(${target} PRIVATE ${ARG_SOURCES})
    target_link_libraries(${target} PRIVATE ${ARG_LINK})
endfunction()
