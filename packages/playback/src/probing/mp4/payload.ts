import { readUint16, readUtf8, wholeOf } from '../bytes';
import { findMp4ChildBoxes } from './boxes';

/** XML documents and two kinds of closed captions, which `decodeTx3gSample` can't read. */
const unreadableCodecs = ['stpp', 'c608', 'c708'];

export const canDecodeMp4Codec = (codec: string | null) => !unreadableCodecs.includes(codec ?? '');

/** A sample holds the text's length, then the text, and then styles. */
const decodeTx3gSample = (sample: Uint8Array) => readUtf8(sample, 2, 2 + readUint16(sample, 0));

function decodeWvttSample(sample: Uint8Array) {
  const payload = findMp4ChildBoxes(sample, wholeOf(sample), 'vttc')
    .flatMap((cue) => findMp4ChildBoxes(sample, cue, 'payl'))
    .at(-1);
  return payload ? readUtf8(sample, payload.dataStart, payload.dataEnd) : null;
}

export const decodeMp4SubtitleSample = (sample: Uint8Array, codec: string | null) =>
  codec === 'wvtt' ? decodeWvttSample(sample) : decodeTx3gSample(sample);
