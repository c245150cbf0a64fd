/*
 * Loads one style asset and installs its colors, font looks and icons for use by name or index.
 */
#include "engine/ui/Style.h"

#include "engine/content/Assets.h"

namespace engine {

ASSET(Style);

void Style::Use(const std::string& asset) {
  const std::shared_ptr<const Style> style = Assets::Load<Style>(asset);
  SetNamedColors(style->colors);
  TextLook::SetNamed(style->looks);
  TextLayout::SetIcons(style->icons);
}

}  // namespace engine
