#include "partners/analytics/DesignEventsWrapper.h"

#include <algorithm>
#include <string_view>

#include "base/settings/OrvellLog.h"
#include "engine/core/Guard.h"
#include "engine/data/Text.h"
#include "engine/data/ToJson.h"
#include "engine/device/Device.h"
#include "partners/analytics/EventFile.h"

using engine::EnumName;
using engine::Json;

namespace orvell {

namespace {

constexpr const char *kTag = "DesignEventsWrapper", *kTaker = "design";
constexpr int kMostLetters = 64;  // of a progression's name
constexpr std::string_view kRemoved = "up.";
constexpr char kIllegal = '.';

bool Has(std::string_view text, auto part) { return text.find(part) != std::string_view::npos; }
std::string Without(std::string_view text) { return engine::ReplaceAll(text, kRemoved, ""); }

// Dots are only looked for when some field has been marked as a property of the player.
Json::Object Cleaned(const Json::Object& fields) {
  const bool isClean = std::ranges::none_of(fields, [](const Json::Member& each) {
    return Has(each.first, kRemoved) || Has(ToValueText(each.second), kRemoved);
  });
  if (isClean) return fields;
  Json::Object cleaned;
  for (const auto& [key, value] : fields) {
    const std::string name = Without(key), text = Without(ToValueText(value));
    if (!Has(name, kIllegal) && !Has(text, kIllegal)) cleaned.emplace_back(name, text);
  }
  return cleaned;
}

const char* StatusOf(const std::string& progressionType) {
  if (progressionType == "Fail" || progressionType == "Quit") return "Fail";
  return progressionType == "Success" || progressionType == "Skip" ? "Complete" : "Start";
}

// Empty when there are too many names.
std::string Shortened(const std::string& progress) {
  const auto names = engine::Split(progress, '|');
  if (names.size() > 3) {
    OrvellLog::LogW(kTag,
                    fmt::format("Progressions Length: {}! Progressions Length must be 1 or 2 or 3", names.size()));
    return "";
  }
  std::string text;
  for (const std::string_view each : names) {
    if (const int length = engine::CountCharacters(each); length > kMostLetters) {
      OrvellLog::LogW(kTag, fmt::format("Progression Key Length is {}! Limit is {}", length, kMostLetters));
    }
    text += (text.empty() ? "" : "|") + std::string(engine::CutCharacters(each, kMostLetters));
  }
  return text;
}

}  // namespace

// Notes only the build: this service needs no keys.
void DesignEventsWrapper::Prepare() { EventFile::Write(kTaker, "setting", "build", engine::Device::Version()); }

void DesignEventsWrapper::Init(bool consent) {
  SetConsent(consent);
  if (!isEnabled || isInitialized) return;
  OrvellLog::Log(kTag, [this] { return fmt::format("{} events were queued", queuedEvents.size()); });
  isInitialized = true;
  for (; !queuedEvents.empty(); queuedEvents.pop()) engine::Guarded(kTag, queuedEvents.front());
}

void DesignEventsWrapper::SetConsent(bool consent) {
  isEnabled = consent;
  if (!consent) queuedEvents = {};
  EventFile::Write(kTaker, "setting", "consent", consent);
}

void DesignEventsWrapper::Accept(std::function<void()> track) {
  if (!isEnabled) return;
  if (isInitialized) {
    engine::Guarded(kTag, track);
  } else {
    queuedEvents.push(std::move(track));
  }
}

void DesignEventsWrapper::TrackDesignEvent(const std::string& eventName, std::optional<float> eventValue,
                                           const Fields& fields) {
  Accept(
      [=] { EventFile::Write(kTaker, "event", eventName, eventValue ? Json(*eventValue) : Json(), Cleaned(fields)); });
}

void DesignEventsWrapper::TrackProgressEvent(const ProgressionEvent& event, const std::string& progress,
                                             std::optional<int> score, const Fields& fields) {
  Accept([status = StatusOf(event.ProgressionType), progress, score, fields] {
    const std::string names = Shortened(progress);
    if (names.empty()) return;
    EventFile::Write(kTaker, "progression", std::string(status) + " " + names, score ? Json(*score) : Json(), fields);
  });
}

void DesignEventsWrapper::TrackAdEvent(AdAction action, AdType type, const std::string& mediationType,
                                       const std::string& placement, const Fields& fields) {
  Accept([=] {
    const AdType known = type == AdType::Portfolio ? AdType::Undefined : type;
    Json::Object all{{"mediation", mediationType}, {"placement", placement}};
    all.insert(all.end(), fields.begin(), fields.end());
    EventFile::Write(kTaker, "advert", EnumName(action) + " " + EnumName(known), {}, all);
  });
}

}  // namespace orvell
