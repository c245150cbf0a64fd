#pragma once
#include <vector>

#include "engine/core/Tween.h"
#include "engine/ui/Graphic.h"

// The ways between the talents of a group, and the light in them. Its own place is where their places count from.
class TalentWays final : public engine::Graphic {
 public:
  using Way = std::vector<engine::Vec2>;  // the corners of a way
  engine::Color rimColor, litColor;       // `color` is that of a dark way
  float width = 18, rimWidth = 7;

  void Clear();
  void Add(const Way& way, bool isLit);
  engine::Tween Run(const Way& way);  // lets light run along the way, which stays lit

  void Draw(const Frame& frame) override;
  RECORD_OF(TalentWays, Graphic, rimColor, litColor, width, rimWidth)

 private:
  void Stroke(const Frame& frame, const Way& way, float strokeWidth, const engine::Color& stroke,
              float length = 1e9f) const;

  std::vector<Way> all, lit;
  struct Running {
    Way way;
    float length;  // length of the lit part
  };
  std::vector<Running> running;
};
