import type { ShellWindow } from '#platform/shell';
import type { GovernanceAdapter, Registration, Registry } from './adapter.ts';
import {
  defaultFocusReturn,
  type FocusReturn,
  policies,
  raised,
  type WindowPolicy,
  type WindowRole,
} from './policies.ts';

/** "systemModal": the screen is locked, or the system goes to sleep. */
export type FocusState = 'idle' | 'menuOpen' | 'systemModal';

export interface TransientFlags {
  /** macOS switched Spaces a moment ago. */
  isSpaceChanging: boolean;
  isSystemSuspending: boolean;
  /** The suite itself moves the focus just now: handlers of focus and blur look away. */
  shouldSuppressFocus: boolean;
}

/** What pages may know of the focus. */
export interface GovernanceSnapshot {
  foregroundWindow: 'main' | 'signin' | 'none';
  isMenuOpen: boolean;
  isAnnotating: boolean;
  isGuestActive: boolean;
  transientFlags: TransientFlags;
}

interface TransitionSteps {
  before?: () => void;
  action?: () => void;
  after?: () => void;
}

const SPACE_CHANGE_SAFETY_TIMEOUT = 2000;

/** Knows every top-level window by its role and what the focus is about; an adapter does what the system must do. */
export class WindowGovernance {
  readonly adapter: GovernanceAdapter;
  readonly #registry = new Map<number, Registration>();
  readonly #transientFlags: TransientFlags = {
    isSpaceChanging: false,
    isSystemSuspending: false,
    shouldSuppressFocus: false,
  };
  readonly #stateCallbacks: ((snapshot: GovernanceSnapshot) => void)[] = [];
  #state: FocusState = 'idle';
  #spaceChangeTimer: ReturnType<typeof setTimeout> | undefined;
  #suppressionTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(adapter: GovernanceAdapter) {
    this.adapter = adapter;
  }

  /** A window that registers again changes its role. */
  register(window: ShellWindow, role: WindowRole, options: { focusReturn?: FocusReturn } = {}): void {
    if (window.destroyed) {
      this.unregister(window);
      return;
    }
    const known = this.#registry.get(window.id)?.window === window;
    const policy = policies[role];
    const focusReturn = options.focusReturn ?? defaultFocusReturn(role);
    this.#registry.set(window.id, { window, role, policy, focusReturn });
    if (!known) window.once('closed', () => this.unregister(window));
    this.adapter.applyLevel(window, policy);
    this.adapter.applyWorkspacePolicy(window, policy, false);
  }

  /** A registered window that a widget or a Timer could hide wholly lies above them as long as it has the focus. */
  raiseWhileFocused(window: ShellWindow): void {
    window.on('focus', () => this.#changePolicy(window, raised));
    window.on('blur', () => this.#changePolicy(window, undefined));
    if (window.isFocused()) this.#changePolicy(window, raised);
  }

  unregister(window: ShellWindow): void {
    if (this.#registry.get(window.id)?.window === window) this.#registry.delete(window.id);
  }

  getFocusReturnPolicy(window: ShellWindow): FocusReturn | undefined {
    return this.#registrationOf(window)?.focusReturn;
  }

  isFocusReturnEligible(window: ShellWindow): boolean {
    return this.getFocusReturnPolicy(window) === 'eligible';
  }

  getState(): FocusState {
    return this.#state;
  }

  /** The live flags, not a copy. */
  getTransientFlags(): Readonly<TransientFlags> {
    return this.#transientFlags;
  }

  getSnapshot(): GovernanceSnapshot {
    const focused = [...this.getRegistry().values()].find(
      ({ window, role }) => (role === 'primary' || role === 'signin') && window.isFocused(),
    );
    return {
      foregroundWindow: focused ? (focused.role === 'primary' ? 'main' : 'signin') : 'none',
      isMenuOpen: this.#state === 'menuOpen',
      isAnnotating: false,
      isGuestActive: false,
      transientFlags: { ...this.#transientFlags },
    };
  }

  onStateChange(callback: (snapshot: GovernanceSnapshot) => void): void {
    this.#stateCallbacks.push(callback);
  }

  transition(state: FocusState, { before, action, after }: TransitionSteps = {}): void {
    before?.();
    action?.();
    this.#state = state;
    after?.();
    for (const callback of this.#stateCallbacks) callback(this.getSnapshot());
  }

  markSpaceChanging(): void {
    this.#transientFlags.isSpaceChanging = true;
    clearTimeout(this.#spaceChangeTimer);
    this.#spaceChangeTimer = setTimeout(() => {
      this.#transientFlags.isSpaceChanging = false;
    }, SPACE_CHANGE_SAFETY_TIMEOUT);
  }

  /** Only the first one who asks learns of a change of Spaces. */
  consumeSpaceChanging(): boolean {
    const changing = this.#transientFlags.isSpaceChanging;
    this.#transientFlags.isSpaceChanging = false;
    clearTimeout(this.#spaceChangeTimer);
    return changing;
  }

  /** A suppression with an end keeps it, also when one without an end follows. */
  setShouldSuppressFocus(value: boolean, { timeout }: { timeout?: number } = {}): void {
    this.#transientFlags.shouldSuppressFocus = value;
    if (!value || timeout === undefined) return;
    clearTimeout(this.#suppressionTimer);
    this.#suppressionTimer = setTimeout(() => {
      this.#transientFlags.shouldSuppressFocus = false;
    }, timeout);
  }

  setSystemSuspending(value: boolean): void {
    this.#transientFlags.isSystemSuspending = value;
  }

  reassertPolicy(window: ShellWindow): void {
    const registration = this.#registrationOf(window);
    if (!registration) return;
    this.adapter.applyLevel(window, registration.policy);
    this.adapter.applyWorkspacePolicy(window, registration.policy, true);
  }

  reassertAllPolicies(): void {
    this.adapter.reassertAllPolicies(this.getRegistry());
  }

  getRegistry(): Registry {
    for (const { window } of [...this.#registry.values()]) if (window.destroyed) this.unregister(window);
    return this.#registry;
  }

  flashToFront(window: ShellWindow): void {
    this.adapter.flashToFront(window);
  }

  resetTransientAlwaysOnTop(window?: ShellWindow): void {
    this.adapter.resetTransientAlwaysOnTop(window);
  }

  /** Without a policy its role's own. */
  #changePolicy(window: ShellWindow, policy: WindowPolicy | undefined): void {
    const registration = this.#registrationOf(window);
    if (!registration) return;
    const changed = { ...registration, policy: policy ?? policies[registration.role] };
    this.#registry.set(window.id, changed);
    this.adapter.applyLevel(window, changed.policy);
  }

  #registrationOf(window: ShellWindow): Registration | undefined {
    if (window.destroyed) this.unregister(window);
    const registration = this.#registry.get(window.id);
    return registration?.window === window ? registration : undefined;
  }
}
