#include "SecureFileReadHelper.h"

#include "FileContainerDevice.h"
#include "testing/TestArchives.h"

#include <boost/iostreams/stream.hpp>
#include <gtest/gtest.h>

#include <random>

using namespace securefilesystem;
using container::SecureFileReadHelper;

namespace
{

constexpr std::size_t contentStart = 10 + 128;
constexpr std::size_t trailerSize = 44;

struct Container : testing::Test
{
    SecureFileReadHelper open(std::string file) const
    {
        return {std::make_shared<test::MemorySource>(std::move(file)), keys.publicKey};
    }

    test::KeyPair keys;
};

} // namespace

TEST_F(Container, DataIsReadCorrectlyAtAnyOffsetAfterWritesOfAnySize)
{
    const auto content = test::randomBytes(1'200'000);
    std::ostringstream file;
    container::SecureFileWriteHelper writer(file, keys.privateKey);
    for (std::size_t offset = 0, length = 1; offset < content.size(); offset += length, length = length * 3 + 1)
        writer.Write(content.data() + offset, std::min(length, content.size() - offset));
    writer.Finish();

    auto reader = open(file.str());
    EXPECT_TRUE(reader.VerifyIntegrity());
    std::mt19937 random(1);
    for (std::size_t round = 0, offset = 0; round < 600; ++round)
    {
        // Two out of three reads continue where the previous read ended.
        offset = round % 3 == 0 ? random() % 1'000'000 : offset;
        std::string bytes(random() % (round % 2 == 0 ? 40 : 9000), '\0');
        reader.ReadAt(offset, bytes.data(), bytes.size());
        ASSERT_EQ(bytes, content.substr(offset, bytes.size())) << offset;
        offset += bytes.size();
    }
    EXPECT_THROW(reader.ReadValue<short>(content.size() - 1), FileAccessError);
    EXPECT_THROW(reader.ReadValue<short>(UINT64_MAX), FileAccessError);
}

TEST_F(Container, CanBeReadAsAStandardStream)
{
    for (const auto& content : {std::string(), test::randomBytes(10'000)})
    {
        auto reader = open(test::sealed(content, keys));
        boost::iostreams::stream<container::FileContainerDevice> stream(reader);
        EXPECT_EQ(std::string(std::istreambuf_iterator<char>(stream), {}), content);
    }
}

TEST_F(Container, EqualContentIsEncryptedDifferentlyInEachFile)
{
    const std::string content(64, 'a');
    const auto first = test::sealed(content, keys).substr(contentStart, content.size());
    EXPECT_NE(first, content);
    EXPECT_NE(first, test::sealed(content, keys).substr(contentStart, content.size()));
}

TEST_F(Container, NoChangedByteGoesUnnoticed)
{
    const auto file = test::sealed(test::randomBytes(100), keys);
    for (std::size_t offset = 0; offset < file.size(); ++offset)
    {
        auto damaged = file;
        damaged[offset] ^= 0x10;
        if (offset >= contentStart && offset < file.size() - trailerSize)
            EXPECT_FALSE(open(damaged).VerifyIntegrity()) << offset;
        else
            EXPECT_THROW(open(damaged), FileAccessError) << offset;
    }
}

TEST_F(Container, TruncatedFilesCannotBeOpened)
{
    const auto file = test::sealed(test::randomBytes(100), keys);
    for (std::size_t size = 0; size < file.size(); ++size)
        EXPECT_THROW(open(file.substr(0, size)), FileAccessError) << size;
}

TEST_F(Container, AFileThatIsNotAContainerIsRefusedAfterOneRead)
{
    test::MemorySource file(std::string(1'000'000, '{'));
    EXPECT_THROW(container::UnsealContainer(file, keys.publicKey), FileAccessError);
    EXPECT_EQ(file.reads, 1);
}

TEST_F(Container, VerificationFailsAfterAReadErrorAndASuccessfulResultIsCached)
{
    const auto bytes = test::sealed("content", keys);
    const auto file = std::make_shared<test::MemorySource>(bytes);
    SecureFileReadHelper reader(file, keys.publicKey);

    file->bytes.clear();
    EXPECT_FALSE(reader.VerifyIntegrity());
    file->bytes = bytes;
    EXPECT_TRUE(reader.VerifyIntegrity());
    file->bytes.clear();
    EXPECT_TRUE(reader.VerifyIntegrity());
}
