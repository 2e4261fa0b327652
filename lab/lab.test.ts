/*
 * Checks the lab from outside, with real HTTP requests to a server that is started anew for each
 * test. Faults are set directly on the `lab` object and then met by the requests that follow, so
 * the order of setting and fetching matters. The tests share the one `lab` variable and therefore
 * can't run concurrently.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Fault, type Lab, startLab } from './index.ts';

let lab: Lab;
// A new lab has no faults set, so one that a test leaves unused can't reach the next test. No port
// is given, so any free one is taken.
beforeEach(async () => {
  lab = await startLab({ items: 5000 });
});
afterEach(() => lab.close());

/**
 * The lab counts an empty `action` as "login". `more` has to bring its own "&".
 */
const panelUrl = (action = '', more = '') =>
  `${lab.baseUrl}/player_api.php?username=${lab.panel.username}&password=${lab.panel.password}&action=${action}${more}`;

async function list(action: string, more = ''): Promise<Record<string, unknown>[]> {
  const response = await fetch(panelUrl(action, more));
  return response.json() as Promise<Record<string, unknown>[]>;
}

test.each([
  ['live', 'get_live_categories', 'get_live_streams'],
  ['movie', 'get_vod_categories', 'get_vod_streams'],
  ['serie', 'get_series_categories', 'get_series'],
] as const)('the categories of %s hold every item once', async (type, categoriesAction, itemsAction) => {
  const categories = await list(categoriesAction);
  const names = await Promise.all(
    categories.map(({ category_id }) => list(itemsAction, `&category_id=${category_id}`)),
  );
  expect(categories).toHaveLength(lab.categoryCounts[type]);
  // Order counts here as well: the categories' items, joined in the order of the categories, must
  // equal the list requested without a category. An item that is missing or held twice fails.
  expect(names.flat()).toEqual(await list(itemsAction));
  expect(names.flat()).toHaveLength(lab.counts[type]);
});

test('something is on air on every channel that has a guide, with no gap before the next', async () => {
  const now = Date.now() / 1000;
  const guides = await Promise.all(
    [1001, 1002, 1005, 1030, 1700, 2400].map(async (id) => {
      const response = await fetch(panelUrl('get_simple_data_table', `&stream_id=${id}`));
      const { epg_listings } = (await response.json()) as { epg_listings: Record<string, string>[] };
      return epg_listings.map((row) => [Number(row.start_timestamp), Number(row.stop_timestamp)] as const);
    }),
  );
  for (const guide of guides.filter(({ length }) => length > 0)) {
    // The end is exclusive, so at the moment of a change only the new programme counts.
    expect(guide.filter(([start, stop]) => start <= now && now < stop)).toHaveLength(1);
    // Compares each start with the stop before it: for 10-20 and 20-30, both lists are [20].
    expect(guide.slice(1).map(([start]) => start)).toEqual(guide.slice(0, -1).map(([, stop]) => stop));
  }
  // Channels without a guide were skipped above. This keeps the test from passing when hardly any
  // guide was checked.
  expect(guides.filter(({ length }) => length > 0).length).toBeGreaterThan(3);
});

test('a file cut on its way is completed by asking for the rest', async () => {
  const url = `${lab.baseUrl}/bytes/3000000`;
  const original = Buffer.from(await (await fetch(url)).arrayBuffer());
  // Set only after the original was fetched whole, and for one request, so that the later request
  // for the rest isn't cut.
  lab.faults.set({ kind: 'cut', value: 0.9, path: '/bytes/', times: 1 });

  const received: Uint8Array[] = [];
  const response = await fetch(url);
  // Collects the chunks one by one, because `arrayBuffer()` would reject and lose what had arrived
  // before the cut.
  await expect(async () => {
    for await (const chunk of response.body ?? []) received.push(chunk);
  }).rejects.toThrow();
  const first = Buffer.concat(received);
  expect(first.length).toBe(2_700_000);

  // Offsets start at 0, so the number of bytes received is also the offset of the first missing
  // one.
  const rest = await fetch(url, { headers: { range: `bytes=${first.length}-` } });
  expect([rest.status, rest.headers.get('content-range')]).toEqual([206, 'bytes 2700000-2999999/3000000']);
  expect(Buffer.concat([first, Buffer.from(await rest.arrayBuffer())]).equals(original)).toBe(true);
});

// The text is what the first login yields; the second must be normal. `fetch` follows the five
// redirects itself, so that row looks normal both times. The last fault is for another action, so
// no login uses it up.
test.each<[Fault, string]>([
  [{ kind: 'status', value: 403 }, '403'],
  [{ kind: 'refused' }, '200 auth 0'],
  [{ kind: 'gzip' }, '200 auth 1 gzip'],
  [{ kind: 'redirect', value: 5 }, '200 auth 1'],
  [{ kind: 'status', action: 'get_vod_streams' }, '200 auth 1'],
])('%o is met once, and only where it belongs', async (fault, first) => {
  const logIn = async () => {
    const response = await fetch(panelUrl());
    if (!response.ok) return String(response.status);
    const { user_info } = (await response.json()) as { user_info: { auth: number } };
    // `join` turns a missing encoding into an empty text, and `trim` removes the space left before
    // it.
    return [response.status, 'auth', user_info.auth, response.headers.get('content-encoding')]
      .join(' ')
      .trim();
  };
  lab.faults.set({ ...fault, times: 1 });
  expect([await logIn(), await logIn()]).toEqual([first, '200 auth 1']);
  expect(lab.faults.list()).toHaveLength(fault.action ? 1 : 0);
});

test('a viewer who has left counts for a while, and one who was refused does not', async () => {
  lab.faults.set({ kind: 'connections' });
  lab.faults.set({ kind: 'lingering', value: 0.5 });
  const watch = async () => {
    const { status, body } = await fetch(
      `${lab.baseUrl}/live/${lab.panel.username}/${lab.panel.password}/1001.ts`,
    );
    await body?.cancel();
    // Once no stream is open, a refusal can only come from the viewer who lingers.
    await vi.waitUntil(() => lab.streams.open === 0);
    return status;
  };
  expect([await watch(), await watch()]).toEqual([200, 403]);
  // Each try before the half second is over is refused. If refused viewers counted too, these
  // tries would keep the limit reached.
  await vi.waitUntil(async () => (await watch()) === 200);
});

test('a phone fills the form once', async () => {
  const call = async (operation: string, body: object) => {
    const response = await fetch(`${lab.baseUrl}/api/typed-input/${operation}`, {
      method: 'POST',
      body: JSON.stringify(body),
    });
    return (await response.json()) as { sessionId: string; pairUrl: string; status: string; fields?: object };
  };
  const { sessionId, pairUrl } = await call('create', { formType: 'url' });
  expect((await call('consume', { sessionId })).status).toBe('pending');

  const fields = { name: 'Harbour', url: lab.m3uUrl };
  await fetch(pairUrl, { method: 'POST', body: new URLSearchParams(fields) });
  expect(await call('consume', { sessionId })).toMatchObject({ status: 'ready', formType: 'url', fields });
  // The fields are handed out once, so consuming the same session again must not return them.
  expect(await call('consume', { sessionId })).not.toHaveProperty('fields');
});
