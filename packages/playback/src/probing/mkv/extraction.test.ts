import { expect, it } from 'vitest';
import { detectContainerSubtitleTracks } from '../subtitleDetector';
import { extractContainerSubtitles } from '../subtitleExtractor';
import {
  clusterTime,
  element,
  elementOfUnknownSize,
  join,
  matroska,
  simpleBlock,
  subtitleEntry,
  uint32,
} from '../testing/containers';
import { fileUrl, type ServerHabits, serveFile } from '../testing/serveFile';
import {
  mkvIdBlock,
  mkvIdBlockDuration,
  mkvIdBlockGroup,
  mkvIdCluster,
  mkvIdCueClusterPosition,
  mkvIdCuePoint,
  mkvIdCueRelativePosition,
  mkvIdCues,
  mkvIdCueTime,
  mkvIdCueTrack,
  mkvIdCueTrackPositions,
  mkvIdEbmlHeader,
  mkvIdSeek,
  mkvIdSeekHead,
  mkvIdSeekId,
  mkvIdSeekPosition,
  mkvIdSegmentInfo,
  mkvIdTimestampScale,
  mkvIdTracks,
} from './ids';
import { decodeMkvSubtitleText } from './payload';

const tracks = element(mkvIdTracks, subtitleEntry(1));
const cluster = (ticks: number, text: string) => element(mkvIdCluster, clusterTime(ticks), simpleBlock(text));
const filler = (length: number) => element(0xec, new Uint8Array(length));

async function extract(file: Uint8Array<ArrayBuffer>, habits?: ServerHabits) {
  const { ranges } = serveFile(file, habits);
  const contents = await extractContainerSubtitles(fileUrl);
  const cues = contents.flatMap((content) =>
    content.cues.map((cue) => `${cue.startMs}-${cue.endMs} ${cue.text}`),
  );
  return { contents, cues, ranges };
}

it.each([
  [
    'clusters of unknown size',
    matroska(
      tracks,
      elementOfUnknownSize(mkvIdCluster, clusterTime(1000), simpleBlock('a')),
      elementOfUnknownSize(mkvIdCluster, clusterTime(3000), simpleBlock('b')),
    ),
  ],
  [
    'ticks of its own',
    matroska(
      element(mkvIdSegmentInfo, element(mkvIdTimestampScale, uint32(100_000))),
      tracks,
      cluster(10_000, 'a'),
      cluster(30_000, 'b'),
    ),
  ],
  ['its tracks last', matroska(cluster(1000, 'a'), cluster(3000, 'b'), tracks)],
  ['damage before its tracks', matroska([0], tracks, cluster(1000, 'a'), cluster(3000, 'b'))],
  [
    'a damaged header',
    join(uint32(mkvIdEbmlHeader), [0], matroska(tracks, cluster(1000, 'a'), cluster(3000, 'b'))),
  ],
])('reads a file with %s', async (_name, file) => {
  expect((await extract(file)).cues).toEqual(['1000-3000 a', '3000-8000 b']);
  expect(await detectContainerSubtitleTracks(fileUrl)).toMatchObject([{ index: 1 }]);
});

const long = 'a'.repeat(256);
it.each([
  ['Xiph', [0b010, 2, 255, 1, 0], `${long}cc`, [`995-1995 ${long}`, '2995-3995 cc']],
  ['fixed', [0b100, 2], 'aabbccc', ['995-1995 aa', '1995-2995 bb', '2995-3995 ccc']],
  ['EBML', [0b110, 2, 0x83, 0xbd], 'aaabcc', ['995-1995 aaa', '1995-2995 b', '2995-3995 cc']],
  ['too large', [0b110, 1, 0x89], 'ab', []],
  ['too many', [0b100, 128], long, []],
])('shares the time of a block among laced frames: %s', async (_name, lace, text, expected) => {
  const block = element(mkvIdBlock, [0x81, 0xff, 0xfb], lace, text);
  const group = element(mkvIdBlockGroup, block, element(mkvIdBlockDuration, uint32(3000)));
  expect((await extract(matroska(tracks, element(mkvIdCluster, clusterTime(1000), group)))).cues).toEqual(
    expected,
  );
});

it.each(['S_HDMV/PGS', 'S_VOBSUB', 'S_DVBSUB', 'S_IMAGE/BMP'])(
  'lists %s but shows none of its bytes',
  async (codec) => {
    const file = matroska(element(mkvIdTracks, subtitleEntry(1, codec)), cluster(0, 'pixels'));
    expect((await extract(file)).cues).toEqual([]);
    expect(await detectContainerSubtitleTracks(fileUrl)).toMatchObject([{ codec }]);
  },
);

it.each([
  ['S_TEXT/ASS', '5,0,Default,,0,0,0,,', null],
  ['S_TEXT/ASS', String.raw`5,0,Default,,0,0,0,,{\p1}m 0 0 l 9 9`, null],
  ['S_TEXT/SSA', 'dialogue : 0,0:00:01.00,0:00:03.00,Default,,0,0,0,,Hi, you', 'Hi, you'],
  ['S_TEXT/ASS', 'Only, text', 'Only, text'],
  ['S_TEXT/WEBVTT', 'WEBVTT\nNOTE x\nname\n1:02.5 --> 1:03.5 align:start\nHi', 'Hi'],
  ['S_TEXT/UTF8', '1\r\n00:00:01,000 --> 00:00:02,000\r\n42\r\n\r\n  NOTE this \0', '42\nNOTE this'],
  ['D_WEBVTT/SUBTITLES', '\n\none\ntwo\nthree', 'one\ntwo\nthree'],
])('decodes %s %j', (codec, payload, expected) => {
  expect(decodeMkvSubtitleText(join(payload), codec)).toBe(expected);
});

it('reads on after a short head, with an overlap and no further than the first MiB', async () => {
  const file = matroska(tracks, filler(700_000), cluster(0, 'a'), filler(700_000));
  const { contents, cues, ranges } = await extract(file, { maxBytes: 614_400 });
  expect(ranges).toEqual(['bytes=0-1048575', 'bytes=352256-1048575']);
  expect([cues, contents.bytesScanned]).toEqual([['0-5000 a'], 966_656]);
  // If each answer has only 1000 bytes, the overlap makes the second request begin at byte 0 again. Its
  // answer brings nothing new, so there is no third request.
  expect((await extract(file, { maxBytes: 1000 })).ranges).toHaveLength(2);
});

/**
 * The tracks, the cluster and the index all come after the first MiB of the file. A cue's time is 7001 in the
 * index but 7000 in the cluster, so a test sees which of them was read.
 */
function buildIndexedFile(...relativePosition: Uint8Array[]) {
  const seek = (id: number, position: number) =>
    element(mkvIdSeek, element(mkvIdSeekId, uint32(id)), element(mkvIdSeekPosition, uint32(position)));
  const seekHead = (tracksAt = 0, cuesAt = 0) =>
    element(mkvIdSeekHead, seek(mkvIdTracks, tracksAt), seek(mkvIdCues, cuesAt));
  const gap = filler(1_100_000);
  const tracksAt = seekHead().length + gap.length;
  const clusterAt = tracksAt + tracks.length;
  const place = join(
    element(mkvIdCueTrack, [1]),
    element(mkvIdCueClusterPosition, uint32(clusterAt)),
    ...relativePosition,
  );
  const point = element(
    mkvIdCuePoint,
    element(mkvIdCueTime, uint32(7001)),
    element(mkvIdCueTrackPositions, place),
  );
  const only = cluster(7000, 'a');
  return matroska(seekHead(tracksAt, clusterAt + only.length), gap, tracks, only, element(mkvIdCues, point));
}

it.each([
  ['from the data of the cluster', [9], '7001-12001 a', 5],
  ['from the cluster itself', [17], '7001-12001 a', 6],
  ['not at all', [], '7000-12000 a', 4],
])('follows an index that places a block %s', async (_name, positions, cue, requestCount) => {
  const { cues, ranges } = await extract(
    buildIndexedFile(...positions.map((at) => element(mkvIdCueRelativePosition, [at]))),
  );
  expect([cues, ranges.length]).toEqual([[cue], requestCount]);
});
