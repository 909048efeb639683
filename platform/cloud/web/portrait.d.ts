import { type Markup } from './markup.ts';
/** How a person looks in the drawn picture. */
export interface Portrait {
    skin: string;
    hair: string;
    top: string;
    ground: string;
    cut: 'long' | 'short';
}
export declare function drawPortrait({ skin, hair, top, ground, cut }: Portrait): Markup;
/** A new account looks like somebody, and always like the same person. */
export declare function portraitFor(email: string): Portrait;
