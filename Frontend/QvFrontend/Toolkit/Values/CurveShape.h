// The ready-made shapes of the curve editor.

#pragma once

namespace Sampler
{

struct CurveShape
{
    enum class Bend
    {
        linear,
        logarithmic,
        exponential
    };

    const char* title;
    Bend bend;
    bool rises;

    /// Entry `index` of a table with this many steps. A rising shape stops one step short of the maximum.
    int getValue(int index, int steps, int minimum, int maximum) const;
};

inline constexpr CurveShape curveShapes[]{
    {"Lin. Up", CurveShape::Bend::linear, true},      {"Lin. Down", CurveShape::Bend::linear, false},
    {"Log. Up", CurveShape::Bend::logarithmic, true}, {"Log. Down", CurveShape::Bend::logarithmic, false},
    {"Exp. Up", CurveShape::Bend::exponential, true}, {"Exp. Down", CurveShape::Bend::exponential, false}};

} // namespace Sampler
