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
  // For a popup that needs data before it opens: Popups::Get<GearPopup>("popups/gear")->Open(gear).
  template <class T = CustomPopup>
  static T* Get(const engine::AssetRef& path) {
    return Find(path)->Object().template Need<T>();
  }
  // As Get, for popups that can open themselves again: if one is open, it returns a copy to open on top.
  template <class T = CustomPopup>
  static T* GetAnother(const engine::AssetRef& path) {
    return FindClosed(path)->Object().template Need<T>();
  }
  static CustomPopup* Opened(const engine::AssetRef& path);  // null when the popup is closed; creates none
  static engine::Canvas& Layer();                            // the canvas of all popups

 private:
  static CustomPopup* Find(const engine::AssetRef& path);
  static CustomPopup* FindClosed(const engine::AssetRef& path);
};
