/** The values of a record of constants: the type that stands beside each set of names. */
export type ValueOf<Names> = Names[keyof Names];
