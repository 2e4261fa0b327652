// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';
import { readTvAppConfig, resolveApiBase } from './appConfig';

afterEach(() => vi.unstubAllGlobals());

it('knows its version and no web service without settings', () => {
  expect(readTvAppConfig()).toEqual({ apiBaseUrl: '', appVersion: '0.1.0' });
});

it('sends requests to the page itself only while developing in a plain page', () => {
  const own = window.location.origin;
  expect(resolveApiBase('https://service.example//')).toBe('');
  expect(resolveApiBase(`${own}/`)).toBe(own);
  expect(resolveApiBase('relative/')).toBe('relative');
  vi.stubGlobal('qelvoDesktop', {});
  expect(resolveApiBase('https://service.example//')).toBe('https://service.example');
});
