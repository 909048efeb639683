/** Path of a picture for the app's landing page. */
export function landingPicture(file: string): string {
  return `assets/landingPage/${file}`;
}
