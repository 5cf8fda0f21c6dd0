# JUCE's modules, compiled once into `juce_modules`. Its options are public, because the plug-in target compiles some
# modules again and must see the same ones.

find_package(JUCE 7.0.5 REQUIRED HINTS ${PROJECT_SOURCE_DIR}/build/juce/usr)
include(${CMAKE_CURRENT_LIST_DIR}/juce-patches/JucePatches.cmake)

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

# A patched module has its sources in another folder than JUCE's.
function(vesk_set_juce_source_property module property)
    get_target_property(sources ${module} INTERFACE_SOURCES)
    set_property(SOURCE ${sources} PROPERTY ${property} ${ARGN})
endfunction()

vesk_set_juce_source_property(juce_audio_devices COMPILE_DEFINITIONS "JUCE_JACK_CLIENT_NAME=\"VESK Player\"")
vesk_set_juce_source_property(juce_gui_basics COMPILE_OPTIONS -include ${CMAKE_CURRENT_LIST_DIR}/WindowEnvironment.h)
