/*
 * Declares the few functions of `user32.dll` and `kernel32.dll` that control the foreground
 * window, and binds them through koffi. Nothing is loaded on import: `loadWin32` does it when
 * called, and returns an object whose methods call Windows directly. Results are passed on raw, so
 * callers compare them with 0 themselves.
 */
import koffi, { type LibraryHandle } from 'koffi';

/**
 * Lets a caller supply another library in place of the system's.
 */
export type LoadLibrary = (name: string) => LibraryHandle;

/** The Windows functions that the suite calls. Handles and thread ids are plain numbers; 0 is none. */
export interface Win32 {
  GetForegroundWindow(): number;
  /**
   * Returns the number of characters written, without the closing null; 0 if it fails.
   */
  GetClassNameW(window: number, buffer: Uint16Array, capacity: number): number;
  IsWindow(window: number): number;
  IsWindowVisible(window: number): number;
  /**
   * Returns the thread's id. The process id would be written to the second argument, and null
   * declines it.
   */
  GetWindowThreadProcessId(window: number, processId: null): number;
  /**
   * `attach` is 1 to join the two input queues and 0 to separate them.
   */
  AttachThreadInput(thread: number, to: number, attach: number): number;
  SetForegroundWindow(window: number): number;
  SetFocus(window: number): number;
  AllowSetForegroundWindow(processId: number): number;
  keybd_event(key: number, scanCode: number, flags: number, extra: number): void;
  SetWindowPos(
    window: number,
    insertAfter: number,
    x: number,
    y: number,
    width: number,
    height: number,
    flags: number,
  ): number;
  GetCurrentThreadId(): number;
}

/** Throws if the system has no such library. */
export function loadWin32(load: LoadLibrary = koffi.load): Win32 {
  const user32 = load('user32.dll');
  const kernel32 = load('kernel32.dll');
  // The signatures must match Windows exactly, as koffi converts by them. Handles are signed so
  // that -1 (topmost) can be passed, while process ids are unsigned so that 0xffffffff fits.
  // `koffi.out` copies the class name back into the caller's array.
  return {
    GetForegroundWindow: user32.func('GetForegroundWindow', 'int64', []),
    GetClassNameW: user32.func('GetClassNameW', 'int32', ['int64', koffi.out(koffi.pointer('uint16')), 'int32']),
    IsWindow: user32.func('IsWindow', 'int32', ['int64']),
    IsWindowVisible: user32.func('IsWindowVisible', 'int32', ['int64']),
    GetWindowThreadProcessId: user32.func('GetWindowThreadProcessId', 'uint32', ['int64', koffi.pointer('uint32')]),
    AttachThreadInput: user32.func('AttachThreadInput', 'int32', ['uint32', 'uint32', 'int32']),
    SetForegroundWindow: user32.func('SetForegroundWindow', 'int32', ['int64']),
    SetFocus: user32.func('SetFocus', 'int64', ['int64']),
    AllowSetForegroundWindow: user32.func('AllowSetForegroundWindow', 'int32', ['uint32']),
    keybd_event: user32.func('keybd_event', 'void', ['uint8', 'uint8', 'uint32', 'int64']),
    SetWindowPos: user32.func('SetWindowPos', 'int32', [
      'int64',
      'int64',
      'int32',
      'int32',
      'int32',
      'int32',
      'uint32',
    ]),
    GetCurrentThreadId: kernel32.func('GetCurrentThreadId', 'uint32', []),
  };
}
