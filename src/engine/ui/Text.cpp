/*
 * Finds the string that a text shows, lays it out and draws it, redoing each stage only when its
 * input has changed. Shown takes the string from a function, a translated key or the plain text,
 * in that order. Layout compares its inputs with those of the last one, and Draw keeps its
 * recording until a new layout or look is needed. A language change only raises a shared counter,
 * which each text notices when it is next asked.
 */
#include "engine/ui/Text.h"

#include <utility>

#include "engine/core/Static.h"
#include "engine/core/Tweens.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/draw/Fading.h"
#include "engine/ui/Canvas.h"

namespace engine {

COMPONENT(Text);

namespace {

struct Translation {
  std::function<std::string(const std::string&)> translate;
  int language = 0;  // counts the changes
  bool isRequired = false;
};
Static<Translation> translation;

}  // namespace

void Text::SetTranslator(std::function<std::string(const std::string&)> translate) {
  translation->translate = std::move(translate);
  LanguageChanged();
}
void Text::RequireTexts() { translation->isRequired = true; }
void Text::LanguageChanged() { translation->language++; }

void Text::SetKey(const std::string& value) {
  write = nullptr;
  key = value;
  // A new key is noticed by itself in Shown, but dropped values are not, so the language is reset
  // for them.
  if (!values.empty()) values.clear(), language = -1;
  if (translation->isRequired && !key.empty() && Shown().empty()) throw JsonError("there is no text '" + key + "'");
}

void Text::SetValues(const std::string& ofKey, std::vector<std::string> with) {
  // Showing the same values again, even in each frame, costs no new translation.
  if (key == ofKey && values == with) return;
  write = nullptr;
  key = ofKey;
  values = std::move(with);
  language = -1;  // so that the text is written anew
}

void Text::Write(std::function<std::string()> words) {
  // Has to come before `write` is set, since SetText clears it.
  SetText("");
  translatedKey.clear();
  write = std::move(words);
  language = -1;
  text = Shown();  // a copy of the object begins with it
}

const std::string& Text::Shown() const {
  if (!write && key.empty()) return text;
  if (language == translation->language && (write || translatedKey == key)) return translated;
  language = translation->language;
  if (write) {
    translated = write();
  } else {
    translatedKey = key;
    translated = translation->translate ? translation->translate(key) : key;
    if (!values.empty()) translated = FillInTexts(translated, values.data(), static_cast<int>(values.size()));
  }
  // The case is changed after the values are filled in, so "Level {0}" with 12 becomes "LEVEL 12"
  // as a whole. Plain text returned above keeps its case.
  if (textCase != TextCaseState::None) translated = InCase(translated, textCase == TextCaseState::Upper);
  return translated;
}

void Text::SetText(const std::string& value) {
  write = nullptr;
  key.clear();
  text = value;
  visible = -1;
}

TextStyle Text::Style() const {
  return {size, smallest, Color(), TextLook::Named(look), across, down, wraps, lineSpacing};
}

const TextLayout& Text::Layout() const {
  const std::string& shown = Shown();
  const Vec2 room = GetRect().Size();
  if (!made ||
      !made->Is(shown, look, {size, smallest, lineSpacing, across, down, wraps, room, translation->language})) {
    layout = TextLayout(shown, Style(), room);
    made = {shown, look, {size, smallest, lineSpacing, across, down, wraps, room, translation->language}};
    // Tells Draw that its recording is out of date, without comparing layouts.
    layouts++;
  }
  return layout;
}

Vec2 Text::SizeOf(const std::string& other) const {
  TextStyle style = Style();
  style.wraps = false;
  style.smallest = 0;
  return TextLayout(other, style, Vec2(0)).Size();
}

float Text::HeightIn(float width) const {
  TextStyle style = Style();
  style.smallest = 0;
  return TextLayout(Shown(), style, {width, 0}).Size().y;
}

void Text::HoldSize() {
  LayoutFirst(GetRect());
  // Read before `smallest` becomes 0, because that turns shrinking off and would give back the
  // full size.
  size = FontSize();
  smallest = 0;
}

int Text::LinkAt(Vec2 worldPoint) const {
  const Rect& rect = GetRect();
  return Layout().LinkAt(rect.FromWorld(worldPoint) - rect.Low());
}

void Text::Draw(const Frame& frame) {
  const int most = visible < 0 ? INT32_MAX : visible;
  const TextLayout& text = Layout();
  // Letters overlap each other's outlines, so a faded text is drawn as one picture; its recording stays the same.
  Color tint = frame.Tint(color);
  const Fading fading(std::exchange(tint.a, 1));
  Frame solid = frame;
  // The fading now carries the alpha. Left in the frame, it would make the values compared below
  // differ at each step of a fade.
  solid.alpha = 1;
  kept.Draw({solid, tint, light, most, layouts}, [&text](const Drawn& now) {
    text.Draw([&now](Vec2 point) { return now.frame.At(now.frame.low + point); },
              {now.tint, now.frame.Tint({1, 1, 1, 1}), now.frame.grey, now.light}, now.most);
  });
}

Tween Reveal(Text* text, float seconds) {
  const int count = text->CharacterCount();
  text->visible = 0;
  // `revealed` is a copy; if the text changes meanwhile, the new one is shown whole at once.
  const auto show = [text, revealed = text->Shown()](int v) { text->visible = text->Shown() == revealed ? v : -1; };
  return Tweens::To(text, [text] { return text->visible; }, show, count, seconds).Eased(Ease::Linear);
}

}  // namespace engine
