// Checks the saved state of an LV2 plug-in before JUCE reads it. JUCE allocates as much memory as the state claims to
// need, even if the state is damaged.

#pragma once

#include <lv2/state/state.h>
#include <lv2/urid/urid.h>

#include <cstddef>
#include <cstdint>

/// Passes the data of a saved state from the host to JUCE. A saved text begins with the size of its data. If the rest
/// of the text is too short for this size, JUCE gets a null pointer instead of the text.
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
