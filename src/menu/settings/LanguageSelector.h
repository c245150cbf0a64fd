#pragma once
#include "engine/content/Action.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// A row of the choice of languages: one of them, by its own name.
class LanguageSelector final : public engine::Component {
 public:
  engine::Ref<engine::Text> text;
  engine::Ref<engine::Image> bg;
  engine::Ref<engine::SceneObject> check;
  engine::AssetRef defaultBg, selectedBg;

  void Initialize(int language);
  void ChangeLanguage();
  RECORD(LanguageSelector, text, bg, check, defaultBg, selectedBg)
  ACTIONS(LanguageSelector, ChangeLanguage)

 private:
  int code = 0;
};
