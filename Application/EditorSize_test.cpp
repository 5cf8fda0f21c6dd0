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

TEST(EditorSize, InAHostTheLargeSizeNeedsAHeightOf900PixelsAndTheTitleBarFitsToo)
{
    struct Case
    {
        int screenWidth, screenHeight;
        float wantedScale;
        int width;
        float scale;
    };
    for (const auto& [screenWidth, screenHeight, wantedScale, width, scale] : {Case{1920, 920, 1.0f, 1380, 1.0f},
                                                                               {1440, 900, 1.0f, 1380, 820 / 840.0f},
                                                                               {1440, 899, 1.0f, 1000, 1.0f},
                                                                               {1366, 768, 1.0f, 1000, 688 / 730.0f},
                                                                               {1366, 720, 1.0f, 1000, 640 / 730.0f},
                                                                               {1920, 1080, 1.5f, 1000, 960 / 730.0f},
                                                                               {3840, 1800, 2.0f, 1380, 1640 / 840.0f},
                                                                               {0, 0, 1.5f, 1000, 1.5f},
                                                                               // All monitors are off
                                                                               {64, 64, 1.0f, 1000, 0.5f}})
    {
        const auto size = chooseSizeInHost({screenWidth, screenHeight}, wantedScale);
        EXPECT_EQ(size.width, width) << screenHeight << " at " << wantedScale;
        EXPECT_FLOAT_EQ(size.scale, scale) << screenHeight << " at " << wantedScale;
    }
}

} // namespace
} // namespace Sampler
