import {
  type InkNativeBridge,
  InkNativeChannel,
  type MessagingBridge,
  type PresenterBridge,
  type WidgetBridge,
  WidgetIpcChannel,
} from '#bridge';
import type { PageHost } from '#platform/shell';
import { readArgument, readConfig } from './arguments.ts';

export function createMessagingBridge(host: PageHost): MessagingBridge {
  return messagingOver(host, WidgetIpcChannel.WIDGET_MESSAGE_TO_MAIN, WidgetIpcChannel.WIDGET_MESSAGE_FROM_MAIN);
}

export function createPresenterBridge(host: PageHost): PresenterBridge {
  return {
    channelId: readArgument(host.args, 'presenter-channel'),
    ...messagingOver(host, WidgetIpcChannel.PRESENTER_MESSAGE_TO_MAIN, WidgetIpcChannel.PRESENTER_MESSAGE_FROM_MAIN),
  };
}

export function createWidgetBridge(host: PageHost): WidgetBridge {
  return {
    channelId: readArgument(host.args, 'channel'),
    config: readConfig(host.args),
    onWidgetConfigUpdate: (callback) => host.listen(WidgetIpcChannel.WIDGET_CONFIG_UPDATED, callback),
    restartWidget: () => host.send(WidgetIpcChannel.RESTART_WIDGET),
    register: (widgetId) => host.send(WidgetIpcChannel.REGISTER_WIDGET, { widgetId }),
    postMessage: (channel, message) => host.send(WidgetIpcChannel.WIDGET_MESSAGE, { channel, message }),
    addMessageListener: (channel, callback) =>
      host.listen(WidgetIpcChannel.WIDGET_CHANNEL, (record) => {
        const received = record as { channel?: string; message?: unknown } | undefined;
        if (received?.channel === channel) callback(received.message);
      }),
  };
}

export function createInkNativeBridge(host: PageHost): InkNativeBridge {
  return {
    recognize: (input) => host.call(InkNativeChannel.RECOGNIZE, input),
    getLanguages: () => host.call(InkNativeChannel.LANGUAGES),
    status: () => host.call(InkNativeChannel.STATUS),
    isAvailable: () => host.call(InkNativeChannel.AVAILABLE),
  };
}

function messagingOver(host: PageHost, toMain: string, fromMain: string): MessagingBridge {
  return {
    postMessage: (message, targetOrigin) => host.send(toMain, { message, targetOrigin }),
    addEventListener: (callback) =>
      host.listen(fromMain, (record) => callback((record as { message?: unknown } | undefined)?.message)),
  };
}
