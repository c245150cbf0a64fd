#include "engine/ui/Counter.h"

#include <cmath>

#include "engine/core/Tweens.h"
#include "engine/data/Numbers.h"
#include "engine/ui/Text.h"

namespace engine {

COMPONENT(Counter);

void Counter::Write(double number) {
  told = value;
  seen = number;
  const std::string written = write ? write(number) : FormatFixed(std::round(number), 0, NumberStyle::Usual);
  if (Text* text = Get<Text>()) text->SetText(FillIn(format, written));
}

void Counter::Show(double number) {
  motion.Kill();
  value = number;
  Write(number);
}

Tween Counter::CountTo(double to) {
  motion.Kill();
  value = to;
  motion = Tweens::To(this, [this] { return seen; }, [this](double v) { Write(v); }, to, seconds).Unscaled();
  return motion;
}

void Counter::OnEnable() {
  motion.Kill();
  Write(from.value_or(value));
  if (from) CountTo(value).Delayed(after);
}

void Counter::LateUpdate() {
  if (value != told) Show(value);
}

}  // namespace engine
