#pragma once
#include "engine/ui/Counter.h"
#include "engine/ui/Text.h"

// A number that tells what got better: it runs to its new value while the difference rises beside it and fades. A
// kit/running-value; `number->write` says how it is written, usually whole up to 99,999.
class RunningValue final : public engine::Component {
 public:
  engine::Ref<engine::Counter> number;
  engine::Ref<engine::Text> difference;

  void Awake() override;
  void Show(double value);  // runs there from the value before, if there was one
  void Jump(double value);  // without running: the value is that of something else
  RECORD(RunningValue, number, difference)

 private:
  std::optional<double> shown;
};
