// @vitest-environment happy-dom
import { render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { ErrorBoundary } from './ErrorBoundary';

function BrokenCard(): never {
  throw new Error('No picture at http://panel.example/anna/secret/1.png');
}

it('logs the component that could not be drawn and the place in its script, but no password', () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  const script = new URL('.', import.meta.url).href;
  vi.spyOn(document, 'baseURI', 'get').mockReturnValue(script);
  render(
    <ErrorBoundary area="test">
      <BrokenCard />
    </ErrorBoundary>,
    { onCaughtError: () => {} },
  );
  expect(log).toHaveBeenCalledOnce();
  const details = log.mock.lastCall?.[1];
  expect(details.components).toMatch(/^\s*at BrokenCard/);
  expect(details.stack).toMatch(/at BrokenCard \(.*ErrorBoundary\.test\.tsx:\d+:\d+\)/);
  expect(JSON.stringify(details)).not.toContain('secret');
});
