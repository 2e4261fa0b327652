// @vitest-environment happy-dom
import { appLibraryDatabase, appStorageAdapter } from '@qelvo/library';
import { createAsset, createPlaylist } from '@qelvo/library/testing';
import {
  disableParentalControl,
  type SettingsRouteProps,
  setParentalControlPin,
  verifyParentalControlPin,
} from '@qelvo/shell';
import { clickButton, fireEvent, press, render, screen, settle, t } from '@qelvo/shell/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { SettingsRoute } from './SettingsRoute';

// The tests share the app's own storage and library, so a PIN or lock left by one test would bring
// up dialogs in the next. Clearing the protection flags as well lets each test start without
// locks.
beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await disableParentalControl({ clearProtectionFlags: true });
});

/**
 * The given props are spread last and so replace the defaults. A test that passes its own
 * `onDeleteAllFavorites` must check that one, because the returned mock is then not in use.
 */
async function draw(props: Partial<SettingsRouteProps> = {}) {
  const onDeleteAllFavorites = vi.fn();
  render(
    <SettingsRoute
      t={t}
      onNavigateProviders={vi.fn()}
      onDeleteAllFavorites={onDeleteAllFavorites}
      isDeletingFavorites={false}
      deleteFavoritesError={null}
      {...props}
    />,
  );
  await settle();
  return { onDeleteAllFavorites };
}

/**
 * Spreading a text gives its characters, so '1234' becomes four key presses, followed by OK.
 * Several PINs answer several dialogs in turn.
 */
async function enterPins(...pins: string[]) {
  for (const pin of pins) {
    // Waits, because the dialog opens only after asynchronous work.
    await screen.findByRole('dialog');
    await press(...pin);
    await clickButton('OK');
  }
}

it('asks nothing more after a wrong PIN, and keeps the old one', async () => {
  await setParentalControlPin('1234');
  await draw();
  fireEvent.click(screen.getByTitle('Change PIN'));
  // Only one PIN is entered. If the wrong one were accepted, another dialog would ask for the new
  // PIN.
  await enterPins('4321');
  await screen.findByText('Invalid PIN.');
  // `queryByRole` doesn't wait, so this proves something only after the error text has been found.
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(await verifyParentalControlPin('1234')).toBe(true);
});

it('says that a PIN could not be stored', async () => {
  await draw();
  vi.spyOn(console, 'warn').mockReturnValue();
  // Replaced after drawing, so that only writes from here on fail.
  vi.spyOn(appStorageAdapter, 'setItem').mockRejectedValue(new Error('Full.'));
  fireEvent.click(screen.getByRole('switch'));
  // Setting a PIN takes two entries, the second repeating the first. Both match here, so the
  // failure can come only from the storage.
  await enterPins('1234', '1234');
  await screen.findByRole('alert');
  expect(screen.getByRole('switch').getAttribute('aria-checked')).toBe('false');
});

it('removes with the PIN also the locks of what a restore has taken out of the library', async () => {
  await setParentalControlPin('1234');
  await appLibraryDatabase.assets.upsert(createAsset({ id: 'film', isProtected: true }));
  // Takes the film out of the library while its lock stays behind. Without this step the test
  // would cover only locks whose item still exists.
  await appLibraryDatabase.importSnapshot(null);
  await draw();
  fireEvent.click(screen.getByRole('switch'));
  await enterPins('1234');
  // The new name of the switch shows that the PIN is off. Reading the locks earlier could run
  // ahead of their removal.
  await screen.findByRole('switch', { name: 'Enable PIN' });
  expect(await appLibraryDatabase.listLocks()).toEqual([]);
});

it('deletes all favourites only with the PIN while one of their lists is locked', async () => {
  await setParentalControlPin('1234');
  // The list has to be both favourite and protected: that combination is what makes the deletion
  // ask for the PIN.
  await appLibraryDatabase.playlists.upsert(
    createPlaylist({ id: 'mine', isFavorite: true, isProtected: true }),
  );
  const { onDeleteAllFavorites } = await draw();
  fireEvent.click(screen.getByRole('button', { name: /Delete all favorites/ }));
  await screen.findByRole('dialog');
  // Checked while the dialog is still open, to show that the deletion waits for the answer.
  expect(onDeleteAllFavorites).not.toHaveBeenCalled();
  await enterPins('1234');
  // The PIN is checked asynchronously, so the call may come some time after OK is pressed.
  await vi.waitFor(() => expect(onDeleteAllFavorites).toHaveBeenCalledOnce());
});

it('shows how the clean-up of favourites goes, and starts no second one', async () => {
  const { onDeleteAllFavorites } = await draw({
    isDeletingFavorites: true,
    deleteFavoritesError: 'No luck.',
  });
  // No PIN is set in this test, so no dialog can be what holds the callback back.
  fireEvent.click(screen.getByRole('button', { name: /Delete all favorites/ }));
  expect(onDeleteAllFavorites).not.toHaveBeenCalled();
  expect(screen.getByRole('status').textContent).toBe('Deleting favorites and playlist media...');
  expect(screen.getByRole('alert').textContent).toBe('No luck.');
});
