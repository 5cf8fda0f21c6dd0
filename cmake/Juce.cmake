# JUCE's modules, compiled once into `juce_modules`. Its options are public, because the plug-in target compiles some
# modules again and must see the same ones.

find_package(JUCE 7.0.5 REQUIRED HINTS ${PROJECT_SOURCE_DIR}/build/juce/usr)
include(${CMAKE_CURRENT_LIST_DIR}/script-limits/ScriptLimits.cmake)

add_library(juce_modules STATIC)
target_link_libraries(juce_modules PRIVATE juce::juce_audio_utils juce::juce_dsp
    # Debian builds JUCE against these in place of its own copies.
    FLAC jpeg ogg png vorbis vorbisenc vorbisfile z)
target_compile_definitions(juce_modules
    PUBLIC
        JUCE_DISPLAY_SPLASH_SCREEN=0
        JUCE_JACK=1
        JUCE_MODAL_LOOPS_PERMITTED=1
        JUCE_PLUGINHOST_LV2=1
        JUCE_USE_CURL=0
        JUCE_WEB_BROWSER=0
    INTERFACE
        $<TARGET_PROPERTY:juce_modules,COMPILE_DEFINITIONS>)
target_include_directories(juce_modules SYSTEM INTERFACE $<TARGET_PROPERTY:juce_modules,INCLUDE_DIRECTORIES>)
target_compile_options(juce_modules PRIVATE -w)
set_source_files_properties(${JUCE_MODULES_DIR}/juce_audio_devices/juce_audio_devices.cpp PROPERTIES
    COMPILE_DEFINITIONS "JUCE_JACK_CLIENT_NAME=\"VESK Player\"")
set_source_files_properties(${JUCE_MODULES_DIR}/juce_gui_basics/juce_gui_basics.cpp PROPERTIES
    COMPILE_OPTIONS "-include;${CMAKE_CURRENT_LIST_DIR}/WindowEnvironment.h")
