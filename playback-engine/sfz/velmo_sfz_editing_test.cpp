#include "velmo_sfz_editing.h"

#include "mixer/velmo_mixer.h"
#include "testing/SfzTexts.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <random>

using test::opcodeValue;
using Paths = std::vector<std::string>;

namespace
{

class SfzEditing : public testing::Test
{
protected:
    velmo_sfz_section* section(uint32_t index) { return &velmo_sfz_patch_get_sections(patch)[index]; }

    velmo_result set(uint32_t index, velmo_sfz_opcode_index opcode, double value, int suffix = velmo_sfz_no_suffix)
    {
        return velmo_sfz_section_set_opcode(patch, section(index), opcode, suffix, value);
    }

    Paths update()
    {
        const velmo_lock_guard lock(&sfz.mixer->mixer_lock);
        EXPECT_EQ(velmo_sfz_patch_update_internal_properties(patch, true), velmo_success);
        return sfz.playedFiles(patch);
    }

    test::SfzTexts sfz;
    velmo_sfz_patch* patch = sfz.add("<group> pan=10 <region> sample=a.wav pan=20 <region> sample=b.wav", "/p/p.sfz");
};

} // namespace

TEST_F(SfzEditing, ReadsOpcodesOnlyFromTheRequestedSections)
{
    const auto pan = [&](bool own, bool group, bool fallback)
    {
        double value = -1;
        const bool found =
            velmo_sfz_section_get_opcode_value(patch, section(1), velmo_sfz_op_pan, -1, &value, own, group, fallback);
        return std::pair(found, value);
    };
    EXPECT_EQ(pan(true, true, true), std::pair(true, 20.0));
    EXPECT_EQ(pan(false, true, true), std::pair(true, 10.0));
    EXPECT_EQ(pan(false, false, true), std::pair(true, 0.0));
    EXPECT_EQ(pan(false, false, false), std::pair(false, -1.0));
    EXPECT_EQ(opcodeValue(patch, 1, velmo_sfz_op_cutoff), std::nullopt);

    velmo_sfz_section_remove_opcode(patch, section(1), velmo_sfz_op_pan, -1);
    EXPECT_EQ(pan(true, true, true), std::pair(true, 10.0));
}

TEST_F(SfzEditing, InvalidValuesAreCorrectedOrRejected)
{
    EXPECT_EQ(set(1, velmo_sfz_op_hikey, 140), velmo_success);
    EXPECT_EQ(opcodeValue(patch, 1, velmo_sfz_op_hikey), 127);
    EXPECT_EQ(set(1, velmo_sfz_op_key, 59.6), velmo_success);
    EXPECT_EQ(opcodeValue(patch, 1, velmo_sfz_op_lokey), 60);

    EXPECT_EQ(set(1, velmo_sfz_op_volume, NAN), velmo_error_invalidinput);
    EXPECT_EQ(set(1, velmo_sfz_op_volume, 0, 7), velmo_error_invalidinput);
    EXPECT_EQ(set(1, velmo_sfz_op_gain_cc, 0), velmo_error_invalidinput);
    EXPECT_EQ(set(1, velmo_sfz_op_gain_cc, 0, 128), velmo_error_invalidinput);
    EXPECT_EQ(set(1, velmo_sfz_op_sample, 2), velmo_error_invalidinput);
    EXPECT_EQ(velmo_sfz_patch_append_section(patch, true, 1, nullptr), velmo_error_invalidinput);
    EXPECT_EQ(velmo_sfz_patch_append_section(patch, true, 3, nullptr), velmo_error_invalidinput);
    EXPECT_EQ(velmo_sfz_patch_copy_section(patch, 3, nullptr), velmo_error_invalidinput);
}

TEST_F(SfzEditing, OnlySamplesThatArePlayedKeepTheirFiles)
{
    uint32_t copy = 0;
    uint32_t added = 0;
    uint32_t sample = 0;
    ASSERT_EQ(velmo_sfz_patch_copy_section(patch, 2, &copy), velmo_success);
    ASSERT_EQ(velmo_sfz_patch_append_section(patch, true, 0, &added), velmo_success);
    ASSERT_EQ(velmo_sfz_patch_add_sample(patch, "..\\new one.wav", &sample), velmo_success);
    ASSERT_EQ(set(added, velmo_sfz_op_sample, sample), velmo_success);
    velmo_sfz_patch_drop_region(patch, section(1));
    velmo_sfz_patch_drop_region(patch, section(2));

    EXPECT_EQ(update(), (Paths{"/p/b.wav", "/new one.wav"}));
    EXPECT_EQ(sfz.referencedFiles(), (Paths{"/new one.wav", "/p/b.wav"}));
    EXPECT_EQ(sfz.playedFiles(patch), (Paths{"/p/b.wav", "/new one.wav"})) << "after a.wav has left the table";
    EXPECT_EQ(opcodeValue(patch, copy, velmo_sfz_op_pan), 10);
}

TEST_F(SfzEditing, ImportedFilesUseTheirOwnGroupsAndSampleFolder)
{
    sfz.files["/legato/l.sfz"] = "<region> sample=first.wav <group> sample=up.wav pan=-5 <region>";
    uint32_t first = 0;
    ASSERT_EQ(velmo_sfz_patch_import_file(patch, "/legato/l.sfz", nullptr, &first), velmo_success);

    EXPECT_EQ(update(), (Paths{"/p/a.wav", "/p/b.wav", "/legato/first.wav", "/legato/up.wav"}));
    EXPECT_EQ(opcodeValue(patch, first, velmo_sfz_op_pan), 0);
    EXPECT_EQ(opcodeValue(patch, first + 2, velmo_sfz_op_pan), -5);

    sfz.files["/bad.sfz"] = "<region>\npan=1001";
    velmo_sfz_parser_error error;
    EXPECT_EQ(velmo_sfz_patch_import_file(patch, "/bad.sfz", &error, &first), velmo_error_invalidinput);
    EXPECT_EQ(error.line, 2u);
    EXPECT_EQ(velmo_sfz_patch_get_sections(patch).size(), 6u);
}

TEST_F(SfzEditing, AddingAndRemovingOpcodesDoesNotAffectOtherSections)
{
    std::vector<std::map<int, double>> expected(3);
    std::mt19937 random(3);
    for (int step = 0; step < 3000; ++step)
    {
        const auto index = static_cast<uint32_t>(random() % expected.size());
        const int controller = static_cast<int>(random() % 40);
        if (step % 200 == 0)
        {
            ASSERT_EQ(velmo_sfz_patch_copy_section(patch, index, nullptr), velmo_success);
            expected.push_back(expected[index]);
        }
        else if (step % 3 == 0)
        {
            velmo_sfz_section_remove_opcode(patch, section(index), velmo_sfz_op_offset_cc, controller);
            expected[index].erase(controller);
        }
        else
        {
            ASSERT_EQ(set(index, velmo_sfz_op_offset_cc, step, controller), velmo_success);
            expected[index][controller] = step;
        }
    }

    for (uint32_t index = 0; index < expected.size(); ++index)
    {
        std::map<int, double> found;
        for (const velmo_sfz_opcode& opcode : velmo_sfz_section_get_opcodes(patch, section(index)))
            if (opcode.index == velmo_sfz_op_offset_cc)
                found[opcode.suffix] = opcode.value;
        EXPECT_EQ(found, expected[index]);
    }
}
