#pragma once
#include "engine/content/Template.h"
#include "ui/CustomPopup.h"

namespace engine {
class Canvas;
}

// Every popup of a scene. Each is made when it is first asked for and kept until the scene changes: scenes list none.
class Popups {
 public:
  template <class T = CustomPopup>
  static T* Open(const engine::AssetRef& path) {
    T* popup = Get<T>(path);
    popup->Open();
    return popup;
  }
  // To be told first what it shows: Popups::Get<GearPopup>("popups/gear")->Open(gear).
  template <class T = CustomPopup>
  static T* Get(const engine::AssetRef& path) {
    return Find(path)->Object().template Need<T>();
  }
  // The same for what may be asked for from within itself: while one is open, a second copy that opens on top of it.
  template <class T = CustomPopup>
  static T* GetAnother(const engine::AssetRef& path) {
    return FindClosed(path)->Object().template Need<T>();
  }
  static CustomPopup* Opened(const engine::AssetRef& path);  // null when it is closed: nothing is made for the question
  static engine::Canvas& Layer();                            // that they stand on

 private:
  static CustomPopup* Find(const engine::AssetRef& path);
  static CustomPopup* FindClosed(const engine::AssetRef& path);
};
