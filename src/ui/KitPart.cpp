#include "ui/KitPart.h"

COMPONENT(KitPart);

void KitPart::Show(const engine::AssetRef& picture, const std::string& words, const std::string& more) {
  icon->SetPicture(picture);
  icon->SetEnabled(picture.IsValid());
  if (text) text->SetText(words);
  if (!detail) return;
  detail->SetText(more);
  detail->Object().SetActive(!more.empty());
  text->down = more.empty() ? engine::Align::Middle : engine::Align::End;  // close to the detail below it
}
