/*
 * Runs a small D-Bus server on a thread of its own, which answers Hello and notification calls and
 * notes each call except Hello as a line of text. The constructor listens, publishes the address
 * in the environment and only then starts the thread; the destructor joins the thread before it
 * takes anything down. Both sides share State: the mutex guards the lines, the flag is atomic, and
 * the connections belong to the thread until it has ended.
 */
#include "engine/device/Desktop.h"

#include <dbus/dbus.h>
#include <poll.h>

#include <atomic>
#include <cstdlib>
#include <mutex>

#include "engine/core/Error.h"

struct Desktop::State {
  DBusServer* server = nullptr;
  DBusWatch* watch = nullptr;  // of the server's socket: tells when somebody connects
  std::vector<DBusConnection*> connections;
  std::atomic<bool> isOver{false};
  std::mutex mutex;
  std::vector<std::string> told;
  // The last number given to a notice; the first one gets 1.
  dbus_uint32_t notices = 0;
};

namespace {

std::string Read(DBusMessage* call, dbus_uint32_t& number) {
  const char *program = "", *icon = "", *title = "", *text = "";
  if (dbus_message_is_method_call(call, "org.freedesktop.Notifications", "Notify")) {
    // Arguments are read by position, so program and icon must be taken to reach title and text,
    // though the line leaves them out. The number is the notice to replace, or 0 for a new one.
    dbus_message_get_args(call, nullptr, DBUS_TYPE_STRING, &program, DBUS_TYPE_UINT32, &number, DBUS_TYPE_STRING, &icon,
                          DBUS_TYPE_STRING, &title, DBUS_TYPE_STRING, &text, DBUS_TYPE_INVALID);
    return "Notify " + std::to_string(number) + " " + title + ": " + text;
  }
  dbus_message_get_args(call, nullptr, DBUS_TYPE_UINT32, &number, DBUS_TYPE_INVALID);
  return std::string(dbus_message_get_member(call)) + " " + std::to_string(number);
}

}  // namespace

Desktop::Desktop() : state(new State) {
  dbus_threads_init_default();
  state->server = dbus_server_listen("unix:tmpdir=/tmp", nullptr);
  if (!state->server) throw engine::Error("no place for a bus");
  // libdbus leaves waiting to its user: it hands over the watch of its socket, and the thread
  // below polls it.
  const auto add = [](DBusWatch* watch, void* data) -> dbus_bool_t {
    static_cast<State*>(data)->watch = watch;
    return true;
  };
  dbus_server_set_watch_functions(state->server, add, [](DBusWatch*, void*) {}, nullptr, state, nullptr);
  dbus_server_set_new_connection_function(
      state->server,
      [](DBusServer*, DBusConnection* connection, void* data) {
        dbus_connection_set_allow_anonymous(connection, true);
        // The connection would not outlive this callback without a reference of our own. The
        // destructor gives it back.
        static_cast<State*>(data)->connections.push_back(dbus_connection_ref(connection));
      },
      state, nullptr);
  char* address = dbus_server_get_address(state->server);
  setenv("DBUS_SESSION_BUS_ADDRESS", address, 1);
  dbus_free(address);

  const auto answer = [](State& all, DBusConnection* connection, DBusMessage* call) {
    DBusMessage* reply = dbus_message_new_method_return(call);
    dbus_uint32_t number = 0;
    if (dbus_message_is_method_call(call, DBUS_INTERFACE_DBUS, "Hello")) {
      const char* name = ":1.1";
      dbus_message_append_args(reply, DBUS_TYPE_STRING, &name, DBUS_TYPE_INVALID);
    } else {
      const std::string line = Read(call, number);
      const std::lock_guard lock(all.mutex);
      // Noted before the reply is sent, so a caller that has its reply finds the line in Told.
      all.told.push_back(line);
      if (line.starts_with("Notify")) {
        // A new notice gets the next number, a replaced one keeps its own: 0, 0, 1 are answered
        // with 1, 2, 1.
        number = number ? number : ++all.notices;
        dbus_message_append_args(reply, DBUS_TYPE_UINT32, &number, DBUS_TYPE_INVALID);
      }
    }
    dbus_connection_send(connection, reply, nullptr);
    dbus_connection_flush(connection);
    dbus_message_unref(reply);
  };
  thread = std::thread([all = state, answer] {
    while (!all->isOver) {
      // Waits are limited to 5 ms here and for each connection, so the loop soon notices that it
      // is over.
      pollfd knock{dbus_watch_get_unix_fd(all->watch), POLLIN, 0};
      if (poll(&knock, 1, 5) > 0) dbus_watch_handle(all->watch, DBUS_WATCH_READABLE);
      for (DBusConnection* each : all->connections) {
        dbus_connection_read_write(each, 5);
        while (DBusMessage* call = dbus_connection_pop_message(each)) {
          if (dbus_message_get_type(call) == DBUS_MESSAGE_TYPE_METHOD_CALL) answer(*all, each, call);
          dbus_message_unref(call);
        }
      }
    }
  });
}

Desktop::~Desktop() {
  state->isOver = true;
  // Comes first, because the thread uses the server, the connections and the state that are
  // released below.
  thread.join();
  unsetenv("DBUS_SESSION_BUS_ADDRESS");
  for (DBusConnection* each : state->connections) {
    // Connections accepted by a server are private ones, which libdbus wants closed before the
    // last reference goes.
    dbus_connection_close(each);
    dbus_connection_unref(each);
  }
  dbus_server_disconnect(state->server);
  dbus_server_unref(state->server);
  delete state;
}

std::vector<std::string> Desktop::Told() {
  const std::lock_guard lock(state->mutex);
  // Returns a copy made under the lock, since the thread may add lines at any time.
  return state->told;
}
