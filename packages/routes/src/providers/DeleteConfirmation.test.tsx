// @vitest-environment happy-dom

import type { Provider } from '@qelvo/library';
import { fireEvent, render, t } from '@qelvo/shell/testing';
import { expect, it } from 'vitest';
import { DeleteConfirmation } from './DeleteConfirmation';

it('is not answered by the key that is still held from opening it', () => {
  const heard: string[] = [];
  render(
    <DeleteConfirmation
      provider={{ name: 'Northlight' } as Provider}
      t={t}
      onConfirm={() => heard.push('delete')}
      onClose={() => heard.push('close')}
    />,
  );
  const press = (key: string, repeat = false) =>
    fireEvent.keyDown(document.activeElement ?? document.body, { key, repeat });
  press('Enter', true);
  expect(heard).toEqual([]);
  press('Enter');
  press('ArrowRight');
  press('Enter');
  press('Backspace');
  expect(heard).toEqual(['delete', 'close', 'close']);
});
