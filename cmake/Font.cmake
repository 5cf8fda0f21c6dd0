# Creates the library `hind_font`, which contains the font Hind. tools/setup.sh downloads the files of the font once,
# and all CMake presets use them.

set(hind_folder ${PROJECT_SOURCE_DIR}/build/font/node_modules/@expo-google-fonts/hind)
set(hind_files "")
foreach(face 400Regular 700Bold 300Light)
    set(file ${hind_folder}/${face}/Hind_${face}.ttf)
    if(NOT EXISTS ${file})
        message(FATAL_ERROR "The font Hind is missing. To install it, run this in ${PROJECT_SOURCE_DIR}:\n"
            "  bash -c 'source tools/setup.sh && install_font'")
    endif()
    list(APPEND hind_files ${file})
endforeach()

juce_add_binary_data(hind_font SOURCES ${hind_files})
