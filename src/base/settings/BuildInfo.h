#pragma once
#include <string>

#include "engine/device/Device.h"

// Which build this is, as screens and reports tell it.
class BuildInfo {
 public:
  static constexpr unsigned BUILD_NUMBER = 1175;

  static unsigned number() { return BUILD_NUMBER; }
  static std::string version() { return engine::Device::Version(); }
  static const std::string& versionFull() {
    static const std::string text = version() + " (" + std::to_string(number()) + ")";
    return text;
  }
};
