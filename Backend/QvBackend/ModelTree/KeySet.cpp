/*
 * Builds and shifts key bitmaps, dropping whatever falls outside keys 0 to 127.
 */
#include "QvBackend/ModelTree/KeySet.h"

#include <algorithm>

namespace Sampler
{

bool containsKey(const KeySet& keys, int key)
{
    return isKey(key) && keys[key];
}

KeySet makeKeyRange(int low, int high)
{
    low = std::max(low, 0);
    high = std::min(high, numberOfKeys - 1);
    if (low > high)
        return {};
    // For 60 to 72, the right shift by 115 leaves 13 bits, which then move up to bit 60.
    return ~KeySet() >> (numberOfKeys - 1 - high + low) << low;
}

KeySet untranspose(const KeySet& keys, int transposition)
{
    // Without this limit, negating INT_MIN below would overflow.
    const int shift = std::clamp(transposition, -numberOfKeys, numberOfKeys);
    return shift > 0 ? keys >> shift : keys << -shift;
}

KeySet makeSwitchBitmap(int switchValue, bool switchIsRange)
{
    if (!isKey(switchValue))
        return {};
    return makeKeyRange(switchValue, switchIsRange ? numberOfKeys - 1 : switchValue);
}

} // namespace Sampler
