/*
 * Checks that `send` reports a broken connection with the same message, whether the request itself
 * fails or the body breaks off later.
 */
import { expect, it } from 'vitest';
import { send } from './send';

const failure = new TypeError('Failed to fetch');
/**
 * The stream fails at the first read, so the response itself arrives and only reading its text
 * throws.
 */
const cutBody = () => new ReadableStream({ pull: (controller) => controller.error(failure) });

it.each([
  ['before the answer', () => Promise.reject(failure)],
  ['in its body', async () => new Response(cutBody())],
])('tells in plain words of a connection that fails %s', async (_, fetchImpl) => {
  await expect(send('https://drive.example', {}, fetchImpl)).rejects.toThrow(
    'The network connection was interrupted.',
  );
});
