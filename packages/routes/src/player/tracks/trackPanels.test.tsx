// @vitest-environment happy-dom

import type { PlaybackTrack } from '@qelvo/playback';
import { onAppEvent } from '@qelvo/shell';
import { clickButton, screen } from '@qelvo/shell/testing';
import { expect, it, onTestFinished } from 'vitest';
import { createSession, film, press, readFocused, showPlayer, wait } from '../testing/showPlayer';

const track = (
  kind: PlaybackTrack['kind'],
  id: string,
  fields: Partial<PlaybackTrack> = {},
): PlaybackTrack => ({
  id,
  kind,
  label: id,
  language: null,
  enabled: false,
  selectable: true,
  status: 'ready',
  ...fields,
});

const readRows = () => screen.getAllByRole('radio').map(({ textContent }) => textContent);

async function showFilm(tracks: PlaybackTrack[]) {
  const player = await showPlayer(film);
  player.adapter.engine.tracks = tracks;
  await player.report((engine) => {
    engine.onStatusChange('playing');
    engine.onTracksChange?.();
  });
  return player;
}

it('walks the subtitles from the active one, past what cannot be chosen, and back out', async () => {
  const sheetStates: unknown[] = [];
  onTestFinished(onAppEvent('qelvo:playback-sheet-state', (detail) => sheetStates.push(detail?.open)));
  const { adapter, onClose } = await showFilm([
    track('subtitle', 'en', { enabled: true }),
    track('subtitle', 'signs', { selectable: false }),
    track('subtitle', 'de'),
  ]);
  await clickButton('Subtitles');
  const visited = [readFocused()];
  for (const key of ['Down', 'Down', 'Down', 'Up', 'Up', 'Up', 'Down']) {
    await press(`Arrow${key}`);
    visited.push(readFocused());
  }
  expect(visited).toEqual(['Close', '✓en', 'de', 'de', '✓en', 'Off', 'Close', 'Off']);

  await wait(10_000);
  await press('Enter');
  expect(adapter.setSubtitleTrack).toHaveBeenCalledExactlyOnceWith(null);
  expect(readRows()).toEqual(['✓Off', 'en', 'signsUnavailable', 'de']);
  await press('Escape');
  expect(readFocused()).toBe('Subtitles');
  expect(sheetStates).toEqual([false, true, false]);
  expect(onClose).not.toHaveBeenCalled();
});

it('follows the soundtracks while they come and go, and leaves the mark when a switch is refused', async () => {
  const { adapter } = await showFilm([]);
  await clickButton('Audio');
  await press('ArrowDown');
  expect(readRows()).toEqual(['✓Default']);
  adapter.engine.tracks = [track('audio', 'en'), track('audio', 'de')];
  await wait(1000);
  expect(readFocused()).toBe('✓en');

  adapter.setAudioTrack.mockReturnValueOnce(false);
  await press('ArrowDown');
  await press('Enter');
  expect(readRows()).toEqual(['✓en', 'de']);
  await press('Enter');
  expect(readRows()).toEqual(['en', '✓de']);
});

type Player = Awaited<ReturnType<typeof showFilm>>;

it.each([
  { next: 'nothing', plays: 1, happen: async () => {} },
  { next: 'a pause', plays: 0, happen: () => press('MediaPlayPause') },
  {
    next: 'the end',
    plays: 0,
    happen: (player: Player) => player.report((it) => it.onStatusChange('paused')),
  },
  {
    next: 'another session',
    plays: 0,
    happen: (player: Player) => player.draw(createSession(film, 'later')),
  },
])('a subtitle switch and then $next: told to play on $plays times', async ({ plays, happen }) => {
  const player = await showFilm([track('subtitle', 'en')]);
  await clickButton('Subtitles');
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter', 'Escape']) await press(key);
  await happen(player);
  await wait(1000);
  expect(player.adapter.play).toHaveBeenCalledTimes(plays);
});

it('asks a provider that has refused the film again, although another subtitle is chosen meanwhile', async () => {
  const { adapter, report } = await showPlayer(film);
  await report((engine) => engine.onStatusChange('refused'));
  await clickButton('Subtitles');
  for (const key of ['ArrowDown', 'Enter']) await press(key);
  expect(adapter.setSubtitleTrack).toHaveBeenCalled();
  await wait(1000);
  expect(adapter.play).toHaveBeenCalledOnce();
});
