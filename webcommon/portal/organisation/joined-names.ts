/** "a, b, and c", with the separators of the language. Adds a space before separators that begin with a letter. */
export function joinedNames(names: readonly string[], comma: string, and: string): string {
  return names
    .map((name, at) => {
      if (at === names.length - 1) return name;
      const joint = at === names.length - 2 ? and : comma;
      return `${name}${/^\p{L}/u.test(joint) ? ' ' : ''}${joint}`;
    })
    .join('');
}
