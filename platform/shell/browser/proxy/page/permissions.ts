import { shellPath } from '#platform/shell/wire';

/** The main process decides what a page may use before the browser asks the person. */
export function guardPermissions(): void {
  const { mediaDevices } = navigator;
  if (mediaDevices) {
    const { getUserMedia, getDisplayMedia } = mediaDevices;
    mediaDevices.getUserMedia = async (constraints) => {
      await demand('media');
      return getUserMedia.call(mediaDevices, constraints);
    };
    mediaDevices.getDisplayMedia = async (options) => {
      await demand('display-capture');
      const wanted = [options?.audio && 'audio', options?.video !== false && 'video'].filter(Boolean).join('&');
      await ask(`display-media?${wanted}`);
      return getDisplayMedia.call(mediaDevices, options);
    };
  }
  if (navigator.clipboard) {
    const { read, readText } = navigator.clipboard;
    navigator.clipboard.read = async () => {
      await demand('clipboard-read');
      return read.call(navigator.clipboard);
    };
    navigator.clipboard.readText = async () => {
      await demand('clipboard-read');
      return readText.call(navigator.clipboard);
    };
  }
}

function demand(name: string): Promise<void> {
  return ask(`permission?name=${name}`);
}

async function ask(question: string): Promise<void> {
  const answer = await fetch(`${shellPath}${question}&at=${encodeURIComponent(location.pathname)}`);
  if ((await answer.text()) !== 'granted') throw new DOMException('Permission denied', 'NotAllowedError');
}
