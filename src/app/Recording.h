#pragma once
#include <cstdint>
#include <fstream>
#include <string>

// The input of a game, frame by frame, and playing it again. Two replays of one file by one build end in the same state.
class Recorder {
 public:
  explicit Recorder(const std::string& path);  // seeds the game's random numbers
  void WriteFrame(double delta);               // after the frame

 private:
  std::ofstream file;
};

// Plays a file without a window and gives a hash of the end state. Throws when the file makes no sense.
uint64_t Replay(const std::string& path);

// Of everything that play can change: objects, their places and parts, time, random numbers.
uint64_t HashState();
