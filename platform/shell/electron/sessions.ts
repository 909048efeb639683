import { app, type Session as SystemSession, session as sessions } from 'electron';
import type { Remover } from '#common';
import type { OutgoingRequest, Session, Sessions } from '#platform/shell';
import type { CloudRequests } from './cloud-requests.ts';
import { SessionCookies } from './cookies.ts';
import type { OwnPages } from './own-pages.ts';
import type { SystemView } from './view.ts';

type Hook<Name extends keyof Session> = Session[Name] extends (hook: infer Given) => Remover ? Given : never;

interface Hooks {
  request: Hook<'beforeRequest'>;
  headers: Hook<'beforeHeaders'>;
  check: Hook<'onPermissionCheck'>;
  decide: Hook<'onPermissionRequest'>;
  pick: Hook<'onDisplayMediaRequest'>;
}

export interface SessionParts {
  readonly pages: OwnPages;
  readonly cloudRequests: CloudRequests;
  readonly known: ReadonlyMap<number, SystemView>;
}

/** External requests only. The suite's own pages don't come over the network, and are checked when they are served. */
const outside = { urls: ['http://*/*', 'https://*/*', 'ws://*/*', 'wss://*/*'] };

/** One cookie store and the hooks on its pages. Permissions are denied unless a hook grants them. */
export class PageSession implements Session {
  readonly partition: string | undefined;
  readonly cookies: SessionCookies;
  readonly #parts: SessionParts;
  readonly #hooks: Partial<Hooks> = {};

  /** Electron's session doesn't exist before the application is ready, but hooks may be set earlier. */
  constructor(partition: string | undefined, parts: SessionParts) {
    this.partition = partition;
    this.#parts = parts;
    this.cookies = new SessionCookies(() => this.#native.cookies);
    if (app.isReady()) this.#listen();
    else app.whenReady().then(() => this.#listen());
  }

  beforeRequest(hook: Hooks['request']): Remover {
    return this.#set('request', hook);
  }

  beforeHeaders(hook: Hooks['headers']): Remover {
    return this.#set('headers', hook);
  }

  onPermissionCheck(check: Hooks['check']): Remover {
    return this.#set('check', check);
  }

  onPermissionRequest(decide: Hooks['decide']): Remover {
    return this.#set('decide', decide);
  }

  onDisplayMediaRequest(pick: Hooks['pick']): Remover {
    return this.#set('pick', pick);
  }

  /** Sets a hook. The returned function removes it, unless a later one has replaced it. */
  #set<Name extends keyof Hooks>(name: Name, hook: Hooks[Name]): Remover {
    const hooks: Partial<Hooks> = this.#hooks;
    hooks[name] = hook;
    return () => {
      if (hooks[name] === hook) delete hooks[name];
    };
  }

  get #native(): SystemSession {
    return this.partition === undefined ? sessions.defaultSession : sessions.fromPartition(this.partition);
  }

  #listen(): void {
    const { pages, known } = this.#parts;
    this.cookies.listen();
    this.#hookRequests();
    this.#hookPermissions();
    this.#hookCaptures();
    pages.serve(this.#native.protocol, async (host, url) => {
      const page = [...known.values()].find((view) => isOnHost(view, host, pages));
      return this.#hooks.request?.({
        url,
        method: 'GET',
        topUrl: page?.url() ?? '',
        pageId: page?.id,
        kind: 'other',
      });
    });
  }

  #hookCaptures(): void {
    const { pages, known } = this.#parts;
    this.#native.setDisplayMediaRequestHandler(async ({ frame, audioRequested, videoRequested }, answer) => {
      const view = [...known.values()].find((each) => each.isOwnFrame(frame?.top ?? frame));
      const request = {
        pageId: view?.id ?? 0,
        url: pages.toReal(frame?.url ?? ''),
        audio: audioRequested,
        video: videoRequested,
      };
      try {
        const source = await this.#hooks.pick?.(request);
        answer(source ? { video: { id: source, name: '' } } : null);
      } catch (error) {
        console.error('A page sees nothing of the screen, for nobody could pick:', error);
        answer(null);
      }
    });
  }

  #hookRequests(): void {
    const { webRequest } = this.#native;
    const { cloudRequests } = this.#parts;
    webRequest.onBeforeRequest(outside, async (details, answer) => {
      try {
        const decision = await this.#hooks.request?.(this.#describe(details));
        if (!decision) answer({});
        else if ('cancel' in decision) answer({ cancel: true });
        else answer({ redirectURL: this.#parts.pages.toShown(decision.redirect) });
      } catch (error) {
        console.error('A request was refused, for nobody could decide on it:', error);
        answer({ cancel: true });
      }
    });
    webRequest.onBeforeSendHeaders(outside, async (details, answer) => {
      try {
        const own = cloudRequests.leave(details.id, details.url, details.requestHeaders);
        const requestHeaders = (await this.#hooks.headers?.(this.#describe(details), own)) ?? own;
        answer({ requestHeaders });
      } catch (error) {
        console.error('A request was refused, for its headers could not be made:', error);
        answer({ cancel: true });
      }
    });
    webRequest.onHeadersReceived(outside, ({ id, responseHeaders }, answer) => {
      const changed = cloudRequests.arrive(id, responseHeaders);
      answer(changed ? { responseHeaders: changed } : {});
    });
    webRequest.onCompleted(outside, ({ id }) => cloudRequests.ended(id));
    webRequest.onErrorOccurred(outside, ({ id }) => cloudRequests.ended(id));
  }

  #hookPermissions(): void {
    const real = (url: string) => this.#parts.pages.toReal(url);
    // If a hook chooses what a page may capture of the screen, a page that may use a camera may ask for that too.
    const named = (permission: string) => (permission === 'display-capture' && this.#hooks.pick ? 'media' : permission);
    this.#native.setPermissionCheckHandler((_contents, permission, origin, { requestingUrl }) => {
      try {
        return this.#hooks.check?.(named(permission), real(requestingUrl ?? origin)) ?? false;
      } catch (error) {
        console.error('A permission was refused, for nobody could decide on it:', error);
        return false;
      }
    });
    this.#native.setPermissionRequestHandler(async (_contents, permission, answer, { requestingUrl }) => {
      try {
        answer((await this.#hooks.decide?.(named(permission), real(requestingUrl))) ?? false);
      } catch (error) {
        console.error('A permission was refused, for nobody could decide on it:', error);
        answer(false);
      }
    });
  }

  #describe(details: SystemRequest): OutgoingRequest {
    const { url, method, webContentsId, resourceType } = details;
    const kind = kinds[resourceType] ?? 'other';
    const topUrl = this.#parts.known.get(webContentsId ?? 0)?.url() ?? '';
    return { url, method, topUrl, pageId: webContentsId, kind };
  }
}

export class PageSessions implements Sessions {
  readonly #parts: SessionParts;
  readonly #sessions = new Map<string | undefined, PageSession>();

  constructor(parts: SessionParts) {
    this.#parts = parts;
  }

  get default(): Session {
    return this.#of(undefined);
  }

  /** Returns the session of a cookie store. It is saved on disk if the name begins with "persist:". */
  partition(name: string): Session {
    return this.#of(name);
  }

  #of(partition: string | undefined): PageSession {
    const session = this.#sessions.get(partition) ?? new PageSession(partition, this.#parts);
    this.#sessions.set(partition, session);
    return session;
  }
}

type SystemRequest = Pick<
  Electron.OnBeforeSendHeadersListenerDetails,
  'url' | 'method' | 'webContentsId' | 'resourceType'
>;

const kinds: Readonly<Partial<Record<SystemRequest['resourceType'], OutgoingRequest['kind']>>> = {
  mainFrame: 'document',
  subFrame: 'frame',
};

function isOnHost(view: SystemView, host: string, pages: OwnPages): boolean {
  const shown = pages.toShown(view.url());
  return URL.canParse(shown) && new URL(shown).host === host;
}
