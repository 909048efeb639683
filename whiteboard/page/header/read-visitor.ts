interface Visitor {
  /** The name of the signed-in user. */
  readonly name?: string;
  /** The address at which others can open the whiteboard. */
  readonly address: string;
}

let visitor: Promise<Visitor> | undefined;

/** Asks the whiteboard's server who is here. */
export function readVisitor(): Promise<Visitor> {
  visitor ??= askForVisitor().catch((error) => {
    console.warn('Nobody says who is here:', error);
    return { address: location.origin };
  });
  return visitor;
}

async function askForVisitor(): Promise<Visitor> {
  const answer = await fetch('/visitor');
  if (!answer.ok) throw new Error(`The cloud answers ${answer.status}`);
  return { address: location.origin, ...((await answer.json()) as Partial<Visitor>) };
}
