import type { SentEvent } from '#bridge';
import type { Remover } from '#common';
import type { Display } from '#platform/shell';
import type { EndReason } from '../finishing/index.ts';
import type { SuiteMember } from './suite-window.ts';

/** All windows of the suite, and those who own further ones. Each joins by itself; nobody keeps a list of them by name. */
export class SuiteMembers {
  readonly #members = new Set<SuiteMember>();

  join(member: SuiteMember): Remover {
    this.#members.add(member);
    return () => this.#members.delete(member);
  }

  sendEvent(event: SentEvent, excluded?: SuiteMember): void {
    for (const member of this.#others(excluded)) member.sendEvent(...event);
  }

  moveWindowToDisplay(display: Display, excluded?: SuiteMember): void {
    for (const member of this.#others(excluded)) member.moveWindowToDisplay(display);
  }

  closeForSignOut(reason: EndReason): void {
    for (const member of this.#others()) member.closeForSignOut(reason);
  }

  quit(): void {
    for (const member of this.#others()) member.quit();
  }

  /** A copy of the list, since a member that is called may make another one leave it. */
  #others(excluded?: SuiteMember): SuiteMember[] {
    return [...this.#members].filter((member) => member !== excluded);
  }
}
