/**
 * Whether an accept list such as ".csv,text/csv,image/*" allows a file. Ignores case, but not spaces in the list. A
 * file of unknown type is refused.
 */
export function isAcceptedFile(accept: string, file: { name: string; type: string }): boolean {
  if (!accept) return true;
  if (!file.type) return false;
  const entries = accept.toLowerCase().split(',');
  const dot = file.name.lastIndexOf('.');
  const slash = file.type.indexOf('/');
  return (
    (dot >= 0 && entries.includes(file.name.slice(dot).toLowerCase())) ||
    entries.includes(file.type) ||
    (slash >= 0 && entries.includes(`${file.type.slice(0, slash)}/*`))
  );
}
