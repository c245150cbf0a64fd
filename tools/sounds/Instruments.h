#pragma once
#include <string>
#include <utility>
#include <vector>

#include "sounds/Samples.h"

struct Note {
  double start = 0, length = 0;  // seconds
  int key = 60, velocity = 90;
};

struct Instrument {
  int program = 0;
  double early = 0;  // seconds from the start of a note until it is heard
  bool isDrums = false;
};

int Key(const std::string& name);  // "C#4" is 61

// The instruments that art/instruments.json names.
class Instruments {
 public:
  explicit Instruments(Json names) : names(std::move(names)) {}
  Instrument Find(const std::string& name) const;

 private:
  Json names;
};

// Renders the notes; `room` is how much of its echo is heard, 0 to 127.
Stereo Play(const std::vector<Note>& notes, Instrument instrument, double seconds, int room);
