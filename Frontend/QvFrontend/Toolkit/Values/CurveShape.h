// The predefined shapes that the user can choose in the curve editor.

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

    /// Returns the value at `index` in a curve with `steps` values. The last value of a rising curve is a little lower
    /// than `maximum`, because the curve would reach `maximum` only at the index `steps`.
    int getValue(int index, int steps, int minimum, int maximum) const;
};

inline constexpr CurveShape curveShapes[]{
    {"Lin. Up", CurveShape::Bend::linear, true},      {"Lin. Down", CurveShape::Bend::linear, false},
    {"Log. Up", CurveShape::Bend::logarithmic, true}, {"Log. Down", CurveShape::Bend::logarithmic, false},
    {"Exp. Up", CurveShape::Bend::exponential, true}, {"Exp. Down", CurveShape::Bend::exponential, false}};

} // namespace Sampler
