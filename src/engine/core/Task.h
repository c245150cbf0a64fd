#pragma once
#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <source_location>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/ByOwner.h"
#include "engine/core/Error.h"
#include "engine/core/Memory.h"
#include "engine/core/Owner.h"
#include "engine/core/Time.h"

namespace engine {

// What an await throws when the awaited work was cancelled. A task that lets it pass is cancelled too, silently. It is
// no std::exception: who handles failures does not mistake a closed popup for one.
class Cancelled {};

class TimedOut : public Error {
 public:
  TimedOut() : Error("timed out") {}
};

template <class T = void>
class Task;

namespace task {

class Job;

// A job at one of its waits. When that wait is over, or the job has ended, resuming through it does nothing.
class Waiter {
 public:
  explicit Waiter(std::shared_ptr<Job> job);
  void Resume() const;
  bool IsWaiting() const;
  bool IsOrphan() const;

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
  void Finish(std::exception_ptr withError);  // later calls do nothing
  void Cancel();
  void AddWaiter(Waiter waiter) { waiters.push_back(std::move(waiter)); }
  void RethrowError();
  bool HasError() {
    wasSeen = true;
    return error != nullptr;
  }
  void LogUnseenError();
  int handles = 0;

  // Only called for coroutines.
  void Start(std::coroutine_handle<> coroutine, OwnerRef itsOwner);
  void SetPlace(const std::source_location& value) { place = value; }
  bool IsOrphan() const { return owner.IsGone(); }
  bool EndsInsteadOfWaiting();  // whether it was cancelled, or lost its owner, while it ran
  ByOwner<Job>::Place byOwner;

 private:
  friend class Waiter;
  void Release();

  std::coroutine_handle<> frame;
  std::exception_ptr error;
  FreeListVector<Waiter> waiters;
  OwnerRef owner;
  std::source_location place;
  uint32_t waits = 0;  // number of the present wait
  bool over = false;
  bool running = false;
  bool isToEnd = false;  // was cancelled while it ran
  bool wasSeen = false;  // the error reached somebody
};

template <class T>
class JobOf final : public Job {
 public:
  std::optional<T> result;
};
template <>
class JobOf<void> final : public Job {};

// A task's hold on its job, which counts them.
template <class T>
class Handle {
 public:
  Handle() = default;
  explicit Handle(std::shared_ptr<JobOf<T>> held) : job(std::move(held)) { job->handles++; }
  Handle(const Handle& other) : job(other.job) {
    if (job) job->handles++;
  }
  Handle(Handle&& other) noexcept : job(std::move(other.job)) {}
  Handle& operator=(Handle other) noexcept {
    job.swap(other.job);
    return *this;
  }
  ~Handle() {
    if (job) job->handles--;
  }
  JobOf<T>* operator->() const { return job.get(); }
  explicit operator bool() const { return job != nullptr; }
  bool operator==(const Handle&) const = default;
  void CancelIfOnlyOne() const {
    if (job && job->handles == 1) job->Cancel();
  }

 private:
  std::shared_ptr<JobOf<T>> job;
};

// Waits whose end is found by asking once a frame. The test stays valid as long as the job waits.
void Poll(Waiter waiter, bool (*isOver)(void*), void* context);
void PollAtFrameEnd(Waiter waiter);

// When the last copy of this goes, the job is cancelled, unless it is over. That waits for the frame's end: who awaits
// the job may look at the object whose destructor runs just then.
std::shared_ptr<void> CancelledWithLastCopy(std::shared_ptr<Job> job);

template <class Test>
struct Condition {
  bool await_ready() { return test(); }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> waiting) {
    const std::shared_ptr<Job> job = waiting.promise().job;
    if (!job->EndsInsteadOfWaiting())
      Poll(Waiter(job), [](void* self) { return static_cast<Condition*>(self)->Ask(); }, this);
  }
  void await_resume() const {
    if (error) std::rethrow_exception(error);
  }
  bool Ask() {
    try {
      return test();
    } catch (...) {
      error = std::current_exception();
      return true;
    }
  }
  Test test;
  std::exception_ptr error = {};
};

struct FrameEnd {
  bool await_ready() const { return false; }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> waiting) const {
    const std::shared_ptr<Job> job = waiting.promise().job;
    if (!job->EndsInsteadOfWaiting()) PollAtFrameEnd(Waiter(job));
  }
  void await_resume() const {}
};

template <class T>
class EndOf {
 public:
  EndOf(Handle<T> work, bool endsWithUs) : work(std::move(work)), endsWithUs(endsWithUs) {}
  EndOf(const EndOf&) = delete;
  EndOf& operator=(const EndOf&) = delete;
  ~EndOf() {
    if (endsWithUs) work.CancelIfOnlyOne();  // does nothing after its end
  }
  bool await_ready() const { return work->IsOver(); }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> waiting) const {
    const std::shared_ptr<Job> job = waiting.promise().job;
    if (!job->EndsInsteadOfWaiting()) work->AddWaiter(Waiter(job));
  }
  T await_resume() const {
    work->RethrowError();
    if constexpr (!std::is_void_v<T>) return *work->result;
  }

 private:
  Handle<T> work;
  bool endsWithUs;
};

// The owner of a free coroutine with these arguments.
template <class T>
constexpr bool kIsMarked = false;
template <class T>
constexpr bool kIsMarked<Owner<T>> = true;
inline OwnerRef FindOwner() { return {}; }
template <class First, class... Rest>
OwnerRef FindOwner(const First& first, const Rest&... rest) {
  if constexpr (kIsMarked<First>) {
    return first.AsOwner();
  } else {
    return FindOwner(rest...);
  }
}

class PromiseBase : public Pooled {
 public:
  // `place` is that of the coroutine.
  std::suspend_never initial_suspend(std::source_location place = std::source_location::current()) const {
    job->SetPlace(place);
    return {};
  }
  auto final_suspend() const noexcept {
    struct End {
      bool await_ready() const noexcept { return false; }
      void await_suspend(std::coroutine_handle<>) const noexcept {
        const std::shared_ptr<Job> kept = job;  // ending the coroutine destroys this, too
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
  std::exception_ptr error;
};

template <class T>
class ReturningPromise : public PromiseBase {
 public:
  template <class Value>
  void return_value(Value&& value) {
    static_cast<JobOf<T>&>(*job).result.emplace(std::forward<Value>(value));
  }
};
template <>
class ReturningPromise<void> : public PromiseBase {
 public:
  void return_void() const {}
};

// What stands behind a coroutine: Free, Member or, for a lambda, its own type.
struct Free;
struct Member;

template <class T, class Kind>
class Promise final : public ReturningPromise<T> {
 public:
  Promise() = default;
  template <class First, class... Rest>
  explicit Promise(const First& first, const Rest&... rest) {
    if constexpr (std::is_same_v<Kind, Member>) {
      owner = OwnerRef(&first);
    } else {
      owner = FindOwner(first, rest...);
    }
  }
  Task<T> get_return_object();

 private:
  OwnerRef owner;
};

// A member's own object comes as the first argument, as a reference. So does a lambda, whose type is not complete yet.
template <class... Args>
struct Arguments {
  using Kind = Free;
  static constexpr bool kAreValues = true, kHasOwner = true, kHasOneOwner = true;
};
template <class Self, class... Rest>
struct Arguments<Self&, Rest...> {
  static constexpr bool kIsMember = requires { sizeof(Self); };
  using Kind = std::conditional_t<kIsMember, Member, Self>;
  static constexpr bool kAreValues = !(std::is_reference_v<Rest> || ...);
  static constexpr bool kHasOwner = !kIsMember || SceneOwner<Self> || RecordOwner<Self>;
  static constexpr bool kHasOneOwner = (kIsMember + ... + kIsMarked<Rest>) <= 1;
};
template <class First, class... Rest>
struct Arguments<First, Rest...> {
  using Kind = Free;
  static constexpr bool kAreValues = !(std::is_reference_v<First> || ... || std::is_reference_v<Rest>);
  static constexpr bool kHasOwner = true;
  static constexpr bool kHasOneOwner = (kIsMarked<First> + ... + kIsMarked<Rest>) <= 1;
};

}  // namespace task

// Work that goes on over several frames. It runs at once up to its first real wait. Dropping the handle does not stop
// it. A member coroutine belongs to its `this` and ends with it, a free one to the argument that is marked as
// `Owner<Chest> chest`. The tasks of scene objects end before these are freed, so that their locals may still touch
// them. Those of a record end only after its death: locals whose destructors touch something must hold it themselves.
//
// Cancelling ends a task at its present wait, or at its next one while it runs. What it awaits ends with it when nobody
// else holds it: `co_await Load()`; `co_await kept` leaves the work alone. An error that nobody awaits is logged.
template <class T>
class TaskBase {
 public:
  explicit operator bool() const { return !!job; }  // whether there is work, done or not
  bool IsDone() const { return job && job->IsOver(); }
  bool HasFailed() const { return IsDone() && job->HasError(); }  // also when cancelled; the error counts as seen
  void Cancel() {
    if (job) job->Cancel();
  }
  bool operator==(const TaskBase& other) const { return job == other.job; }  // handles of the same work
  void CancelIfUnshared() const { job.CancelIfOnlyOne(); }                   // when this is the only handle

  auto operator co_await() const& { return task::EndOf<T>(Needed(), false); }
  auto operator co_await() && {
    Needed();
    return task::EndOf<T>(std::move(job), true);
  }

 protected:
  TaskBase() = default;
  explicit TaskBase(std::shared_ptr<task::JobOf<T>> job) : job(std::move(job)) {}
  static std::shared_ptr<task::JobOf<T>> NewJob() {
    return std::allocate_shared<task::JobOf<T>>(FreeListAllocator<task::JobOf<T>>());
  }
  const task::Handle<T>& Needed() const {
    if (!job) throw Error("an empty task can't be awaited");
    return job;
  }

  task::Handle<T> job;
};

template <class T>
class Task : public TaskBase<T> {
 public:
  Task() = default;          // no work; IsDone is false
  const T& Result() const {  // of a task that is done; throws its error
    if (!this->IsDone()) throw Error("the task is not done");
    this->job->RethrowError();
    return *this->job->result;
  }

 protected:
  template <class, class>
  friend class task::Promise;
  using TaskBase<T>::TaskBase;
};

template <>
class Task<void> : public TaskBase<void> {
 public:
  Task() = default;

 protected:
  template <class, class>
  friend class task::Promise;
  using TaskBase<void>::TaskBase;
};

template <class T, class Kind>
Task<T> task::Promise<T, Kind>::get_return_object() {
  if constexpr (!std::is_same_v<Kind, Free> && !std::is_same_v<Kind, Member>) {
    static_assert(std::is_empty_v<Kind>,
                  "The captures of this lambda are gone after the first wait: give it arguments in their place.");
  }
  const std::shared_ptr<JobOf<T>> made = Task<T>::NewJob();
  this->job = made;
  made->Start(std::coroutine_handle<Promise>::from_promise(*this), std::move(owner));
  return Task<T>(made);
}

}  // namespace engine

template <class T, class... Args>
struct std::coroutine_traits<engine::Task<T>, Args...> {
  using Arguments = engine::task::Arguments<Args...>;
  static_assert(Arguments::kAreValues,
                "A coroutine takes its arguments by value: what a reference names may be gone after the first wait.");
  static_assert(Arguments::kHasOwner,
                "Nobody sees when the object of this member coroutine ends: let its class be a component, or derive it "
                "from std::enable_shared_from_this. A free one takes its first argument by value, too.");
  static_assert(
      Arguments::kHasOneOwner,
      "A coroutine ends with one owner: a member with its object, a free one with the argument that is marked. "
      "Take the others as Ref.");
  using promise_type = engine::task::Promise<T, typename Arguments::Kind>;
};

namespace engine {

// Work that is completed by hand. Copies are handles of the same work; the first result, error or cancelling counts,
// and whoever waits goes on inside that call. When the last copy goes with its popup, nobody can answer any more: who
// waits is cancelled at the frame's end. So take it as a Task where it is only awaited.
template <class T = void>
class Completion : public Task<T> {
 public:
  Completion() : Task<T>(TaskBase<T>::NewJob()), end(task::CancelledWithLastCopy(this->job->shared_from_this())) {}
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

 private:
  std::shared_ptr<void> end;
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

// Continues after drawing and destruction. A second wait there ends with the next frame.
inline task::FrameEnd WaitEndOfFrame() { return {}; }

namespace task {

// Work that a coroutine cancels when it is cancelled itself, unless it has let it go.
template <class T>
struct Wards {
  ~Wards() {
    for (const Task<T>& each : work) each.CancelIfUnshared();
  }
  std::vector<Task<T>> work;
};

}  // namespace task

// Throws TimedOut when the work takes longer. The work itself goes on, and its late result counts. Scaled time stands
// still in a paused run: what must end there, too, is limited by &Time::UnscaledNow.
template <class T>
Task<T> WithTimeout(Task<T> work, float seconds, double (*now)() = &Time::Now) {
  const double end = now() + seconds;
  task::Wards<T> wards;
  wards.work.push_back(std::move(work));
  co_await WaitUntil([&wards, now, end] { return wards.work[0].IsDone() || now() >= end; });
  work = std::exchange(wards.work, {})[0];
  if (!work.IsDone()) throw TimedOut();
  co_return co_await work;
}

// Done when all tasks are; the first error is passed on at once.
template <class T>
Task<> WhenAll(std::vector<Task<T>> all) {
  struct Shared {
    Completion<> end;
    size_t left;
    std::exception_ptr error;
  };
  const auto shared = std::make_shared<Shared>(Completion<>(), all.size());
  const auto follow = [](std::shared_ptr<Shared> together, Task<T> each) -> Task<> {
    try {
      co_await std::move(each);
    } catch (...) {
      if (!together->error) together->error = std::current_exception();
    }
    if (--together->left == 0 || together->error) together->end.Set();
  };
  task::Wards<void> wards;
  for (Task<T>& each : all) wards.work.push_back(follow(shared, std::move(each)));
  if (!all.empty()) co_await shared->end;
  wards.work.clear();
  if (shared->error) std::rethrow_exception(shared->error);
}

// How the frame moves tasks on.
class Tasks {
 public:
  static void Step();
  static void StepFrameEnd();
  static void End(const Tracked& owner);  // its tasks end at once
  static void EndOrphans();               // tasks whose owners are gone
  static void EndAll();
  static int Count();  // of the tasks that have not ended
};

}  // namespace engine
