/**
 * The object `pluginBridge`, which the web view of the panel's system adds to a page before its scripts run. Every
 * operation takes one record, and resolves to another one or rejects.
 */
export interface PluginBridge {
  call(plugin: string, operation: string, given: object): Promise<object>;
  listen(plugin: string, event: string, heard: (event: object) => void): Promise<{ remove(): Promise<void> }>;
}

/** An operation of a plugin, with the types of the record that it takes and the one that it returns. */
export interface Operation<Given extends object, Answer extends object> {
  readonly given?: Given;
  readonly answer?: Answer;
}

// biome-ignore lint/suspicious/noExplicitAny: any records will do
export type AnyOperation = Operation<any, any>;

/** The operations of one plugin, by name. */
export type Plugin = Readonly<Record<string, AnyOperation>>;

type Given<One extends AnyOperation> = NonNullable<One['given']>;
type Answer<One extends AnyOperation> = NonNullable<One['answer']>;

/** A plugin as pages call it. */
export type Called<One extends Plugin> = {
  readonly [Name in keyof One]: Record<never, never> extends Given<One[Name]>
    ? (given?: Given<One[Name]>) => Promise<Answer<One[Name]>>
    : (given: Given<One[Name]>) => Promise<Answer<One[Name]>>;
};

/** A plugin as the program implements it: a function for each operation. */
export type Answering<One extends Plugin, Caller> = {
  readonly [Name in keyof One]: (
    given: Given<One[Name]>,
    caller: Caller,
  ) => Answer<One[Name]> | Promise<Answer<One[Name]>>;
};
