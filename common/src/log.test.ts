import { expect, it, vi } from 'vitest';
import { reduceAddresses, warn } from './log';

it.each([
  ['Invalid URL: http://panel.example:8080/live/anna/secret/1.ts', 'Invalid URL: http://panel.example:8080'],
  ['https://anna:secret@panel.example/get.php?password=secret failed', 'https://panel.example failed'],
  [`http://panel.example/anna/it's"secret/1 twice`, 'http://panel.example twice'],
  ['http://anna:se/cret@panel.example/', 'http://'],
  ['No address here', 'No address here'],
])('reduces %s', (text, reduced) => expect(reduceAddresses(text)).toBe(reduced));

it('writes no password, whether the message, a field of the error or a detail holds it', () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  const url = 'http://panel.example/live/anna/secret/1.ts';
  warn('[test] not loaded', Object.assign(new Error(`No answer from ${url}`), { url }), { url, attempt: 2 });
  expect(log.mock.calls).toEqual([
    [
      '[test] not loaded',
      { url: 'http://panel.example', attempt: 2, reason: 'Error: No answer from http://panel.example' },
    ],
  ]);
});
