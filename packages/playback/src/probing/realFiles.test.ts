/*
 * Runs detection, extraction and media information on films made by `createFilms`. `probe` gives
 * the expected tracks and cues, and `extract` brings the real ones into the same shape, so that
 * the two can be compared directly. `serveFile` has to run before the code under test, and records
 * the ranges that this code requests. With small films one request is enough, while large ones
 * show which further parts are read.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest';
import { extractMediaMetadata } from './mediaInfo/probe';
import { detectContainerSubtitleTracks } from './subtitleDetector';
import { extractContainerSubtitles } from './subtitleExtractor';
import { createFilms, type FilmName, type Films, spokenLines } from './testing/films';
import { fileUrl, serveFile } from './testing/serveFile';
import { parseExternalSubtitleText } from './text/externalSubtitles';

// Vitest hoists this call above the imports, so the media information code already gets the
// replacement when it loads.
vi.mock('./mediaInfo/wasmUrl', () => import('./testing/wasmPath'));

const head = 'bytes=0-1048575';
/**
 * A suffix range: the last MiB, whatever the file's length.
 */
const tail = 'bytes=-1048576';
const matroskaFilms = ['ffmpeg.mkv', 'mkvmerge.mkv'] as const;
/**
 * Still unset when the `it.each` tables are built, because `beforeAll` runs later. So the tables
 * hold names, and the test bodies look up the films.
 */
let films: Record<'small' | 'large', Films>;

beforeAll(() => {
  films = { small: createFilms('small'), large: createFilms('large') };
});

/**
 * Pairs the nth time with the nth spoken line, so the tracks share one list of texts.
 */
function probe(size: keyof typeof films, name: FilmName) {
  return films[size].probe(name).map(({ times, ...track }) => ({
    ...track,
    // For English, mkvmerge writes only the newer language field, with "en". ffprobe doesn't read this field
    // and reports the default, "eng".
    language: name === 'mkvmerge.mkv' && track.language === 'eng' ? 'en' : track.language,
    cues: times.map((time, index) => ({ ...time, text: spokenLines[index] })),
  }));
}

/**
 * Keeps just the fields that `probe` returns, because `toEqual` would fail on an extra one such as
 * `codec`.
 */
async function extract(preferredTimeMs?: number) {
  const contents = await extractContainerSubtitles(fileUrl, { preferredTimeMs });
  const tracks = contents.map(({ trackIndex, language, label, cues }) => ({
    index: trackIndex,
    language,
    label,
    cues,
  }));
  return { contents, tracks };
}

/**
 * Needs a range with both ends: "bytes=16-515" gives 515 - 16 + 1 = 500. `tail` has no first
 * number, so it doesn't fit here.
 */
const lengthOf = (range: string) => {
  const [first = 0, last = 0] = range.slice('bytes='.length).split('-').map(Number);
  return last - first + 1;
};

describe('extraction', () => {
  it.each([...matroskaFilms, 'front.mp4', 'end.mp4'] as const)(
    'reads a short %s in one request',
    async (name) => {
      const { ranges, log } = serveFile(films.small.read(name));
      const { contents, tracks } = await extract();
      expect(tracks).toEqual(probe('small', name));
      expect(tracks.map(({ cues }) => cues.length)).toEqual(name.endsWith('.mkv') ? [3, 3, 3] : [3]);
      // Even `end.mp4` is short enough for the first MiB to contain its `moov` box, so no tail is
      // requested.
      expect([ranges, contents.complete]).toEqual([[head], true]);
      expect(log.join()).not.toContain('secret');
    },
  );

  it.each(matroskaFilms)('finds the cues near a time through the index of a long %s', async (name) => {
    const { ranges } = serveFile(films.large.read(name));
    const { contents, tracks } = await extract(13_000);
    expect(tracks).toEqual(probe('large', name).map((track) => ({ ...track, cues: [track.cues[1]] })));
    // These requests read the first MiB, the index, the header of the cluster, and one block of each track.
    expect(ranges.map(lengthOf)).toEqual([1_048_576, 4_194_304, 256, 131_072, 131_072, 131_072]);
    // The other cues stay unread, so the content must not claim to be complete.
    expect([contents.usedCueIndex, contents[0]?.complete]).toEqual([true, false]);
  });

  it.each([
    ['front.mp4', [head]],
    ['end.mp4', [head, tail]],
  ] as const)('asks for nothing but the texts of a long %s', async (name, firstRanges) => {
    const { ranges } = serveFile(films.large.read(name));
    expect((await extract()).tracks).toEqual(probe('large', name));
    // The last three requests fetch one cue each. Texts less than 64 KiB apart would be joined by
    // `batchMp4SampleRanges` and need fewer.
    expect(ranges.slice(0, -3)).toEqual(firstRanges);
    expect(Math.max(...ranges.slice(-3).map(lengthOf))).toBeLessThan(200);
  });

  it.each(['ffmpeg.mkv', 'end.mp4'] as const)(
    'takes %s once from a server that ignores ranges',
    async (name) => {
      // The first answer is the whole file, so `end.mp4` needs no tail, and its samples come from
      // bytes already held.
      const { ranges } = serveFile(films.large.read(name), { ignoresRanges: true });
      expect((await extract()).tracks).toEqual(probe('large', name));
      expect(ranges).toEqual([head]);
    },
  );

  it('keeps the times of the cues after a failed request, and says that some are missing', async () => {
    // Request 1 reads the head and 2 to 4 read one text each, so refusing number 3 loses the
    // second cue. The extractor still takes that sample from its iterator, which keeps the third
    // cue on its own time. Two samples read of three wanted make `complete` false.
    serveFile(films.large.read('front.mp4'), { refuses: (number) => number === 3 });
    const [{ cues = [] } = {}] = probe('large', 'front.mp4');
    expect((await extract()).contents[0]).toMatchObject({ cues: [cues[0], cues[2]], complete: false });
  });

  it.each(['front.mp4', 'mkvmerge.mkv'] as const)('asks for no more of %s after the signal', async (name) => {
    const stop = new AbortController();
    // Used as a hook: it aborts during the second request, but refuses none.
    const refuses = (number: number) => {
      if (number === 2) stop.abort();
      return false;
    };
    const { ranges } = serveFile(films.large.read(name), { refuses });
    await extractContainerSubtitles(fileUrl, { signal: stop.signal });
    expect(ranges).toHaveLength(2);
  });

  it('lists a compressed track, but neither shows nor seeks its bytes', async () => {
    const { ranges } = serveFile(films.large.read('compressed.mkv'));
    expect(await detectContainerSubtitleTracks(fileUrl)).toMatchObject([{ index: 2, codec: 'S_TEXT/UTF8' }]);
    expect((await extract()).tracks).toEqual([]);
    expect(ranges).toEqual([head, head]);
  });

  it('does not take chapters for subtitles', async () => {
    // A chapter track can have the handler type `text`, so the ids in `chap` are what tells it
    // from a subtitle track.
    serveFile(films.small.read('chapters.mp4'));
    expect(await detectContainerSubtitleTracks(fileUrl)).toMatchObject([{ index: 2, codec: 'tx3g' }]);
    expect((await extract()).tracks).toEqual(probe('small', 'chapters.mp4'));
  });
});

it.each([
  ['ffmpeg.mkv', [head]],
  ['mkvmerge.mkv', [head]],
  ['front.mp4', [head]],
  ['end.mp4', [head, tail]],
] as const)('detects the tracks of %s', async (name, expectedRanges) => {
  const { ranges } = serveFile(films.large.read(name));
  // The cues are left out, since detection reads no samples. `end.mp4` needs its tail just for the
  // `moov` box.
  const expected = probe('large', name).map(({ index, language, label }) => ({ index, language, label }));
  expect(await detectContainerSubtitleTracks(fileUrl)).toMatchObject(expected);
  expect(ranges).toEqual(expectedRanges);
});

// ASS stores hundredths of a second, so the films' times must be multiples of 10 ms for the three
// formats to agree.
it.each(['a.srt', 'a.vtt', 'a.ass'] as const)('reads the same cues from the file %s', (name) => {
  const text = films.small.readSubtitleFile(name);
  expect(parseExternalSubtitleText(text)).toEqual(probe('small', 'mkvmerge.mkv')[0]?.cues);
});

describe('media information', () => {
  it('lists the tracks of every kind', async () => {
    const { ranges, log } = serveFile(films.large.read('mkvmerge.mkv'));
    expect(await extractMediaMetadata(fileUrl)).toMatchObject([
      { type: 'Video', index: 1, codec: 'AVC' },
      { type: 'Text', index: 2, language: 'en', codec: 'UTF-8' },
      { type: 'Text', index: 3, language: 'el', title: 'Ελληνικά', codec: 'ASS' },
      { type: 'Text', index: 4, language: 'de' },
    ]);
    // One byte more than `head`, because the end of a range counts too.
    expect(ranges[0]).toBe('bytes=0-1048576');
    expect(log.join()).not.toContain('secret');
  });

  // The `moov` box lies at the end, so a run that may not get there yields an empty list and no
  // error. The limit of 20 bytes still lets a second request go out, while the other three
  // restrictions stop after the first.
  it.each([
    { options: {}, habits: {}, types: ['Video', 'Text'] },
    { options: { randomAccess: false }, habits: {}, types: [], requests: 1 },
    { options: { maxRandomAccessRequests: 0 }, habits: {}, types: [], requests: 1 },
    { options: { maxRandomAccessBytes: 20 }, habits: {}, types: [], requests: 2 },
    { options: {}, habits: { ignoresRanges: true }, types: [], requests: 1 },
  ])('reaches the end of a file only where it may: %j', async ({ options, habits, types, requests }) => {
    const { ranges } = serveFile(films.large.read('end.mp4'), habits);
    expect((await extractMediaMetadata(fileUrl, options)).map(({ type }) => type)).toEqual(types);
    if (requests) expect(ranges).toHaveLength(requests);
  });
});
