#pragma once
#include <string>

#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/data/Record.h"
#include "engine/ui/Text.h"

// Shows another tip each time it appears.
class TipHandler final : public engine::Component {
 public:
  engine::Ref<engine::Text> tipText;
  engine::List<std::string> tips;  // keys

  void OnEnable() override;
  RECORD(TipHandler, tipText, tips)
};
