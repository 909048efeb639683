import { answer, InkNativeChannel } from '#bridge';

/** Recognises handwriting for pages on Windows. No recognition module exists yet, and every page can find that out. */
export class InkNativeMain {
  initialize(): void {
    answer(InkNativeChannel.AVAILABLE, () => false);
    answer(InkNativeChannel.STATUS, () => 'unavailable');
    answer(InkNativeChannel.LANGUAGES, () => []);
    answer(InkNativeChannel.RECOGNIZE, () => {
      throw new Error('Handwriting recognition is not available');
    });
  }
}
