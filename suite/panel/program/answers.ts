import {
  type Answering,
  type AnyOperation,
  type Plugin,
  panelEvents,
  type SpinnerPlugins,
  type TimerPlugins,
} from '#platform/panel/plugins';
import { device } from './device.ts';
import type { FloatingWindows, WindowId } from './floating-windows.ts';
import type { Player } from './player.ts';

type Shared = Pick<
  SpinnerPlugins['FloatWindowHelper'],
  keyof SpinnerPlugins['FloatWindowHelper'] & keyof TimerPlugins['FloatWindowHelper']
>;
type Common = Omit<Shared, 'getZoomSize' | 'setZoomSize' | 'addFloatWindow'>;

const nothing = {};

/** The operations that the programs of both apps answer in the same way. */
export function windowAnswers(windows: FloatingWindows, player: Player): Answering<Common, WindowId> {
  const subscribes = (...events: Parameters<FloatingWindows['subscribe']>[1][]) => ({
    on: ({ windowId }: { windowId: WindowId }) => {
      windows.subscribe(windowId, ...events);
      return nothing;
    },
    off: ({ windowId }: { windowId: WindowId }) => {
      windows.unsubscribe(windowId, ...events);
      return nothing;
    },
  });
  const dataChange = subscribes(panelEvents.dataChange);
  const editClose = subscribes(panelEvents.editClose);
  const outsideClick = subscribes(panelEvents.outsideClick);
  return {
    getWindowID: (_, caller) => ({ windowId: caller }),
    getAndroidVersion: () => ({ osVersion: device.getState().osVersion }),
    getAllWindowIDs: () => ({ ids: windows.mainWindows.map(({ id }) => id) }),
    closeFloatWindow: ({ windowId }) => {
      windows.close(windowId);
      return nothing;
    },
    sendDataChangeEvent: ({ destinationWindowId, json }) => {
      if (!windows.find(destinationWindowId)) throw new Error(`There is no window ${destinationWindowId}`);
      windows.tell(destinationWindowId, panelEvents.dataChange, { json });
      return nothing;
    },
    subscribeDataChangeEvent: dataChange.on,
    unsubscribeDataChangeEvent: dataChange.off,
    subscribeFullScreenEvent: subscribes(
      panelEvents.fullScreenEnter,
      panelEvents.fullScreenExit,
      panelEvents.fullScreenAddWindow,
      panelEvents.fullScreenSlotMinimize,
    ).on,
    subscribeEditCloseEvent: editClose.on,
    unSubscribeEditCloseEvent: editClose.off,
    subscribeOutsideClickEvent: outsideClick.on,
    unSubscribeOutsideClickEvent: outsideClick.off,
    subscribeSizeChangeEvent: subscribes(panelEvents.sizeChange).on,
    playSound: ({ windowId, path, loop }) => {
      player.play(windowId, path, loop);
      return nothing;
    },
    stopSound: ({ windowId }) => {
      player.stop(windowId);
      return nothing;
    },
  };
}

/** A program's plugins, with a function for each of their operations. */
export type ProgramAnswers<Plugins extends Readonly<Record<string, Plugin>>> = {
  readonly [Name in keyof Plugins]: Answering<Plugins[Name], WindowId>;
};

/** Answers a call from a page. Unknown operations fail, as in the real program. */
export async function answerCall(
  answers: Readonly<Record<string, Answering<Readonly<Record<string, AnyOperation>>, WindowId>>>,
  { plugin, operation, given }: { plugin: string; operation: string; given: object },
  caller: WindowId,
): Promise<object> {
  const operations = Object.hasOwn(answers, plugin) ? answers[plugin] : undefined;
  const answer = operations && Object.hasOwn(operations, operation) ? operations[operation] : undefined;
  if (!answer) throw new Error(`"${plugin}.${operation}" is not implemented on this panel`);
  return answer(given, caller);
}
