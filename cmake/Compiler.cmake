# Settings that hold for every target, ours and JUCE's.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)

# Every layer ends up in the plug-in's shared library, which shows a host nothing but its entry points.
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_C_VISIBILITY_PRESET hidden)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)

# What strangers write is read in the host's process: samples, pictures, scripts, projects. The checks of the library's
# functions need an optimised build.
add_compile_options(-fstack-protector-strong $<$<CONFIG:Release>:-D_FORTIFY_SOURCE=2>)
add_link_options(LINKER:-z,relro,-z,now)

# Reports name the source file relative to the project. The debugger still gets the whole path.
add_compile_options(-fmacro-prefix-map=${PROJECT_SOURCE_DIR}/=)

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_C_COMPILER_LAUNCHER ${CCACHE})
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()

# Make-style lists of what was linked split names at their blanks, and "VESK Player" has one: all would link each time.
set(CMAKE_LINK_DEPENDS_USE_LINKER OFF)

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

set(VESK_SANITIZERS "" CACHE STRING "What -fsanitize= is given, such as address,undefined or thread")
if(VESK_SANITIZERS)
    add_compile_options(-fsanitize=${VESK_SANITIZERS} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${VESK_SANITIZERS})
endif()

set(VESK_WARNINGS -Wall -Wextra -Wpedantic -Wshadow=local -Wnon-virtual-dtor -Woverloaded-virtual -Werror
    # Designated initialisers leave out members on purpose.
    -Wno-missing-field-initializers
    # GCC 12 reports these inside the standard library's own strings and vectors once they are inlined.
    -Wno-restrict -Wno-stringop-overflow -Wno-stringop-overread -Wno-maybe-uninitialized
    # The thread sanitizer doesn't model the fences in Boost's headers, and says so.
    -Wno-tsan
    # GCC 13 and later take a reference into an argument for one into the temporary beside it.
    -Wno-dangling-reference)

option(VESK_JOIN_SOURCES "Compile the sources of a folder as one: quick for a whole build, slow after each change" OFF)
