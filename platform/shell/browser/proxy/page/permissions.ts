/*
 * Wraps the browser's capture and clipboard reading methods so that each call first asks the main
 * process over HTTP and goes on to the original method only after its answer. A refusal rejects
 * with the error a browser would give.
 */
import { type CaptureSourceId, shellPath } from '#platform/shell/wire';
import { captureSource, hearOfSharedSources } from './shared-source.ts';

/** Asks the main process for permission before the browser asks the user. */
export function guardPermissions(): void {
  // Must run before the page's scripts add message listeners: stopping an event doesn't affect
  // listeners registered earlier on the same target.
  hearOfSharedSources();
  const { mediaDevices } = navigator;
  if (mediaDevices) {
    // The originals are taken before they are replaced, or the wrappers would call themselves.
    // They need `mediaDevices` as `this`, hence `call` and `bind`.
    const { getUserMedia, getDisplayMedia } = mediaDevices;
    mediaDevices.getUserMedia = async (constraints) => {
      await demand('media');
      return getUserMedia.call(mediaDevices, constraints);
    };
    mediaDevices.getDisplayMedia = async (options) => {
      if ((await ask('display-media-chooser')) === 'person') {
        await demand('display-capture');
        return getDisplayMedia.call(mediaDevices, options);
      }
      // Video counts as wanted unless it is explicitly false: no options give `video`, and `{
      // audio: true }` gives `audio&video`.
      const wanted = [options?.audio && 'audio', options?.video !== false && 'video'].filter(Boolean).join('&');
      const source = await ask(`display-media?${wanted}`);
      if (source === 'denied') throw denied();
      return captureSource(source as CaptureSourceId, options, getDisplayMedia.bind(mediaDevices));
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

/**
 * Any answer other than `granted` refuses, including the text of an error response.
 */
async function demand(name: string): Promise<void> {
  if ((await ask(`permission?name=${name}`)) !== 'granted') throw denied();
}

async function ask(question: string): Promise<string> {
  const sign = question.includes('?') ? '&' : '?';
  const answer = await fetch(`${shellPath}${question}${sign}at=${encodeURIComponent(location.pathname)}`);
  return answer.text();
}

function denied(): DOMException {
  return new DOMException('Permission denied', 'NotAllowedError');
}
