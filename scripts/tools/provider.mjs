const formTimeoutMs = 10_000;
const importTimeoutMs = 120_000;

/** Adds a panel account as a person would: through the form of the Providers page. */
export async function importProvider({ page, goto }, { url, username, password }) {
  await goto('#/providers');
  const card = page.getByRole('button', { name: 'Add with Xtream Codes' }).first();
  await card.click({ timeout: formTimeoutMs });
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Provider Name').fill('Northlight');
  await dialog.getByLabel('Username').fill(username);
  await dialog.getByLabel('Password').fill(password);
  await dialog.getByLabel('Server URL').fill(url);
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByText('Import complete.').waitFor({ timeout: importTimeoutMs });
  // A fresh start has the new counts and no messages.
  await page.reload();
}
