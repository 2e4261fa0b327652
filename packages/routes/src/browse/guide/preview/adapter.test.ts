// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { resolveDesktopEpgPreviewUrl } from './adapter';

it.each([
  ['https://panel.example/7.ts', 'proxied'],
  ['http://[::1]:8080/7.ts', 'http://[::1]:8080/7.ts'],
  ['rtmp://panel.example/7', 'rtmp://panel.example/7'],
])('previews %s as %s', (address, played) => {
  expect(resolveDesktopEpgPreviewUrl(address, { proxyUrl: () => 'proxied' })).toBe(played);
});
