#pragma once
#include "base/sounds/SfxManager.h"
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"

// A band across the field that tells who comes next, and in the first run what to do. Its movements are the template's
// timelines "alert", "tell" and "close".
class GameAlert final : public engine::Component {
 public:
  engine::List<engine::Ref<engine::Text>>
      texts;  // texts, grounds and pictures for a horde, an elite, a boss and a thief
  engine::List<engine::Ref<engine::SceneObject>> bgs;    // lie behind the texts
  engine::List<engine::Ref<engine::SceneObject>> icons;  // stand beside the texts
  engine::Ref<engine::SceneObject> content;

  void Show(int type) { Warn(type, ""); }       // warns after a moment, with the usual text of that kind
  void Warn(int type, const std::string& key);  // with a text of its own, if there is one
  void Show(int type, const std::string& str);  // at once, in place of what is there
  void Close();
  void Hide() { content->SetActive(false); }  // for as long as something else needs the place
  void UnHide() { content->SetActive(true); }
  bool IsOpen() const { return isOpen; }
  RECORD(GameAlert, texts, bgs, icons, content)

 private:
  struct Message {
    int type;
    std::string key, text;  // a key of the texts, or a text
    const char* movement;
  };
  void Begin(const Message& message);  // once what is there has gone
  void Tell(const Message& message);
  engine::Timelines& Movements() const { return *Need<engine::Timelines>(); }
  bool isOpen = false;
};
