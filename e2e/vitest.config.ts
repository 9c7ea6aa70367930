import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['e2e/**/*.walk.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // Each walk has its own service and its own browser; more than a few at once only slow one another down.
    maxWorkers: 4,
    // On a busy machine a browser misses a moment now and then. A fault fails twice.
    retry: 1,
  },
});
