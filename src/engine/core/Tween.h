#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include <source_location>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/core/Easing.h"
#include "engine/core/Memory.h"
#include "engine/core/Owner.h"

namespace engine {

class Curve;

namespace tween {
class Node;
}

enum class Loop { Restart, Yoyo, Add };  // each way of Yoyo is one loop; Add goes on from where the last round ended

// How tweens are found: by their owner or by an id.
class TweenId {
 public:
  TweenId(std::nullptr_t) {}
  template <class T>
    requires(!std::is_same_v<std::remove_cv_t<T>, char>)
  TweenId(T* object) : address(AddressOf(object)) {}
  template <class T>
  TweenId(const Ref<T>& object) : address(OwnerRef(object).Address()) {}
  TweenId(const OwnerRef& owner) : address(owner.Address()) {}
  TweenId(std::string_view name, int number = 0);
  TweenId(const char* name) : TweenId(std::string_view(name)) {}
  TweenId(const std::string& name) : TweenId(std::string_view(name)) {}

  const void* Address() const { return address; }  // for a name: a number that is no address

 private:
  template <class T>
  static const void* AddressOf(T* object) {
    if constexpr (SceneOwner<T>) {
      return OwnerRef(object).Address();
    } else if constexpr (RecordOwner<T>) {  // a record that no shared_ptr holds yet can't own anything
      return object ? std::weak_ptr<const void>(object->weak_from_this()).lock().get() : nullptr;
    } else if constexpr (std::is_polymorphic_v<T>) {  // it may be an interface of a component
      const auto* tracked = dynamic_cast<const Tracked*>(object);
      return tracked ? tracked : dynamic_cast<const void*>(object);
    } else {
      return object;
    }
  }
  const void* address = nullptr;
};

// What a tween calls when it gets somewhere. It isn't called any more once its owner is gone: whoever its captures
// touch may be another one than whom the tween moves.
struct TweenCall {
  template <std::invocable Function>
  TweenCall(Function function, std::source_location place = std::source_location::current())
      : function(std::move(function)), place(place) {
    static_assert(std::is_empty_v<Function> || std::is_pointer_v<Function>,
                  "Whom does this call end with? Name him first: OnComplete(this, [this] { … }), and for others "
                  "OnUpdate({this, [this] { … }}). {} stands for nobody.");
  }
  template <std::invocable Function>
  TweenCall(OwnerRef owner, Function function, std::source_location place = std::source_location::current())
      : owner(std::move(owner)), function(PooledCall<void()>(std::move(function))), place(place) {}
  template <class T, class Class, class Result>
  TweenCall(T* owner, Result (Class::*method)(), std::source_location place = std::source_location::current())
      : TweenCall(OwnerRef(owner), [owner, method] { (owner->*method)(); }, place) {}

  OwnerRef owner;
  std::function<void()> function;
  std::source_location place;  // for the log
};

// A change that goes on by itself: a small handle. Everything is harmless on one that is finished, killed or was never
// made, and from inside its own callbacks. Unless told otherwise it runs in scaled time, slows down toward its end
// (OutQuad), reads its start value when it first runs and is released when complete.
class Tween {
 public:
  Tween() = default;

  // Settings; each returns the same handle.
  Tween Eased(Ease ease, float overshoot = kUsualOvershoot) const;
  Tween Eased(const Curve& curve) const;
  Tween Delayed(float seconds) const;  // OnStart comes after the delay
  Tween Unscaled(bool value = true) const;
  Tween Looped(int count, Loop kind = Loop::Restart) const;  // -1: for ever
  Tween Relative() const;                                    // to what it finds plus the value
  Tween FromValue() const;                                   // starts at the value and ends at what it finds
  Tween WithSpeed() const;                                   // the duration given is units per second
  Tween Kept() const;                                        // stays for rewinding when complete
  Tween WithId(TweenId id) const;
  Tween WithId(std::string_view name, int number) const { return WithId(TweenId(name, number)); }
  Tween TimeScaled(float factor) const;  // also while running, for everything inside

  // Further calls come after those added before. OnStart({this, &Popup::Shine}), OnUpdate({this, [this] { … }})
  Tween OnStart(TweenCall call) const;
  Tween OnUpdate(TweenCall call) const;  // after the value is set
  Tween OnLoop(TweenCall call) const;    // at each round's end
  Tween OnComplete(TweenCall call) const;
  template <class Owner = std::nullptr_t, class What>  // OnComplete(this, &Popup::Close)
  Tween OnComplete(Owner owner, What what, std::source_location place = std::source_location::current()) const {
    return OnComplete(TweenCall(owner, what, place));
  }

  void Kill(bool complete = false) const;  // without completing no callback runs
  void Complete() const;                   // the end values and callbacks, at once; an endless one just stops
  void Rewind() const;                     // back to the start value and to before its delay, paused
  void Restart() const;
  void Pause() const;
  void Play() const;

  bool IsActive() const;    // neither killed nor released after its end
  bool IsPlaying() const;   // active, not paused, not complete
  bool IsComplete() const;  // only tweens that are kept can tell
  bool IsOver() const { return !IsActive() || IsComplete(); }
  float Duration() const;  // all rounds and the delay; endless ones count with one round

 protected:
  friend class Sequence;
  friend class Tweens;
  explicit Tween(tween::Node& node);
  tween::Node* Get() const;
  tween::Node* Free() const;  // to change when and how long it runs, which a sequence it stands in has to know

  tween::Node* node = nullptr;
  uint32_t generation = 0;
};

// Tweens along one timeline. One that is put into it no longer runs by itself: it can still be killed or completed, but
// the rest is up to the sequence. More can be put into it while it runs, by its own last call, too.
class Sequence : public Tween {
 public:
  Sequence() = default;                 // an empty handle: nothing can be put into it
  static Sequence New(OwnerRef owner);  // ends silently with its owner; {} stands for nobody

  Sequence Unscaled(bool value = true) const;  // set it before adding anything unscaled
  Sequence Insert(float at, Tween tween) const;
  Sequence Append(Tween tween) const;
  Sequence Join(Tween tween) const;  // starts with the one added last
  Sequence Prepend(Tween tween) const;
  Sequence AppendInterval(float seconds) const;
  Sequence PrependInterval(float seconds) const;
  Sequence InsertCallback(float at, TweenCall call) const;
  Sequence AppendCallback(TweenCall call) const;
  template <class Owner = std::nullptr_t, class What>  // AppendCallback(this, &Popup::Close)
  Sequence AppendCallback(Owner owner, What what, std::source_location place = std::source_location::current()) const {
    return AppendCallback(TweenCall(owner, what, place));
  }

 private:
  explicit Sequence(tween::Node& node) : Tween(node) {}
  tween::Node& Open() const;             // throws when nothing can be added
  tween::Node* Take(Tween tween) const;  // no longer runs by itself; null when it is over
};

}  // namespace engine
