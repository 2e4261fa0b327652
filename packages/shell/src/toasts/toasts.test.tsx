// @vitest-environment happy-dom
import { act } from 'react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { sendAppEvent } from '../events';
import { render } from '../testing';
import { AppSpinner } from './AppSpinner';
import { AppToasts } from './AppToasts';
import { normalizeToastDurationMs, pushAppToast, setAppSpinner } from './requests';

const shown = () => [...document.querySelectorAll('.app-shell__toast')].map((toast) => toast.textContent);
const push = (...toasts: Parameters<typeof pushAppToast>[0][]) => act(() => toasts.forEach(pushAppToast));
const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));

beforeEach(() => {
  vi.useFakeTimers();
  render(
    <>
      <AppToasts />
      <AppSpinner />
    </>,
  );
});
afterEach(() => vi.useRealTimers());

describe('toasts', () => {
  it('shows the four newest of a dozen, and none stays', () => {
    push(...Array.from({ length: 12 }, (_, index) => ({ message: `${index}` })));
    expect(shown()).toEqual(['8', '9', '10', '11']);
    pass(1799);
    expect(shown()).toHaveLength(4);
    pass(1);
    expect(shown()).toEqual([]);
  });

  it('never trims a persistent toast, and drops a plain one that finds no room', () => {
    const persistent = true;
    push(...['a', 'b', 'c', 'd'].map((message) => ({ message, persistent })), { message: 'plain' });
    push({ message: 'e', persistent });
    expect(shown()).toEqual(['a', 'b', 'c', 'd', 'e']);
  });

  it('updates by key in place, and ends a persistent toast with the last update', () => {
    push({ key: 'import', message: 'Saving', persistent: true, progress: 0.455 }, { message: 'other' });
    expect(shown()).toEqual(['Saving46%', 'other']);
    pass(60_000);
    expect(shown()).toEqual(['Saving46%']);
    push({ message: 'later', persistent: true }, { key: 'import', message: 'Done', durationMs: 2500 });
    expect(shown()).toEqual(['Done', 'later']);
    pass(2000);
    push({ key: 'import', message: 'Done again', durationMs: 2500 });
    pass(2499);
    expect(shown()).toEqual(['Done again', 'later']);
    pass(1);
    expect(shown()).toEqual(['later']);
  });

  it('holds requests of unknown origin to the same rules', () => {
    const send = (detail: unknown) =>
      act(() => void sendAppEvent('qelvo:toast', detail as { message: string }));
    send(null);
    send({ message: '   ' });
    send({ message: 7, tone: 'shout', progress: 9 });
    expect(shown()).toEqual(['7100%']);
    expect(document.querySelector('.app-shell__toast--info [role=progressbar]')).not.toBeNull();
  });

  it.each([
    [0, 600],
    [600.7, 600],
    [99_999, 10_000],
    ['2000', 1800],
    [Number.NaN, 1800],
  ])('lasts %s as %i ms', (given, ms) => expect(normalizeToastDurationMs(given)).toBe(ms));
});

describe('busy sign', () => {
  const set = (id: string, active: boolean, message?: string) =>
    act(() => setAppSpinner({ id, active, message }));
  const message = () => document.querySelector('.app-shell__spinner-overlay')?.textContent;

  it('shows the latest request that has not ended', () => {
    set('a', true, 'Loading guide…');
    set('b', true);
    expect(message()).toBe('Loading...');
    set('a', true, 'Still loading');
    expect(message()).toBe('Still loading');
    set('a', false);
    expect(message()).toBe('Loading...');
    set('b', false);
    expect(message()).toBeUndefined();
  });
});
