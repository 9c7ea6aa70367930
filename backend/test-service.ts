import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { playedApp } from './played-app';

/** The whole service with the small book of the tests. */
export function testService({
  dataFolder = mkdtempSync(join(tmpdir(), 'service-')),
  booksFolder = 'backend/fixtures/books',
} = {}) {
  onTestFinished(() => rmSync(dataFolder, { recursive: true, force: true }));
  return { dataFolder, ...playedApp({ dataFolder, booksFolder, faultsAllowed: true }) };
}
