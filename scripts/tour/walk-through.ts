import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { App } from '../../e2e/app';
import { groups, type Group } from './states';
import { Visitor } from './visitor';

interface Version {
  /** A checkout of the app, built. */
  readonly folder: string;
  readonly data: string;
  readonly pictures: string;
  /** Only groups whose names begin so. */
  readonly only: string;
}

/** Each group is a device and a family of its own; they go side by side. A step that fails is told, and leaves the rest alone. */
export async function walkThrough({ folder, data, pictures, only }: Version): Promise<void> {
  const app = await App.start('backend/books', [], { folder, data });
  const chosen = Object.entries(groups).filter(([name]) => name.startsWith(only));
  try {
    // One after the other, so that each family has the same number and name every time.
    const devices: Page[] = [];
    for (const [, { look, phone }] of chosen) {
      const options = { hasTouch: true, ...look };
      devices.push(await (phone ? app.openSignedIn('/', options, phone) : app.open('/', options)));
    }
    await Promise.all(chosen.map(([name, group], at) => walkGroup(name, group, devices[at] as Page)));
  } finally {
    await app.tidyUp();
    await app.stop();
  }

  async function walkGroup(group: string, { states }: Group, page: Page): Promise<void> {
    const visitor = new Visitor(app, page, (name) => join(pictures, `${group}-${name}`));
    for (const [name, step] of Object.entries(states)) {
      try {
        await step(visitor);
        await visitor.see(name);
      } catch (error) {
        console.log(`${group}-${name} could not be reached: ${String(error).split('\n')[0]}`);
      }
    }
  }
}
