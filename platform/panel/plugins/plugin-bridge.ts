/**
 * What the web view of the panel's own system puts into a page, under the name `pluginBridge`, before the page runs. Every
 * operation takes one record and answers one, or fails.
 */
export interface PluginBridge {
  call(plugin: string, operation: string, given: object): Promise<object>;
  listen(plugin: string, event: string, heard: (event: object) => void): Promise<{ remove(): Promise<void> }>;
}

/** An operation of a plugin, with the record that it takes and the one that it answers. */
export interface Operation<Given extends object, Answer extends object> {
  readonly given?: Given;
  readonly answer?: Answer;
}

// biome-ignore lint/suspicious/noExplicitAny: any records will do
export type AnyOperation = Operation<any, any>;

/** The operations of one plugin, by name. */
export type Plugin = Readonly<Record<string, AnyOperation>>;

export type Given<One extends AnyOperation> = NonNullable<One['given']>;
export type Answer<One extends AnyOperation> = NonNullable<One['answer']>;

/** The plugin as a page calls it. */
export type Called<One extends Plugin> = {
  readonly [Name in keyof One]: Record<never, never> extends Given<One[Name]>
    ? (given?: Given<One[Name]>) => Promise<Answer<One[Name]>>
    : (given: Given<One[Name]>) => Promise<Answer<One[Name]>>;
};

/** The other side: what answers each call. */
export type Answering<One extends Plugin, Caller> = {
  readonly [Name in keyof One]: (
    given: Given<One[Name]>,
    caller: Caller,
  ) => Answer<One[Name]> | Promise<Answer<One[Name]>>;
};
