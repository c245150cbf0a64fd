#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"
#include "engine/ui/Timelines.h"
#include "run/screens/OfferedSkillUI.h"

// A reel of the slot machine: pictures run past, and the one at which it stops becomes a card.
class Slot final : public engine::Component {
 public:
  engine::Ref<engine::Rect> rewards;       // the strip of pictures
  engine::Ref<SkillTile> realReward;       // the picture at which the reel stops
  engine::Ref<SkillTile> prize;            // a copy of `realReward` that moves onto the card
  engine::Ref<OfferedSkillUI> skillUi;     // the card
  engine::Ref<engine::SceneObject> risen;  // shows on the card of a skill
  engine::AssetRef picture;                // a template for the passing pictures

  void Rewind();  // shows the reel as it stands before a spin
  void SpinAnimation(float delay, int id, float goldAmount);
  void CompleteSpinSequence(float delay);
  void InfoAnimation(float delay, float yPos);

  static constexpr float kJoining = 0.25f;  // seconds that the gold of another reel flies here
  bool HasGold() const { return gold > 0; }
  void TakeGold(Slot& other);  // the other reel's gold flies here, and it gets no card

  void Awake() override;
  RECORD(Slot, rewards, realReward, prize, skillUi, risen, picture)

 private:
  void ShowOthers();
  engine::Sequence Play(float delay, const char* movement);

  int currentId = 0;
  float gold = 0;  // this reel's share of the chest's gold
  engine::Tween spinSequence;
};
