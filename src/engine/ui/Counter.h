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
  std::function<std::string(double)> write;  // as the game writes all amounts, unless code knows better

  // How amounts are written; set by the game. Without it they are whole numbers with their thousands apart.
  static void SetWriter(std::function<std::string(double)> write);

  Tween CountTo(double to);  // from the number that is seen
  void Show(double number);  // at once

  void OnEnable() override;
  void LateUpdate() override;
  void OnDisable() override { motion.Kill(); }
  RECORD(Counter, value, from, format, after, seconds)

 private:
  std::string Written(double number) const;
  void Put(double number);
  void Write(double number);
  void FitEnd();
  void FreeSize();
  double seen = 0, told = 0;      // `told`: the value that it knows of
  float size = 0, sizeOfEnd = 0;  // the text's own one, and the one that it has while it counts
  bool fitsEnd = true;
  Tween motion;
};

}  // namespace engine
