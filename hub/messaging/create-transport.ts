/*
 * Turns a transport's type name into a new transport object. It is built with default options and
 * has no connection yet, so the caller still has to initialize it.
 */
import { MessageTransportDeskhost, MessageTransportNative } from './deskhost-transport.ts';
import { MessageTransportChromeExtension } from './extension-transport.ts';
import { MessageTransportMobileBridge } from './mobile-transport.ts';
import type { MessageTransport } from './transport.ts';
import { MessageTransportWeb } from './web-transport.ts';

const makers: Readonly<Record<string, () => MessageTransport>> = {
  deskhost: () => new MessageTransportDeskhost(),
  'window-message': () => new MessageTransportWeb(),
  'chrome-extension': () => new MessageTransportChromeExtension(),
  'mobile-bridge': () => new MessageTransportMobileBridge(),
  native: () => new MessageTransportNative(),
  // Listed so that this name fails with an instruction instead of the general message for unknown
  // types.
  direct: () => {
    throw new Error(
      "Direct transports are created in pairs via MessageTransportDirect.createPair(); pass the instance via the service's `transport` option",
    );
  },
};

/** Creates a page's transport, by the type name that its channel token contains. */
export function createMessageTransport(type: string): MessageTransport {
  // Looks at own keys only. A type such as "toString" would otherwise find the function inherited
  // from Object.prototype and call it.
  const make = Object.hasOwn(makers, type) ? makers[type] : undefined;
  if (!make) throw new Error(`Unsupported transport type: ${type}`);
  return make();
}
