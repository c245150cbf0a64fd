#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Tween.h"
#include "engine/data/Record.h"

namespace engine {

// Writes a number into the text beside it and counts on to each new one: rewards, wallets, scores.
class Counter final : public Component {
 public:
  double value = 0;            // where it stands, or counts to; a timeline that changes it does the counting
  std::optional<double> from;  // begins there whenever it is shown; none: it just shows the value
  std::string format = "{0}";  // "x{0}"
  float after = 0, seconds = 0.7f;
  std::function<std::string(double)> write;  // whole numbers with their thousands apart, unless code knows better

  Tween CountTo(double to);  // from the number that is seen
  void Show(double number);  // at once

  void OnEnable() override;
  void LateUpdate() override;
  void OnDisable() override { motion.Kill(); }
  RECORD(Counter, value, from, format, after, seconds)

 private:
  void Write(double number);
  double seen = 0, told = 0;  // `told`: the value that it knows of
  Tween motion;
};

}  // namespace engine
