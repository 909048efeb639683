/* Stand-ins for the functions of Windows and macOS that the suite calls. They log each call. */
#include <stdint.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

static char journal[65536];

static void note(const char *text) {
  if (strlen(journal) + strlen(text) + 2 < sizeof journal) {
    if (journal[0]) strcat(journal, "\n");
    strcat(journal, text);
  }
}

#define NOTE(...) do { char line[256]; snprintf(line, sizeof line, __VA_ARGS__); note(line); } while (0)

const char *take_journal(void) {
  static char taken[sizeof journal];
  strcpy(taken, journal);
  journal[0] = 0;
  return taken;
}

/* Windows */

struct window { int64_t handle; const char *class; int32_t visible; uint32_t thread; };
static struct window windows[16];
static int count = 0, refusals = 0;
static int64_t foreground = 0;

void put_window(int64_t handle, const char *class, int32_t visible, uint32_t thread) {
  windows[count++] = (struct window){handle, strdup(class), visible, thread};
}
void set_foreground(int64_t handle) { foreground = handle; }
void refuse(int32_t times) { refusals = times; }
void clear_windows(void) { count = 0; foreground = 0; refusals = 0; journal[0] = 0; }

static struct window *find(int64_t handle) {
  for (int at = 0; at < count; at++) if (windows[at].handle == handle) return &windows[at];
  return NULL;
}

int64_t GetForegroundWindow(void) { return foreground; }
int32_t GetClassNameW(int64_t handle, uint16_t *buffer, int32_t capacity) {
  struct window *window = find(handle);
  int32_t length = 0;
  for (; window && window->class[length] && length < capacity - 1; length++) buffer[length] = (uint16_t)window->class[length];
  return length;
}
int32_t IsWindow(int64_t handle) { return find(handle) != NULL; }
int32_t IsWindowVisible(int64_t handle) { return find(handle) ? find(handle)->visible : 0; }
uint32_t GetWindowThreadProcessId(int64_t handle, uint32_t *process) {
  if (process) note("asked for a process");
  return find(handle) ? find(handle)->thread : 0;
}
int32_t AttachThreadInput(uint32_t thread, uint32_t to, int32_t attach) {
  NOTE("%s %u %u", attach ? "attach" : "detach", thread, to);
  return 1;
}
int32_t SetForegroundWindow(int64_t handle) {
  NOTE("foreground %lld", (long long)handle);
  if (refusals > 0) { refusals--; return 0; }
  if (!find(handle)) return 0;
  foreground = handle;
  return 1;
}
int64_t SetFocus(int64_t handle) { NOTE("focus %lld", (long long)handle); return 0; }
int32_t AllowSetForegroundWindow(uint32_t process) { NOTE("allow %u", process); return 1; }
void keybd_event(uint8_t key, uint8_t scan, uint32_t flags, int64_t extra) { NOTE("key %u %u", key, flags); }
int32_t SetWindowPos(int64_t handle, int64_t after, int32_t x, int32_t y, int32_t width, int32_t height, uint32_t flags) {
  NOTE("raise %lld %lld %u", (long long)handle, (long long)after, flags);
  return 1;
}
uint32_t GetCurrentThreadId(void) { return 7; }

/* macOS: classes, selectors and objects are strings. */

typedef void (*listener)(void *self, void *selector, void *argument);
struct method { char class[64]; char selector[64]; listener call; };
static struct method methods[16];
static int methodCount = 0;
static const char *known[64];
static int knownCount = 0;
static uint64_t frontmost = 0, behavior = 128, onActiveSpace = 1;
static char *zoomTarget, *observers[8], *observerNames[8];
static int observerCount = 0;

void set_frontmost(uint64_t process) { frontmost = process; }
void set_on_active_space(uint64_t on) { onActiveSpace = on; }
uint64_t get_behavior(void) { return behavior; }

void *sel_registerName(const char *name) {
  for (int at = 0; at < knownCount; at++) if (!strcmp(known[at], name)) return (void *)known[at];
  return (void *)(known[knownCount++] = strdup(name));
}
void *objc_getClass(const char *name) { return sel_registerName(name); }
void *objc_allocateClassPair(void *parent, const char *name, size_t extra) {
  for (int at = 0; at < methodCount; at++) if (!strcmp(methods[at].class, name)) return NULL;
  return sel_registerName(name);
}
void objc_registerClassPair(void *class) { NOTE("class %s", (char *)class); }
static struct method *method_of(const char *class) {
  for (int at = 0; at < methodCount; at++) if (!strcmp(methods[at].class, class)) return &methods[at];
  return NULL;
}
_Bool class_addMethod(void *class, void *selector, void *call, const char *types) {
  struct method *method = &methods[methodCount++];
  snprintf(method->class, 64, "%s", (char *)class);
  snprintf(method->selector, 64, "%s", (char *)selector);
  method->call = (listener)call;
  return !strcmp(types, "v@:@");
}
void *class_replaceMethod(void *class, void *selector, void *call, const char *types) {
  method_of(class)->call = (listener)call;
  return NULL;
}

/* A BOOL is only the lowest byte. */
static void *answer_bool(uint64_t is) { return (void *)(0xabcdef00 | (is ? 1 : 0)); }

void *objc_msgSend(void *self, void *selector, void *first, void *second, void *third, void *fourth) {
  const char *name = selector;
  if (!strcmp(name, "processIdentifier")) return (void *)frontmost;
  if (!strcmp(name, "frontmostApplication")) return frontmost ? "application" : NULL;
  if (!strcmp(name, "runningApplicationWithProcessIdentifier:")) return (uint64_t)first == 4242 ? "other" : NULL;
  if (!strcmp(name, "activateWithOptions:")) { NOTE("activate %llu", (unsigned long long)first); return answer_bool(1); }
  if (!strcmp(name, "yieldActivationToApplication:")) { note("yield"); return NULL; }
  if (!strcmp(name, "deactivate")) { note("deactivate"); return NULL; }
  if (!strcmp(name, "isOnActiveSpace")) return answer_bool(onActiveSpace);
  if (!strcmp(name, "collectionBehavior")) return (void *)behavior;
  if (!strcmp(name, "setCollectionBehavior:")) { behavior = (uint64_t)first; return NULL; }
  if (!strcmp(name, "standardWindowButton:")) return (uint64_t)first == 2 ? "zoom" : NULL;
  if (!strcmp(name, "setTarget:")) { zoomTarget = first; return NULL; }
  if (!strcmp(name, "alloc") || !strcmp(name, "init")) return self;
  if (!strcmp(name, "stringWithUTF8String:")) return strdup(first);
  if (!strcmp(name, "addObserver:selector:name:object:")) {
    observers[observerCount] = first;
    observerNames[observerCount++] = third;
    return NULL;
  }
  return (void *)name;
}

void press_zoom(void) {
  struct method *method = zoomTarget ? method_of(zoomTarget) : NULL;
  if (method) method->call(zoomTarget, method->selector, NULL);
}
void send_notification(const char *name) {
  for (int at = 0; at < observerCount; at++) {
    if (!strcmp(observerNames[at], name)) method_of(observers[at])->call(observers[at], NULL, NULL);
  }
}

uint32_t CGSMainConnectionID(void) { return 5; }
uint64_t CGSGetActiveSpace(uint32_t connection) { return connection == 5 ? 31 : 0; }
