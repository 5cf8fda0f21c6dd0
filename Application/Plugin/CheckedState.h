// Checks the saved state of an LV2 plug-in before JUCE reads it. JUCE allocates as much memory as the state claims to
// need, even if the state is damaged.

#pragma once

#include <lv2/state/state.h>
#include <lv2/urid/urid.h>

#include <cstddef>
#include <cstdint>

/// JUCE saves the state of a plug-in as a text, which begins with the size of the state in bytes. This class passes the
/// text from the host to JUCE. If the text is too short for this size, JUCE gets a null pointer instead.
class CheckedState
{
public:
    CheckedState(LV2_URID type, LV2_State_Retrieve_Function function, LV2_State_Handle handle)
        : textType(type), hostFunction(function), hostHandle(handle)
    {
    }

    /// JUCE calls this function instead of the host's function. `state` points to a CheckedState.
    static const void* retrieve(LV2_State_Handle state, std::uint32_t key, std::size_t* size, std::uint32_t* type,
                                std::uint32_t* flags);

private:
    const LV2_URID textType;
    const LV2_State_Retrieve_Function hostFunction;
    const LV2_State_Handle hostHandle;
};
