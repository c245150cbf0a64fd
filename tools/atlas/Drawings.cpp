#include "atlas/Drawings.h"

#include <cmath>
#include <cstdio>
#include <regex>

namespace {

// Picks the bodies of the wanted icons out of a package's one large file.
class IconReader : public nlohmann::json_sax<Json> {
 public:
  IconReader(std::string prefix, const Json& tints, Drawings& drawings)
      : prefix(std::move(prefix)), tints(tints), drawings(drawings) {}
  bool key(std::string& value) override {
    if (depth == 2) icon = value;
    if (depth == 1) section = value;
    last = value;
    return true;
  }
  bool string(std::string& value) override {
    if (depth != 3 || section != "icons" || last != "body") return true;
    const std::string name = prefix + icon;  // the icon's name; tinted ones begin with it
    for (auto i = drawings.lower_bound(name); i != drawings.end() && BaseOf(i->first) == name; ++i) i->second = value;
    return true;
  }
  bool start_object(size_t) override { return ++depth > 0; }
  bool end_object() override { return depth-- > 0; }
  bool null() override { return true; }
  bool boolean(bool) override { return true; }
  bool number_integer(int64_t value) override {
    if (depth == 1 && last == "width") box = static_cast<int>(value);
    return true;
  }
  bool number_unsigned(uint64_t value) override { return number_integer(static_cast<int64_t>(value)); }
  bool number_float(double, const std::string&) override { return true; }
  bool binary(binary_t&) override { return true; }
  bool start_array(size_t) override { return true; }
  bool end_array() override { return true; }
  bool parse_error(size_t, const std::string&, const nlohmann::detail::exception& e) override {
    throw std::runtime_error(e.what());
  }

  void Finish() {
    for (auto& [name, svg] : drawings) {
      if (!name.starts_with(prefix) || svg.empty()) continue;
      const std::string tint = TintOf(name);
      const int margin = tint.empty() ? 0 : box / 20;
      if (!tint.empty()) svg = Tint(svg, tint, margin);
      if (svg.empty()) continue;
      const std::string start = std::to_string(-margin), side = std::to_string(box + 2 * margin);
      svg = "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' color='white' width='" +
            side + "' height='" + side + "' viewBox='" + start + " " + start + " " + side + " " + side + "'>" + svg +
            "</svg>";
    }
  }

 private:
  // Dark around, and from one colour to the next inside, the first one on top. Empty when there is no such tint.
  std::string Tint(const std::string& body, const std::string& tint, int margin) const {
    if (!tints.contains(tint)) return "";
    std::string stops;
    for (size_t i = 0; i < tints[tint].size(); i++) {
      const double place = static_cast<double>(i) / static_cast<double>(tints[tint].size() - 1);
      stops += "<stop offset='" + std::to_string(place) + "' stop-color='" + std::string(tints[tint][i]) + "'/>";
    }
    return "<defs><linearGradient id='tint' gradientUnits='userSpaceOnUse' x2='0' y2='" + std::to_string(box) + "'>" +
           stops +
           "</linearGradient></defs><g color='#0f1a2e' stroke='#0f1a2e' stroke-linejoin='round' stroke-width='" +
           std::to_string(2 * margin) + "'>" + body + "</g>" +
           std::regex_replace(body, std::regex("currentColor"), "url(#tint)");
  }

  std::string prefix, section, icon, last;
  int depth = 0, box = 16;
  const Json& tints;
  Drawings& drawings;
};

void ReadPackage(const fs::path& project, const char* package, const char* prefix, const Json& tints,
                 Drawings& drawings) {
  const fs::path file = project / "art/node_modules" / package / "icons.json";
  std::ifstream stream(file);
  if (!stream) throw std::runtime_error(file.string() + " is missing: run tools/setup");
  IconReader reader(prefix, tints, drawings);
  Json::sax_parse(stream, &reader);
  reader.Finish();
}

struct Color {
  double parts[3];
};

Color ParseColor(const std::string& text) {
  const bool isShort = text.size() == 4;
  Color color{};
  for (size_t i = 0; i < 3; i++) {
    color.parts[i] = std::stoi(isShort ? std::string(2, text[1 + i]) : text.substr(1 + i * 2, 2), nullptr, 16);
  }
  return color;
}

// White becomes the first colour, #666 the last, what lies between goes from one to the next; darker greys darken it.
std::string Recolored(int grey, const std::vector<Color>& colors) {
  constexpr double kDarkest = 0x66;
  const double steps = static_cast<double>(colors.size() - 1);
  const double place = std::clamp((255 - grey) / (255 - kDarkest), 0.0, 1.0) * steps;
  const auto first = static_cast<size_t>(std::min(place, steps - 1));
  const double part = place - static_cast<double>(first), light = std::min(grey / kDarkest, 1.0);
  std::string text = "#";
  for (int i = 0; i < 3; i++) {
    const double value = colors[first].parts[i] * (1 - part) + colors[first + 1].parts[i] * part;
    char digits[3];
    std::snprintf(digits, sizeof digits, "%02x", static_cast<int>(std::lround(value * light)) & 0xFF);
    text += digits;
  }
  return text;
}

// The greys of a drawing in the colours of its tint: a name of art/effects/tints.json, or "#light #dark" written out.
// Empty when there is no such tint.
std::string Recolor(const std::string& svg, const std::string& tint, const Json& tints) {
  std::vector<Color> colors;
  if (tint.starts_with('#')) {
    static const std::regex written("#[0-9a-f]{6}( #[0-9a-f]{6})+");
    if (!std::regex_match(tint, written)) return "";
    for (size_t i = 0; i < tint.size(); i += 8) colors.push_back(ParseColor(tint.substr(i, 7)));
  } else {
    if (!tints.contains(tint)) return "";
    for (const std::string color : tints[tint]) colors.push_back(ParseColor(color));
  }
  static const std::regex grey(R"re(#(?:([0-9a-f]{2})\1\1|([0-9a-f])\2\2)\b)re");
  std::string result;
  auto rest = svg.begin();
  for (auto found = std::sregex_iterator(svg.begin(), svg.end(), grey); found != std::sregex_iterator(); ++found) {
    const std::string digits = (*found)[1].matched ? (*found)[1].str() : (*found)[2].str() + (*found)[2].str();
    result.append(rest, svg.begin() + found->position()).append(Recolored(std::stoi(digits, nullptr, 16), colors));
    rest = svg.begin() + found->position() + found->length();
  }
  return result.append(rest, svg.end());
}

}  // namespace

void ReadDrawings(const fs::path& project, Drawings& drawings) {
  const Json icons = ReadIfThere(project / "art/tints.json"), greys = ReadIfThere(project / "art/effects/tints.json");
  ReadPackage(project, "@iconify-json/fluent-emoji", "emoji/", icons, drawings);
  ReadPackage(project, "@iconify-json/game-icons", "icon/", icons, drawings);
  for (auto& [name, svg] : drawings) {
    const fs::path file = project / "art" / (BaseOf(name) + ".svg");
    if (!svg.empty() || !fs::exists(file)) continue;
    svg = ReadFile(file);
    if (const std::string tint = TintOf(name); !tint.empty()) svg = Recolor(svg, tint, greys);
  }
}
