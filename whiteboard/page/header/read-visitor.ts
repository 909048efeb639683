let visitor: Promise<string | undefined> | undefined;

/** The name of the signed-in user. */
export function readVisitor(): Promise<string | undefined> {
  visitor ??= askForVisitor().catch((error) => {
    console.warn('Nobody says who is here:', error);
    return undefined;
  });
  return visitor;
}

async function askForVisitor(): Promise<string | undefined> {
  const answer = await fetch('/visitor');
  if (!answer.ok) throw new Error(`The cloud answers ${answer.status}`);
  return ((await answer.json()) as { name?: string }).name;
}
