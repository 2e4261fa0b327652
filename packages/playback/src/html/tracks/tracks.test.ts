// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PlaybackSession } from '../../contracts';
import type { ExtractionOptions, MediaMetadataTrack } from '../../probing/contracts';
import { createHtmlPlaybackAdapter } from '../adapter';
import type { HtmlPlaybackOptions } from '../options';
import { createTestSession } from '../testing/session';

/**
 * The path holds the word that the log test looks for, and the ending makes this a plain file and
 * no HLS stream.
 */
const film = createTestSession('http://panel.example/movie/u/secret/7.mkv', { isLive: false });
/**
 * The cues overlap from second 2 to 3, and hold characters that must be escaped in HTML.
 */
const srt = '00:01 --> 00:03\nOne < two\n\n00:02 --> 00:04\n"Three"';
const unnamed = { language: null, label: null, codec: null };
const content = {
  ...unnamed,
  trackIndex: 4,
  cues: [{ startMs: 0, endMs: 1000, text: 'Hi' }],
  complete: true,
};
const never = () => new Promise<never>(() => {});
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

const text = (index: number, language: string, title: string | null = null): MediaMetadataTrack => ({
  type: 'Text',
  index,
  language,
  title,
  codec: null,
});

/**
 * By default the probes find nothing, and only `fetch` has content. The global names are read at
 * each call of these loaders, so new stubs also work for modules that are already loaded.
 */
function createProbes() {
  const probes = {
    mediaInfo: vi.fn(async (): Promise<MediaMetadataTrack[]> => []),
    detect: vi.fn(async (): Promise<object[]> => []),
    extract: vi.fn(async (_url: string, _options: ExtractionOptions): Promise<object[]> => []),
    fetch: vi.fn(async (_url: string) => new Response(srt)),
  };
  vi.stubGlobal('__QELVO_TEST_EXTRACT_MEDIA_METADATA__', probes.mediaInfo);
  vi.stubGlobal('__QELVO_TEST_DETECT_CONTAINER_SUBTITLE_TRACKS__', probes.detect);
  vi.stubGlobal('__QELVO_TEST_EXTRACT_CONTAINER_SUBTITLES__', probes.extract);
  vi.stubGlobal('fetch', probes.fetch);
  return probes;
}

/** A video element that loads at once, and whose track lists are filled by the test. */
function createVideo() {
  const video = document.createElement('video');
  // The list needs `addEventListener`, because attaching the tracks listens for `addtrack`. It
  // never calls back, so tests that add tracks rely on the next reading.
  const textTracks = Object.assign([] as object[], { addEventListener() {} });
  const media = {
    textTracks,
    audioTracks: [] as object[],
    error: null as object | null,
    paused: true,
    currentTime: 0,
  };
  for (const name of Object.keys(media)) {
    Object.defineProperty(video, name, {
      get: () => Reflect.get(media, name),
      set: (value) => Reflect.set(media, name, value),
    });
  }
  video.pause = () => Object.assign(media, { paused: true }) && video.dispatchEvent(new Event('pause'));
  video.play = async () => void Object.assign(media, { paused: false });
  // Loading starts again at 0, so a position that survives must have been restored. Without a
  // source no event follows.
  video.load = () => {
    media.currentTime = 0;
    if (video.hasAttribute('src')) setTimeout(() => video.dispatchEvent(new Event('loadedmetadata')), 100);
  };
  return { video, media };
}

async function start(options: HtmlPlaybackOptions = {}, session = film) {
  const { video, media } = createVideo();
  const adapter = createHtmlPlaybackAdapter({ probeVodMetadata: false, ...options });
  const statuses: string[] = [];
  const subtitles: Array<string | null> = [];

  async function mount(next: PlaybackSession) {
    adapter.mount({
      session: next,
      host: { video, surface: null },
      onStatusChange: (status) => statuses.push(status),
      onProgress() {},
      onSubtitleChange: (html) => subtitles.push(html),
    });
    await vi.dynamicImportSettled();
    await pass(0);
    // Drops the statuses of the mount itself. The array stays the same one that `start` returns.
    statuses.length = 0;
  }
  async function search() {
    // The call must start before the clock moves; awaiting it first would hang, as its timers run
    // only in `pass`.
    const tracks = adapter.ensureSubtitleTracks();
    await pass(6000);
    return tracks;
  }

  await mount(session);
  return { adapter, video, media, statuses, subtitles, mount, search };
}

let probes: ReturnType<typeof createProbes>;
let readLog: () => string[];

beforeEach(() => {
  vi.useFakeTimers();
  probes = createProbes();
  const { mock } = vi.spyOn(console, 'warn').mockReturnValue();
  readLog = () => mock.calls.map((line) => JSON.stringify(line));
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe('the search for subtitles', () => {
  it('is shared, names what it extracts after what was detected, and is remembered', async () => {
    probes.detect.mockResolvedValue([
      { ...unnamed, index: 3, label: 'Signs' },
      { ...unnamed, index: 4, language: 'deu' },
    ]);
    probes.extract.mockResolvedValue([content]);
    const { adapter, media, mount, search } = await start();
    media.currentTime = 12.5;
    const [first, second] = await Promise.all([adapter.ensureSubtitleTracks(), search()]);
    // The extracted track has no name or language. Its index 4 finds the detected `deu`, not
    // `Signs` with index 3.
    expect(first).toMatchObject([{ id: 'ext:container:0', label: 'German', selectable: true }]);
    await mount(film);
    expect([second, await search()]).toEqual([first, first]);
    // One extraction serves three requests and two mounts. The position of 12.5 seconds is passed
    // on as 12,500 milliseconds.
    expect(probes.extract.mock.calls).toMatchObject([[film.streamUrl, { preferredTimeMs: 12_500 }]]);
    expect(probes.mediaInfo).not.toHaveBeenCalled();
  });

  it('goes on after failures, logs the first, and repeats only media information that failed', async () => {
    probes.fetch.mockImplementation(async () => new Response(null, { status: 404 }));
    probes.detect.mockRejectedValue(new Error('Not loaded'));
    probes.mediaInfo.mockRejectedValueOnce(new Error('Not loaded'));
    const { search } = await start({}, { ...film, subtitleUrl: 'http://panel.example/secret.srt' });
    expect([await search(), await search(), await search()]).toEqual([[], [], []]);
    // The first search fails to get it, the second gets an empty answer, and the third doesn't
    // ask.
    expect(probes.mediaInfo).toHaveBeenCalledTimes(2);
    // The 404 of the subtitle file comes first in the search. Later failures of the same mount are
    // not logged.
    expect(readLog().filter((line) => line.includes('-failed'))).toEqual([
      expect.stringContaining('external-subtitle-fetch-failed:404'),
    ]);
    expect(readLog().join()).not.toContain('secret');
  });

  it('never opens a live stream', async () => {
    const { search } = await start({ probeVodMetadata: true }, { ...film, isLive: true });
    await search();
    expect(Object.values(probes).filter(({ mock }) => mock.calls.length > 0)).toEqual([]);
  });

  it('takes the renditions of an HLS playlist, and leaves them to the element', async () => {
    const media = '#EXT-X-MEDIA:TYPE=';
    // Of the four entries, the first has no address and the second is sound. The other two count,
    // in spite of the small letters in the type, the comma within quotes and the address without
    // quotes.
    const playlist = `${media}SUBTITLES,NAME="None"\r\n${media}AUDIO,URI="a"\n${media}subtitles,LANGUAGE="en-US",URI="en.vtt"\n${media}SUBTITLES,NAME="Signs, songs",URI=/b,X=1`;
    probes.fetch.mockResolvedValue(new Response(playlist));
    const { adapter, video, search } = await start(
      { mapPlaybackResourceUrl: (url, kind) => `http://proxy/${kind}/${url}` },
      { ...film, streamUrl: 'http://a/film/7.m3u8' },
    );
    expect(await search()).toMatchObject([{ id: 'ext:hls:0', label: 'English' }, { label: 'Signs, songs' }]);
    const choose = (id: string | null) =>
      adapter.setSubtitleTrack(id) && [...video.children].map((node) => node.getAttribute('src'));
    // `en.vtt` is resolved against the folder of the playlist and `/b` against its host, before
    // the mapping. A choice removes the node before it, so no list has two. The unknown id returns
    // false, and null takes the last node away.
    expect(['ext:hls:0', 'ext:hls:1', 'ext:hls:2', null].map(choose)).toEqual([
      ['http://proxy/subtitle-resource/http://a/film/en.vtt'],
      ['http://proxy/subtitle-resource/http://a/b'],
      false,
      [],
    ]);
  });

  it('keeps the twelve subtitle files that came last', async () => {
    const { mount, search } = await start();
    // The first twelve fill the cache. The second 1 is found there but gains no new place, so 13
    // pushes it out. Then 2 is still known, and only 1 is fetched again: fourteen requests in all.
    for (const number of [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 1, 13, 2, 1]) {
      await mount({ ...film, subtitleUrl: `http://a/${number}` });
      await search();
    }
    expect(probes.fetch.mock.calls.slice(11).map(([url]) => url)).toEqual([
      'http://a/12',
      'http://a/13',
      'http://a/1',
    ]);
  });
});

describe('an element that lets go of its file for the search', () => {
  async function startSuspended() {
    const started = await start({ suspendMediaForContainerSubtitleProbe: true });
    started.media.currentTime = 12.5;
    const tracks = started.adapter.ensureSubtitleTracks();
    await pass(1000);
    // After a second the video has let go of its source, but the file isn't opened for detection
    // yet.
    expect([started.video.hasAttribute('src'), probes.detect.mock.calls]).toEqual([false, []]);
    return { ...started, tracks };
  }

  it('is restored by the time-out, and not again by what comes late', async () => {
    let finish = (_contents: object[]) => {};
    probes.extract.mockReturnValue(
      new Promise((resolve) => {
        finish = resolve;
      }),
    );
    const { adapter, media, statuses, tracks } = await startSuspended();
    await pass(5100);
    expect([await tracks, probes.extract.mock.calls[0]?.[1].signal?.aborted]).toEqual([[], true]);
    // `load` has set the time to 0, so 12.5 shows that the position was put back.
    expect(media).toMatchObject({ currentTime: 12.5, paused: false });
    // A second restoring would jump from 30 back to 12.5 and add another `loading`.
    media.currentTime = 30;
    finish([content]);
    await pass(5000);
    expect([media.currentTime, statuses, adapter.getSubtitleTracks()]).toEqual([30, ['loading'], []]);
  });

  it('stays unloaded when the mount ends meanwhile', async () => {
    const { adapter, video, tracks } = await startSuspended();
    adapter.unmount();
    expect([await tracks, vi.getTimerCount()]).toEqual([[], 0]);
    expect([video.hasAttribute('src'), probes.detect.mock.calls]).toEqual([false, []]);
  });

  it('reports a file that does not come back', async () => {
    const { media, statuses } = await startSuspended();
    // The fake video still sends `loadedmetadata`, but with an error set, the restoring sends
    // `error` on instead of playing.
    media.error = { code: 2 };
    await pass(5000);
    expect(statuses).toEqual(['error']);
  });
});

it('waits with a film for its media information, and plays it also when that fails', async () => {
  // The first mount gets no answer, so the film must not load yet. The second gets a failure,
  // which must let it through.
  probes.mediaInfo.mockImplementationOnce(never).mockRejectedValueOnce(new Error('Not loaded'));
  const { video, mount } = await start({ probeVodMetadata: true });
  expect(video.hasAttribute('src')).toBe(false);
  await mount(film);
  expect(video.src).toBe(film.streamUrl);
});

it('hands over the escaped text of the cues when it changes, until the mount ends', async () => {
  const { adapter, media, subtitles, search } = await start({}, { ...film, subtitleUrl: 'http://a/7.srt' });
  await search();
  adapter.setSubtitleTrack('ext:session:0');
  // Both cues hold at second 2, and at second 3 the first is over, since its end doesn't belong to
  // it. At 1.5 the text is the same as at 1, so nothing is handed over.
  for (const time of [0.5, 1, 1.5, 2, 3]) {
    media.currentTime = time;
    await pass(250);
  }
  adapter.unmount();
  expect(subtitles).toEqual([
    null,
    'One &lt; two',
    'One &lt; two<br />&quot;Three&quot;',
    '&quot;Three&quot;',
    null,
  ]);
  expect(vi.getTimerCount()).toBe(0);
});

it("prefers the element's own tracks, also when they come late, and names them", async () => {
  probes.mediaInfo.mockResolvedValue([text(2, 'en', 'Forced'), text(3, 'en')]);
  const session = { ...film, subtitleUrl: 'http://a/7.srt' };
  const { adapter, media, subtitles, search } = await start({ probeVodMetadata: true }, session);
  const describeTracks = () =>
    adapter.getSubtitleTracks().map(({ id, label, enabled }) => [id, label, enabled].join());
  expect(describeTracks()).toEqual(['2,Forced,false', '3,English,false']);
  await search();
  media.currentTime = 1;
  adapter.setSubtitleTrack('ext:session:0');

  const activeCues = [{ text: 'Own' }, { text: ' ' }];
  const own = ['', '', 'fr', ''].map((language) =>
    Object.assign(new EventTarget(), { language, label: '', mode: 'disabled', activeCues }),
  );
  media.textTracks.push(...own);
  // The first two take their names from the media information, the third from its own language,
  // and the fourth gets a number. Reading the list also switched the chosen file off, which the
  // null below confirms.
  expect(describeTracks()).toEqual([
    '0,Forced,false',
    '1,English 1,false',
    '2,French,false',
    '3,Subtitle 4,false',
  ]);
  expect(subtitles.slice(-2)).toEqual(['One &lt; two', null]);
  expect(adapter.setSubtitleTrack('2')).toBe(true);
  // The mode is `hidden` and not `showing`, because the renderer hands over the cues and the
  // browser must not draw them as well. The blank second cue leaves no trace in the text.
  expect([describeTracks()[2], own[2]?.mode, subtitles.at(-1)]).toEqual(['2,French,true', 'hidden', 'Own']);
});

it('plays exactly one sound track, whatever is asked for', async () => {
  const { adapter, media } = await start();
  media.audioTracks = ['2', '', ''].map((id) => ({ id, label: '', language: '', enabled: false }));
  const choose = (id: string) => [
    adapter.setAudioTrack(id),
    adapter.getAudioTracks().map(({ enabled }) => enabled),
  ];
  // `2` picks the first track, which has that id, and not the third one. `1` falls back to the
  // position, and `9` fits none and leaves the choice alone.
  expect(['2', '1', '9'].map(choose)).toEqual([
    [true, [true, false, false]],
    [true, [false, true, false]],
    [false, [false, true, false]],
  ]);
});
