#pragma once
#include <memory>
#include <type_traits>

#include "engine/core/Ref.h"

namespace engine {

template <class T>
concept SceneOwner = std::is_convertible_v<T*, const Tracked*>;
template <class T>
concept RecordOwner = !SceneOwner<T> && requires(T* record) { record->weak_from_this(); };

// The owner of something lasting: a handler, a task, a tween. It ends with its owner. One made of nothing belongs to
// nobody and lasts until it is ended; one made of a pointer that is null, or of an empty Ref, has lost its owner.
class OwnerRef {
 public:
  OwnerRef() = default;
  OwnerRef(std::nullptr_t) {}
  template <class T>
  OwnerRef(T* owner) {
    static_assert(SceneOwner<T> || RecordOwner<T>,
                  "Nobody sees when a plain class ends. Let it be a component, or derive it from "
                  "std::enable_shared_from_this and make it by std::make_shared; {} stands for no owner.");
    if constexpr (SceneOwner<T>) {
      kind = Kind::InScene;
      object = owner;
    } else if constexpr (RecordOwner<T>) {
      kind = Kind::Record;
      if (!owner) return;
      record = owner->weak_from_this();
      if (IsSame(record, {})) throw Error("a record can't own anything before a shared pointer holds it");
    }
  }
  template <class T>
  OwnerRef(const Ref<T>& owner) : kind(Kind::InScene) {
    if constexpr (SceneOwner<T>) {
      object = owner.Get();
    } else {  // an interface of a component
      object = dynamic_cast<const Tracked*>(owner.Get());
    }
  }

  // True as soon as its destruction has begun.
  bool IsGone() const {
    if (kind == Kind::Nobody) return false;
    if (kind == Kind::Record) return record.expired();
    const Tracked* target = object.Get();
    return !target || target->IsDoomed();
  }
  // True when it is gone for good: what is doomed may still be saved from its parent's end.
  bool IsFreed() const { return IsGone() && !(kind == Kind::InScene && object.Get()); }
  // Keep this during a call, or a record may end in the middle of it. Scene objects last until the frame's end anyway.
  std::shared_ptr<const void> Hold() const { return record.lock(); }

  // To tell owners apart; null without an owner or after its end.
  const void* Address() const { return kind == Kind::Record ? record.lock().get() : object.Get(); }

  // Whether the owner is this object, through whichever of its base classes. Never throws: destructors ask.
  template <class T>
  bool Is(const T* owner) const {
    if constexpr (SceneOwner<const T>) {
      return kind == Kind::InScene && owner && object.Get() == owner;
    } else if constexpr (RecordOwner<const T>) {
      return kind == Kind::Record && owner && IsSame(record, owner->weak_from_this());
    } else {
      return false;
    }
  }

 private:
  enum class Kind : char { Nobody, InScene, Record };

  static bool IsSame(const std::weak_ptr<const void>& a, const std::weak_ptr<const void>& b) {
    return !a.owner_before(b) && !b.owner_before(a);
  }

  Ref<const Tracked> object;
  std::weak_ptr<const void> record;
  Kind kind = Kind::Nobody;
};

// The argument of a free coroutine that it ends with: `Task<> Pay(int gold, Owner<Chest> chest)`, called with a pointer
// or a Ref.
template <class T>
class Owner {
 public:
  Owner(T* owner) : pointer(owner), ref(owner) {}
  Owner(const Ref<T>& owner) : Owner(owner.Get()) {}

  T* Get() const { return pointer; }
  operator T*() const { return pointer; }
  T* operator->() const {
    if (!pointer) throw Error("the owner was gone before the call");
    return pointer;
  }
  T& operator*() const { return *operator->(); }
  const OwnerRef& AsOwner() const { return ref; }

 private:
  T* pointer;
  OwnerRef ref;
};

}  // namespace engine
