#include "ui/KitPart.h"

COMPONENT(KitPart);

void KitPart::Show(const engine::AssetRef& picture, const std::string& words, const std::string& more) {
  icon->SetPicture(picture);
  icon->SetEnabled(picture.IsValid());
  if (text) text->SetText(words);
  if (!detail) return;
  detail->SetText(more);
  detail->Object().SetActive(!more.empty());  // the text alone stands in the middle
}
