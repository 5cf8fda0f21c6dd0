#include "SecureFilesystem.h"

#include "DriveTimeLimit.h"
#include "support/Files.h"
#include "support/Meanwhile.h"
#include "testing/TestArchives.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <random>
#include <thread>

using namespace securefilesystem;
namespace fs = std::filesystem;

namespace
{

constexpr int sampleCount = 5000;

std::string sampleName(int number)
{
    return "Sample " + std::to_string(number) + ".qvsound";
}

test::ArchiveFiles makeSamples(int edition)
{
    test::ArchiveFiles files;
    for (int number = 0; number < sampleCount; ++number)
        files.emplace_back(sampleName(number), test::randomBytes((number * 37 + edition) % 700, number * 2 + edition));
    return files;
}

std::ptrdiff_t countDescriptors()
{
    return std::distance(fs::directory_iterator("/proc/self/fd"), {});
}

template <typename Filesystem>
struct AnyFilesystem : testing::Test
{
    test::TempDir folder;
    test::KeyPair keys;
    KeyHandle key = Filesystem::DepositPublicKey(keys.publicKey);
    std::string samples = folder / "a.qvarc";
    std::string metadata = folder / "a.qvmeta";
};

using Variants = testing::Types<MetadataFilesystem, StreamingFilesystem>;
TYPED_TEST_SUITE(AnyFilesystem, Variants, );

using Streaming = AnyFilesystem<StreamingFilesystem>;

} // namespace

TYPED_TEST(AnyFilesystem, OpensEachOfThousandsOfSamplesInAContainer)
{
    const test::KeyPair realKeys(2048);
    const auto files = makeSamples(0);
    test::writeFile(this->samples, test::sealedArchive(files, realKeys));

    const auto realKey = TypeParam::DepositPublicKey(realKeys.publicKey);
    for (const auto& [name, content] : files)
        ASSERT_EQ(TypeParam::ReadWholeFile(this->samples + "/" + name, realKey), content) << name;
}

TYPED_TEST(AnyFilesystem, AFolderMayHaveBackslashesInItsName)
{
    const auto folder = this->folder / R"(my\own\content)";
    test::writeFile(folder + "/a.wav", "plain");
    test::writeFile(folder + "/a.qvarc", test::sealedArchive({{"s", "packed"}}, this->keys));
    EXPECT_EQ(TypeParam::ReadWholeFile(folder + "/a.wav"), "plain");
    EXPECT_EQ(TypeParam::ReadWholeFile(folder + R"(/a.qvarc\s)", this->key), "packed");
    EXPECT_THROW(TypeParam::OpenFile(folder + "/absent.wav"), FileNotFoundError);
}

TYPED_TEST(AnyFilesystem, EachFailureThrowsItsOwnException)
{
    test::writeFile(this->samples, test::sealedArchive({{"s", "x"}}, this->keys));
    test::writeFile(this->metadata, "no archive");
    EXPECT_EQ(TypeParam::ReadWholeFile(this->samples + "/s", this->key), "x");

    // A wrong key must be rejected, even though the container was already opened with the right key.
    EXPECT_THROW(TypeParam::OpenFile(this->samples + "/s", depositKey(test::KeyPair().publicKey)), KeyError);
    EXPECT_THROW(TypeParam::OpenFile(this->samples + "/s", depositKey({})), KeyError);
    EXPECT_THROW(TypeParam::OpenFile(this->samples + "/s"), KeyError);

    for (const auto& missing : {this->samples + "/t", this->folder / "t.wav", this->folder / "", std::string()})
        EXPECT_THROW(TypeParam::OpenFile(missing, this->key), FileNotFoundError) << missing;
    EXPECT_THROW(TypeParam::OpenFile(this->metadata + "/s", this->key), FileAccessError);
}

TYPED_TEST(AnyFilesystem, ReadsAndSeeksInsideTheFileOnly)
{
    const auto content = test::randomBytes(20'000);
    const test::ArchiveFiles files{{"before", "123"}, {"s", content}, {"after", "456"}};
    test::writeFile(this->samples, test::sealedArchive(files, this->keys));
    test::writeFile(this->metadata, test::plainArchive(files));
    test::writeFile(this->folder / "s", content);

    for (const auto& path : {this->samples + "/s", this->metadata + "\\s", this->folder / "s"})
    {
        const auto file = TypeParam::OpenFile(path, this->key, false, "Dummy");
        std::mt19937 random(1);
        for (int round = 0; round < 500; ++round)
        {
            ASSERT_TRUE(round % 4 != 0 || TypeParam::Seek(file, random() % content.size()));
            const auto position = TypeParam::GetPosition(file);
            const auto length = random() % (round % 3 == 0 ? 9000 : 900);
            std::string bytes(length, '\0');
            bytes.resize(TypeParam::Read(file, bytes.data(), length));
            ASSERT_EQ(bytes, content.substr(position, length)) << path;
            ASSERT_EQ(TypeParam::GetPosition(file), position + bytes.size());
        }
        EXPECT_TRUE(TypeParam::Seek(file, content.size()));
        EXPECT_FALSE(TypeParam::Seek(file, content.size() + 1));

        TypeParam::CloseFile(file);
        TypeParam::CloseFile(file);
        EXPECT_THROW(TypeParam::GetSize(file), FileAccessError);
    }
}

TYPED_TEST(AnyFilesystem, NoticesAnArchiveRewrittenInPlace)
{
    test::writeFile(this->samples, test::sealedArchive({{"s", "old"}}, this->keys));
    fs::last_write_time(this->samples, fs::last_write_time(this->samples) - std::chrono::seconds(1));
    EXPECT_EQ(TypeParam::ReadWholeFile(this->samples + "/s", this->key), "old");
    const auto stillOpen = TypeParam::OpenFile(this->samples + "/s", this->key);

    test::writeFile(this->samples, test::sealedArchive({{"s", "new"}}, this->keys));
    EXPECT_EQ(TypeParam::ReadWholeFile(this->samples + "/s", this->key), "new");
}

TYPED_TEST(AnyFilesystem, VerifiesAContainerOnRequest)
{
    auto bytes = test::sealedArchive({{"s", std::string(1000, 'x')}}, this->keys);
    test::writeFile(this->metadata, bytes);
    bytes[500] ^= 1;
    test::writeFile(this->samples, bytes);

    EXPECT_NO_THROW(TypeParam::OpenFile(this->metadata + "/s", this->key, true));
    EXPECT_NO_THROW(TypeParam::OpenFile(this->samples + "/s", this->key, false));
    EXPECT_THROW(TypeParam::OpenFile(this->samples + "/s", this->key, true), FileAccessError);
}

TYPED_TEST(AnyFilesystem, ReadsReturnCompleteOldOrNewSamplesWhileArchivesAreReplaced)
{
    const test::ArchiveFiles editions[]{makeSamples(0), makeSamples(1)};
    for (const int edition : {0, 1})
        test::writeFile(this->folder / std::to_string(edition), test::sealedArchive(editions[edition], this->keys));
    fs::create_hard_link(this->folder / "0", this->samples);
    test::writeFile(this->metadata, test::plainArchive({{"INDEX", test::indexRecords(this->samples, this->keys)}}));

    std::atomic<int> reads = 0;
    std::atomic<int> wrongReads = 0;
    const auto read = [&](unsigned seed)
    {
        std::mt19937 random(seed);
        for (int round = 0; round < sampleCount; ++round, ++reads)
        {
            const auto number = static_cast<int>(random() % sampleCount);
            const auto bytes = TypeParam::ReadWholeFile(this->samples + "/" + sampleName(number), this->key);
            wrongReads += bytes != editions[0][number].second && bytes != editions[1][number].second;
        }
    };
    const auto afterEvery = [&](int step, auto action)
    {
        for (int due = step; due < 8 * sampleCount; due += step)
        {
            while (reads < due)
                std::this_thread::sleep_for(std::chrono::microseconds(200));
            action();
        }
    };
    const auto replace = [&, edition = 0]() mutable
    {
        fs::create_hard_link(this->folder / std::to_string(edition ^= 1), this->folder / "next");
        fs::rename(this->folder / "next", this->samples);
    };
    {
        std::vector<std::jthread> threads;
        for (unsigned seed = 0; seed < 8; ++seed)
            threads.emplace_back(read, seed);
        threads.emplace_back([&] { afterEvery(3100, TypeParam::Purge); });
        threads.emplace_back([&] { afterEvery(4300, replace); });
    }
    EXPECT_EQ(wrongReads, 0);
}

TEST_F(Streaming, TwoThreadsShareKeysIndexesAndAnOpenFile)
{
    // makeSamples() returns thousands of files, so creating an index takes a while. During this time, the other thread
    // should ask for the index, too.
    auto files = makeSamples(0);
    files.emplace_back("s", std::string(100'000, 'x'));
    test::writeFile(samples, test::sealedArchive(files, keys));
    rememberKey(samples, keys.publicText());

    test::runSideBySide(
        20, [&](int) { rememberKey(samples, keys.publicText()); }, [&] { EXPECT_EQ(findRememberedKey(samples), key); });

    // Add more and more slashes to the archive's path. For each new spelling of the path, a new index is created.
    std::string spelling = samples;
    const auto expectIndex = [&](const std::string& archive)
    { EXPECT_TRUE(StreamingFilesystem::GetArchiveIndex(archive + "/s", key)->contains(archive + "/s")); };
    test::runSideBySide(
        20, [&](int) { expectIndex(spelling.insert(0, "/")); }, [&] { expectIndex(samples); });

    const auto file = StreamingFilesystem::OpenFile(samples + "/s", key);
    std::atomic<std::uint64_t> bytesRead = 0;
    const auto readByte = [&]
    {
        char byte = 0;
        bytesRead.fetch_add(StreamingFilesystem::Read(file, &byte, 1), std::memory_order_relaxed);
    };
    test::runSideBySide(
        20, [&](int) { readByte(); }, readByte);
    EXPECT_EQ(StreamingFilesystem::GetPosition(file), bytesRead);
}

TEST_F(Streaming, OpenSamplesShareOneDescriptorThatIsClosedWithTheLastOne)
{
    test::writeFile(samples, test::sealedArchive({{"s", "x"}}, keys));
    // Open a file before counting the descriptors. The first time, the process also opens the list of mounted drives,
    // and keeps it open.
    StreamingFilesystem::OpenFile(samples + "/s", key);
    const auto before = countDescriptors();
    std::vector<FileHandle> files;
    for (int count = 0; count < 100; ++count)
        files.push_back(StreamingFilesystem::OpenFile(samples + "/s", key));
    EXPECT_EQ(countDescriptors(), before + 1);
    files.clear();
    EXPECT_EQ(countDescriptors(), before);

    const auto file = StreamingFilesystem::OpenFile(samples + "/s", key);
    StreamingFilesystem::Purge();
    fs::remove(samples);
    char byte = 0;
    EXPECT_EQ(StreamingFilesystem::Read(file, &byte, 1), 1u);
    EXPECT_EQ(byte, 'x');
}

TEST_F(Streaming, ThreadsWithATimeLimitDoNotWaitForAnArchiveOnABlockedDrive)
{
    struct HeldSource : FileSource
    {
        HeldSource(const FileSource& source, std::promise<void>& reading, std::shared_future<void> driveAnswer)
            : FileSource(source), hasBegun(reading), answer(std::move(driveAnswer))
        {
        }
        void ReadAt(std::uint64_t offset, void* buffer, std::size_t length) override
        {
            if (!std::exchange(isHeld, true))
                hasBegun.set_value();
            answer.wait();
            FileSource::ReadAt(offset, buffer, length);
        }
        std::promise<void>& hasBegun;
        const std::shared_future<void> answer;
        bool isHeld = false;
    };
    test::writeFile(metadata, test::plainArchive({{"s", "x"}}));
    const auto openSource = [](const std::string& path) { return std::make_shared<PooledFileReader>(path); };
    std::promise<void> reading, answer;
    const auto openHeldSource = [&, held = answer.get_future().share()](const std::string& path)
    { return std::make_shared<HeldSource>(PooledFileReader(path), reading, held); };

    ArchiveTable table;
    const auto open = [&](const ArchiveTable::SourceFactory& factory) {
        return table.Open({metadata, "s"}, {factory}).GetSize();
    };
    auto first = std::async(std::launch::async, open, openHeldSource);
    reading.get_future().wait();
    auto second = std::async(std::launch::async,
                             [&]
                             {
                                 const Sampler::DriveTimeLimit timeLimit;
                                 EXPECT_THROW(open(openSource), FileAccessError);
                                 return timeLimit.hasGivenUp();
                             });
    EXPECT_EQ(second.wait_for(std::chrono::seconds(60)), std::future_status::ready);
    answer.set_value();
    EXPECT_TRUE(second.get());
    EXPECT_EQ(first.get(), 1u);

    const Sampler::DriveTimeLimit timeLimit;
    EXPECT_EQ(open(openSource), 1u);
}

TEST_F(Streaming, AMatchingIndexIsUsedInsteadOfReadingTheArchive)
{
    auto content = test::plainArchive({{"s", "1"}, {"t", "22"}});
    test::writeFile(samples, test::sealed(content, keys));
    test::writeFile(metadata, test::sealedArchive({{"INDEX", test::indexRecords(samples, keys)}}, keys));

    // Damage the size of the first file. Now the archive can't be read without its "INDEX".
    content[9] = '\x7F';
    test::writeFile(samples, test::sealed(content, keys));
    EXPECT_THROW(StreamingFilesystem::OpenFile(samples + "/s", key), FileAccessError);
    rememberKey(metadata, keys.publicText());
    EXPECT_EQ(StreamingFilesystem::ReadWholeFile(samples + "/s", key), "1");
}

TEST_F(Streaming, TheIndexOfAnotherArchiveIsIgnored)
{
    test::writeFile(folder / "newer", test::sealedArchive({{"s", "longer"}, {"t", "22"}}, keys));
    test::writeFile(metadata, test::plainArchive({{"INDEX", test::indexRecords(folder / "newer", keys)}}));
    test::writeFile(samples, test::sealedArchive({{"s", "1"}, {"t", "22"}}, keys));
    EXPECT_EQ(StreamingFilesystem::ReadWholeFile(samples + "/t", key), "22");
}
