// Keeps damaged states from JUCE, which makes room for whatever size they claim.

#pragma once

#include <lv2/state/state.h>
#include <lv2/urid/urid.h>

#include <cstddef>
#include <cstdint>

/// Answers JUCE's questions for a state with the host's answers, but for a text that can't have the size that it begins
/// with: that counts as missing.
class CheckedState
{
public:
    CheckedState(LV2_URID type, LV2_State_Retrieve_Function function, LV2_State_Handle handle)
        : textType(type), hostFunction(function), hostHandle(handle)
    {
    }

    /// Its handle is the address of a CheckedState.
    static const void* retrieve(LV2_State_Handle state, std::uint32_t key, std::size_t* size, std::uint32_t* type,
                                std::uint32_t* flags);

private:
    const LV2_URID textType;
    const LV2_State_Retrieve_Function hostFunction;
    const LV2_State_Handle hostHandle;
};
