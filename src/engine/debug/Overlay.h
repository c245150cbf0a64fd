#pragma once
#include "engine/core/Event.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/InputField.h"

namespace engine {

// Developers' windows above the game, made with Dear ImGui. It catches the touches that meet them.
class Overlay final : public Graphic {
 public:
  static Event<>& OnDraw();  // receivers call ImGui::Begin and so on; the first one brings the overlay up

  // Called by the window and by tests, as those of InputField are.
  static void Type(std::string_view written);
  static void Press(InputField::Key key);

  void Awake() override;
  void Update() override;
  void OnDestroy() override;
  void Draw(const Frame& frame) override;

 private:
  void TakeInput() const;
  void CoverWindows() const;
  std::shared_ptr<Texture> font;
};

}  // namespace engine
