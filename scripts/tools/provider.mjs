const importTimeoutMs = 120_000;

/** Fills in a form of the Providers page as a person would, and waits for the end of the import. */
async function addProvider({ page, goto }, cardTitle, fields) {
  await goto('#/providers');
  await page.getByRole('button', { name: cardTitle }).first().click();
  const dialog = page.getByRole('dialog');
  for (const [label, value] of Object.entries(fields)) await dialog.getByLabel(label).fill(value);
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByText('Import complete.').waitFor({ timeout: importTimeoutMs });
  // A fresh start has the new counts and no messages.
  await page.reload();
}

/** Adds a panel account. */
export const importProvider = (app, { url, username, password, name = 'Northlight' }) =>
  addProvider(app, 'Add with Xtream Codes', {
    'Provider Name': name,
    Username: username,
    Password: password,
    'Server URL': url,
  });

/** Adds an M3U playlist by its address. */
export const importPlaylist = (app, { url, name = 'Isles Community List' }) =>
  addProvider(app, 'Add Provider from URL', { 'Provider Name': name, 'Provider URL (m3u/m3u8)': url });
