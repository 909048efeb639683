import type { User } from '../records.ts';
import { type Call } from '../server/call.ts';
import type { Handler, Services } from '../services.ts';
export declare const whiteboardFile: Handler;
/** Ends the whiteboard's own sign-in: its two cookies, then on to the app that asked for it. */
export declare const enterWhiteboard: Handler;
/** A board to draw on. It keeps its document and its project code through the desktop bridge. */
export declare const whiteboardApp: Handler;
/** Who the whiteboard's cookies say is there; the engagement app shares them. */
export declare function userOfApp(call: Call, services: Services): User | undefined;
