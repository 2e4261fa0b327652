import type { DataRange } from '../bytes';
import type { DetectedSubtitleTrack } from '../contracts';
import { findEbmlChildren, findEbmlElementRanges, readEbmlFields } from './ebml';
import { mkvId } from './ids';

export interface MkvSubtitleTrack extends DetectedSubtitleTrack {
  /** False for pictures, and for blocks that are compressed or encrypted. */
  readonly hasPlainText: boolean;
}

const mkvTrackTypeSubtitle = 17;
const pictureCodec = /^S_(?:HDMV\/|VOBSUB|DVBSUB|IMAGE\/)/;
const maxRecoveredTracksElements = 8;

/** Unlike the player's function of this name it keeps a region, and takes "undetermined" for none. */
function normalizeLanguageCode(value: string | null) {
  const code = value?.toLowerCase();
  return code && code !== 'und' && code !== 'unknown' ? code : null;
}

/** The subtitle entries of a Tracks element. One without a number has the index 0. */
export const parseMkvSubtitleEntries = (bytes: Uint8Array, tracks: DataRange) =>
  findEbmlChildren(bytes, tracks, mkvId.trackEntry).flatMap((entry): MkvSubtitleTrack[] => {
    const fields = readEbmlFields(bytes, entry);
    if (fields.integer(mkvId.trackType) !== mkvTrackTypeSubtitle) return [];
    const codec = fields.text(mkvId.codecId);
    return [
      {
        index: fields.integer(mkvId.trackNumber) ?? 0,
        // English is the format's default, and mkvmerge writes it in the newer element only.
        language: normalizeLanguageCode(
          fields.text(mkvId.trackLanguage) ?? fields.text(mkvId.trackLanguageBcp47),
        ),
        label: fields.text(mkvId.trackName),
        codec,
        hasPlainText: !fields.get(mkvId.contentEncodings) && !pictureCodec.test(codec ?? ''),
      },
    ];
  });

/** The subtitle tracks of a Tracks element that blocks can belong to. */
export const parseMkvSubtitleTracks = (bytes: Uint8Array, tracks: DataRange) =>
  parseMkvSubtitleEntries(bytes, tracks).filter(({ index }) => index > 0);

/** What may be Tracks elements, in bytes whose structure is damaged. */
export const recoverMkvTracksElements = (bytes: Uint8Array) =>
  findEbmlElementRanges(bytes, mkvId.tracks, maxRecoveredTracksElements);

/** For the log. */
export const describeMkvTracks = (tracks: readonly MkvSubtitleTrack[]) => ({
  subtitleTrackCount: tracks.length,
  tracks: tracks.map(({ index, language, label, codec }) => ({
    num: index,
    lang: language,
    name: label,
    codec,
  })),
});
