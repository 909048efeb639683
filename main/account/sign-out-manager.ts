import { type CloudConfig, Emitter, type Remover, SecureStorageConstant, withoutQueryValues } from '#common';
import { configStorage } from '../configuration/index.ts';
import { decodeJwt, isTokenExpired } from '../http/index.ts';
import { IdentityManager } from './identity-manager.ts';
import { acknowledgeSignOut, removeLinkedDevices, type SignedInAccount } from './identity-server.ts';
import { sharedSignOutFile } from './shared-sign-out-file.ts';
import { readSignIn } from './sign-in-record.ts';
import { SignOutStorage } from './sign-out-storage.ts';
import { ValidateSignOutJwtTessaro } from './validate-sign-out-jwt.ts';
import { verifyJwt } from './verify-jwt.ts';
import { type FileEvent, watchFile } from './watch-file.ts';

interface SignOutNews {
  /** Signs the other apps out, if it is genuine. */
  token?: string | undefined;
  /** True if the server still has this installation linked. Unlinking it returns the token for the other apps. */
  removesDevice?: boolean;
}

/**
 * Signs the teacher out when she has signed out in the browser or in another app of the maker, and tells the other
 * apps.
 */
export class SignOutManager extends Emitter<{ 'sign-out': [] }> {
  readonly #identityManager: IdentityManager;
  readonly #validateSignOutJwt = new ValidateSignOutJwtTessaro();
  /** The content of the shared file when it was last read. */
  #data: string | undefined;
  #lastTask: Promise<unknown> = Promise.resolve();
  readonly #telling = new Set<Promise<void>>();

  constructor(identityManager = IdentityManager.getInstance()) {
    super();
    this.#identityManager = identityManager;
  }

  startWatchingFile(): Remover {
    try {
      sharedSignOutFile.ensureFileExists();
    } catch (error) {
      console.error('SignOutManager, The shared file could not be made:', error);
    }
    return watchFile(sharedSignOutFile.path, (event) => this.#onFileEvent(event));
  }

  /** The shared file has changed: another app may have written a new token. */
  signOutIfNeeded(): Promise<void> {
    return this.#inTurn(async () => {
      console.log('SignOutManager, File Changed, call signOutIfNeeded');
      if (!(await this.processDataAndSave())) {
        console.log('SignOutManager, Token invalid, no need to sign out.');
        return;
      }
      this.#signOut();
      console.log('SignOutManager, Sign out from IPC.');
    });
  }

  /** Restores the shared file after it was deleted, because the other apps need it, too. */
  rewriteIfNecessary(): void {
    console.log('File Unlink, call rewriteIfNecessary');
    const persisted = this.getPersistedData();
    if (persisted !== undefined && persisted !== sharedSignOutFile.read()) sharedSignOutFile.write(persisted);
  }

  /** Follows a sign-out that happened while the suite wasn't running. */
  signOutFromIPCIfNeededWhenAppStarts(): Promise<void> {
    return this.#inTurn(async () => {
      if (!(await this.verifyToken())) {
        console.log('SignOutFromIPCIfNeeded, Process watched file data failed.');
      } else if (isTokenExpired(readSignIn().id_token)) {
        console.log('SignOutFromIPCIfNeeded, just clean.');
        this.#forgetTeacher();
      } else {
        console.log('SignOutFromIPCIfNeeded, Call acknowledge sign out API, and clean.');
        this.#signOut();
      }
    });
  }

  /** Handles the address to which the identity server redirects the browser after a sign-out. */
  handleSignOutUrl(url: string): Promise<void> {
    return this.#inTurn(async () => {
      console.log('Get sign-out URL:', withoutQueryValues(url));
      const { searchParams } = new URL(url);
      const token = searchParams.get('sign_out_jwt') || undefined;
      if (!(await this.#mayFollow(token))) {
        console.warn('SignOutManager, ignored a sign-out that nobody here has asked for.');
        return;
      }
      this.#signOut({ token, removesDevice: !token && searchParams.get('delete_api_required') === 'true' });
    });
  }

  /** Resolves when the cloud and the other apps were told of every sign-out, or couldn't be reached. */
  async everybodyKnows(): Promise<void> {
    await Promise.all(this.#telling);
  }

  /** Whether the shared file holds a new token that signs this account out of this app. */
  async verifyToken(): Promise<boolean> {
    this.#data = sharedSignOutFile.read();
    if (this.#data === undefined) console.log('SignOutManager, error: FILE_NOT_FOUND.');
    if (this.#data === undefined || this.#data === this.getPersistedData()) {
      console.log('SignOutManager, JWT token is duplicated, no need to sign out.');
      return false;
    }
    if (!this.#validateSignOutJwt.decodeAndVerify(this.#data)) {
      console.log('SignOutManager, Sign Out JWT token is invalid.');
      return false;
    }
    return isGenuine(this.#data);
  }

  async processDataAndSave(): Promise<boolean> {
    if (!(await this.verifyToken())) {
      console.log('SignOutManager, Verify token failed.');
      return false;
    }
    if (this.#validateSignOutJwt.isExpired()) {
      console.log('SignOutManager, Token is expired.');
      return false;
    }
    const persisted = this.persistData(this.#data!);
    if (!persisted) console.error('SignOutManager, Persist data failed.');
    return persisted;
  }

  /** Stores the token of the last sign-out that was followed. */
  persistData(token: string): boolean {
    return SignOutStorage.getInstance().setValue(token) === SecureStorageConstant.SUCCESS;
  }

  /** Returns undefined if there is none: the store then returns an error text instead of a token. */
  getPersistedData(): string | undefined {
    const value = SignOutStorage.getInstance().getValue();
    return decodeJwt(value) ? value : undefined;
  }

  /**
   * Whether a sign-out address may sign the teacher out. Any web page can open it, so it counts only if this run has
   * opened the sign-out page, or with a token that proves the sign-out.
   */
  async #mayFollow(token: string | undefined): Promise<boolean> {
    if (this.#identityManager.isSignOutExpected) return true;
    if (token === undefined || !this.#validateSignOutJwt.decodeAndVerify(token)) return false;
    return !this.#validateSignOutJwt.isExpired() && isGenuine(token);
  }

  /**
   * Deletes the teacher's data first, and tells the cloud afterwards: that may be slow or fail, and the next user must
   * not find her signed in.
   */
  #signOut(news: SignOutNews = {}): void {
    const account = { config: configStorage.getActiveConfig(), signIn: readSignIn() };
    this.#forgetTeacher();
    const { config } = account;
    if (!config) return;
    const told = this.#tell({ ...account, config }, news).finally(() => this.#telling.delete(told));
    this.#telling.add(told);
  }

  async #tell(account: SignedInAccount, { token, removesDevice }: SignOutNews): Promise<void> {
    try {
      if (removesDevice) this.#share((await removeLinkedDevices(account))?.device?.signOutJWT);
      else if (token && (await isGenuine(token, account.config))) this.#share(token);
    } catch (error) {
      console.error(`SignOutManager, Removing the linked device failed: ${error}`);
    }
    try {
      await acknowledgeSignOut(account);
    } catch (error) {
      console.error(`SignOutManager, Acknowledge sign out failed: ${error}`);
    }
  }

  /**
   * Writes the token for the other apps. It is stored as followed first, so that the suite's own file watcher ignores
   * it.
   */
  #share(token: string | undefined): void {
    if (!token) return;
    try {
      this.persistData(token);
      sharedSignOutFile.write(token);
    } catch (error) {
      console.error('SignOutManager, The other apps could not be told of the sign-out:', error);
    }
  }

  #forgetTeacher(): void {
    this.#identityManager.cleanStorageWhenSignOut();
    this.emit('sign-out');
  }

  #onFileEvent(event: FileEvent): void {
    if (event === 'added') console.log('SignOutManager, File added. Do nothing.');
    else if (event === 'removed') this.rewriteIfNecessary();
    else this.signOutIfNeeded().catch((error) => console.error('SignOutManager, Sign out failed:', error));
  }

  /**
   * Runs tasks one after the other. The first sign-out ends the sign-in, so the waiting ones find no teacher to sign
   * out.
   */
  #inTurn(task: () => Promise<void>): Promise<void> {
    const done = this.#lastTask.then(task);
    this.#lastTask = done.catch(() => {});
    return done;
  }
}

async function isGenuine(token: string, config?: CloudConfig): Promise<boolean> {
  try {
    await verifyJwt(token, config);
    return true;
  } catch (error) {
    console.error('SignOutManager, Validate public key failed.', error);
    return false;
  }
}
