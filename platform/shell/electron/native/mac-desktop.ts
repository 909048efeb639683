import { release } from 'node:os';
import { Emitter } from '#common';
import type { Desktop, DesktopEvents, DesktopWindow } from '#platform/shell';
import { type Listener, loadActiveSpace, Objc, type Pointer } from './objc.ts';
import type { LoadLibrary } from './win32.ts';

/** From this kernel on (macOS 14) an application must yield before another one can be activated. */
const cooperativeKernel = 23;
const ALL_WINDOWS = 1;
const IGNORING_OTHERS = 2;
const ZOOM_BUTTON = 2;

/** Bits of `NSWindowCollectionBehavior`. */
const CAN_JOIN_ALL_SPACES = 1;
const FULL_SCREEN_AUXILIARY = 256;
const ALL_FULL_SCREEN = 128 + 256 + 512;

/** A pointer to a window's `NSView`, as Electron returns it. */
export type NativeHandle = Buffer;

/** Handles the applications and Spaces of a Mac, and what Electron can't do with windows there. */
export class MacDesktop extends Emitter<DesktopEvents> implements Desktop {
  readonly suiteProcessId = process.pid;
  readonly #objc: Objc;
  readonly #activeSpace: () => number;
  readonly #kernel: string;
  readonly #zoomListeners = new Map<number, Listener>();

  constructor(load?: LoadLibrary, kernel = release()) {
    super();
    this.#objc = new Objc(load);
    this.#activeSpace = loadActiveSpace(load);
    this.#kernel = kernel;
  }

  /** Registers for the system's notifications. They come until the process ends. */
  listen(): void {
    this.#observe('QTSSpaceChangeObserver', 'handleSpaceChange:', 'NSWorkspaceActiveSpaceDidChangeNotification', () =>
      this.emit('space-changed'),
    );
    this.#observe(
      'QTSFrontmostApplicationObserver',
      'handleFrontmostApplicationChange:',
      'NSWorkspaceDidActivateApplicationNotification',
      () => this.emit('foreground-changed', this.foreground()),
    );
  }

  /**
   * Returns the foreground application as a window, because the system doesn't tell which of its windows is in front.
   */
  foreground(): DesktopWindow | undefined {
    const application = this.#objc.object(this.#workspace, 'frontmostApplication');
    const processId = application ? this.#objc.number(application, 'processIdentifier') : 0;
    if (!Number.isSafeInteger(processId) || processId <= 0) return undefined;
    const own = processId === this.suiteProcessId;
    return { handle: 0, processId, className: '', title: '', visible: true, own };
  }

  window(): undefined {
    return undefined;
  }

  bringForward(): boolean {
    return false;
  }

  activateProcess(processId: number): boolean {
    const running = this.#objc.classOf('NSRunningApplication');
    const target = this.#objc.object(running, 'runningApplicationWithProcessIdentifier:', processId);
    if (!target) return false;
    if (!(Number.parseInt(this.#kernel, 10) >= cooperativeKernel)) {
      return this.#objc.flag(target, 'activateWithOptions:', ALL_WINDOWS + IGNORING_OTHERS);
    }
    if (!this.#application) return false;
    this.#objc.tell(this.#application, 'yieldActivationToApplication:', target);
    return this.#objc.flag(target, 'activateWithOptions:', ALL_WINDOWS);
  }

  deactivateSuite(): boolean {
    if (!this.#application) return false;
    this.#objc.tell(this.#application, 'deactivate');
    return true;
  }

  activeSpace(): number {
    return this.#activeSpace();
  }

  /** Whether a window is on the active Space; true if that can't be read. */
  isOnActiveSpace(handle: NativeHandle): boolean {
    const window = this.#windowOf(handle);
    return !window || this.#objc.flag(window, 'isOnActiveSpace');
  }

  /**
   * Shows the window on every Space, even over other applications' full-screen windows. It can't become full screen
   * itself then.
   */
  makeFullScreenAuxiliary(handle: NativeHandle): void {
    const window = this.#windowOf(handle);
    if (!window) return;
    const before = this.#objc.number(window, 'collectionBehavior');
    const after = (before & ~ALL_FULL_SCREEN) | CAN_JOIN_ALL_SPACES | FULL_SCREEN_AUXILIARY;
    if (after !== before) this.#objc.tell(window, 'setCollectionBehavior:', after);
  }

  /**
   * Makes the green button call `press` instead of zooming; undefined restores it. The previous listener must not be
   * called any more.
   */
  setZoomAction(id: number, handle: NativeHandle, press: (() => void) | undefined): void {
    const button = this.#zoomButtonOf(handle);
    const before = this.#zoomListeners.get(id);
    this.#zoomListeners.delete(id);
    if (press && button) {
      const listener = this.#objc.listener(`QTSZoomHandler_${id}`, 'handleZoomToggle:', press);
      this.#objc.tell(button, 'setTarget:', listener.object);
      this.#objc.tell(button, 'setAction:', listener.selector);
      this.#zoomListeners.set(id, listener);
    } else if (before && button) this.#objc.tell(button, 'setTarget:', 0n);
    before?.release();
  }

  #observe(className: string, method: string, notification: string, heard: () => void): void {
    const { object, selector, isNew } = this.#objc.listener(className, method, heard);
    if (!isNew) return;
    const center = this.#objc.object(this.#workspace, 'notificationCenter');
    const name = this.#objc.object(this.#objc.classOf('NSString'), 'stringWithUTF8String:', notification);
    this.#objc.tell(center, 'addObserver:selector:name:object:', object, selector, name, 0n);
  }

  #zoomButtonOf(handle: NativeHandle): Pointer {
    const window = this.#windowOf(handle);
    return window ? this.#objc.object(window, 'standardWindowButton:', ZOOM_BUTTON) : 0n;
  }

  #windowOf(handle: NativeHandle): Pointer {
    const view = pointerIn(handle);
    return view ? this.#objc.object(view, 'window') : 0n;
  }

  get #workspace(): Pointer {
    return this.#objc.object(this.#objc.classOf('NSWorkspace'), 'sharedWorkspace');
  }

  get #application(): Pointer {
    return this.#objc.object(this.#objc.classOf('NSApplication'), 'sharedApplication');
  }
}

function pointerIn(handle: NativeHandle): Pointer {
  if (handle.length >= 8) return handle.readBigUInt64LE();
  return handle.length >= 4 ? BigInt(handle.readUInt32LE()) : 0n;
}
