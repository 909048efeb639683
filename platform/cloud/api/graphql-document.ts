/** A field in a query, with the fields to return of its value. */
export interface Selection {
  /** The name of the field in the response: its alias, if the query gives it one. */
  as: string;
  name: string;
  args: Readonly<Record<string, unknown>>;
  /** The fields to return of the value; undefined for plain values. */
  fields?: readonly Selection[];
}

export interface Operation {
  kind: 'query' | 'mutation';
  name: string | undefined;
  fields: readonly Selection[];
}

/** An enumeration value, which is a word without quotes in the query. */
export class EnumValue {
  readonly name: string;

  constructor(name: string) {
    this.name = name;
  }
}

/**
 * Parses a document with one operation, and inserts the variables. Fragments and directives are refused as errors,
 * because none of the maker's apps uses them.
 */
export function readDocument(text: string, variables: Readonly<Record<string, unknown>>): Operation {
  return new Reader(text, variables).operation();
}

/**
 * The sticky flag makes a match start exactly where the last one ended, so an unreadable character
 * fails instead of being skipped. Spaces, commas, byte order marks and `#` comments are swallowed
 * ahead of a token. The groups are word, number, quoted string and sign; at the end of the text
 * none of them is set.
 */
const tokens =
  /(?:[\s,\ufeff]|#[^\n]*)*(?:([A-Za-z_]\w*)|(-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?)|("(?:[^"\\\n]|\\.)*")|([!$():=@[\]{|}]|\.\.\.)|$)/y;

/**
 * A `text` token keeps its quotes, so the string "{" can't be mistaken for the sign.
 */
interface Token {
  kind: 'word' | 'number' | 'text' | 'sign' | 'end';
  text: string;
}

/**
 * A recursive-descent parser: its methods read from `#at` on and leave it behind what they have
 * consumed. Declarations are read before the fields, so `#declared` is complete when `#variable`
 * consults it. A reader serves one document.
 */
class Reader {
  readonly #tokens: readonly Token[];
  readonly #variables: Readonly<Record<string, unknown>>;
  readonly #declared = new Set<string>();
  #at = 0;

  constructor(text: string, variables: Readonly<Record<string, unknown>>) {
    this.#tokens = split(text);
    this.#variables = variables;
  }

  operation(): Operation {
    // A document may start with its fields, without keyword or name; it is then a query.
    const kind = this.#next.text === '{' ? 'query' : this.#take('word');
    if (kind !== 'query' && kind !== 'mutation') throw new SyntaxError(`Syntax Error: Unexpected Name "${kind}".`);
    const name = this.#next.kind === 'word' ? this.#take('word') : undefined;
    if (this.#skip('(')) while (!this.#skip(')')) this.#declaration();
    const fields = this.#selections();
    // Refuses whatever follows the closing brace, such as a second operation or a fragment.
    this.#take('end');
    return { kind, name, fields };
  }

  get #next(): Token {
    // The list closes with an `end` token, which `operation` consumes as its last step, so there
    // is a token here for as long as parsing goes on.
    return this.#tokens[this.#at]!;
  }

  /**
   * Without `text`, the default is the token's own text, so just the kind is checked.
   */
  #take(kind: Token['kind'], text = this.#next.text): string {
    const token = this.#next;
    if (token.kind !== kind || token.text !== text) {
      throw new SyntaxError(`Syntax Error: Unexpected ${token.kind === 'end' ? '<EOF>' : `"${token.text}"`}.`);
    }
    this.#at += 1;
    return token.text;
  }

  #skip(sign: string): boolean {
    if (this.#next.kind !== 'sign' || this.#next.text !== sign) return false;
    this.#at += 1;
    return true;
  }

  #declaration(): void {
    this.#take('sign', '$');
    const name = this.#take('word');
    this.#take('sign', ':');
    const type = this.#type();
    if (this.#skip('=')) this.#value();
    this.#declared.add(name);
    // Null counts as missing: `$id: String!` fails with null, while `$id: String` accepts it.
    if (type.endsWith('!') && (this.#variables[name] ?? undefined) === undefined) {
      throw new SyntaxError(`Variable "$${name}" of required type "${type}" was not provided.`);
    }
    // A missing or null value becomes an empty string here and passes. A list type starts with
    // `[`, so its items aren't checked.
    if (type.startsWith('String') && typeof (this.#variables[name] ?? '') !== 'string') {
      throw new SyntaxError(`Variable "$${name}" got an invalid value; String cannot represent a non string value.`);
    }
  }

  /**
   * Rebuilds the type as text. For `[String!]!` the inner call returns `String!`, then the
   * brackets and the last `!` are added. `#declaration` looks at how this text begins and ends.
   */
  #type(): string {
    let type: string;
    if (this.#skip('[')) {
      type = `[${this.#type()}]`;
      this.#take('sign', ']');
    } else type = this.#take('word');
    return this.#skip('!') ? `${type}!` : type;
  }

  #selections(): Selection[] {
    const fields: Selection[] = [];
    this.#take('sign', '{');
    // Reads at least one field, so an empty pair of braces is a syntax error.
    do fields.push(this.#selection());
    while (!this.#skip('}'));
    return fields;
  }

  #selection(): Selection {
    const as = this.#take('word');
    const name = this.#skip(':') ? this.#take('word') : as;
    const args: Record<string, unknown> = {};
    if (this.#skip('(')) while (!this.#skip(')')) this.#entry(args);
    const hasFields = this.#next.kind === 'sign' && this.#next.text === '{';
    // `title: name` gives `as` "title" and `name` "name". For a plain field `fields` is left out
    // altogether, which is how `answerGraphql` notices that an object was asked for without a
    // selection.
    return { as, name, args, ...(hasFields && { fields: this.#selections() }) };
  }

  #entry(record: Record<string, unknown>): void {
    const name = this.#take('word');
    this.#take('sign', ':');
    record[name] = this.#value();
  }

  #value(): unknown {
    if (this.#next.kind === 'number') return Number(this.#take('number'));
    // `JSON.parse` removes the quotes and resolves the escapes; an escape that JSON doesn't know
    // throws a SyntaxError.
    if (this.#next.kind === 'text') return JSON.parse(this.#take('text'));
    if (this.#next.kind === 'word') return constant(this.#take('word'));
    if (this.#skip('$')) return this.#variable(this.#take('word'));
    if (this.#skip('[')) {
      const list: unknown[] = [];
      while (!this.#skip(']')) list.push(this.#value());
      return list;
    }
    const record: Record<string, unknown> = {};
    // What is left must be an object. Any other token fails here, also the end of the text inside
    // an unclosed list.
    this.#take('sign', '{');
    while (!this.#skip('}')) this.#entry(record);
    return record;
  }

  #variable(name: string): unknown {
    if (!this.#declared.has(name)) throw new SyntaxError(`Variable "$${name}" is not defined.`);
    // A variable that is declared but not sent gives undefined.
    return this.#variables[name];
  }
}

function constant(word: string): unknown {
  if (word === 'true' || word === 'false') return word === 'true';
  return word === 'null' ? null : new EnumValue(word);
}

function split(text: string): Token[] {
  const found: Token[] = [];
  // The expression is shared and remembers its position. After a document of 40 characters, the
  // next one would otherwise be read from position 40.
  tokens.lastIndex = 0;
  for (;;) {
    const match = tokens.exec(text);
    if (!match) throw new SyntaxError('Syntax Error: Unexpected character.');
    const [, word, number, string, sign] = match;
    // `{ a: 1 }` becomes sign, word, sign, number, sign and end.
    if (word !== undefined) found.push({ kind: 'word', text: word });
    else if (number !== undefined) found.push({ kind: 'number', text: number });
    else if (string !== undefined) found.push({ kind: 'text', text: string });
    else if (sign !== undefined) found.push({ kind: 'sign', text: sign });
    else return [...found, { kind: 'end', text: '' }];
  }
}
