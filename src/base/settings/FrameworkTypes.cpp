#include "base/settings/FrameworkTypes.h"

#include <algorithm>
#include <cmath>

#include "engine/data/Text.h"
#include "engine/data/ToJson.h"

using engine::Json;

namespace orvell {

namespace {

bool Contains(const std::string& type, const char* part) {
  return engine::ToLower(type).find(part) != std::string::npos;
}

double WithTwoDecimals(double value) { return std::round(value * 100) / 100; }

auto Find(auto& parameters, const std::string& name) {
  return std::ranges::find(parameters, name, &Json::Member::first);
}

Json::Object Chosen(const Json::Object& parameters, bool isNumber) {
  Json::Object chosen;
  std::ranges::copy_if(parameters, std::back_inserter(chosen),
                       [isNumber](const Json::Member& each) { return each.second.IsNumber() == isNumber; });
  return chosen;
}

}  // namespace

bool ProgressionEvent::HasParam(const std::string& name) const { return Find(EventParams, name) != EventParams.end(); }

void ProgressionEvent::AddParam(const std::string& name, const Json& value, bool overrideExisting) {
  if (value.IsNull()) return;
  const auto found = Find(EventParams, name);
  if (found == EventParams.end()) {
    EventParams.emplace_back(name, value);
  } else if (overrideExisting) {
    found->second = value;
  }
}

void ProgressionEvent::AddParams(const Json::Object& parameters, bool overrideExisting) {
  for (const auto& [name, value] : parameters) AddParam(name, value, overrideExisting);
}

const Json* ProgressionEvent::TryGetParam(const std::string& name) const {
  const auto found = Find(EventParams, name);
  return found == EventParams.end() || found->second == Json("") ? nullptr : &found->second;
}

Json::Object ProgressionEvent::NumericEventParams() const { return Chosen(EventParams, true); }
Json::Object ProgressionEvent::NonNumericEventParams() const { return Chosen(EventParams, false); }

std::string ProgressionEvent::ProgressionValue() const {
  Json::Object numbers{{"duration", WithTwoDecimals(static_cast<double>(duration))}, {"attempt", attempt}};
  for (Json::Member& each : NumericEventParams()) numbers.push_back(std::move(each));
  Json::List items;
  for (const auto& [name, value] : numbers) {
    if (value.AsNumber() == 0) continue;
    items.push_back(Json::Object{{"key", (ProgressionType.empty() ? "" : ProgressionType + "_") + name},
                                 {"value", value.AsNumber()}});
  }
  return Json(std::move(items)).ToText();
}

std::string ProgressionEvent::ToString() const {
  return "Progression01: " + engine::ToLower(Progression01) + " -- Progression02: " + engine::ToLower(Progression02) +
         " -- ProgressionType: " + engine::ToLower(ProgressionType) +
         " -- ProgressionValue: " + engine::ToLower(ProgressionValue()) +
         " -- EventParams: " + engine::ToLower(Json(EventParams).ToText());
}

bool ImpressionData::IsBanner() const { return Contains(ADType, "banner") || Contains(ADType, "leader"); }
bool ImpressionData::IsInterstitial() const { return Contains(ADType, "inter"); }
bool ImpressionData::IsRewarded() const { return Contains(ADType, "rewarded"); }

}  // namespace orvell
