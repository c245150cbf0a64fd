#pragma once
#include <string>

#include "engine/core/Math.h"
#include "engine/data/Record.h"
#include "engine/text/TextLayout.h"

namespace engine {

// The one place for colors, font looks and inline icons. Colors are used by name wherever data holds one: "gold".
struct Style {
  Map<std::string, Color> colors;
  Map<std::string, TextLook> looks;
  List<std::string> icons;  // of texts that only code writes; also <sprite index=N>
  RECORD(Style, colors, looks, icons)

  static void Use(const std::string& asset);  // before other assets are read
};

}  // namespace engine
