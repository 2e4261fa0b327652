import { test } from './testing/journey';
import { walkAtRandom } from './testing/randomWalk';

// To take a longer and different walk:
// QELVO_WALK_STEPS=5000 QELVO_WALK_SEED=2 npx vitest run e2e/walk.test.ts
const steps = Number(process.env.QELVO_WALK_STEPS ?? 480);
const seed = Number(process.env.QELVO_WALK_SEED ?? 1);
const timeout = steps * 1000;

test('keys and clicks at random raise no error, and Escape leads to the sidebar', { timeout }, async ({
  start,
}) => {
  await walkAtRandom(await start({ provider: 'panel' }), { seed, steps });
});
