#include "base/settings/OrvellFramework.h"

#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Assets.h"
#include "engine/core/Static.h"

namespace orvell {

OrvellFrameworkSettings& OrvellFramework::Settings() {
  static engine::Static<OrvellFrameworkSettings> settings;
  return *settings;
}

void OrvellFramework::UseShippedSettings() {
  Settings() = *engine::Assets::Load<OrvellFrameworkSettings>("settings/framework");
}

}  // namespace orvell
