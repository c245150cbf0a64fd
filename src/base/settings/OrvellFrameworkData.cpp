#include "base/settings/OrvellFrameworkData.h"

#include "engine/data/Preferences.h"

using engine::Preferences;

namespace orvell {

namespace {
constexpr const char *kIsOldUser = "OrvellFramework.IsNewUser", *kSessionCount = "OrvellFramework.SessionCountKey";
}

bool OrvellFrameworkData::IsNewUser() { return Preferences::GetInt(kIsOldUser) == 0; }
int OrvellFrameworkData::SessionCount() { return Preferences::GetInt(kSessionCount); }
void OrvellFrameworkData::SetSessionCount(int value) { Preferences::SetInt(kSessionCount, value); }
void OrvellFrameworkData::Save() { Preferences::SetInt(kIsOldUser, 1); }

}  // namespace orvell
