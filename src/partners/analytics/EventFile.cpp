#include "partners/analytics/EventFile.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "engine/core/Guard.h"
#include "engine/core/Static.h"
#include "engine/data/Date.h"
#include "engine/data/Files.h"
#include "engine/data/Text.h"
#include "engine/data/ToJson.h"

using engine::Files;
using engine::Json;

namespace {

constexpr size_t kKept = 10;
constexpr int kLongestLine = 160;  // Read cuts longer lines
constexpr const char* kEnding = ".jsonl";
// These receivers get events that "hub" has received already, each in its own format.
constexpr const char* kReceivers[] = {"design", "mobile", "crash", "publisher"};

engine::Static<std::ofstream> file;

std::string Folder() { return Files::PersistentFolder() + "/events"; }

// By number, the newest last: clocks can be set back.
std::vector<std::filesystem::path> All() {
  std::vector<std::filesystem::path> all;
  std::error_code none;
  for (const auto& each : std::filesystem::directory_iterator(Folder(), none)) {
    if (each.path().extension() == kEnding) all.push_back(each.path());
  }
  std::ranges::sort(all);
  return all;
}

void KeepNewest(size_t count) {
  const auto all = All();
  for (size_t i = 0; i + count < all.size(); i++) Files::Delete(all[i].string());
}

std::string ShortLine(const Json& told) {
  const auto text = [&told](const char* key) {
    const Json* value = told.Find(key);
    return value ? ToValueText(*value) : "";
  };
  const std::string kind = text("kind"), value = text("value");
  std::string line = text("time").substr(11, 8) + "  " + (kind == "event" ? "" : kind + " ") + text("name");
  if (!value.empty()) line += " = " + value;
  const char* separator = ": ";
  if (const Json* parameters = told.Find("parameters")) {
    for (const auto& [key, each] : parameters->AsObject()) {
      line += std::exchange(separator, ", ") + key + " " + ToValueText(each);
    }
  }
  std::ranges::replace(line, '\n', ' ');
  if (engine::CountCharacters(line) <= kLongestLine) return line;
  return std::string(engine::CutCharacters(line, kLongestLine - 1)) + "…";
}

}  // namespace

void EventFile::Begin() {
  *file = std::ofstream();
  engine::Guarded("the event file", [] {
    Files::MakeFolder(Folder());
    KeepNewest(kKept - 1);
    const auto all = All();
    const int last = all.empty() ? 0 : std::atoi(all.back().stem().c_str());
    file->open(fmt::format("{}/{:06}{}", Folder(), last + 1, kEnding));
  });
}

void EventFile::Forget() {
  *file = std::ofstream();
  engine::Guarded("forgetting events", [] { KeepNewest(0); });
}

void EventFile::Write(const std::string& taker, const std::string& kind, const std::string& name, const Json& value,
                      const Json::Object& parameters) {
  if (!file->is_open()) return;
  Json::Object line{{"time", engine::DateTime::UtcNow().ToIso()}, {"taker", taker}, {"kind", kind}, {"name", name}};
  if (!value.IsNull()) line.emplace_back("value", value);
  if (!parameters.empty()) line.emplace_back("parameters", parameters);
  *file << Json(std::move(line)).ToText() + "\n" << std::flush;
}

std::vector<std::string> EventFile::Read() {
  std::vector<std::string> lines;
  const auto all = All();
  const std::string text = all.empty() ? "" : Files::Read(all.back().string()).value_or("");
  for (const std::string_view each : engine::Split(text, '\n')) {
    if (each.empty()) continue;
    engine::Guarded("an event", [&] {
      const Json told = Json::Parse(each);
      const Json* taker = told.Find("taker");
      if (taker && std::ranges::find(kReceivers, taker->AsText()) == std::end(kReceivers)) {
        lines.push_back(ShortLine(told));
      }
    });
  }
  return lines;
}
