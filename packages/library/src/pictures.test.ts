/*
 * Checks which addresses `resolvePictureUrl` accepts. Each row first stubs `location` with a local
 * page, because relative and `file:` addresses are judged by that page's folder.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { resolvePictureUrl } from './pictures';

afterEach(() => vi.unstubAllGlobals());

const openPage = () => vi.stubGlobal('location', { href: 'file:///C:/Qelvo/renderer/index.html#/live' });

test.each([
  'http://panel.example/logo 1.png',
  'HTTPS://panel.example/a.png?size=2',
  'data:image/png;base64,AAAA',
  'file:///C:/Qelvo/renderer/assets/film.svg',
  './assets/film.svg',
])('%s may become a picture', (address) => {
  openPage();
  // The spaces around the input show that the address comes back trimmed but otherwise unchanged,
  // not resolved to a full URL.
  expect(resolvePictureUrl(` ${address} `)).toBe(address);
});

// The row with a tab belongs here because URL parsing drops tabs, which turns it into
// `//host/share/x.png`.
test.each([
  'file:///C:/Users/me/photo.png',
  '//host/share/x.png',
  '\\\\host\\share\\x.png',
  '/\t/host/share/x.png',
  'file://host/C:/Qelvo/renderer/x.png',
  'file:///C:/Qelvo/renderer/../../photo.png',
  '..%2F..%2Fphoto.png',
  '/images/logo.png',
  'C:\\photo.png',
  'data:text/html,<p>',
  'javascript:alert(1)',
  ' ',
])('%s may not', (address) => {
  openPage();
  expect(resolvePictureUrl(address)).toBeNull();
});
