#include "engine/device/DesktopNotices.h"

#include <dbus/dbus.h>

#include <deque>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>

#include "engine/core/Background.h"
#include "engine/data/Text.h"
#include "engine/device/Device.h"

namespace engine {
namespace {

constexpr int kPatience = 2000;  // milliseconds that the desktop may take for an answer

using Message = std::unique_ptr<DBusMessage, decltype(&dbus_message_unref)>;

// The session's bus. Whoever calls may have to wait: only workers do, one at a time.
struct Bus {
  DBusConnection* connection = nullptr;
  std::map<int, dbus_uint32_t> shown;  // by our ids: the desktop's own
};
using Work = std::function<void(Bus&)>;

struct Line {
  std::mutex asking, calling;
  std::deque<Work> asked;
  Bus bus;
};

Line& TheLine() {
  static auto* line = new Line;
  return *line;
}

// Empty when nobody has logged in. Otherwise the library would start a bus that nobody ends.
std::string AddressOfSession() {
  if (const char* address = std::getenv("DBUS_SESSION_BUS_ADDRESS")) return address;
  const char* folder = std::getenv("XDG_RUNTIME_DIR");
  const std::string socket = std::string(folder ? folder : "") + "/bus";
  return folder && std::filesystem::exists(socket) ? "unix:path=" + socket : "";
}

bool Connect(Bus& bus) {
  if (bus.connection) dbus_connection_read_write(bus.connection, 0);  // finds out whether the bus is gone
  if (bus.connection && dbus_connection_get_is_connected(bus.connection)) return true;
  if (bus.connection) dbus_connection_unref(bus.connection);
  bus = {};
  const std::string address = AddressOfSession();
  if (!address.empty()) bus.connection = dbus_connection_open_private(address.c_str(), nullptr);
  return bus.connection && dbus_bus_register(bus.connection, nullptr);
}

Message NewCall(const char* method) {
  return {dbus_message_new_method_call("org.freedesktop.Notifications", "/org/freedesktop/Notifications",
                                       "org.freedesktop.Notifications", method),
          &dbus_message_unref};
}

// Null without an answer.
Message Answer(const Bus& bus, const Message& call) {
  return {dbus_connection_send_with_reply_and_block(bus.connection, call.get(), kPatience, nullptr),
          [](DBusMessage* answer) {
            if (answer) dbus_message_unref(answer);
          }};
}

// Escapes characters that a notice would read as a tag.
std::string AsMarkup(const std::string& text) { return ReplaceAll(ReplaceAll(text, "&", "&amp;"), "<", "&lt;"); }

void Notify(Bus& bus, int id, const std::string& title, const std::string& text) {
  const Message call = NewCall("Notify");
  const char *program = Device::ProductName(), *icon = "", *head = title.c_str(), *body = text.c_str();
  const dbus_uint32_t replaced = bus.shown.contains(id) ? bus.shown[id] : 0;
  const dbus_int32_t asLongAsUsual = -1;
  DBusMessageIter arguments, list;
  dbus_message_iter_init_append(call.get(), &arguments);
  dbus_message_iter_append_basic(&arguments, DBUS_TYPE_STRING, &program);
  dbus_message_iter_append_basic(&arguments, DBUS_TYPE_UINT32, &replaced);
  for (const char** each : {&icon, &head, &body}) dbus_message_iter_append_basic(&arguments, DBUS_TYPE_STRING, each);
  for (const auto& [type, content] : {std::pair{DBUS_TYPE_ARRAY, "s"}, {DBUS_TYPE_ARRAY, "{sv}"}}) {  // buttons, hints
    dbus_message_iter_open_container(&arguments, type, content, &list);
    dbus_message_iter_close_container(&arguments, &list);
  }
  dbus_message_iter_append_basic(&arguments, DBUS_TYPE_INT32, &asLongAsUsual);
  const Message answer = Answer(bus, call);
  dbus_uint32_t number = 0;
  if (answer && dbus_message_get_args(answer.get(), nullptr, DBUS_TYPE_UINT32, &number, DBUS_TYPE_INVALID)) {
    bus.shown[id] = number;
  }
}

void CloseNotification(Bus& bus, int id) {
  const auto found = bus.shown.find(id);
  if (found == bus.shown.end()) return;
  const Message call = NewCall("CloseNotification");
  dbus_message_append_args(call.get(), DBUS_TYPE_UINT32, &found->second, DBUS_TYPE_INVALID);
  Answer(bus, call);
  bus.shown.erase(found);
}

Work TakeFirst(Line& line) {
  const std::lock_guard lock(line.asking);
  const Work first = std::move(line.asked.front());
  line.asked.pop_front();
  return first;
}

// Workers take requests in their order.
void Ask(Work work) {
  {
    const std::lock_guard lock(TheLine().asking);
    TheLine().asked.push_back(std::move(work));
  }
  Background::Run<bool>([] {
    Line& line = TheLine();
    const std::lock_guard lock(line.calling);
    const Work first = TakeFirst(line);
    if (Connect(line.bus)) first(line.bus);
    return true;
  });
}

}  // namespace

void DesktopNotices::Show(int id, const std::string& title, const std::string& text) {
  Ask([id, title = MendCharacters(title), text = AsMarkup(MendCharacters(text))](Bus& bus) {
    Notify(bus, id, title, text);
  });
}

void DesktopNotices::Close(int id) {
  Ask([id](Bus& bus) { CloseNotification(bus, id); });
}

}  // namespace engine
