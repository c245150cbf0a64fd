#pragma once
#include <string>
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/core/Task.h"
#include "engine/ui/Group.h"
#include "menu/stages/StageObject.h"
#include "player/config/StageData.h"
#include "ui/CustomButton.h"

// The place of a stage in the strip of islands. Its island is loaded when the place is about to be seen.
class StageObjectContainer final : public engine::Component {
 public:
  engine::Map<std::string, engine::AssetRef> ofGrounds;  // for stages that have no island of their own
  engine::Ref<CustomButton> model;                       // the island with all that is on it
  engine::Ref<engine::Group> look;                       // dark and grey while the stage is locked
  engine::Ref<engine::Rect> mark;                        // the lock, or the sign that the stage is won
  engine::Ref<engine::SceneObject> lockRt, wonRt;
  float farScale = 0.6f;  // of an island beside the one in the middle
  float height = 250;     // units that it is lifted by
  float lean = 7;         // degrees, while it is moved aside

  static engine::AssetRef IslandOf(const StageData& stage);  // a template with a StageObject

  void Show(int stage);
  void Refresh();                                           // the player got farther
  StageObject* GetCurrentObject() const { return island; }  // null while it loads
  int Stage() const { return shown; }

  // So many places right of the middle, lifted from 0 to 1. With `apart` 0 only the one in the middle is there.
  void Stand(float places, float lifted, float apart);
  void Squash(const std::string& movement);  // squashes the island as it is "lift"ed, or "land"s
  engine::Task<> Unlock();                   // the lock shakes until it bursts
  void Burst();
  RECORD(StageObjectContainer, ofGrounds, model, look, mark, lockRt, wonRt, farScale, height, lean)
  ACTIONS(StageObjectContainer, Burst)

 private:
  engine::Task<> Load(int stage);

  engine::Task<> loading;  // loads the island asked for last
  int shown = -1;
  engine::Ref<StageObject> island;
};

// A line "file: what is wrong" for each stage without an island, such as one whose ground is none.
std::vector<std::string> CheckIslands();
