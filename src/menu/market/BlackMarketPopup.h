#pragma once
#include "base/time/EverySecond.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Timelines.h"
#include "ui/CustomPopup.h"
#include "ui/UITimer.h"

// The black market: the merchant, and his deals on cards. Other deals come while it is open, too; once its time is over
// he lets the shutter down.
class BlackMarketPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> titleText;
  engine::Ref<engine::Image> mainImage;    // of an event with a picture of its own
  engine::Ref<engine::SceneObject> about;  // what the market is, for who sees it for the first time
  engine::Ref<engine::ScrollView> scroll;
  engine::Ref<UITimer> time, opensText;
  engine::Ref<engine::Timelines> merchant;

  void Open() override;
  void Update() override;
  RECORD_OF(BlackMarketPopup, CustomPopup, titleText, mainImage, about, scroll, time, opensText, merchant)

 private:
  void Initialize();
  void Shut();
  void FollowCards();

  int shownReset = 0;
  bool isShut = false;
  EverySecond second;
};
