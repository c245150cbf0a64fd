#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Filling.h"
#include "engine/ui/Rect.h"

// Fills an empty row, column or grid with copies of one template, which pop in one after the other. Filled again, it
// shows the new values at once. Where there are hundreds use kit/list.
//
// What `fill` adds to the `clicked` of a row's buttons counts until the row is filled again. What the row's own
// components listen to stays.
class Rows {
 public:
  // Rows::Fill<KitPart>(list->content, "kit/row", quests.Count(), [this](KitPart& row, int index) { … });
  template <class T, class Function>
  static void Fill(engine::Rect* layout, const engine::AssetRef& row, int count, Function fill) {
    engine::SceneObject& rows = layout->Object();
    Take(rows, row, count);
    for (int i = 0; i < count; i++)
      engine::FillAnew(*rows.Child(i), [&] { fill(*rows.Child(i)->template Need<T>(), i); });
  }

 private:
  static void Take(engine::SceneObject& layout, const engine::AssetRef& row, int count);
};
