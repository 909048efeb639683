/** The sound formats of discs and television, which many browsers can't play. */
const surround = [
  { inMp4: 'ac-3', inMatroska: 'A_AC3', type: 'audio/mp4; codecs="ac-3"' },
  { inMp4: 'ec-3', inMatroska: 'A_EAC3', type: 'audio/mp4; codecs="ec-3"' },
  { inMp4: 'dtsc', inMatroska: 'A_DTS', type: 'audio/mp4; codecs="dtsc"' },
  { inMp4: 'dtsh', inMatroska: 'A_TRUEHD', type: 'audio/mp4; codecs="dtsh"' },
] as const;

/** Matroska files list their tracks within this many bytes. */
const matroskaStart = 64 * 1024;

/**
 * Whether a video has sound, and all of it is in formats that the browser can't play. The video itself plays then, but
 * in silence. `canPlay` tells whether the browser plays a type.
 */
export function hasOnlyMutedSound(bytes: Uint8Array, canPlay: (type: string) => boolean): boolean {
  const isMatroska = bytes[0] === 0x1a && bytes[1] === 0x45;
  const names = isMatroska
    ? (textOf(bytes.subarray(0, matroskaStart)).match(/A_[A-Z\d]{3,6}/g) ?? [])
    : soundsOfMp4(bytes);
  const isMuted = (name: string) => {
    const format = surround.find(({ inMp4, inMatroska }) => name === inMp4 || name === inMatroska);
    return format !== undefined && !canPlay(format.type);
  };
  return names.length > 0 && names.every(isMuted);
}

/** The name that many programs give to all sounds in an MP4 file. The format's number follows in a descriptor. */
const anySound = 'mp4a';
const numbered: Readonly<Record<string, string>> = { '\xa5': 'ac-3', '\xa6': 'ec-3', '\xa9': 'dtsc', '\xaa': 'dtsh' };

/** The handler of a sound track, the first entry of its table of formats, and the start of that entry. */
const soundTrack = /hdlr.{8}soun.*?stsd.{12}(.{4})(?=(.{0,200}))/gs;

/** The number in a descriptor, after two tags with their lengths, which have one to four bytes. */
const formatNumber = /esds.{5}[\x80-\xff]*.{5}[\x80-\xff]*.(.)/s;

/** The formats of the sound tracks in an MP4 file, as their four letters. */
function soundsOfMp4(bytes: Uint8Array): string[] {
  const header = textOf(boxNamed('moov', bytes) ?? new Uint8Array());
  return [...header.matchAll(soundTrack)].map(([, format = '', entry = '']) => {
    const number = format === anySound ? formatNumber.exec(entry)?.[1] : undefined;
    return (number && numbered[number]) ?? format;
  });
}

function boxNamed(name: string, bytes: Uint8Array): Uint8Array | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 0; at + 16 <= bytes.length; ) {
    const short = view.getUint32(at);
    const size = short === 1 ? Number(view.getBigUint64(at + 8)) : short;
    if (textOf(bytes.subarray(at + 4, at + 8)) === name) return bytes.subarray(at, size === 0 ? undefined : at + size);
    // A size of 0 means that the box is the last one.
    if (size < 8) return undefined;
    at += size;
  }
  return undefined;
}

function textOf(bytes: Uint8Array): string {
  return new TextDecoder('latin1').decode(bytes);
}
