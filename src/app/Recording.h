#pragma once
#include <cstdint>
#include <fstream>
#include <memory>
#include <string>

// The input of a game, frame by frame, to play it again. Both times the game has no network and the same clock and
// random numbers; the caller gives it an empty save folder. One build then ends in the same state every time.
// `prepare` is what has to happen before the scene, under that clock and with those numbers.
class Recorder : public std::enable_shared_from_this<Recorder> {
 public:
  // Starts the game at the beginning that the recording tells.
  static std::shared_ptr<Recorder> Start(const std::string& path, const std::string& scene, void (*prepare)());

  void WriteFrame(double delta);  // after the frame

 private:
  void WritePause(bool isPaused);
  void WriteFocus(bool isFocused);

  std::ofstream file;
};

// Plays a file without a window and gives a hash of the end state. Throws when the file makes no sense.
uint64_t Replay(const std::string& path, void (*prepare)());

// Of everything that play can change: objects, their places and parts, time, random numbers.
uint64_t HashState();
