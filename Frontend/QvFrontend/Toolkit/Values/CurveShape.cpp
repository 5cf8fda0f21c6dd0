#include "QvFrontend/Toolkit/Values/CurveShape.h"

#include <cmath>

namespace Sampler
{

int CurveShape::getValue(int index, int steps, int minimum, int maximum) const
{
    const auto i = static_cast<float>(index), n = static_cast<float>(steps);
    const float distance = static_cast<float>(maximum - minimum) / n * i;
    const float line = rises ? static_cast<float>(minimum) + distance : static_cast<float>(maximum) - distance;
    const float below = std::sqrt(rises ? i / n : 1.0f - i / n) * line;

    switch (bend)
    {
    case Bend::logarithmic: return static_cast<int>((line - below) + line);
    case Bend::exponential: return static_cast<int>(below);
    case Bend::linear: break;
    }
    return static_cast<int>(line);
}

} // namespace Sampler
