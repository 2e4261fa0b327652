/*
 * Works the Drive settings page by mouse: signs in through the lab's page, then makes a backup or
 * begins to restore one.
 */
import { answerSignInPage } from '@qelvo/lab';
import { expect } from 'vitest';
import type { App } from './app';
import { createMouse } from './hands';

export const listBackups = ({ page }: App) =>
  page.locator('.app-shell__drive-backup strong').allTextContents();

export async function signIn(app: App) {
  await app.goto('#/settings/drive');
  await createMouse(app).choose('Sign in with Google');
  // The newest opened address is last, and it may come only after the click.
  await expect.poll(() => app.listOpened().at(-1)).toContain('/sign-in/');
  await answerSignInPage(app.listOpened().at(-1) ?? '');
  await app.page.getByText('Signed in as runa.b@mail.example').waitFor();
}

export async function createBackup(app: App, name: string) {
  await app.goto('#/settings/drive');
  await createMouse(app).choose('Create Backup');
  await app.page.getByRole('dialog').getByRole('textbox').fill(name);
  // `choose` takes the last button with this name, now the dialog's.
  await createMouse(app).choose('Create Backup');
  await expect.poll(() => listBackups(app)).toContain(name);
}

export async function startRestore(app: App, name: string) {
  await app.goto('#/settings/drive');
  // `hasText` matches parts of texts too, so `name` must fit just one backup.
  await app.page.locator('.app-shell__drive-backup', { hasText: name }).click();
  await createMouse(app).choose('Restore Backup');
}
