#pragma once
#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/data/Record.h"
#include "menu/shell/HomeIcons.h"

// Lets open at home what may open by itself, offers or not: OfferTriggers says whose turn it is. Offers that were shown
// have their icons here.
class OfferPopupManager final : public engine::Component {
 public:
  void Start() override;
  RECORD(OfferPopupManager)

 private:
  void PutIcons();
  engine::Task<> FollowDays();
  engine::Task<> ComeHome();
  std::vector<std::shared_ptr<HomeIcon>> icons;
};
