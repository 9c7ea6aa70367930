import { styleText } from 'node:util';
import { defineConfig } from 'vitest/config';
import type { Reporter } from 'vitest/node';
import { patience } from './patience.ts';

/** A walk that passes at its second try has found something, too: says what went wrong at the first. */
const firstTries: Reporter = {
  onTestCaseResult(walk) {
    if (!walk.diagnostic()?.flaky) return;
    const reasons = (walk.result().errors ?? []).map(({ stack, message }) => stack ?? message);
    console.log(`\n${styleText('yellow', `Passed only at the second try: ${walk.fullName}`)}\n${reasons.join('\n')}\n`);
  },
};

export default defineConfig({
  test: {
    include: ['e2e/**/*.walk.ts'],
    reporters: ['default', firstTries],
    // Long enough for many slow steps: each has an end of its own, and says what it has waited for.
    testTimeout: 10 * patience,
    hookTimeout: 60_000,
    expect: { poll: { timeout: patience } },
    // Each walk has its own service and its own browser; more than a few at once only slow one another down.
    maxWorkers: 4,
    // On a busy machine a browser misses a moment now and then. A fault fails twice.
    retry: 1,
  },
});
