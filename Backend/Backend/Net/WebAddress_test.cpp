/*
 * Compares addresses with one shop address to check which differences haveSameOrigin() ignores and
 * which it doesn't.
 */
#include "Backend/Net/WebAddress.h"

#include <gtest/gtest.h>

using Sampler::haveSameOrigin;

TEST(WebAddress, AnOriginIsSchemeHostAndPort)
{
    for (const auto* same :
         {"https://shop.test", "HTTPS://Shop.Test:443/a", "https://shop.test?a@b", "https://shop.test#a"})
        EXPECT_TRUE(haveSameOrigin(same, "https://shop.test/store")) << same;

    for (const auto* other :
         {"http://shop.test/", "http://shop.test:443/", "https://shop.test:80/", "https://shop.test.evil.test/",
          "https://shop.test@evil.test/", "https://evil.test\\@shop.test/", "https://evil.test/https://shop.test/",
          "https://evil.test#@shop.test/", " https://shop.test/", "blob:https://shop.test/", "shop.test", ""})
        EXPECT_FALSE(haveSameOrigin(other, "https://shop.test/store")) << other;

    // Addresses without an origin don't even match themselves. Otherwise two empty origins would
    // count as equal.
    for (const auto* none : {"", "https://", "https:///a", "file:///a", "about:blank"})
        EXPECT_FALSE(haveSameOrigin(none, none)) << none;
}
