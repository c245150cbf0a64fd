#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"
#include "engine/ui/Timelines.h"
#include "run/screens/OfferedSkillUI.h"

// A reel of the slot machine: pictures run by, then it becomes the card of the one at which it stopped.
class Slot final : public engine::Component {
 public:
  engine::Ref<engine::Rect> rewards;       // the strip of pictures
  engine::Ref<SkillTile> realReward;       // where it stops
  engine::Ref<SkillTile> prize;            // a copy of `realReward`, which moves onto the card
  engine::Ref<OfferedSkillUI> skillUi;     // the card
  engine::Ref<engine::SceneObject> risen;  // on the card of a skill
  engine::AssetRef picture;                // a template for the others

  void Rewind();  // to a reel that stands
  void SpinAnimation(float delay, int id, float goldAmount);
  void CompleteSpinSequence(float delay);
  void InfoAnimation(float delay, float yPos);

  static constexpr float kJoining = 0.25f;  // seconds
  bool HasGold() const { return gold > 0; }
  void TakeGold(Slot& other);  // of another reel, which flies here and becomes no card

  void Awake() override;
  RECORD(Slot, rewards, realReward, prize, skillUi, risen, picture)

 private:
  void ShowOthers();
  engine::Sequence Play(float delay, const char* movement);

  int currentId = 0;
  float gold = 0;  // its share of what the chest has
  engine::Tween spinSequence;
};
