import type { MessageEnvelope } from './envelope.ts';

export const InvokeErrorCode = {
  TIMEOUT: 'INVOKE_TIMEOUT',
  NO_HANDLER: 'INVOKE_NO_HANDLER',
  HANDLER_ERROR: 'INVOKE_HANDLER_ERROR',
  CHANNEL_CLOSED: 'INVOKE_CHANNEL_CLOSED',
  ENCRYPTION_ERROR: 'INVOKE_ENCRYPTION_ERROR',
  SERVICE_DESTROYED: 'INVOKE_SERVICE_DESTROYED',
} as const;

/** Why a call failed. A responder may use codes of its own. */
export class InvokeError extends Error {
  override readonly name = 'InvokeError';
  readonly code: string;
  /** The operation's name. */
  readonly type: string;

  constructor(message: string, code: string, type: string, cause?: unknown) {
    super(message, cause === undefined ? undefined : { cause });
    this.code = code;
    this.type = type;
  }
}

/** Information about a call, in addition to its arguments. */
export interface InvokeMeta {
  channelId: string;
  /** The same id: a widget's channel is named after its instance. */
  widgetInstanceId: string;
  message: MessageEnvelope;
  messageId: string;
  /** When the call was dispatched. */
  timestamp: number;
}

// biome-ignore lint/suspicious/noExplicitAny: each handler declares the arguments that its callers send
export type InvokeHandler = (args: any, meta: InvokeMeta) => unknown;
