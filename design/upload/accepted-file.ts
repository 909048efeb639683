/**
 * Whether an accept list such as ".csv,text/csv,image/*" lets a file in, also one named "LIST.CSV". Blanks in the list
 * count, and a file whose type the browser doesn't know is refused.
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
