#include "engine/ui/Counter.h"

#include <cmath>

#include "engine/core/Static.h"
#include "engine/core/Tweens.h"
#include "engine/data/Numbers.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"

namespace engine {

COMPONENT(Counter);

namespace {

Static<std::function<std::string(double)>> writer{
    [](double number) { return FormatFixed(std::round(number), 0, NumberStyle::Usual()); }};

}  // namespace

void Counter::SetWriter(std::function<std::string(double)> write) { *writer = std::move(write); }

std::string Counter::Written(double number) const { return FillIn(format, write ? write(number) : (*writer)(number)); }

void Counter::Put(double number) {
  if (Text* text = Get<Text>()) text->Write([this, number] { return Written(number); });
}

void Counter::Write(double number) {
  told = value;
  seen = number;
  Put(number);
}

void Counter::FreeSize() {
  if (Text* text = Get<Text>(); text && text->size == sizeOfEnd) text->size = size;
}

// Few digits have room for larger ones than the many of the end: the text would shrink while it counts.
void Counter::FitEnd() {
  fitsEnd = true;
  Text* text = Get<Text>();
  if (!text || text->smallest <= 0) return;
  FreeSize();
  size = text->size;
  Put(value);
  LayoutFirst(text->GetRect());
  text->size = sizeOfEnd = text->FontSize();
  Put(seen);
}

void Counter::Show(double number) {
  motion.Kill();
  value = number;
  fitsEnd = true;
  FreeSize();
  Write(number);
}

// On the way to a whole number there are only whole ones.
Tween Counter::CountTo(double to) {
  motion.Kill();
  value = told = to;  // also when it is asked within this frame's LateUpdate
  fitsEnd = false;
  const bool isWhole = to == std::trunc(to);
  const auto step = [this, isWhole](double number) { Write(isWhole ? std::trunc(number) : number); };
  motion = Tweens::To(this, [this] { return seen; }, step, to, seconds).Unscaled();
  return motion;
}

void Counter::OnEnable() {
  motion.Kill();
  Write(from.value_or(value));
  if (from) CountTo(value).Delayed(after);
}

void Counter::LateUpdate() {
  if (value != told) Show(value);
  if (!fitsEnd) FitEnd();
}

}  // namespace engine
