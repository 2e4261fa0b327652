const importTimeoutMs = 300_000;

/** Fills in a form of the Providers page as a person would, and sends it. */
async function sendForm({ page, goto }, cardTitle, fields) {
  await goto('#/providers');
  await page.getByRole('button', { name: cardTitle }).first().click();
  const dialog = page.getByRole('dialog');
  for (const [label, value] of Object.entries(fields)) await dialog.getByLabel(label).fill(value);
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
}

async function waitForImport({ page }) {
  await page.getByText('Import complete.').waitFor({ timeout: importTimeoutMs });
  // After a reload, the page no longer shows the messages of the import.
  await page.reload();
}

/** Adds an Xtream account, but doesn't wait for the end of its import. */
export const startProviderImport = (app, { url, username, password, name = 'Northlight' }) =>
  sendForm(app, 'Add with Xtream Codes', {
    'Provider Name': name,
    Username: username,
    Password: password,
    'Server URL': url,
  });

/** Adds an Xtream account and waits for the end of its import. */
export async function importProvider(app, account) {
  await startProviderImport(app, account);
  await waitForImport(app);
}

/** Adds an M3U list by its URL. */
export async function importPlaylist(app, { url, name = 'Isles Community List' }) {
  await sendForm(app, 'Add Provider from URL', { 'Provider Name': name, 'Provider URL (m3u/m3u8)': url });
  await waitForImport(app);
}
