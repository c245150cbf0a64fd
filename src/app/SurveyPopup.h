#pragma once
#include <string>

#include "engine/ui/Text.h"
#include "ui/CustomPopup.h"

// Where a survey of the publisher is found.
class SurveyPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> address;

  // Ends when the popup is gone again, also with its scene.
  static engine::Task<> Show(std::string address);

  void OpenPage();
  RECORD_OF(SurveyPopup, CustomPopup, address)
  ACTIONS_OF(SurveyPopup, CustomPopup, OpenPage)

 private:
  std::string page;
};
