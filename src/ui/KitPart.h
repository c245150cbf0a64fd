#pragma once
#include <string>

#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// Fills a part of the kit: list.TakeCell("kit/row")->Get<KitPart>()->Show("emoji/trophy", "Stage 3", "62 of 90 waves").
// Rows have two texts, rewards, features and currencies one, tiles none.
class KitPart final : public engine::Component {
 public:
  engine::Ref<engine::Image> icon;
  engine::Ref<engine::Text> text, detail;

  // Without `picture` there is no icon.
  void Show(const engine::AssetRef& picture, const std::string& words = "", const std::string& more = "");
  RECORD(KitPart, icon, (text, Optional()), (detail, Optional()))
};
