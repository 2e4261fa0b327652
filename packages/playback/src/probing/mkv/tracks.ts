import type { DataRange } from '../bytes';
import type { DetectedSubtitleTrack } from '../contracts';
import { findEbmlChildren, findEbmlElementRanges, readEbmlFields } from './ebml';
import {
  mkvIdCodecId,
  mkvIdContentEncodings,
  mkvIdTrackEntry,
  mkvIdTrackLanguage,
  mkvIdTrackLanguageBcp47,
  mkvIdTrackName,
  mkvIdTrackNumber,
  mkvIdTracks,
  mkvIdTrackType,
} from './ids';

export interface MkvSubtitleTrack extends DetectedSubtitleTrack {
  /** False if the subtitles are stored as images, or if they are compressed or encrypted. */
  readonly hasPlainText: boolean;
}

const mkvTrackTypeSubtitle = 17;
const pictureCodec = /^S_(?:HDMV\/|VOBSUB|DVBSUB|IMAGE\/)/;
const maxRecoveredTracksElements = 8;

/** Returns the whole code in lower case, such as "en-gb". Returns null for codes that name no language. */
function normalizeLanguageCode(value: string | null) {
  const code = value?.toLowerCase();
  return code && code !== 'und' && code !== 'unknown' ? code : null;
}

/** Null for a track that holds no subtitles. A track without a number gets the index 0. */
function parseMkvTrackEntry(bytes: Uint8Array, entry: DataRange): MkvSubtitleTrack | null {
  const fields = readEbmlFields(bytes, entry);
  if (fields.integer(mkvIdTrackType) !== mkvTrackTypeSubtitle) return null;
  const codec = fields.text(mkvIdCodecId);
  // For English, mkvmerge writes only `mkvIdTrackLanguageBcp47`, because English is the default of
  // `mkvIdTrackLanguage`.
  const language = fields.text(mkvIdTrackLanguage) ?? fields.text(mkvIdTrackLanguageBcp47);
  return {
    index: fields.integer(mkvIdTrackNumber) ?? 0,
    language: normalizeLanguageCode(language),
    label: fields.text(mkvIdTrackName),
    codec,
    hasPlainText: !fields.get(mkvIdContentEncodings) && !pictureCodec.test(codec ?? ''),
  };
}

export const parseMkvSubtitleEntries = (bytes: Uint8Array, tracks: DataRange) =>
  findEbmlChildren(bytes, tracks, mkvIdTrackEntry).flatMap((entry) => parseMkvTrackEntry(bytes, entry) ?? []);

/**
 * Returns the subtitle tracks of a Tracks element. Leaves out tracks without a number, because no text can
 * belong to them.
 */
export const parseMkvSubtitleTracks = (bytes: Uint8Array, tracks: DataRange) =>
  parseMkvSubtitleEntries(bytes, tracks).filter(({ index }) => index > 0);

/** Finds what looks like a Tracks element, in a file whose structure is damaged. */
export const recoverMkvTracksElements = (bytes: Uint8Array) =>
  findEbmlElementRanges(bytes, mkvIdTracks, maxRecoveredTracksElements);

export const describeMkvTracks = (tracks: readonly MkvSubtitleTrack[]) => ({
  subtitleTrackCount: tracks.length,
  tracks: tracks.map(({ index, language, label, codec }) => ({
    num: index,
    lang: language,
    name: label,
    codec,
  })),
});
