#pragma once
#include <string>

#include "engine/core/Tween.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"
#include "player/items/FusePopupData.h"

// One value that fusing changes: what it is, what it was, what it becomes.
class EndProductDetailsHandler final : public engine::Component {
 public:
  engine::Ref<engine::Text> detailNameTmp, detailFromTmp, detailToTmp;
  bool isStatistic = false;  // written like those of gear: "+47%"

  void Show(const EndProductDetails& details);
  // Both columns show the old value until the row comes and the second runs to the new one.
  void Init(const EndProductDetails& details);
  engine::Sequence PlaySequence();
  RECORD(EndProductDetailsHandler, detailNameTmp, detailFromTmp, detailToTmp, isStatistic)

 private:
  std::string Written(double value) const;
  void Write(engine::Text* text, double value) const;
  void Count(double value);

  EndProductDetails shown;
  double counted = 0;
};
