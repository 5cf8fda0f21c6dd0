#include "EditorSize.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

TEST(EditorSize, SizeAndScaleAreReducedToFitTheScreen)
{
    struct Case
    {
        int screenWidth, screenHeight;
        float wantedScale;
        EditorSize size;
    };
    for (const auto& [width, height, scale, size] : {Case{1920, 1080, 1.0f, {1380, 840, 1.0f}},
                                                     {1920, 1080, 1.25f, {1380, 840, 1.25f}},
                                                     {1920, 1040, 1.25f, {1000, 730, 1.25f}},
                                                     {1280, 1024, 1.0f, {1000, 730, 1.0f}},
                                                     {1920, 1095, 1.5f, {1000, 730, 1.5f}},
                                                     {1920, 1022, 1.5f, {1000, 730, 1.4f}},
                                                     {900, 1022, 2.0f, {1000, 730, 0.9f}},
                                                     {3840, 2160, 2.0f, {1380, 840, 2.0f}},
                                                     {0, 0, 1.5f, {1000, 730, 1.5f}}})
        EXPECT_EQ(chooseEditorSize({width, height}, scale), size) << width << " x " << height << " at " << scale;
}

} // namespace
} // namespace Sampler
