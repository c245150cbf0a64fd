#pragma once
#include <string>
#include <vector>

#include "sounds/Instruments.h"

// A sound or a piece of music on its way from the recipe to the file.
struct Product {
  std::string name, place;
  std::string stamp;  // of all that it is made from
  const Json* recipe = nullptr;
  double semitones = 0;
  unsigned seed = 0;
  const Json* song = nullptr;  // of music: what its pieces share
  std::vector<Stereo> tracks;  // those that wait for one before them
  size_t mixed = 0;            // so many tracks are in `sound`
  Stereo sound;                // the right side is empty but for music
  std::string fault;

  double Loop() const { return song ? 0 : recipe->value("loop", 0.0); }
  bool IsLoop() const { return song ? recipe->value("loop", false) : Loop() > 0; }
};

void MakeSound(Product& product, const Instruments& instruments);
Stereo MakeTrack(const Product& product, size_t index, const Instruments& instruments);  // one instrument of a piece
bool AddTrack(Product& product, size_t index, Stereo track);  // whether the piece has all of them now
void CloseLoop(Product& product);                             // then
