/** "a, b, and c", with the words between them as the language writes them. One that begins with a letter needs a blank. */
export function joinedNames(names: readonly string[], comma: string, and: string): string {
  return names
    .map((name, at) => {
      if (at === names.length - 1) return name;
      const joint = at === names.length - 2 ? and : comma;
      return `${name}${/^\p{L}/u.test(joint) ? ' ' : ''}${joint}`;
    })
    .join('');
}
