#pragma once
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/data/Record.h"

// Lets open at home what may open by itself: OfferTriggers says what that is.
class OfferPopupManager final : public engine::Component {
 public:
  void Start() override { ComeHome(); }
  RECORD(OfferPopupManager)

 private:
  engine::Task<> ComeHome();
};
