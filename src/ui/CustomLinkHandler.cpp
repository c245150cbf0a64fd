#include "ui/CustomLinkHandler.h"

#include "engine/ui/Text.h"
#include "partners/brennet/Browser.h"

COMPONENT(CustomLinkHandler);

void CustomLinkHandler::OnClick(const engine::TouchEvent& event) {
  const auto& text = *Need<engine::Text>();
  const int link = text.LinkAt(event.position);
  if (link >= 0 && !text.LinkId(link).empty()) brennet::Browser::Open(text.LinkId(link));
}
