#include "Golden.h"
#include "KitGame.h"
#include "engine/data/Text.h"
#include "engine/ui/InputField.h"

namespace engine {
namespace {

class InputFieldTest : public KitGame {
 protected:
  InputFieldTest() { Step(); }
  InputField* field = Make<InputField>("kit/input");
};

TEST_F(InputFieldTest, WritesWhileItHasTheKeys) {
  using Key = InputField::Key;
  InputField::Type("lost");
  EXPECT_EQ(field->Value(), "");
  EXPECT_TRUE(field->hint->IsActive());
  Tap({540, 960});
  InputField::Type("Zoë");
  EXPECT_FALSE(field->hint->IsActive());
  InputField::Press(Key::Left);
  InputField::Press(Key::Backspace);
  InputField::Type("<o\n\x7f");  // neither a tag nor a line, nor what some keyboards send for a deletion
  EXPECT_EQ(field->Value(), "Zoë");
  InputField::Press(Key::Right);
  InputField::Press(Key::Backspace);
  EXPECT_EQ(field->Value(), "Zo");
  InputField::Press(Key::Home);
  InputField::Press(Key::Delete);
  InputField::Type("안녕");
  EXPECT_EQ(field->Value(), "안녕o");

  Tap({540, 300});
  EXPECT_FALSE(field->HasKeys());
  EXPECT_FALSE(field->caret->Object().IsActive());
  InputField::Type("lost");
  EXPECT_EQ(field->Value(), "안녕o");
}

// After each key: what is written, where the caret is, and how far a long text has moved.
TEST_F(InputFieldTest, EachKeyDoesWhatItDid) {
  using enum InputField::Key;
  Rect& words = field->text->GetRect();
  words.SetAnchoredPosition({4, -7});
  field->Object().SetActive(false), field->Object().SetActive(true);
  field->most = 60;
  std::string text;
  const auto after = [&](const std::string& what) {
    Step();
    const Vec2 place = words.AnchoredPosition(), caret = field->caret->AnchoredPosition();
    text += fmt::format("{}: \"{}\" caret {:.0f} {:.0f} , text {:.0f} {:.0f}{}\n", what, field->Value(), caret.x,
                        caret.y, place.x, place.y, field->hint->IsActive() ? " hint" : "");
  };
  after("empty");
  field->TakeKeys(), InputField::Type("añ b€c<b>"), after("typed");
  const std::pair<const char*, InputField::Key> keys[] = {
      {"left", Left},     {"left", Left},   {"backspace", Backspace}, {"delete", Delete},      {"right", Right},
      {"right", Right},   {"right", Right}, {"home", Home},           {"left", Left},          {"backspace", Backspace},
      {"delete", Delete}, {"end", End},     {"delete", Delete},       {"backspace", Backspace}};
  for (const auto& [name, key] : keys) InputField::Press(key), after(name);
  InputField::Type("more words than have room in such a field"), after("a long text");
  for (int i = 0; i < 30; i++) InputField::Press(Left);
  after("thirty to the left");
  const Vec2 middle = Vec2(field->Object().Position());
  for (const float x : {-300.0f, 0.0f, 290.0f}) Tap(middle + Vec2(x, 0)), after(fmt::format("tapped at {}", x));
  text += "its caret blinks:";
  Step(2);  // so that the caret never changes just as it is looked at
  for (int i = 0; i < 25; i++) StepSeconds(0.1), text += field->caret->Object().IsActive() ? " |" : " .";
  text += "\n";
  InputField::Press(Escape), InputField::Type("lost"), after("left");
  field->SetValue(""), after("emptied");
  field->isInteractable = false, Tap(middle), InputField::Type("no"), after("tapped while it is off");
  ExpectGolden("fields", text, 1);
}

TEST_F(InputFieldTest, GoesOnAtItsEndWhateverWasWrittenBefore) {
  using Key = InputField::Key;
  field->TakeKeys();
  InputField::Type("é안b");
  InputField::Press(Key::Home);
  InputField::Press(Key::Delete);
  EXPECT_EQ(field->Value(), "안b");
  InputField::Press(Key::Escape);
  field->TakeKeys();
  InputField::Type("c");
  EXPECT_EQ(field->Value(), "안bc");
}

TEST_F(InputFieldTest, AFullOneGoesOnWhereItsTextEnds) {
  field->most = 3;
  field->TakeKeys();
  InputField::Type("abcdef");
  InputField::Press(InputField::Key::Backspace);
  InputField::Type("xyz");
  EXPECT_EQ(field->Value(), "abx");
}

TEST_F(InputFieldTest, TheCaretStaysInItsRoom) {
  Tap({540, 960});
  const float right = 540 + field->text->GetRect().Size().x / 2;
  InputField::Type("ab ");
  Step();
  const float early = field->caret->Object().Position().x;
  InputField::Type("WWWWWWWWWWWWWWWWWWWWWWWW");
  Step();
  EXPECT_EQ(CountCharacters(field->Value()), 16);
  EXPECT_GT(field->caret->Object().Position().x, early);
  EXPECT_LE(field->caret->Object().Position().x, right);
  InputField::Press(InputField::Key::Home);
  Step();
  const float left = field->caret->Object().Position().x;
  EXPECT_LT(left, early - 40);
  Tap({early, 960});  // a tap puts the caret where the finger was
  Step();
  EXPECT_NEAR(field->caret->Object().Position().x, early, 1);
}

TEST_F(InputFieldTest, ALongTextLeavesNoTraceWhenItIsShownAgain) {
  const float rest = field->text->GetRect().AnchoredPosition().x;
  field->SetValue("WWWWWWWWWWWWWWWW");
  EXPECT_LT(field->text->GetRect().AnchoredPosition().x, rest);
  field->Object().SetActive(false);
  field->Object().SetActive(true);
  field->SetValue("a");
  EXPECT_EQ(field->text->GetRect().AnchoredPosition().x, rest);
}

}  // namespace
}  // namespace engine
