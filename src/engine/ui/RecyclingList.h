#pragma once
#include <functional>
#include <unordered_map>
#include <vector>

#include "engine/content/Template.h"
#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/core/Tween.h"
#include "engine/data/Record.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Scroller.h"
#include "engine/ui/Touch.h"

namespace engine {

class RecyclingList;

// Tells a list what it shows. A component of the screen implements it.
class ListSource {
 public:
  virtual int GetNumberOfCells(RecyclingList& list) = 0;
  virtual float GetCellViewSize(RecyclingList& list, int dataIndex) = 0;  // along the list
  // Takes a cell from the list, fills it and gives it back. A cell that was used before may still wait for pictures.
  virtual SceneObject* GetCellView(RecyclingList& list, int dataIndex, int cellIndex) = 0;

 protected:
  ~ListSource() = default;
};

// A long row or column of which only the cells in view exist; they are filled again as it moves. `content` hangs at the
// upper left corner and carries them. Positions are units from the strip's start to the view's.
class RecyclingList final : public Component, public DragHandler, public ListSource {
 public:
  using Needs = Rect;
  Ref<Rect> content;
  bool horizontal = false;
  Margins margins;
  float spacing = 0;
  int columns = 0;     // cells side by side, in the middle and as wide as they are; 0: one that fills the width
  Ref<Rect> window;    // a scrolled window with other things, in which the list is as long as all its cells
  bool snaps = false;  // rests where `cellPoint` of a cell lies at `viewPoint` of the view
  float cellPoint = 0.5f, viewPoint = 0.5f;  // 0 to 1 along the list
  bool takesDrags = true;                    // false: only code moves it
  int first = 0;                             // the cell at which it stands when it is filled for the first time

  // Cells of one kind: list->Fill<KitPart>("kit/row", letters.Count(), [this](KitPart& row, int index) { … });
  // Filled again the list stays where it is, and fingers let go. What the function adds to the `clicked` of a cell's
  // buttons counts until the cell is filled again.
  // `thing`, if given, tells what a row shows: what has changed places since the last filling then runs to its new one.
  using ThingOf = std::function<const void*(int)>;
  template <class T, class Function>
  void Fill(const AssetRef& cell, int count, Function fill, ThingOf thing = nullptr) {
    Fill(cell, count, [fill](SceneObject& view, int index) { fill(*view.Need<T>(), index); }, std::move(thing));
  }
  void Fill(const AssetRef& cell, int count, std::function<void(SceneObject&, int)> fill, ThingOf thing = nullptr);

  void SetSource(ListSource* value) { source = value; }  // for cells of several kinds or sizes
  void Reload(bool keepsPosition = false);  // when rows come, go or change places: from the top, fingers let go
  void Refresh();                           // shows new values of the same rows; a button that is held stays held
  // For the source: a cell that is free, or a new copy of that template or object, which has to stay.
  SceneObject* TakeCell(const AssetRef& original);
  SceneObject* TakeCell(SceneObject& original);

  Vec2 ContentSize() const;  // of all cells, for FitToContent
  float Position() const { return least + scroller.position; }
  void SetPosition(float value);
  void JumpTo(int dataIndex, float pointOfCell = 0, float pointOfView = 0);  // at once, as far as the list can go
  void GlideTo(int dataIndex);               // moves there as if a finger had swung it; only for lists that snap
  int Goal() const;                          // the cell at which it rests or will rest; only for lists that snap
  int CellAt(float position) const;          // the nearest one; -1 in an empty list
  SceneObject* ViewOf(int dataIndex) const;  // null when it is out of view
  Vec3 WorldPlaceOf(int dataIndex) const;    // the middle of a cell, seen or not; the list must be filled
  int LastVisible() const;                   // -1 in an empty list

  // Coming to rest raises the last onScrolled, then onSnapped, then onScrolling with false.
  Event<bool> onScrolling;
  Event<float> onScrolled;                   // the position
  Event<int, SceneObject*, bool> onSnapped;  // data index and view; true: since a reload, nobody moved it

  void LateUpdate() override;
  void OnDisable() override;
  bool TakesDrag(Vec2 way) const override;
  bool IsCaughtByPress() const override { return scroller.Flies(); }
  void OnDragBegin(const TouchEvent&) override;
  void OnDrag(const TouchEvent&, Vec2 step) override;
  void OnDragEnd(const TouchEvent&) override;
  RECORD(RecyclingList, content, horizontal, margins, spacing, columns, (window, Optional()), snaps, cellPoint,
         viewPoint, takesDrags)

 private:
  static constexpr int kFree = -1;
  struct Cell {
    Ref<SceneObject> view, original;
    int index = kFree;
    int last = kFree;     // the row that it showed before; changed by a reload
    bool leaves = false;  // its row has moved out of view: the cell runs there
    Vec2 home{0};         // the cell's lower left corner at rest
    Vec2 shift{0};        // from `home`, where the row begins to run
  };
  struct Place {
    float start = 0, size = 0;
  };
  struct Range {
    float from, to;
  };
  // The list is its own source after Fill:
  int GetNumberOfCells(RecyclingList&) override { return count; }
  float GetCellViewSize(RecyclingList&, int dataIndex) override;
  SceneObject* GetCellView(RecyclingList&, int dataIndex, int cellIndex) override;

  Range Seen() const;
  float ViewLength() const;
  Vec2 Room() const;
  float Breadth(const Rect& cell) const;  // across the list
  int Across() const { return columns > 0 ? columns : 1; }
  float PlaceFor(int index, float pointOfCell, float pointOfView) const;
  int SnapIndex(float position) const;
  float EndOfCells() const;
  void FindRange();
  void MoveContent();
  void ShowCells();
  void FillCell(int index);
  Vec2 CornerOf(int index, const Rect& cell) const;
  void Put(Cell& cell) const;
  void Move(const Cell& cell) const;
  void Settle();
  void Snap(bool isFirst);

  using Corners = std::unordered_map<const void*, Vec2>;  // upper left corners in the view, by what the cell shows
  Corners CornersOfThings() const;
  void FindThings();
  void RunFrom(const Corners& before);
  void EndRun();

  Ref<ListSource> source;
  std::shared_ptr<const Template> kind;  // of cells that Fill asked for
  int count = 0;
  std::function<void(SceneObject&, int)> fill;
  ThingOf thingOf;
  std::vector<const void*> things;                         // what each cell shows, if it is known
  std::vector<Place> places;                               // places of all cells, seen or not
  std::vector<Cell> cells;                                 // the cells that exist just now
  std::vector<std::shared_ptr<const Template>> templates;  // of the cells: loaded once
  int filling = 0;
  Scroller scroller;  // from `least` on
  float least = 0;
  Vec2 viewSize{0};
  bool isScrolling = false;
  Tween run;
  float left = 0;  // the part of the way that running cells still have before them
};

}  // namespace engine
