#pragma once
#include <string>

#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/ui/Text.h"
#include "engine/ui/Touch.h"

namespace engine {

// One line of text from the keyboard. A tap gives it the keys, one elsewhere takes them away.
class InputField final : public Component, public TouchHandler {
 public:
  using Needs = Rect;
  enum class Key { Left, Right, Home, End, Backspace, Delete, Enter, Escape };

  Ref<Text> text;         // written from the left, in one line; it moves when the caret would leave its room
  Ref<Rect> caret;        // a child of `text`
  Ref<SceneObject> hint;  // shown while nothing is written
  bool isInteractable = true;
  int most = 16;          // characters
  BoundActions onSubmit;  // the enter key

  const std::string& Value() const { return text->text; }
  void SetValue(const std::string& value);
  void TakeKeys();
  void LeaveKeys();
  bool HasKeys() const;

  void Awake() override;
  void OnEnable() override { Show(); }
  void Update() override;
  void OnDisable() override { LeaveKeys(); }
  void OnClick(const TouchEvent& event) override;
  RECORD(InputField, text, caret, (hint, Optional()), isInteractable, most, onSubmit)

  // By the window and by tests; they go to the field that has the keys, and nowhere without one.
  static void Type(std::string_view written);
  static void Press(Key key);

 private:
  void Insert(std::string_view written);
  void Handle(Key key);
  void Show();
  float WidthBefore(size_t place) const;

  size_t place = 0;       // of the caret, in bytes
  float restX = 0;        // where the text begins when it fits
  double shownSince = 0;  // the caret blinks, beginning with each key
};

}  // namespace engine
