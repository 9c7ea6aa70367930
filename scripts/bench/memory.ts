import { execFileSync } from 'node:child_process';
import type { Device } from './device';

/** Megabytes that are still held when everything that can be thrown away has been. */
export interface Memory {
  readonly script: number;
  /** The page's whole process, pictures included; not known on every system. */
  readonly process: number;
}

export async function memoryOf({ page, session }: Device): Promise<Memory> {
  await session.send('HeapProfiler.collectGarbage');
  await session.send('Performance.enable');
  const { metrics } = await session.send('Performance.getMetrics');
  const script = metrics.find(({ name }) => name === 'JSHeapUsedSize')?.value ?? Number.NaN;
  const browser = await page.context().browser()?.newBrowserCDPSession();
  const processes = (await browser?.send('SystemInfo.getProcessInfo'))?.processInfo ?? [];
  // A spare process stands by for the next page: it is smaller.
  const sizes = processes.flatMap(({ type, id }) => (type === 'renderer' ? [residentSize(id)] : []));
  return { script: script / 1e6, process: Math.max(...sizes) / 1e6 };
}

function residentSize(pid: number): number {
  try {
    return Number(execFileSync('ps', ['-o', 'rss=', '-p', String(pid)], { encoding: 'utf8' })) * 1024;
  } catch {
    return Number.NaN;
  }
}
