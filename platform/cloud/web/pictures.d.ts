import type { Handler, Services } from '../services.ts';
/** An address that shows a person's picture to whoever has it, for a while. */
export declare function pictureAddress(user: string, { file, places, lifetimes }: Services): string;
export declare const showPicture: Handler;
