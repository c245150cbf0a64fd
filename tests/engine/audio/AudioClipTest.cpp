/*
 * Puts WAV files together byte by byte, writes them to the test's folder and checks what AudioClip
 * makes of them: samples, errors, and the memory that a released clip gives back. The helpers
 * nest: Number makes the fields, Format and Samples make chunks of them, and Write adds the header
 * and returns the path. The last test needs no file: it hands FindClipFault computed tones.
 */
#include <unistd.h>

#include <cmath>
#include <fstream>
#include <numbers>
#include <numeric>

#include "TestGame.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/ClipFaults.h"
#include "engine/core/Error.h"

using namespace engine;

class AudioClipTest : public TestGame {
 protected:
  // Lowest byte first, as WAV wants it. `size` may be 4 at most, since a shift by 32 bits or more
  // is undefined.
  static std::string Number(uint32_t value, int size) {
    std::string bytes;
    for (int i = 0; i < size; i++) bytes += static_cast<char>(value >> 8 * i);
    return bytes;
  }
  // The two fields left at 0, bytes per second and bytes per frame, follow from the others.
  static std::string Format(uint32_t channels, uint32_t rate, uint32_t bits) {
    return "fmt " + Number(16, 4) + Number(1, 2) + Number(channels, 2) + Number(rate, 4) + Number(0, 4) + Number(0, 2) +
           Number(bits, 2);
  }
  // `size` is what the header claims and may differ from the number of bytes that follow.
  static std::string Samples(uint32_t size, const std::string& bytes) { return "data" + Number(size, 4) + bytes; }
  std::string Write(const std::string& chunks) const {
    std::filesystem::create_directories(Folder());
    std::string file = Folder() + "/clip.wav";
    // Unlinked, not overwritten: a clip that still has the last file open or mapped keeps its
    // contents.
    std::filesystem::remove(file);
    std::ofstream(file, std::ios::binary) << "RIFF" + Number(0, 4) + "WAVE" + chunks;
    return file;
  }
};

TEST_F(AudioClipTest, ReadsWhatOtherProgramsWrite) {
  const std::string odd = "LIST" + Number(3, 4) + "abc" + Number(0, 1);  // chunks begin at even positions
  // As 16 bit numbers the data are 1, 2, -32768 and 0: two frames of two channels, 8 / (2 * 2).
  const AudioClip clip("a",
                       Write(odd + Format(2, 24000, 16) + odd + Samples(8, Number(0x00020001, 4) + Number(0x8000, 4))));
  EXPECT_EQ(clip.Frames(), 2);
  EXPECT_EQ(clip.Rate(), 24000);
  EXPECT_EQ(clip.Samples()[1], 2);
  EXPECT_EQ(clip.Samples()[2], -32768);
}

TEST_F(AudioClipTest, RefusesWhatItCantPlay) {
  // The size in the last case is odd. With its padding byte it makes 2^32, so a position kept in
  // 32 bits would come back to where it was and find playable samples there.
  const std::string some = Samples(4, "abcd"), cases[] = {
                                                   "",
                                                   "fmt ",
                                                   Format(1, 48000, 16),
                                                   some,
                                                   Format(1, 48000, 8) + some,
                                                   Format(6, 48000, 16) + some,
                                                   Format(1, 0, 16) + some,
                                                   Format(1, 48000, 16) + Samples(4, ""),
                                                   Format(1, 48000, 16) + "LIST" + Number(0xFFFFFFFF, 4) + some,
                                               };
  for (const std::string& each : cases) EXPECT_THROW(AudioClip("a", Write(each)), Error) << each.size();
  EXPECT_THROW(AudioClip("a", Folder() + "/nothing.wav"), Error);
  // A file that was cut short plays as far as it goes.
  EXPECT_EQ(AudioClip("a", Write(Format(1, 48000, 16) + Samples(1000, "abcd"))).Frames(), 2);
}

// The songs of a run need more memory than everything else in the game.
TEST_F(AudioClipTest, ALongPieceThatHasEndedLeavesTheMemory) {
  constexpr size_t kSize = 8 << 20;
  const AudioClip clip("a", Write(Format(1, 48000, 16) + Samples(kSize, std::string(kSize, 'a'))));
  const auto megabytes = [] {  // of files, which this process has looked at
    std::ifstream sizes("/proc/self/statm");
    size_t all = 0, resident = 0, shared = 0;
    sizes >> all >> resident >> shared;
    return shared * static_cast<size_t>(sysconf(_SC_PAGESIZE)) >> 20;
  };
  // Touches each sample, so that the whole file is in memory. The sum is about 10^11, too much for
  // 32 bits.
  const auto play = [&clip] { return std::accumulate(clip.Samples(), clip.Samples() + clip.Frames(), int64_t{0}); };
  const int64_t sum = play();
  const size_t playing = megabytes();
  clip.Release();
  // Of the 8 megabytes 7 must be gone. The last one is room for rounding down and for other files.
  EXPECT_LE(megabytes() + 7, playing);
  EXPECT_EQ(play(), sum);
}

TEST_F(AudioClipTest, WhatIsRightDependsOnItsUse) {
  constexpr int kRate = 8000;
  const auto steady = [](double) { return 0.5; };
  const auto stroke = [](double t) { return 0.5 * std::exp(-10 * t); };
  const auto swell = [](double t) { return 0.5 * std::pow(std::sin(std::numbers::pi * t), 2); };
  const struct {
    const char* name;
    double (*loudness)(double);
    std::string asEffect, asMusic, asLoop;
  } cases[] = {
      {"steady", steady, "it is cut off", "it is cut off", ""},
      {"a stroke", stroke, "", "", ""},
      {"a swell", swell, "it is late", "", ""},
  };
  for (const auto& [name, loudness, asEffect, asMusic, asLoop] : cases) {
    const auto at = [loudness](size_t frame, int) {  // a second of a tone
      const double time = static_cast<double>(frame) / kRate;
      return static_cast<float>(loudness(time) * std::sin(2 * std::numbers::pi * 500 * time));
    };
    for (const auto& [use, fault] :
         {std::pair(ClipUse::Effect, asEffect), {ClipUse::Music, asMusic}, {ClipUse::Loop, asLoop}}) {
      const std::string found = FindClipFault(kRate, 1, kRate, use, at);
      // Only what stands before the colon is compared. Without a colon substr takes all, so that
      // an empty answer equals "".
      EXPECT_EQ(found.substr(0, found.find(':')), fault) << name << " " << static_cast<int>(use);
    }
  }
}
