import { HubMessaging, type MessageTransportDeskhostHub, type MessagingOptions, MessagingService } from '#hub';

/** The hub's messaging on the desktop, with a transport that knows the pages. */
export class DeskhostHubMessaging extends HubMessaging {
  readonly transport: MessageTransportDeskhostHub;

  constructor(options: MessagingOptions & { transport: MessageTransportDeskhostHub }) {
    super(new MessagingService(options));
    this.transport = options.transport;
  }
}
