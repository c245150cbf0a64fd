/*
 * Shows a survey's address in a popup and waits until the player is done with it. The text on
 * screen is broken into lines, while the unbroken address is kept in page for OpenPage.
 */
#include "app/SurveyPopup.h"

#include "engine/data/Text.h"
#include "engine/device/Device.h"
#include "ui/Popups.h"

using namespace engine;

COMPONENT(SurveyPopup);

namespace {

// Breaks a web address into lines by hand: it has no blanks.
std::string InLines(std::string_view address) {
  constexpr int kMost = 34;
  std::string lines;
  while (!address.empty()) {
    const std::string_view line = CutCharacters(address, kMost);
    if (!lines.empty()) lines += '\n';
    lines += line;
    address.remove_prefix(line.size());
  }
  return lines;
}

}  // namespace

Task<> SurveyPopup::Show(std::string address) {
  const Ref<SurveyPopup> popup = Popups::Get<SurveyPopup>("popups/survey");
  popup->page = address;
  popup->address->SetText(InLines(address));
  popup->Open();
  // The reference turns false when the popup is destroyed with its scene. Otherwise the wait lasts
  // until the closing is no longer visible, too.
  co_await WaitUntil([popup] { return !popup || (!popup->isOpen && !popup->visualOpen); });
}

void SurveyPopup::OpenPage() { Device::OpenAddress(page); }
