#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/ByOwner.h"
#include "engine/core/Error.h"
#include "engine/core/Memory.h"
#include "engine/core/Time.h"
#include "engine/core/Tracked.h"

namespace engine {

// What an await throws when the awaited work was cancelled. A task that lets it pass is cancelled too, silently.
class Cancelled : public Error {
 public:
  Cancelled() : Error("cancelled") {}
};

class TimedOut : public Error {
 public:
  TimedOut() : Error("timed out") {}
};

namespace task {

class Job;

// A job at one of its waits. When that wait is over, or the job has ended, resuming through it does nothing.
class Waiter {
 public:
  explicit Waiter(std::shared_ptr<Job> job);
  void Resume() const;
  void Cancel() const;
  bool IsWaiting() const;

 private:
  std::shared_ptr<Job> job;
  uint32_t wait;
};

// Work that ends once: with a result, an error or by being cancelled. A coroutine, or something completed by hand.
class Job : public std::enable_shared_from_this<Job> {
 public:
  Job() = default;
  virtual ~Job();
  Job(const Job&) = delete;
  Job& operator=(const Job&) = delete;

  bool IsOver() const { return over; }
  void Finish(std::exception_ptr withError);  // the first end counts
  void Cancel();
  void AddWaiter(Waiter waiter) { waiters.push_back(std::move(waiter)); }
  void RethrowError();
  bool HasError() {
    wasSeen = true;
    return error != nullptr;
  }

  // Only for coroutines.
  void Start(std::coroutine_handle<> coroutine);
  void SetOwner(const Tracked* value);
  void SetOwner(std::weak_ptr<const void> value) { record = std::move(value), hasRecord = true; }
  bool IsOrphan() const;
  ByOwner<Job>::Place byOwner;

 private:
  friend class Waiter;
  void Release();

  std::coroutine_handle<> frame;
  std::exception_ptr error;
  std::vector<Waiter> waiters;
  const Tracked* owner = nullptr;
  Life* life = nullptr;
  uint32_t generation = 0;
  uint32_t waits = 0;  // number of the present wait
  std::weak_ptr<const void> record;
  bool hasRecord = false;
  bool over = false;
  bool running = false;
  bool wasSeen = false;  // the error reached somebody
};

template <class T>
class JobOf final : public Job {
 public:
  std::optional<T> result;
};
template <>
class JobOf<void> final : public Job {};

template <class T>
struct Allocator {
  using value_type = T;
  Allocator() = default;
  template <class U>
  Allocator(const Allocator<U>&) {}
  T* allocate(size_t count) { return static_cast<T*>(TakeMemory(count * sizeof(T))); }
  void deallocate(T* memory, size_t count) { GiveMemory(memory, count * sizeof(T)); }
  template <class U>
  bool operator==(const Allocator<U>&) const {
    return true;
  }
};

// Waits whose end is found by asking once a frame. The test stays valid as long as the job waits.
void Poll(Waiter waiter, bool (*isOver)(void*), void* context);
void PollAtFrameEnd(Waiter waiter);

template <class Test>
struct Condition {
  bool await_ready() { return test(); }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> waiting) {
    Poll(Waiter(waiting.promise().job), [](void* self) { return static_cast<Condition*>(self)->test(); }, this);
  }
  void await_resume() const {}
  Test test;
};

struct FrameEnd {
  bool await_ready() const { return false; }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> waiting) const {
    PollAtFrameEnd(Waiter(waiting.promise().job));
  }
  void await_resume() const {}
};

template <class T>
struct EndOf {
  bool await_ready() const { return job->IsOver(); }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> waiting) const {
    job->AddWaiter(Waiter(waiting.promise().job));
  }
  T await_resume() const {
    job->RethrowError();
    if constexpr (!std::is_void_v<T>) return *job->result;
  }
  std::shared_ptr<JobOf<T>> job;
};

class PromiseBase {
 public:
  static void* operator new(size_t size) { return TakeMemory(size); }
  static void operator delete(void* memory, size_t size) { GiveMemory(memory, size); }

  std::suspend_never initial_suspend() const noexcept { return {}; }
  auto final_suspend() const noexcept {
    struct End {
      bool await_ready() const noexcept { return false; }
      void await_suspend(std::coroutine_handle<>) const noexcept {
        const std::shared_ptr<Job> kept = job;  // the frame, and this with it, goes in there
        kept->Finish(error);
      }
      void await_resume() const noexcept {}
      std::shared_ptr<Job> job;
      std::exception_ptr error;
    };
    return End{job, error};
  }
  void unhandled_exception() { error = std::current_exception(); }

  std::shared_ptr<Job> job;

 protected:
  template <class Owner>
  void TakeOwner(Owner& owner) {
    if constexpr (std::is_pointer_v<Owner>) {
      if (owner) TakeOwner(*owner);
    } else if constexpr (std::is_convertible_v<Owner&, const Tracked&>) {
      job->SetOwner(&owner);
    } else if constexpr (requires { owner.weak_from_this(); }) {
      if (!owner.weak_from_this().expired()) job->SetOwner(std::weak_ptr<const void>(owner.weak_from_this()));
    }
  }

  std::exception_ptr error;
};

}  // namespace task

// Work that goes on over several frames. It runs at once up to its first real wait. Dropping the handle does not stop
// it. A member coroutine belongs to its `this` and ends with it, a free one to its first argument; an error that nobody
// awaits is logged.
template <class T = void>
class Task;

template <class T>
class TaskBase {
 public:
  explicit operator bool() const { return job != nullptr; }  // there is work, done or not
  bool IsDone() const { return job && job->IsOver(); }
  bool HasFailed() const { return IsDone() && job->HasError(); }  // or was cancelled; who asks has seen it
  void Cancel() {
    if (job) job->Cancel();
  }
  bool operator==(const TaskBase& other) const { return job == other.job; }  // handles of the same work

  auto operator co_await() const {
    if (!job) throw Error("an empty task can't be awaited");
    return task::EndOf<T>{job};
  }

 protected:
  TaskBase() = default;
  explicit TaskBase(std::shared_ptr<task::JobOf<T>> job) : job(std::move(job)) {}
  static std::shared_ptr<task::JobOf<T>> NewJob() {
    return std::allocate_shared<task::JobOf<T>>(task::Allocator<task::JobOf<T>>());
  }

  std::shared_ptr<task::JobOf<T>> job;
};

template <class T>
class Task : public TaskBase<T> {
 public:
  class promise_type : public task::PromiseBase {
   public:
    promise_type() { job = TaskBase<T>::NewJob(); }
    template <class Owner, class... Rest>
    explicit promise_type(Owner& owner, Rest&...) : promise_type() {
      TakeOwner(owner);
    }
    Task get_return_object() {
      job->Start(std::coroutine_handle<promise_type>::from_promise(*this));
      return Task(std::static_pointer_cast<task::JobOf<T>>(job));
    }
    template <class Value>
    void return_value(Value&& value) {
      static_cast<task::JobOf<T>&>(*job).result.emplace(std::forward<Value>(value));
    }
  };

  Task() = default;          // no work; IsDone is false
  const T& Result() const {  // of a task that is done; throws its error
    if (!this->IsDone()) throw Error("the task is not done");
    this->job->RethrowError();
    return *this->job->result;
  }

 protected:
  using TaskBase<T>::TaskBase;
};

template <>
class Task<void> : public TaskBase<void> {
 public:
  class promise_type : public task::PromiseBase {
   public:
    promise_type() { job = TaskBase<void>::NewJob(); }
    template <class Owner, class... Rest>
    explicit promise_type(Owner& owner, Rest&...) : promise_type() {
      TakeOwner(owner);
    }
    Task get_return_object() {
      job->Start(std::coroutine_handle<promise_type>::from_promise(*this));
      return Task(std::static_pointer_cast<task::JobOf<void>>(job));
    }
    void return_void() const {}
  };

  Task() = default;

 protected:
  using TaskBase<void>::TaskBase;
};

// Work that is completed by hand. Copies are handles of the same work; the first result, error or cancelling counts,
// and whoever waits goes on inside that call.
template <class T = void>
class Completion : public Task<T> {
 public:
  Completion() : Task<T>(TaskBase<T>::NewJob()) {}
  template <class Value = T>
    requires(!std::is_void_v<T>)
  void Set(Value value) {
    if (this->IsDone()) return;
    this->job->result.emplace(std::move(value));
    this->job->Finish(nullptr);
  }
  void Set()
    requires std::is_void_v<T>
  {
    this->job->Finish(nullptr);
  }
  void Fail(std::exception_ptr error) { this->job->Finish(std::move(error)); }
  void Fail(const std::string& what) { Fail(std::make_exception_ptr(Error(what))); }
};

// Tests at once, then once a frame in the frame's task step.
template <class Test>
task::Condition<Test> WaitUntil(Test test) {
  return {std::move(test)};
}

inline auto WaitFrames(int count) {
  return WaitUntil([end = Time::Frame() + count] { return Time::Frame() >= end; });
}
constexpr double kAlmost = 1e-5;  // 0.1f is a little more than two frames of 0.05 s
inline auto WaitSeconds(float seconds) {
  return WaitUntil([end = Time::Now() + seconds - kAlmost] { return Time::Now() >= end; });
}
inline auto WaitSecondsUnscaled(float seconds) {
  return WaitUntil([end = Time::UnscaledNow() + seconds - kAlmost] { return Time::UnscaledNow() >= end; });
}

// After drawing and destruction. Who waits there again goes on at the next frame's end.
inline task::FrameEnd WaitEndOfFrame() { return {}; }

// Throws TimedOut when the work takes longer, in scaled time. The work itself goes on, and its late result counts.
template <class T>
Task<T> WithTimeout(Task<T> work, float seconds) {
  const double end = Time::Now() + seconds;
  co_await WaitUntil([&] { return work.IsDone() || Time::Now() >= end; });
  if (!work.IsDone()) throw TimedOut();
  co_return co_await work;
}

// Done when all are; the first error is passed on at once.
template <class T>
Task<> WhenAll(std::vector<Task<T>> all) {
  struct Shared {
    Completion<> end;
    size_t left;
  };
  const auto shared = std::make_shared<Shared>();
  shared->left = all.size();
  const auto follow = [](std::shared_ptr<Shared> together, Task<T> each) -> Task<> {
    try {
      co_await each;
      if (--together->left == 0) together->end.Set();
    } catch (...) {
      together->end.Fail(std::current_exception());
    }
  };
  for (Task<T>& each : all) follow(shared, each);
  if (!all.empty()) co_await shared->end;
}

// The frame's part in it.
class Tasks {
 public:
  static void Post(std::function<void()> function);  // runs in the next task step, in the order of posting
  static void Step();
  static void StepFrameEnd();
  static void End(const Tracked& owner);  // its tasks, at once
  static void EndOrphans();               // tasks whose owners are gone
  static void EndAll();
  static int Count();  // of the tasks that have not ended
};

}  // namespace engine
