/** Puts data into a data URL. Returns undefined if there is no data or it can't be read. */
export function blobToDataUrl(data: Blob | undefined): Promise<string | undefined> {
  if (!data) return Promise.resolve(undefined);
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => resolve(undefined);
    reader.readAsDataURL(data);
  });
}
