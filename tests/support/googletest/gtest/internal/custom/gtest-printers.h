// Contains functions that make GoogleTest print some types of JUCE as numbers. Otherwise, it would print their bytes.
//
// GoogleTest includes this file in all tests. It has an empty header with the same path, which is meant to be replaced,
// and the compiler finds this one first. Don't define such functions in the source file of a test, because they must be
// the same in all tests.

#pragma once

#include <ostream>

namespace juce
{

template <typename Value>
class Point;
template <typename Value>
class Rectangle;

/// Prints for example "10, 20".
template <typename Value>
void PrintTo(const Point<Value>& point, std::ostream* out)
{
    *out << point.toString();
}

/// Prints the position, the width and the height, for example "10 20 640 480".
template <typename Value>
void PrintTo(const Rectangle<Value>& area, std::ostream* out)
{
    *out << area.toString();
}

} // namespace juce
