import type { Remover } from '#common';
import type { DisplayMediaRequest, OutgoingRequest, RequestDecision, Session, Sessions } from '#platform/shell';
import type { CookieStore } from './cookies.ts';

type BeforeRequest = (request: OutgoingRequest) => RequestDecision | Promise<RequestDecision>;
type BeforeHeaders = (
  request: OutgoingRequest,
  headers: Readonly<Record<string, string>>,
) => Record<string, string> | Promise<Record<string, string>>;

interface Hooks {
  request: BeforeRequest;
  headers: BeforeHeaders;
  permissionCheck: (permission: string, url: string) => boolean;
  permissionRequest: (permission: string, url: string) => boolean | Promise<boolean>;
  displayMedia: (request: DisplayMediaRequest) => Promise<string | undefined>;
}

/** One cookie store and the hooks on its pages' requests. */
export class PageSession implements Session {
  readonly partition: string | undefined;
  readonly cookies: CookieStore;
  readonly hooks: Partial<Hooks> = {};

  constructor(partition: string | undefined, cookies: CookieStore) {
    this.partition = partition;
    this.cookies = cookies;
  }

  beforeRequest(hook: BeforeRequest): Remover {
    return this.#set('request', hook);
  }

  beforeHeaders(hook: BeforeHeaders): Remover {
    return this.#set('headers', hook);
  }

  onPermissionCheck(check: Hooks['permissionCheck']): Remover {
    return this.#set('permissionCheck', check);
  }

  onPermissionRequest(decide: Hooks['permissionRequest']): Remover {
    return this.#set('permissionRequest', decide);
  }

  onDisplayMediaRequest(pick: Hooks['displayMedia']): Remover {
    return this.#set('displayMedia', pick);
  }

  /** Sets a hook. The returned function removes it, unless a later one has replaced it. */
  #set<Name extends keyof Hooks>(name: Name, hook: Hooks[Name]): Remover {
    const hooks: Partial<Hooks> = this.hooks;
    hooks[name] = hook;
    return () => {
      if (hooks[name] === hook) delete hooks[name];
    };
  }
}

export class PageSessions implements Sessions {
  readonly default: PageSession;
  readonly #create: (partition: string | undefined) => PageSession;
  readonly #partitions = new Map<string, PageSession>();

  constructor(create: (partition: string | undefined) => PageSession) {
    this.#create = create;
    this.default = create(undefined);
  }

  partition(name: string): PageSession {
    const session = this.#partitions.get(name) ?? this.#create(name);
    this.#partitions.set(name, session);
    return session;
  }

  of(partition: string | undefined): PageSession {
    return partition === undefined ? this.default : this.partition(partition);
  }

  all(): readonly PageSession[] {
    return [this.default, ...this.#partitions.values()];
  }

  flush(): void {
    for (const session of this.all()) session.cookies.flush();
  }
}
