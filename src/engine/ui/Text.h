#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/Enum.h"
#include "engine/data/Numbers.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/Graphic.h"

namespace engine {

ENUM(TextCaseState, None, Upper, Lower)

// A text on a canvas. `key` names a translated one, which follows the language while the game runs.
class Text final : public Graphic {
 public:
  std::string text;
  std::string key;
  TextCaseState textCase = TextCaseState::None;  // of translated ones
  std::string look;                              // a named font look; empty: the usual one
  float size = 40;
  float smallest = 0;  // shrinks down to this until it fits; 0: never
  Align across = Align::Middle, down = Align::Middle;
  bool wraps = true;
  float lineSpacing = 1;
  int visible = -1;  // how many characters are shown; negative: all

  const std::string& Shown() const;
  void SetText(const std::string& value);
  // A text put together from several: `words` is called again in each other language, so it keeps what it tells of.
  void Write(std::function<std::string()> words);
  Vec2 PreferredSize() const { return SizeOf(Shown()); }  // in one piece, without wrapping
  Vec2 SizeOf(const std::string& other) const;            // how large this one would be with another text
  float HeightIn(float width) const;                      // height of the text in that width
  float FontSize() const { return Layout().FontSize(); }  // after shrinking
  void HoldSize();  // stays at the size that fits now: a countdown would jump with its digits
  int CharacterCount() const { return Layout().CharacterCount(); }  // as `visible` counts them: with icons
  int LinkAt(Vec2 worldPoint) const;
  const std::string& LinkId(int index) const { return Layout().LinkId(index); }

  void Draw(const Frame& frame) override;

  // How keys become texts; set by the game.
  static void SetTranslator(std::function<std::string(const std::string& key)> translate);
  // For the data check: from now on it is a fault of a template to name a key that has no text.
  static void RequireTexts();
  static void LanguageChanged();

  // A translated text with values, such as "Level {0}": label->Show("ui_level", 12).
  template <class... Values>
  void Show(const std::string& ofKey, const Values&... with) {
    SetValues(ofKey, {ToValueText(with)...});
  }
  void SetKey(const std::string& value);
  const std::string& GetKey() const { return key; }

  RECORD_OF(Text, Graphic, text, (key, Through<&Text::SetKey, &Text::GetKey>()), textCase, look, size, smallest, across,
            down, wraps, lineSpacing, visible)

 private:
  TextStyle Style() const;
  const TextLayout& Layout() const;
  void SetValues(const std::string& ofKey, std::vector<std::string> with);

  // The values from which the present layout was made.
  struct Made {
    std::string text, look;
    struct Numbers {
      float size, smallest, lineSpacing;
      Align across, down;
      bool wraps;
      Vec2 room;
      int language;  // languages may write the same letters differently
      bool operator==(const Numbers&) const = default;
    } numbers;
    bool Is(const std::string& otherText, const std::string& otherLook, const Numbers& others) const {
      return numbers == others && text == otherText && look == otherLook;
    }
  };
  mutable std::optional<Made> made;
  mutable TextLayout layout;

  // What decides how the layout is drawn.
  struct Drawn {
    Frame frame;
    Color tint;
    float light;
    int most, layout;
    bool operator==(const Drawn&) const = default;
  };
  mutable int layouts = 0;  // how many were made
  KeptDrawing<Drawn> kept;
  mutable std::string translated;
  mutable std::string translatedKey;
  std::vector<std::string> values;
  std::function<std::string()> write;
  mutable int language = -1;
};

Tween Reveal(Text* text, float seconds);  // letter by letter, tags whole

}  // namespace engine
