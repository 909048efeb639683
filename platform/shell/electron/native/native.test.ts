/*
 * Runs both desktop classes against a small C library instead of the real system, so the Windows
 * and macOS code can be tested on one machine. The library is compiled when the module loads, and
 * without it the whole suite is skipped. Tests set the state of the simulated system through
 * exported functions, call a desktop, and compare its result or the journal of system calls. The
 * library's state outlives a single test, and the macOS tests build on what earlier ones left.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import koffi, { type LibraryHandle } from 'koffi';
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { MacDesktop } from './mac-desktop.ts';
import { WindowsDesktop } from './windows-desktop.ts';

/** A library with stand-ins for the system functions that the suite calls, compiled here. */
const library = compile();

describe.skipIf(!library)('calls to the system', () => {
  // Ignores the requested name, so `user32.dll`, `kernel32.dll` and the macOS libraries all
  // resolve to the compiled one.
  const load = () => library!;
  const call = (definition: string, ...args: unknown[]) => library!.func(definition)(...args);
  // Reading also empties the journal, so each result holds only the calls since the previous
  // reading.
  const journal = (): string[] => call('const char *take_journal()').split('\n').filter(Boolean);

  describe('on Windows', () => {
    const own = 100;
    const worksheet = 200;
    const taskbar = 300;
    // Can be created even if the library is missing, because `WindowsDesktop` loads it at the
    // first call. The body of a skipped `describe` still runs to collect its tests.
    const desktop = new WindowsDesktop((handle) => handle === own, load);

    beforeEach(() => {
      call('void clear_windows()');
      const put = library!.func('void put_window(int64_t, const char *, int32_t, uint32_t)');
      // The last argument is the window's thread. The suite's own thread is 7 and the worksheet's
      // is 9, hence `attach 7 9` below.
      put(own, 'Chrome_WidgetWin_1', 1, 7);
      put(worksheet, 'OpusApp', 1, 9);
      put(taskbar, 'Shell_TrayWnd', 1, 11);
      call('void set_foreground(int64_t)', worksheet);
    });

    test('the foreground window is returned with its class', () => {
      expect(desktop.foreground()).toMatchObject({
        handle: worksheet,
        className: 'OpusApp',
        visible: true,
        own: false,
      });
      call('void set_foreground(int64_t)', taskbar);
      expect(desktop.foreground()).toMatchObject({ className: 'Shell_TrayWnd' });
      call('void set_foreground(int64_t)', 0);
      expect(desktop.foreground()).toBeUndefined();
    });

    test('a change of the foreground window is reported once', () => {
      // Must come before `listen`, so that its interval is a simulated one.
      vi.useFakeTimers();
      onTestFinished(() => void vi.useRealTimers());
      const heard: (number | undefined)[] = [];
      desktop.on('foreground-changed', (window) => heard.push(window?.handle));
      desktop.listen();
      // Four looks at 250 ms each yield one event. The first look reports the worksheet, since no
      // window was known before.
      vi.advanceTimersByTime(1000);
      call('void set_foreground(int64_t)', own);
      vi.advanceTimersByTime(1000);
      expect(heard).toEqual([worksheet, own]);
    });

    test("a window that doesn't exist isn't found and can't be brought forward", () => {
      expect(desktop.window(worksheet)?.handle).toBe(worksheet);
      expect(desktop.window(999)).toBeUndefined();
      expect(desktop.bringForward(999)).toBe(false);
    });

    test("the suite's window comes to the front by attaching to the input of the foreground window", () => {
      // The target is the suite's own, so it is raised first (-1 is topmost, 67 = 1 + 2 + 64), and
      // the thread to attach to is that of the foreground window, 9.
      expect(desktop.bringForward(own)).toBe(true);
      expect(journal()).toEqual([
        'raise 100 -1 67',
        'allow 4294967295',
        'attach 7 9',
        'foreground 100',
        'focus 100',
        'detach 7 9',
      ]);
    });

    test('after a refusal, a simulated key press lets a window come to the front', () => {
      call('void refuse(int32_t)', 1);
      expect(desktop.bringForward(worksheet)).toBe(true);
      // The refused attempt is in the journal too. Key 18 is Alt, with flag 0 for pressing and 2
      // for releasing it. Nothing is raised, as the window isn't the suite's.
      const pressed = ['foreground 200', 'key 18 0', 'key 18 2', 'foreground 200', 'focus 200'];
      expect(journal()).toEqual(['allow 4294967295', 'attach 7 9', ...pressed, 'detach 7 9']);
    });

    test('after two refusals, the focus and the input are unchanged', () => {
      call('void refuse(int32_t)', 2);
      expect(desktop.bringForward(worksheet)).toBe(false);
      // The input is detached in a `finally` block, so this happens after a failure as well.
      expect(journal().at(-1)).toBe('detach 7 9');
      expect(desktop.foreground()?.handle).toBe(worksheet);
    });

    test('without the system libraries, a call throws an error', () => {
      // Without `load`, koffi looks for the real `user32.dll`. Only the first call does so, not
      // the constructor.
      const elsewhere = new WindowsDesktop(() => false);
      expect(() => elsewhere.foreground()).toThrow('shared library');
    });
  });

  describe('on macOS', () => {
    let desktop: MacDesktop;
    const handle = Buffer.alloc(8);
    handle.writeBigUInt64LE(1n);

    // `MacDesktop` loads its libraries in the constructor, so it is created in a hook, which
    // doesn't run when the tests are skipped.
    beforeAll(() => {
      desktop = new MacDesktop(load, '23.1.0');
    });

    test('an application is identified by its process, and activated after the suite has yielded', () => {
      expect(desktop.foreground()).toBeUndefined();
      // Stays set for the next test, which expects 4242 again.
      call('void set_frontmost(uint64_t)', 4242);
      expect(desktop.foreground()).toMatchObject({ processId: 4242, own: false });
      journal();
      expect(desktop.activateProcess(4242)).toBe(true);
      expect(journal()).toEqual(['yield', 'activate 1']);
      // Kernel 22 is below 23, so there is no yielding, and the options are 1 + 2 = 3 instead of
      // 1.
      expect(new MacDesktop(load, '22.6.0').activateProcess(4242)).toBe(true);
      expect(journal()).toEqual(['activate 3']);
      expect(desktop.activateProcess(1)).toBe(false);
      expect(desktop.deactivateSuite()).toBe(true);
    });

    test('a change of the Space or of the active application is reported', () => {
      const heard: string[] = [];
      desktop.on('space-changed', () => heard.push('space'));
      desktop.on('foreground-changed', (window) => heard.push(`application ${window?.processId}`));
      desktop.listen();
      const notify = library!.func('void send_notification(const char *)');
      notify('NSWorkspaceActiveSpaceDidChangeNotification');
      notify('NSWorkspaceDidActivateApplicationNotification');
      expect(heard).toEqual(['space', 'application 4242']);
      expect(desktop.activeSpace()).toBe(31);
    });

    test("a window's Space is recognised, and the window can appear beside full-screen windows", () => {
      expect(desktop.isOnActiveSpace(handle)).toBe(true);
      call('void set_on_active_space(uint64_t)', 0);
      expect(desktop.isOnActiveSpace(handle)).toBe(false);
      // Eight zero bytes are a null pointer, for which no window is looked up.
      expect(desktop.isOnActiveSpace(Buffer.alloc(8)), 'one that can’t be read').toBe(true);
      desktop.makeFullScreenAuxiliary(handle);
      // 257 = 1 + 256: on all Spaces, and beside full-screen windows.
      expect(call('uint64_t get_behavior()')).toBe(257);
    });

    test("the green button runs the suite's action until that is removed", () => {
      const pressed: string[] = [];
      desktop.setZoomAction(3, handle, () => pressed.push('first'));
      call('void press_zoom()');
      // The same id means the same Objective-C class, whose method is replaced before the first
      // callback is released.
      desktop.setZoomAction(3, handle, () => pressed.push('second'));
      call('void press_zoom()');
      desktop.setZoomAction(3, handle, undefined);
      call('void press_zoom()');
      expect(pressed).toEqual(['first', 'second']);
    });
  });
});

/** Returns undefined if no compiler is installed. */
function compile(): LibraryHandle | undefined {
  const output = join(mkdtempSync(join(tmpdir(), 'tessaro-system-')), 'system.so');
  const source = join(import.meta.dirname, 'system.fixture.c');
  // The status is null if `cc` can't be started, and not 0 if the source doesn't compile. Both
  // lead to skipped tests, without any output.
  const { status } = spawnSync('cc', ['-shared', '-fPIC', '-w', '-o', output, source], { stdio: 'ignore' });
  return status === 0 ? koffi.load(output) : undefined;
}
