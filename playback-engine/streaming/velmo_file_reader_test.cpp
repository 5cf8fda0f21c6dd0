#include "support/Files.h"
#include "velmo.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

namespace
{

struct FileReader : testing::Test
{
    FileReader()
    {
        velmo_get_file_reader(&reader);
        instance = reader.create_instance(&velmo_system_memory_functions, nullptr);
        test::writeFile(path, "0123456789");
    }
    ~FileReader() override { reader.free_instance(instance, &velmo_system_memory_functions); }

    test::TempDir folder;
    std::string path = folder / "digits";
    velmo_data_reader_functions reader{};
    void* instance = nullptr;
    char text[16] = {};
};

TEST_F(FileReader, ReadsUpToTheEndButReturnsWouldBlockIfItMustNotWait)
{
    ASSERT_TRUE(reader.open(instance, path.c_str()));
    EXPECT_EQ(reader.get_size(instance), 10u);
    EXPECT_FALSE(reader.seek(instance, 11));
    EXPECT_TRUE(reader.seek(instance, 6));
    EXPECT_EQ(reader.read(instance, text, 8, false), velmo_read_would_block);
    EXPECT_EQ(reader.read(instance, text, 8, true), 4);
    EXPECT_STREQ(text, "6789");
    EXPECT_EQ(reader.get_position(instance), 10u);
    EXPECT_EQ(reader.read(instance, text, 8, false), 0);
}

TEST_F(FileReader, AFileThatShrinksGivesAnError)
{
    ASSERT_TRUE(reader.open(instance, path.c_str()));
    std::filesystem::resize_file(path, 3);
    EXPECT_EQ(reader.read(instance, text, 8, true), velmo_read_error);
}

TEST_F(FileReader, OpensRegularFilesOnly)
{
    ASSERT_EQ(mkfifo((folder / "pipe").c_str(), 0600), 0);
    for (const std::string& other : {folder / "missing", folder / "pipe", folder.path().string(), std::string()})
        EXPECT_FALSE(reader.open(instance, other.c_str())) << other;
    EXPECT_FALSE(reader.open(instance, nullptr));
    EXPECT_TRUE(reader.open(instance, path.c_str()));
}

} // namespace
