import { answer, InkNativeChannel } from '#bridge';

/** Handwriting recognition for pages on Windows. There is no recognition module yet, and this tells pages so. */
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
