/*
 * Runs the phone hand-off against a fake service and a fake clock. The cases cover when the
 * service is asked, which fields reach the form and when a new QR code replaces the old one. The
 * count of created sessions stands for the count of codes shown. The last case checks the length
 * limit that the real service client puts on an address.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { startPhoneHandOff } from './handOff';
import { drawQrCode, qrCodeCapacity } from './qrCode';
import { createTypedInputService, type ProviderQrAnswer } from './typedInput';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The spaces around the address must be gone when the fields arrive.
 */
const sent = { name: 'Isles', url: ' https://isles.example/all.m3u ' };
const ready: ProviderQrAnswer = { status: 'ready', formType: 'url', fields: sent };

/** The service returns `answer` for the first QR code. All later codes still wait for a phone. */
function start(answer: ProviderQrAnswer, onFields = vi.fn(async () => true)) {
  let isBusy = false;
  let count = 0;
  const service = {
    createProviderQrSession: vi.fn(async () => {
      // Sessions are named "1", "2" and so on, which is how the status function tells the first
      // code from later ones.
      count += 1;
      return { sessionId: `${count}`, pairUrl: `https://phone.example/${count}` };
    }),
    getProviderQrStatus: vi.fn(async (id: string) =>
      id === '1' ? answer : { ...answer, status: 'pending' as const },
    ),
    consumeProviderQrSession: vi.fn(async () => answer),
  };
  const onUnusableFields = vi.fn();
  const onChange = vi.fn();
  const stop = startPhoneHandOff({
    formType: 'url',
    service,
    isBusy: () => isBusy,
    onChange,
    onFields,
    onUnusableFields,
    genericError: 'Not now.',
  });
  const setBusy = (next: boolean) => {
    isBusy = next;
  };
  return { ...service, onFields, onUnusableFields, onChange, stop, setBusy };
}
/**
 * The async variant also lets promises settle, so `pass(0)` is enough for work that waits for no
 * timer.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

it('sends the form once, however often the service says that it is ready', async () => {
  // `onFields` gets a promise that never settles, which keeps the form in the middle of being
  // sent. In 20 seconds the hand-off must not ask for the status again.
  const { onFields, getProviderQrStatus, stop } = start(
    ready,
    vi.fn(() => new Promise<boolean>(() => {})),
  );
  await pass(20_000);
  expect(onFields).toHaveBeenCalledExactlyOnceWith({ name: 'Isles', url: 'https://isles.example/all.m3u' });
  expect(getProviderQrStatus).toHaveBeenCalledOnce();
  stop();
});

it('asks nothing while the page is busy, and drops what comes when the person was faster', async () => {
  const phone = start(ready);
  phone.setBusy(true);
  await pass(7000);
  expect(phone.getProviderQrStatus).not.toHaveBeenCalled();
  phone.setBusy(false);
  // The page becomes busy while the fields are being fetched, after the status was already read.
  // The hand-off therefore has to look at `isBusy` again before it passes the fields on.
  phone.consumeProviderQrSession.mockImplementationOnce(async () => {
    phone.setBusy(true);
    return ready;
  });
  await pass(3000);
  expect(phone.onFields).not.toHaveBeenCalled();
  expect(phone.createProviderQrSession).toHaveBeenCalledTimes(2);
  phone.stop();
});

// The hand-off was started for form "url", so fields for "xtream" don't fit, and an address of
// spaces counts as missing.
it.each<[string, Partial<ProviderQrAnswer>]>([
  ['of another form', { formType: 'xtream' }],
  ['that miss one', { fields: { ...sent, url: ' ' } }],
])('refuses fields %s, and shows a new code at once', async (_, changes) => {
  const phone = start({ ...ready, ...changes });
  await pass(0);
  expect(phone.onUnusableFields).toHaveBeenCalled();
  expect(phone.onFields).not.toHaveBeenCalled();
  expect(phone.createProviderQrSession).toHaveBeenCalledTimes(2);
  phone.stop();
});

// An ended code stays for 1800 ms: after 1799 there is still one session, and one millisecond
// later there are two. This leaves the person time to read the status. After `stop`, a whole
// minute brings no third session.
it('shows a new code some time after one has ended, until it is stopped', async () => {
  const phone = start({ ...ready, status: 'expired' });
  await pass(1799);
  expect(phone.createProviderQrSession).toHaveBeenCalledOnce();
  expect(phone.onChange).toHaveBeenLastCalledWith(expect.objectContaining({ status: 'expired' }));
  await pass(1);
  expect(phone.createProviderQrSession).toHaveBeenCalledTimes(2);
  phone.stop();
  await pass(60_000);
  expect(phone.createProviderQrSession).toHaveBeenCalledTimes(2);
});

// An address of exactly the capacity still gives a code of 177 modules a side, the largest in the
// QR standard (17 + 4 × 40). One character more is refused when the session is created, before
// anything is drawn.
it('takes no address that is too long for a code', async () => {
  // Registered before `fetch` is replaced, so the real one comes back even if an expectation
  // fails.
  onTestFinished(() => void vi.unstubAllGlobals());
  const open = (length: number) => {
    vi.stubGlobal('fetch', async () => Response.json({ sessionId: '1', pairUrl: 'x'.repeat(length) }));
    return createTypedInputService('').createProviderQrSession('url', new AbortController().signal);
  };
  expect(drawQrCode((await open(qrCodeCapacity)).pairUrl).size).toBe(177);
  await expect(open(qrCodeCapacity + 1)).rejects.toThrow();
});
