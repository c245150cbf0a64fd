#pragma once
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/world/Picture.h"

// Shows what a dead boss leaves: glittering pieces fly out, lie for a moment and rush to the hero. They are worth
// nothing.
class Spoils final : public engine::Component {
 public:
  engine::AssetRef piece;  // a template with a picture
  int count = 30;
  float reach = 7;                                // how far the farthest piece flies
  float flight = 0.5f, rest = 0.5f, rush = 0.4f;  // seconds: out, on the ground, to the hero

  void Awake() override;
  void OnEnable() override;
  void Update() override;
  RECORD(Spoils, piece, count, reach, flight, rest, rush)

 private:
  void Place(engine::Picture& each, int number) const;
  std::vector<engine::Ref<engine::Picture>> pieces;
  float age = 0;
};
