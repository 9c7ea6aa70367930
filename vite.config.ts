import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  plugins: [react()],
  envPrefix: 'FENNOSTRADA_',
  build: {
    outDir: 'dist/app',
    target: 'baseline-widely-available',
    // Fonts and pictures stay files of their own, so that a page loads only those it shows.
    assetsInlineLimit: 0,
  },
  test: {
    include: ['{src,backend,scripts}/**/*.test.{ts,tsx}'],
    // Some tests let hundreds of requests race; a busy machine needs a moment for them.
    testTimeout: 20_000,
  },
});
