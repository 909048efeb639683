/** Where an app keeps the pictures of its landing page. */
export function landingPicture(file: string): string {
  return `assets/landingPage/${file}`;
}
