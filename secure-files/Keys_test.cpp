/*
 * Checks the text form of keys, sealing and unsealing, and the table of known keys. The table
 * belongs to the whole process and keeps its entries between tests, so a test must not assume that
 * it starts empty.
 */
#include "Keys.h"

#include "KeyTable.h"
#include "testing/TestArchives.h"

#include <gtest/gtest.h>

using namespace securefilesystem;
using namespace securefilesystem::crypto::keys;

TEST(Keys, TextHasLinesOf72CharactersAndNoLastLineFeed)
{
    const std::string line(72, 'A');
    EXPECT_EQ(EncodeKey({}), "");
    EXPECT_EQ(EncodeKey(Bytes(1)), "AA==");
    // 54 bytes are 18 groups of 3 and give 72 characters, which is exactly one full line. The next
    // byte starts a second line.
    EXPECT_EQ(EncodeKey(Bytes(54)), line);
    EXPECT_EQ(EncodeKey(Bytes(55)), line + "\nAA==");

    EXPECT_EQ(DecodeKey(""), Bytes());
    EXPECT_EQ(DecodeKey("AQ\r\nID\n"), (Bytes{1, 2, 3}));
}

TEST(Keys, OnlyTheMatchingPublicKeyCanUnsealTheData)
{
    const test::KeyPair keys, others, longer(1536);
    // Contains the bytes that the padding uses, so unpad() must not cut off the leading 00 or
    // search for a later one.
    const Bytes secret{0x00, 0xFF, 0x00, 0x07};
    const auto sealed = Seal(secret, keys.privateKey);

    EXPECT_EQ(Unseal(sealed, DecodeKey(keys.publicText())), secret);
    for (const auto& wrong : {others.publicKey, longer.publicKey, keys.privateKey, Bytes(), Bytes(1)})
        EXPECT_THROW(Unseal(sealed, wrong), KeyError);
    EXPECT_THROW(Seal(secret, keys.publicKey), KeyError);
}

TEST(Keys, NoKeyPairIsCreatedForAnInvalidKeySize)
{
    Bytes privateKey, publicKey;
    EXPECT_FALSE(MakeRSAKeyPairForContainer(privateKey, publicKey, 8));
    EXPECT_TRUE(privateKey.empty() && publicKey.empty());
}

TEST(Keys, APairWithALongExponentWorksAndHasTheLengthOfTheMergeKey)
{
    Bytes privateKey, publicKey;
    ASSERT_TRUE(MakeRSAKeyPairWithLongExponent(privateKey, publicKey, 2048));
    // The DER form has 549 bytes, which give 732 characters. These fill 11 lines, and the 10 line
    // feeds between them make 742.
    EXPECT_EQ(EncodeKey(publicKey).size(), 742u);
    EXPECT_EQ(Unseal(Seal(Bytes{7}, privateKey), publicKey), Bytes{7});
}

TEST(KeyTable, EqualKeysShareOneEntry)
{
    EXPECT_EQ(depositKey(Bytes{1, 2}), depositKey(Bytes{1, 2}));
    EXPECT_NE(depositKey(Bytes{1, 2}), depositKey(Bytes{1, 3}));
    // Even an empty key has an entry, because null is reserved for "no key".
    EXPECT_NE(depositKey({}), nullptr);
}

TEST(KeyTable, KeepsTheLatestValidKeyOfAContainerForEverySpellingOfItsPath)
{
    const test::KeyPair first, second;
    rememberKey("/keys/x/../a.qvarc", first.publicText());
    // None of these texts decodes to a public key, so the first key must stay.
    for (const auto* noKey : {"", "AA==", "not Base64 at all!"})
        rememberKey("/keys/a.qvarc", noKey);
    EXPECT_EQ(findRememberedKey("/keys//a.qvmeta\\..\\a.qvarc"), depositKey(first.publicKey));
    EXPECT_EQ(findRememberedKey("/keys/b.qvarc"), nullptr);

    rememberKey("/keys/a.qvarc", second.publicText());
    EXPECT_EQ(findRememberedKey("/keys/a.qvarc"), depositKey(second.publicKey));
}
