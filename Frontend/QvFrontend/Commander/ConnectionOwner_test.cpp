#include "QvFrontend/Commander/ConnectionOwner.h"

#include <gtest/gtest.h>

#include <utility>

#include <arpa/inet.h>
#include <sys/fsuid.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Sampler
{
namespace
{

struct Socket
{
    explicit Socket(int family = AF_INET) : handle(::socket(family, SOCK_STREAM | SOCK_CLOEXEC, 0)) {}
    ~Socket() { close(); }
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    void close()
    {
        if (handle != -1)
            ::close(std::exchange(handle, -1));
    }

    int handle;
};

struct ConnectionOwnerTest : testing::Test
{
    ConnectionOwnerTest()
    {
        socklen_t size = sizeof address;
        auto* const any = reinterpret_cast<sockaddr*>(&address);
        EXPECT_TRUE(::bind(listener.handle, any, size) == 0 && ::listen(listener.handle, 1) == 0 &&
                    ::getsockname(listener.handle, any, &size) == 0);
    }

    template <typename Address>
    void connect(Socket& client, const Address& to)
    {
        ASSERT_EQ(::connect(client.handle, reinterpret_cast<const sockaddr*>(&to), sizeof to), 0);
        accepted.close();
        accepted.handle = ::accept(listener.handle, nullptr, nullptr);
    }

    Socket listener, accepted;
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
};

TEST_F(ConnectionOwnerTest, ClientsOfTheSameUserMayGiveCommandsUntilTheirSocketIsClosed)
{
    Socket client;
    connect(client, address);
    EXPECT_TRUE(mayGiveCommands(accepted.handle));
    ::shutdown(client.handle, SHUT_WR);
    EXPECT_TRUE(mayGiveCommands(accepted.handle));
    client.close();
    EXPECT_FALSE(mayGiveCommands(accepted.handle));
}

TEST_F(ConnectionOwnerTest, AClientWithAnIPv6SocketMayGiveCommandsToo)
{
    Socket client(AF_INET6);
    if (client.handle == -1)
        GTEST_SKIP() << "There is no IPv6.";
    sockaddr_in6 mapped{.sin6_family = AF_INET6, .sin6_port = address.sin_port};
    ASSERT_EQ(::inet_pton(AF_INET6, "::ffff:127.0.0.1", &mapped.sin6_addr), 1);
    connect(client, mapped);
    EXPECT_TRUE(mayGiveCommands(accepted.handle));
}

TEST_F(ConnectionOwnerTest, OtherUsersMayNotGiveCommands)
{
    if (::geteuid() != 0)
        GTEST_SKIP() << "Only root can make another user's socket.";
    constexpr uid_t nobody = 65534;
    ::setfsuid(nobody);
    Socket client;
    ::setfsuid(0);
    connect(client, address);
    EXPECT_FALSE(mayGiveCommands(accepted.handle));
    client.close();
    EXPECT_FALSE(mayGiveCommands(accepted.handle));
}

} // namespace
} // namespace Sampler
