import { once } from 'node:events';
import { WebSocket } from 'ws';
import {
  type FromRoom,
  maxRoomClients,
  pause,
  readRoomMessage,
  roomsPath,
  type ToRoom,
  writeRoomMessage,
} from '#common';
import { startCloud } from '#platform/cloud';
import type { Report } from './measure.ts';

/** How often a page tells what its user is doing (ms). */
const interval = 50;
/** A pupil writes for some of these intervals, and then rests for some. */
const [writing, resting] = [12, 8];
const lines = 4;

/**
 * Measures what the pages of a full class get while each of its members writes on a slide of his own, against the finished
 * lines alone. Nobody needs the pointers and unfinished lines of the others then.
 */
export async function benchClass(report: Report): Promise<void> {
  const cloud = await startCloud();
  const { href } = new URL(roomsPath, cloud.settings.stages!.ohdev!.ZT_DRIVE_REDIRECT_URL);
  const address = href.replace('http', 'ws');
  const owner = await Member.enter(address, 0);
  const all = [owner];
  while (all.length < maxRoomClients) all.push(await Member.enter(address, all.length, owner.code));
  // A page tells what it shows once the others know its user.
  await pause(1000);
  for (const member of all) member.tell();
  await pause(1000);
  for (const member of all) Object.assign(member, { received: 0, receivedLines: 0 });
  for (let turn = 0; turn < lines * (writing + resting); turn += 1) {
    for (const [place, member] of all.entries()) member.goOn(turn + place);
    await pause(interval);
  }
  await pause(1000);
  const sum = (name: 'received' | 'receivedLines') => all.reduce((total, member) => total + member[name], 0);
  report({
    what: `what the pages of a class of ${maxRoomClients} get while each writes on a slide of his own`,
    value: sum('received') / sum('receivedLines'),
    unit: 'times the finished lines',
    atMost: 1.05,
  });
  for (const member of all) member.leave();
  await cloud.stop();
}

/** The page of somebody who writes. */
class Member {
  code = '';
  /** Length of all messages from the room, and of those with finished lines. */
  received = 0;
  receivedLines = 0;
  readonly #socket: WebSocket;
  readonly #slide: string;
  readonly #author = crypto.randomUUID();
  #samples: number[] = [];
  #time = 0;

  private constructor(address: string, slide: number) {
    this.#slide = slideId(slide);
    this.#socket = new WebSocket(address, { origin: new URL(address.replace('ws', 'http')).origin });
    this.#socket.on('message', (data) => {
      const text = String(data);
      this.received += text.length;
      if (text.startsWith('{"type":"steps"')) this.receivedLines += text.length;
    });
  }

  /** Resolves once the member has the board. Without a code, she opens a room and brings one. */
  static async enter(address: string, slide: number, code?: string): Promise<Member> {
    const member = new Member(address, slide);
    await once(member.#socket, 'open');
    member.#say({ type: 'join', name: `${slide}`, author: member.#author, ...(code && { code }) });
    if (code) await member.#next('complete');
    else {
      member.code = (await member.#next('welcome')).code;
      const slides = Array.from({ length: maxRoomClients }, (_, order) => ({
        kind: 'slide',
        id: slideId(order),
        order,
      }));
      member.#say({ type: 'bring', steps: [member.#stepWith(slides)] });
      await member.#next('brought');
    }
    return member;
  }

  /** Goes on writing or resting, and tells the others. */
  goOn(turn: number): void {
    const at = turn % (writing + resting);
    if (at === writing && this.#samples.length > 0) {
      const id = crypto.randomUUID();
      this.#say({
        type: 'steps',
        steps: [this.#stepWith([{ ...look, id, slide: this.#slide, order: turn, samples: this.#samples }])],
      });
      this.#samples = [];
    }
    const from = this.#samples.length;
    for (let sample = 0; at < writing && sample < 3; sample += 1) {
      const x = this.#samples.length;
      this.#samples.push(200 + x, 300 + (x % 30), 4 * x, 0.5);
    }
    this.tell(
      { x: 200 + turn, y: 300 },
      at < writing ? [{ id: 'pen', from, look, samples: this.#samples.slice(from) }] : [],
    );
  }

  tell(pointer = { x: 0, y: 0 }, strokes: readonly object[] = []): void {
    const view = { slide: this.#slide, x: 0, y: 0, zoom: 1, width: 800, height: 600 };
    this.#say({ type: 'live', what: { view, pointer, lasers: [], tool: 1, strokes } });
  }

  leave(): void {
    this.#socket.terminate();
  }

  #stepWith(records: readonly object[]) {
    this.#time = Math.max(Date.now(), this.#time + 1);
    const changes = JSON.stringify(records.map((record) => ({ type: 'put', record })));
    return { time: this.#time, author: this.#author, changes };
  }

  #say(message: ToRoom): void {
    this.#socket.send(writeRoomMessage(message));
  }

  #next<Type extends FromRoom['type']>(type: Type): Promise<Extract<FromRoom, { type: Type }>> {
    return new Promise((resolve) => {
      const hear = (data: unknown) => {
        const message = readRoomMessage<FromRoom>(String(data));
        if (message?.type !== type) return;
        this.#socket.off('message', hear);
        resolve(message as Extract<FromRoom, { type: Type }>);
      };
      this.#socket.on('message', hear);
    });
  }
}

const look = { kind: 'stroke', lineType: 2, color: '#000000', thickness: 2, hardness: 1, input: 1 };

function slideId(order: number): string {
  return `slide-${order}`;
}
