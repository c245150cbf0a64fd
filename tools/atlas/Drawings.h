#pragma once
#include <map>
#include <string>

#include "Maker.h"

// The drawings behind names such as "emoji/bat", "icon/ring gold" and "effects/flame fire"; empty where there is none.
using Drawings = std::map<std::string, std::string>;

void ReadDrawings(const fs::path& project, Drawings& drawings);

inline Json ReadIfThere(const fs::path& file) { return fs::exists(file) ? ReadJson(file) : Json::object(); }

inline std::string BaseOf(const std::string& name) { return name.substr(0, name.find(' ')); }
inline std::string TintOf(const std::string& name) {
  const size_t space = name.find(' ');
  return space == std::string::npos ? "" : name.substr(space + 1);
}
