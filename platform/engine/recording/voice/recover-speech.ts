import { fromBase64 } from '#common';
import type { BoardFiles } from '../../file/board-files.ts';
import type { Change, RecordingRecord } from '../../records/index.ts';
import { joinPieces, removePieces, spokenPieces, voiceType } from './join-pieces.ts';

/**
 * Recovers the voice that a page was still recording when it was killed. Returns the changes that make sounds of its
 * pieces.
 */
export async function recoverSpeech(recording: RecordingRecord, files: BoardFiles): Promise<Change[]> {
  const { id, framesPerSecond } = recording;
  const changes: Change[] = [];
  for (const [sound, pieces] of spokenPieces(recording)) {
    const spoken = await joinPieces(pieces.map(([, { data }]) => fromBase64(data)));
    if (spoken) {
      const file = await files.add(spoken.bytes, 'voice.webm', voiceType);
      const { frame } = pieces[0]![1];
      const value = { frame, duration: Math.round(spoken.duration * framesPerSecond), file: file.id, offset: 0 };
      changes.push({ type: 'put', record: file }, { type: 'entry', id, field: 'sounds', key: sound, value });
    }
    changes.push(
      ...removePieces(
        id,
        pieces.map(([key]) => key),
      ),
    );
  }
  return changes;
}
