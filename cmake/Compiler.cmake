# Compiler settings for all targets, including JUCE.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)

# All layers are linked into the shared library of the plug-in. The host must only see the entry points of this library.
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_C_VISIBILITY_PRESET hidden)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)

# The player reads files from other people, such as samples, pictures, scripts and projects, and it does so in the
# process of the host. These options make it harder to attack the host with a damaged file. _FORTIFY_SOURCE only works
# in optimised builds.
add_compile_options(-fstack-protector-strong $<$<CONFIG:Release>:-D_FORTIFY_SOURCE=2>)
add_link_options(LINKER:-z,relro,-z,now)

# In error reports, the paths of source files are relative to the project. The debugger still gets the whole paths.
add_compile_options(-fmacro-prefix-map=${PROJECT_SOURCE_DIR}/=)

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_C_COMPILER_LAUNCHER ${CCACHE})
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()

# Don't let the linker write dependency files, because they can't contain names with blanks, such as "VESK Player".
# Otherwise, everything would be linked again in each build.
set(CMAKE_LINK_DEPENDS_USE_LINKER OFF)

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

set(VESK_SANITIZERS "" CACHE STRING "The sanitizers to use, for example \"address,undefined\" or \"thread\"")
if(VESK_SANITIZERS)
    add_compile_options(-fsanitize=${VESK_SANITIZERS} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${VESK_SANITIZERS})
endif()

set(VESK_WARNINGS -Wall -Wextra -Wpedantic -Wshadow=local -Wnon-virtual-dtor -Woverloaded-virtual -Werror
    # We often leave out members in designated initialisers.
    -Wno-missing-field-initializers
    # GCC 12 wrongly reports these warnings for inlined functions of the standard library.
    -Wno-restrict -Wno-stringop-overflow -Wno-stringop-overread -Wno-maybe-uninitialized
    # GCC warns that the thread sanitizer doesn't support the memory fences in Boost's headers.
    -Wno-tsan
    # GCC 13 and later wrongly think that a returned reference belongs to a temporary argument.
    -Wno-dangling-reference)

option(VESK_JOIN_SOURCES
    "Compile the source files of each folder together. The first build is faster, but later ones are slower." OFF)
