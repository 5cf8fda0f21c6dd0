/*
 * Checks webResourceIsAvailable() with redirects, other statuses and addresses that give no
 * response.
 */
#include "Backend/Net/WebUtils.h"

#include "support/HttpServer.h"

#include <gtest/gtest.h>

using Sampler::WebUtils::webResourceIsAvailable;
using test::HttpServer;

TEST(WebUtils, OnlyTheStatus200CountsAsAvailable)
{
    const HttpServer page(HttpServer::answer(200, "page"));
    // The status of the page counts, not the 302 that leads to it.
    EXPECT_TRUE(webResourceIsAvailable(HttpServer(HttpServer::redirect(page.url())).url()));
    EXPECT_EQ(page.requests().at(0).method, "GET");

    // Even 204, which reports success, doesn't count as available.
    for (const int status : {204, 404, 500})
        EXPECT_FALSE(webResourceIsAvailable(HttpServer(HttpServer::answer(status, "")).url())) << status;
    for (const auto* address : {HttpServer::unreachableUrl, "", "no address"})
        EXPECT_FALSE(webResourceIsAvailable(address)) << address;
}
