#pragma once
#include "engine/ui/Timelines.h"
#include "ui/CustomPopup.h"
#include "ui/items/RewardRow.h"

// What may be in the snitch's bag, and the advert for which it drops that.
class SnitchPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Timelines> scene;
  engine::Ref<RewardRow> rewards;

  void Open() override;
  void OnClickAd();
  RECORD_OF(SnitchPopup, CustomPopup, scene, rewards)
  ACTIONS_OF(SnitchPopup, CustomPopup, OnClickAd)

 private:
  void OnSnitchCaught(const ItemList& given);
};
