import { afterAll, afterEach, beforeAll } from 'vitest';
import { App } from './app';

/** The one that `startApp` has started for the walks of this file. */
export let app: App;

export function startApp(books?: string): void {
  beforeAll(async () => void (app = await App.start(books)));
  afterEach(() => app.tidyUp());
  afterAll(() => app.stop());
}
