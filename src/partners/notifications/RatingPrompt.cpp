#include "partners/notifications/RatingPrompt.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Static.h"
#include "engine/data/Date.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"
#include "partners/analytics/EventFile.h"
#include "partners/brennet/Server.h"

using engine::DateTime;
using engine::Preferences;
using orvell::OrvellFramework;

namespace {

constexpr const char* kPostponed = "RatingPrompt.PostponedAt";  // seconds since 1970
constexpr const char* kAnswered = "RatingPrompt.Answered";

engine::Static<bool> isWaiting{false};

bool IsPostponed() {
  const int64_t passed = DateTime::UtcNow().ToUnixSeconds() - Preferences::GetInt(kPostponed);
  return passed >= 0 && passed < OrvellFramework::Settings().appRaterPostponeCooldownInSeconds;
}

}  // namespace

bool RatingPrompt::Show() {
  if (Preferences::Has(kAnswered) || IsPostponed() || !OrvellFramework::HasInternetReachability()) return false;
  ForceShow();
  return true;
}

void RatingPrompt::ForceShow() { isWaiting = true; }
bool RatingPrompt::IsWaiting() { return *isWaiting; }
bool RatingPrompt::WasAnswered() { return Preferences::Has(kAnswered) || Preferences::Has(kPostponed); }
void RatingPrompt::Begin() { isWaiting = false; }

bool RatingPrompt::Rate() {
  Preferences::SetInt(kAnswered, 1);
  const std::string page = brennet::ServicesSettings::StorePage();
  EventFile::Write("device", "rating", page.empty() ? "no store page" : page);
  return !page.empty() && engine::Device::OpenAddress(page);
}

void RatingPrompt::Postpone() { Preferences::SetInt(kPostponed, static_cast<int>(DateTime::UtcNow().ToUnixSeconds())); }
