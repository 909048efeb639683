import { HttpError } from './http-error.ts';
import { UserAgentHolder } from './user-agent-holder.ts';

export interface HttpRequest {
  method?: 'GET' | 'POST' | 'DELETE';
  /** The server's address, to which `path` is appended. */
  baseUrl: string;
  path: string;
  query?: Readonly<Record<string, string>>;
  headers?: Readonly<Record<string, string>>;
  /** A form, or a value to send as JSON. */
  body?: URLSearchParams | object;
}

export interface HttpResponse<Body> {
  status: number;
  statusText: string;
  /** Undefined if the response was empty. A server may return anything, so every field of `Body` should be optional. */
  body: Body | undefined;
}

/** Timeout of one attempt, from connecting to the last byte of the response. */
const TIME_LIMIT = 30_000;

/** Sends a request once. Throws for every status from 400 up. */
export async function exchange<Body>(request: HttpRequest, timeLimit = TIME_LIMIT): Promise<HttpResponse<Body>> {
  const { method = 'GET', headers, body } = request;
  const isForm = body instanceof URLSearchParams;
  const what = `${method} ${addressOf(request)}`;
  const { userAgent } = UserAgentHolder.getInstance();
  let answer: Response;
  let content: string;
  try {
    answer = await fetch(`${addressOf(request)}${request.query ? `?${new URLSearchParams(request.query)}` : ''}`, {
      method,
      headers: {
        ...(body && { 'content-type': isForm ? 'application/x-www-form-urlencoded' : 'application/json' }),
        ...(userAgent !== null && { 'user-agent': userAgent }),
        ...headers,
      },
      body: isForm ? body.toString() : body && JSON.stringify(body),
      signal: AbortSignal.timeout(timeLimit),
    });
    content = await answer.text();
  } catch (error) {
    const { name, message, cause } = error as Error & { cause?: { code?: string } };
    const reason = cause?.code ?? `${name}: ${message}`;
    throw new HttpError(`${what} got no answer: ${reason}`, { code: networkCode(name, cause?.code) });
  }
  const { status, statusText } = answer;
  const parsed = parse(content);
  if (answer.ok) return { status, statusText, body: parsed as Body | undefined };
  const errorCode = (parsed as { errorCode?: unknown } | undefined)?.errorCode;
  const named = typeof errorCode === 'string' ? errorCode : undefined;
  const text = [what, 'failed:', status, statusText, named].filter(Boolean).join(' ');
  throw new HttpError(text, { status, errorCode: named });
}

function addressOf({ baseUrl, path }: HttpRequest): string {
  return `${baseUrl.replace(/\/+$/, '')}/${path.replace(/^\/+/, '')}`;
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text) ?? undefined;
  } catch {
    return text || undefined;
  }
}

/** Returns the network's error code if there is one. The HTTP library's own codes are replaced by "ERR_NETWORK". */
function networkCode(errorName: string, causeCode = 'UND_'): string {
  if (errorName === 'TimeoutError') return 'ECONNABORTED';
  return causeCode.startsWith('UND_') ? 'ERR_NETWORK' : causeCode;
}
