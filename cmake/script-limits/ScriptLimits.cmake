# Scripts come with other people's instruments and projects, and JUCE's interpreter has no limit but time. So every
# target that compiles `juce_core` compiles a patched copy of it in the build folder. The headers stay as they are.

function(vesk_make_patched_juce_core copy patch header)
    find_program(PATCH_PROGRAM patch REQUIRED)
    file(REMOVE_RECURSE ${copy})
    file(COPY ${JUCE_MODULES_DIR}/juce_core/ ${header} DESTINATION ${copy})

    # Reading drops the carriage returns, which the patch doesn't have.
    file(STRINGS ${patch} patchedFiles REGEX "^--- a/")
    list(TRANSFORM patchedFiles REPLACE "^--- a" ${copy})
    foreach(patchedFile IN LISTS patchedFiles)
        file(READ ${patchedFile} text)
        file(WRITE ${patchedFile} "${text}")
    endforeach()

    execute_process(COMMAND ${PATCH_PROGRAM} --strip=1 --fuzz=0 --force --input=${patch} WORKING_DIRECTORY ${copy}
        RESULT_VARIABLE failed OUTPUT_VARIABLE output ERROR_VARIABLE output)
    if(failed)
        message(FATAL_ERROR "${patch} was written for JUCE 7.0.5 and doesn't apply to ${JUCE_MODULES_DIR}/juce_core. "
            "Without it a script can end the host, so adapt it before you build.\n${output}")
    endif()
endfunction()

block()
    set(copy ${PROJECT_BINARY_DIR}/juce_core)
    set(inputs ${CMAKE_CURRENT_LIST_DIR}/juce_core.patch ${CMAKE_CURRENT_LIST_DIR}/ScriptLimits.h)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${inputs})

    # A new copy is compiled again, so it is made only when it would differ.
    set(stamp ${copy}/made-from)
    foreach(input IN LISTS inputs ITEMS ${JUCE_MODULES_DIR}/juce_core/juce_core.h)
        file(MD5 ${input} hash)
        string(APPEND stamp -${hash})
    endforeach()
    if(NOT EXISTS ${stamp})
        vesk_make_patched_juce_core(${copy} ${inputs})
        file(TOUCH ${stamp})
    endif()

    set_property(TARGET juce_core PROPERTY INTERFACE_SOURCES ${copy}/juce_core.cpp)
endblock()
