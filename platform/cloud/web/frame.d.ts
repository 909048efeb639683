/*
 * Declares the frame that the pages share, a ready page for a single message, and the small pieces
 * of markup for the logo and for users that other pages insert.
 */
import type { User } from '../records.ts';
import type { Services } from '../services.ts';
import { type Markup } from './markup.ts';
/** What stands around every page of the maker. */
export declare function frame(title: string, content: Markup, { narrow, bar }?: {
    narrow?: boolean;
    bar?: Markup;
}): Markup;
export declare function messagePage(title: string, text: string): Markup;
export declare const mark: Markup;
export declare const logo: Markup;
export declare function portraitOf({ id }: User, services: Services): Markup;
export declare function person(user: User, services: Services): Markup;
