import { expect, it, vi } from 'vitest';
import { parseAllowedDesktopExternalUrl } from './externalUrl';

vi.mock('electron', () => import('./testing/electron'));

it.each([
  ['https://example.com/a', true],
  ['mailto:help@example.com?subject=Hello', true],
  ['mailto:help@example.com?subject=a%0D%0ABcc:x@example.com', false],
  ['mailto:', false],
  ['file:///etc/passwd', false],
  ['javascript:alert(1)', false],
])('%s may be opened: %s', (url, isAllowed) => {
  expect(parseAllowedDesktopExternalUrl(url) !== null).toBe(isAllowed);
});
