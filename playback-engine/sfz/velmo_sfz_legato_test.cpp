// Plays random notes, changes the articulation in different ways, and checks two rules. While a key or the pedal holds
// any note, exactly one note sounds. And each phrase ends with exactly one release sound.
#include "testing/TestMixer.h"
#include "testing/TestPlayer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <set>

using namespace test;

namespace
{

enum class Way
{
    onePatch,
    mapByVelocity,
    mapByController,
    switches
};

class LegatoPlayer
{
public:
    LegatoPlayer(Way way, unsigned seed) : way(way), random(seed)
    {
        player.nextBlockFrames = [this] { return blockFrames; };
        player.addConstant("a.wav", unit);
        std::string text = "<group> amp_veltrack=0 loop_mode=loop_continuous loop_end=99\n"
                           "<region> sample=a.wav\n group=1 off_by=1 pan=-100\n"
                           "<region> sample=a.wav\n trigger=release pan=100\n";
        // If the seed is even, only intervals of up to two semitones have transitions.
        const int widest = seed % 2 == 0 ? 2 : 8;
        for (int interval = -widest; interval <= widest; ++interval)
            if (interval != 0)
                text +=
                    "<region> sample=a.wav\n group=1 off_by=1 end=-9 last_note_interval=" + std::to_string(interval);
        for (uint32_t patch = 0; patch < patches; ++patch)
        {
            player.load(text);
            if (way == Way::switches || way == Way::onePatch)
                player.setState(patch, patch == 0 ? 0u : velmo_sfz_patch_inactive);
            else
                require(velmo_mixer_sfz_player_generator_set_patch_zone(
                    player, "x", patch,
                    {.controller = axis(),
                     .low = lowestOf(patch),
                     .high = static_cast<uint8_t>(lowestOf(patch + 1) - 1)}));
        }
    }

    void play(int steps)
    {
        player.renderBlock();
        for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step)
        {
            const int choice = pick(0, 9);
            if (choice < 4 && keys.size() < 4)
                press(static_cast<uint8_t>(pick(60, 67)), static_cast<uint8_t>(pick(1, 127)));
            else if (choice < 7 && !keys.empty())
                release(*std::next(keys.begin(), pick(0, static_cast<int>(keys.size()) - 1)));
            else if (pick(0, 1) == 0)
                change();
            else if (isSettled)
                movePedal();
            if (pick(0, 3) == 0)
                listen();
        }
    }

private:
    static constexpr uint32_t patches = 3;
    static constexpr float unit = 0x1p-12f;

    int pick(int low, int high) { return std::uniform_int_distribution(low, high)(random); }

    /// Sends an event at a random time: at the same frame as the last event, or later in the block.
    void send(const Midi& event)
    {
        frame = static_cast<uint16_t>(std::min(frame + pick(0, 2) * pick(0, 700), blockFrames - 1));
        player.send(event, frame);
    }

    int8_t axis() const { return way == Way::mapByController ? 20 : -1; }
    static uint8_t lowestOf(uint32_t patch) { return static_cast<uint8_t>(patch * 128 / patches); }
    static uint32_t zoneOf(uint8_t value) { return (value * patches + patches - 1) / 128; }

    /// Prepares a legato transition from one patch to another. The application does this when a key switch, the
    /// velocity or a controller selects another patch.
    void prepareTransition(uint32_t from, uint32_t to, int8_t controller = -1, int8_t value = -1)
    {
        if (from == to)
            return;
        for (const uint32_t* patch : {&to, &from})
            require(velmo_mixer_sfz_player_generator_reset_multipatch_legato_transition_states(player, "x", patch, 1));
        require(velmo_mixer_sfz_player_generator_prepare_legato_transition_between_patches(player, "x", &from, 1, &to,
                                                                                           1, controller, value));
    }

    void press(uint8_t key, uint8_t velocity)
    {
        if (!keys.insert(key).second)
            return;
        if (way == Way::mapByVelocity)
            prepareTransition(zoneOf(lastVelocity), zoneOf(velocity), -1, static_cast<int8_t>(lastVelocity));
        lastVelocity = velocity;
        valueOfNote = value;
        // When all keys were released, endPhrase() counted a release sound. But if this was only a moment ago, the new
        // note may continue the phrase, and the release sound isn't played. `possibleReleases` is the number of these
        // uncertain sounds, so that listen() accepts both cases.
        possibleReleases += isHeld || isSettled ? 0 : 1;
        isHeld = true;
        send(noteOn(key, velocity));
    }

    void release(uint8_t key)
    {
        keys.erase(key);
        isSettled = false;
        send(noteOff(key));
        endPhrase();
    }

    void movePedal()
    {
        isPedalDown = !isPedalDown;
        isSettled = isPedalDown;
        send(controller(64, isPedalDown ? 127 : 0));
        endPhrase();
    }

    void endPhrase()
    {
        if (!isHeld || isPedalDown || !keys.empty())
            return;
        isHeld = false;
        ++releases;
    }

    void change()
    {
        const auto next = static_cast<uint8_t>(pick(0, 127));
        if (way == Way::mapByController)
        {
            prepareTransition(zoneOf(valueOfNote), zoneOf(next), 20, static_cast<int8_t>(valueOfNote));
            send(controller(20, next));
        }
        else if (way == Way::switches)
        {
            prepareTransition(zoneOf(value), zoneOf(next));
            player.setState(zoneOf(value), velmo_sfz_patch_inactive);
            player.setState(zoneOf(next), 0);
        }
        value = next;
    }

    void listen()
    {
        const Recording heard = player.render(0.15);
        frame = 0;
        EXPECT_EQ(std::lround(heard.left.back() / unit), isHeld ? 1 : 0);
        // There should be one release sound for each of the `releases`. But up to `possibleReleases` of these sounds
        // may be missing, because a new note may have continued the phrase.
        const long ended = std::lround(heard.right.back() / unit);
        EXPECT_TRUE(releases - possibleReleases <= ended && ended <= releases) << ended << " of " << releases;
        isSettled = true;
    }

    const Way way;
    std::mt19937 random;
    const uint16_t blockFrames = static_cast<uint16_t>(pick(0, 1) == 0 ? 4096 : pick(8, 900));
    uint16_t frame = 0; ///< The frame of the event that was sent last.
    TestPlayer player;
    std::set<uint8_t> keys;
    bool isPedalDown = false;
    bool isHeld = false;
    bool isSettled = true; ///< True if no key or pedal was released since the last call of listen().
    /// Selects the articulation: the value of controller 20, or a number that stands for a key switch.
    uint8_t value = 0;
    uint8_t valueOfNote = 0;
    uint8_t lastVelocity = 0;
    int releases = 0;
    int possibleReleases = 0; ///< How many release sounds may be missing, because their phrases may have continued.
};

} // namespace

TEST(SfzLegatoLine, RandomPhrasesHaveOneNoteAtATimeAndOneRelease)
{
    for (const Way way : {Way::onePatch, Way::mapByVelocity, Way::mapByController, Way::switches})
        for (unsigned seed = 1; seed <= 40 && !HasFailure(); ++seed)
        {
            SCOPED_TRACE("way " + std::to_string(static_cast<int>(way)) + ", seed " + std::to_string(seed));
            LegatoPlayer(way, seed).play(100);
        }
}
