#include "sfz/velmo_sfz_opcode_table.h"

#include "mixer/velmo_mixer.h"
#include "testing/CountingMemory.h"
#include "testing/SfzTexts.h"

#include <gtest/gtest.h>

#include <array>
#include <string>

TEST(SfzOpcodeTable, HoldsEveryNameOnceHoweverOftenItIsFilled)
{
    test::SfzTexts sfz;
    EXPECT_EQ(velmo_mixer_populate_sfz_opcode_table(sfz.mixer), velmo_success);
    EXPECT_EQ(HashTableSize(&sfz.mixer->sfz_opcodes), 310);

    std::array<int, 4> countOfType{};
    velmo_sfz_datatype type{};
    for (uint16_t opcode = 0; velmo_sfz_get_opcode_datatype(opcode, &type) == velmo_success; ++opcode)
        ++countOfType.at(type);
    EXPECT_EQ(countOfType, (std::array{154, 66, 5, 14}));
}

TEST(SfzOpcodeTable, FindsNamesAliasesAndStems)
{
    const struct
    {
        std::string text;
        uint32_t suffixPosition;
        uint16_t expected;
    } cases[] = {{"LoKey", 0, 3},
                 {"sample", 0, 47},
                 {"amp_velcurve_64", 13, 151},
                 {"on_locc64", 7, 35},
                 {"locc64", 4, 35},
                 {"delay_cc20", 8, 50},
                 {"pitch_attack", 0, 73},
                 {"amp_releasecc1", 13, 198},
                 {"effect1", 6, 238},
                 {"eq1_freq", 0, 214},
                 {"lokey5", 5, 3},
                 {"volume_oncc7", 11, 0},
                 {"amp_attack_last_note_mod", 0, 0},
                 {"lokey" + std::string(58, '1'), 5, 3},
                 {"lokey" + std::string(59, '1'), 5, 0}};

    test::SfzTexts sfz;
    for (const auto& [text, suffixPosition, expected] : cases)
        EXPECT_EQ(velmo_call_locked(sfz.mixer, velmo_mixer_find_sfz_opcode, (text + "=1").c_str(), suffixPosition,
                                    text.size()),
                  expected)
            << text;
}

TEST(SfzOpcodeTable, IsEmptyAfterAFailureToFillIt)
{
    test::CountingMemory memory;
    test::SfzTexts sfz(memory.table());
    HashTableRemoveAll(&sfz.mixer->sfz_opcodes);

    memory.failAt(20);
    EXPECT_EQ(velmo_mixer_populate_sfz_opcode_table(sfz.mixer), velmo_error_outofmemory);
    EXPECT_TRUE(HashTableIsEmpty(&sfz.mixer->sfz_opcodes));
}
