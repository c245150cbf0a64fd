#pragma once
#include <string>

#include "engine/ui/Text.h"
#include "ui/CustomPopup.h"

// Shows the player the address of one of the publisher's surveys.
class SurveyPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> address;

  // Ends when the popup has closed, or when its scene ends.
  static engine::Task<> Show(std::string address);

  void OpenPage();
  RECORD_OF(SurveyPopup, CustomPopup, address)
  ACTIONS_OF(SurveyPopup, CustomPopup, OpenPage)

 private:
  std::string page;
};
