#pragma once
#include "engine/core/Map.h"
#include "engine/ui/Image.h"
#include "engine/ui/Timelines.h"
#include "player/progress/TalentsData.h"
#include "ui/CustomButton.h"

enum class TalentState { Closed, Open, Bought };

// A talent in its tower: whether it is bought, can be, or waits for others.
class TalentButton final : public engine::Component {
 public:
  engine::Ref<engine::Image> rim, face, icon;
  engine::Ref<engine::SceneObject> glow, check, lock;  // `lock`: only great talents have it
  // What it looks like in each state. Without a face for its type it keeps its own.
  engine::AssetRef closedRim, openRim, boughtRim, closedFace;
  engine::Map<TalentType, engine::AssetRef> faces;
  engine::Color closedIcon;

  void Show(TalentType type, TalentState state);
  void Change(TalentType type, TalentState state);  // like Show, with a movement that the player sees
  TalentState State() const { return shown; }

  RECORD(TalentButton, rim, face, icon, glow, check, (lock, Optional()), closedRim, openRim, boughtRim, closedFace,
         faces, closedIcon)

 private:
  TalentState shown = TalentState::Closed;
};
