#pragma once
#include "engine/core/Event.h"
#include "engine/core/List.h"
#include "engine/ui/Timelines.h"
#include "ui/CustomButton.h"

// Tabs: a tap on one of `tabs` lights it and slides its page in. For a popup, screen or part of one that has an object
// "tabs" with kit/page-tabs and an object "pages" with as many kit/pages in the same order.
class Pages final : public engine::Component {
 public:
  engine::List<engine::Ref<CustomButton>> tabs;
  engine::List<engine::Ref<engine::Timelines>> pages;

  engine::Event<int> OnShown;
  int Current() const { return current; }
  void Show(int page);

  void Awake() override;
  RECORD(Pages, tabs, pages)

 private:
  void Light();
  int current = 0;
};
