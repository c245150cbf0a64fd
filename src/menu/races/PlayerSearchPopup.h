#pragma once
#include <vector>

#include "engine/ui/Timelines.h"
#include "menu/races/EventPopup.h"

// The others come to the start, one by one. Once all are there the player takes part, and gets the gift for that.
class PlayerSearchPopup final : public EventPopup {
 public:
  engine::Ref<engine::SceneObject> loadingBarTransform;  // gets shorter until all are there
  engine::Ref<engine::Text> title, playerCountText;
  engine::List<engine::Ref<engine::Timelines>> faces;  // they "come" in this order, as many as there is room for

  // Sometimes nobody comes for a while. Lengths are seconds, those of pauses parts of `animationDuration`.
  engine::Vec2 pauseCountLimit{1, 3};  // at least, and below
  DrawRange animationDuration, pauseStartDelayLimit, pauseIntervalLimit, pauseDurationLimit;

  void Open() override;
  void OnClosed() override;

  void Update() override;
  RECORD_OF(PlayerSearchPopup, EventPopup, loadingBarTransform, title, playerCountText, faces, pauseCountLimit,
            animationDuration, pauseStartDelayLimit, pauseIntervalLimit, pauseDurationLimit)

 private:
  struct Pause {
    float begin, seconds;
  };
  void Begin(int count);
  void Show(int found);
  void Join();

  int playerCount = 0, foundPlayerCount = 0;
  std::vector<Pause> pauses;  // those to come, the last one first
  float elapsed = 0, rest = 0, next = 0, step = 0, end = 0;
  bool isSearching = false;
  ItemList items;  // the gift
};
