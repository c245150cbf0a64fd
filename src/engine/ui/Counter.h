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
  double value = 0;            // the number shown, or the goal; a timeline that changes it makes it count
  std::optional<double> from;  // where counting begins whenever it is shown; none: it doesn't count
  std::string format = "{0}";  // "x{0}"
  float after = 0, seconds = 0.7f;
  std::function<std::string(double)> write;  // as the game writes all amounts, unless code knows better

  // How amounts are written; set by the game. Without it they are whole numbers with their thousands apart.
  static void SetWriter(std::function<std::string(double)> write);

  Tween CountTo(double to);  // runs from the number that is shown now
  void Show(double number);  // shows it at once, without counting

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
  float size = 0, sizeOfEnd = 0;  // the text's own size, and its size while it counts
  bool fitsEnd = true;
  Tween motion;
};

}  // namespace engine
