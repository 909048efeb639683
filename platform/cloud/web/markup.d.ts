/** A piece of a page that is safe to show. */
export declare class Markup {
    readonly text: string;
    constructor(text: string);
}
type Value = Markup | string | number | undefined | false | readonly Value[];
/** Writes HTML. Every value is escaped unless it is markup itself. */
export declare function html(strings: TemplateStringsArray, ...values: readonly Value[]): Markup;
export {};
