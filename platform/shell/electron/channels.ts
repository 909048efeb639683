import { type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron';
import { ChannelTable, type Sender } from '#platform/shell';
import type { SystemView } from './view.ts';

/**
 * Receives the messages of the pages' bridges. Only a view's own document may send any, and only if the view has
 * rights.
 */
export function createChannels(known: ReadonlyMap<number, SystemView>): ChannelTable {
  const channels = new ChannelTable();
  const viewOf = ({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent) => {
    const view = known.get(sender.id);
    return view?.isOwnFrame(senderFrame) ? view : undefined;
  };
  const senderOf = (event: IpcMainEvent | IpcMainInvokeEvent): Sender | undefined => {
    const view = viewOf(event);
    return view?.options.rights && { id: view.id, view, kind: view.kind, url: view.documentUrl };
  };
  ipcMain.on('tessaro:started', (event) => viewOf(event)?.started());
  ipcMain.on('tessaro:log', (event, level: unknown, text: unknown) => viewOf(event)?.log(String(level), String(text)));
  ipcMain.on('tessaro:send', (event, channel: unknown, args: unknown) => {
    const sender = senderOf(event);
    if (sender && typeof channel === 'string' && Array.isArray(args)) channels.tell(sender, channel, args);
  });
  ipcMain.handle('tessaro:call', async (event, channel: unknown, args: unknown) => {
    try {
      const sender = senderOf(event);
      if (!sender) throw new Error('This page has no channels');
      if (typeof channel !== 'string' || !Array.isArray(args)) throw new Error('This is no call');
      return { value: await channels.ask(sender, channel, args) };
    } catch (error) {
      return error instanceof Error
        ? { name: error.name, message: error.message }
        : { name: 'Error', message: `${error}` };
    }
  });
  return channels;
}
