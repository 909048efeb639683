/** A field that a query asks for, with what it wants of the answer. */
export interface Selection {
    /** The field's name, or the other name that the query gives it. */
    as: string;
    name: string;
    args: Readonly<Record<string, unknown>>;
    /** Absent for plain values. */
    fields?: readonly Selection[];
}
export interface Operation {
    kind: 'query' | 'mutation';
    name: string | undefined;
    fields: readonly Selection[];
}
/** An enumeration's value: a bare word in the query. */
export declare class EnumValue {
    readonly name: string;
    constructor(name: string);
}
/**
 * Reads a document of one operation and puts the variables in. Fragments and directives, which no app of the maker
 * sends, are refused like any other fault.
 */
export declare function readDocument(text: string, variables: Readonly<Record<string, unknown>>): Operation;
