#pragma once
#include <vector>

#include "engine/ui/RecyclingList.h"
#include "menu/inbox/Message.h"
#include "ui/CustomPopup.h"

class PlayerCommService;

// The list of all messages.
class PlayerCommPopup final : public CustomPopup, public engine::ListSource {
 public:
  engine::Ref<engine::RecyclingList> list;
  engine::Ref<engine::SceneObject> noMessage;  // shown in place of an empty list

  void Awake() override;
  void Appear(PlayerCommService* service);
  void RefreshUI();  // adds and removes rows

  int GetNumberOfCells(engine::RecyclingList&) override { return static_cast<int>(messages.size()); }
  float GetCellViewSize(engine::RecyclingList&, int) override { return 208; }
  engine::SceneObject* GetCellView(engine::RecyclingList& from, int dataIndex, int cellIndex) override;
  RECORD_OF(PlayerCommPopup, CustomPopup, list, noMessage)

 private:
  void ShowArrivals();
  engine::Ref<PlayerCommService> service;
  std::vector<Message> messages;
};
