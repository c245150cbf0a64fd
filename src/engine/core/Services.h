#pragma once
#include <memory>
#include <typeindex>

namespace engine {

// The services of the program by type. One function of the game makes them, in order; who asks earlier gets null.
class Services {
 public:
  // T may be an interface that the service implements. What stood there is replaced.
  template <class T>
  static void Set(std::shared_ptr<T> service) {
    Set(typeid(T), std::move(service));
  }
  template <class T>
  static T* Find() {
    return static_cast<T*>(Find(typeid(T)));
  }
  static void DropAll();  // in the reverse order of their making

 private:
  static void Set(std::type_index type, std::shared_ptr<void> service);
  static void* Find(std::type_index type);
};

}  // namespace engine
