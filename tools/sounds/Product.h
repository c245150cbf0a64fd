#pragma once
#include <string>
#include <vector>

#include "sounds/Instruments.h"

// A sound or a piece of music on its way from the recipe to the file.
struct Product {
  std::string name, place;
  std::string stamp;  // a hash of all that it is made from
  const Json* recipe = nullptr;
  double semitones = 0;
  unsigned seed = 0;
  const Json* song = nullptr;  // for music: values shared by all its tracks
  std::vector<Stereo> tracks;  // finished tracks that wait for an earlier one
  size_t mixed = 0;            // how many tracks are in `sound`
  Stereo sound;                // the right side is empty but for music
  std::string fault;

  double Loop() const { return song ? 0 : recipe->value("loop", 0.0); }
  bool IsLoop() const { return song ? recipe->value("loop", false) : Loop() > 0; }
};

void MakeSound(Product& product, const Instruments& instruments);
Stereo MakeTrack(const Product& product, size_t index, const Instruments& instruments);  // an instrument of the piece
bool AddTrack(Product& product, size_t index, Stereo track);  // true when the piece has all its tracks
void CloseLoop(Product& product);                             // call it when all tracks are there
