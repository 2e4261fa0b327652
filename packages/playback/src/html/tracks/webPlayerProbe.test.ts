// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { probeWebPlayerSubtitleTracksWithFactory } from './webPlayerProbe';

it('lists subtitles that appear without an event, and leaves nothing behind', async () => {
  const tracks: object[] = [];
  const player = { textTracks: () => tracks, on() {}, ready() {}, src: vi.fn(), load() {}, dispose: vi.fn() };
  const src = 'http://a/7.MKV?token=1';
  const found = probeWebPlayerSubtitleTracksWithFactory(() => player, src, 30_000);
  tracks.push(
    { kind: 'metadata', label: 'id3', language: '' },
    { kind: 'captions', label: ' ', language: 'de-AT' },
  );
  expect(await found).toEqual([{ index: 1, language: 'de', label: 'German', codec: null }]);
  expect(player.src).toHaveBeenCalledWith({ src, type: 'video/x-matroska' });
  expect([player.dispose.mock.calls.length, document.body.children.length]).toEqual([1, 0]);
});
