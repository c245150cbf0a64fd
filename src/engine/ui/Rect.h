#pragma once
#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Record.h"

namespace engine {

// The place of an interface object: a rectangle that hangs at a part of its parent's. The object's own position is the
// rectangle's pivot, on screen canvases in screen pixels: writing either moves the other.
//
// In templates: "at": [x, y], "size": [w, h], "pivot": [x, y], "anchor": a name such as "top", "bottom-left", "middle",
// "stretch", "stretch-top", or [lowX, lowY, highX, highY].
class Rect final : public Component {
 public:
  // Changing anchors and pivot keeps the numbers of position and size, so the rectangle may jump or stretch.
  Vec2 anchorLow{0.5f}, anchorHigh{0.5f};  // as parts of the parent's rectangle
  Vec2 pivot{0.5f};
  Vec2 sizeDelta{100};  // the size; between stretched anchors what is added to theirs

  Vec2 AnchoredPosition() const;  // of the pivot, from the anchors
  void SetAnchoredPosition(Vec2 value);
  void SetAnchors(Vec2 low, Vec2 high);

  // How far it was moved from where its row, column or grid puts it, which it then follows: (0, 0) brings it home.
  // Elsewhere the same as the anchored position. Movements count from here. Who is new there comes home first, whatever
  // place it was given, as pools give one to everybody: only a shift counts before the first layout.
  Vec2 Shift() const;
  void SetShift(Vec2 value);

  // How much smaller it is drawn while a finger holds it, with all that is on it, and so much darker and lower: 0.1 is
  // usual. Its place, its scale and where it takes touches stay.
  float pressed = 0;

  Vec2 Size() const { return size; }            // after the last layout
  bool IsLaidOut() const { return isLaidOut; }  // at least once
  Vec2 Low() const { return -pivot * size; }    // corners around the object's own place
  Vec2 High() const { return (Vec2(1) - pivot) * size; }
  void SetWidth(float width);  // whatever the anchors
  void SetHeight(float height);
  void SetSize(Vec2 value) { SetWidth(value.x), SetHeight(value.y); }

  struct Corners {
    Vec3 points[4];  // in the world: lower left, lower right, upper right, upper left
  };
  Corners WorldCorners() const;
  // The area as it is seen now, turned and scaled; it can be kept.
  struct Area {
    Vec2 origin, x, y, low, high;
    Vec2 Inside(Vec2 worldPoint) const;  // into the rectangle's space, around its pivot
    bool Contains(Vec2 worldPoint, float margin = 0) const;
  };
  Area SeenArea() const;
  Vec2 FromWorld(Vec2 worldPoint) const { return SeenArea().Inside(worldPoint); }
  // Puts its lower left corner there, in its parent's space around the parent's pivot.
  void PutAt(Vec2 low);
  void PutHome(int axis, float low);  // for rows, columns and grids; the shift of the rectangle comes on top
  void LeaveHome();                   // no row, column or grid places it any longer
  struct Box {
    Vec2 low{0}, high{0};
    bool isEmpty = true;
  };
  Box BoxIn(const Rect& space) const;  // the upright box around this rectangle, in the other one's units

  Event<> onSizeChanged;  // after a layout, once per change

  // Called by the layout: fits the rectangle into its parent.
  bool Place();  // true when the size has changed
  void TellChanges();
  void OnNewParent(bool keptPlace) override;

  RECORD(Rect, anchorLow, anchorHigh, pivot, sizeDelta, anchored, (written, NotStored()))

 private:
  Vec2 AnchorPoint() const;
  void NoticeMove() const;
  void WritePlace();
  bool IsArranged() const;

  mutable Vec2 anchored{0};
  mutable Vec2 written{0};  // the object's position as this rectangle wrote it last
  mutable Vec2 shift{0};
  bool hasHome = false;  // its place was given by a row, column or grid
  Vec2 size{100};
  Vec2 told{-1};
  bool isLaidOut = false;
};

}  // namespace engine
