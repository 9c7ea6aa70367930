import type { AudioBackend, AudioBackendListener, AudioDevice } from './audio-backend';

/** A device whose players do what a test tells them, and remember what they were asked. */
export class MemoryAudioDevice implements AudioDevice {
  readonly backends: MemoryAudioBackend[] = [];
  sessionFailure: Error | undefined;

  createBackend(): MemoryAudioBackend {
    const backend = new MemoryAudioBackend();
    this.backends.push(backend);
    return backend;
  }

  async configureSession(): Promise<void> {
    if (this.sessionFailure) throw this.sessionFailure;
  }

  get backend(): MemoryAudioBackend {
    const backend = this.backends.at(-1);
    if (!backend) throw new Error('No player yet');
    return backend;
  }
}

class MemoryAudioBackend implements AudioBackend {
  readonly calls: string[] = [];
  position = 0;
  duration = 10_000;
  disposed = false;
  /** Replace it to make a recording load slowly or fail. */
  load: (address: string) => Promise<void> = async () => undefined;
  readonly #listeners = new Set<AudioBackendListener>();

  async play(): Promise<void> {
    this.calls.push('play');
    this.tell((listener) => listener.state('playing'));
  }

  async pause(): Promise<void> {
    this.calls.push('pause');
  }

  async stop(): Promise<void> {
    this.calls.push('stop');
  }

  async seek(position: number): Promise<void> {
    this.calls.push(`seek ${position}`);
    this.position = position;
  }

  async setSource(address: string, start: number): Promise<number> {
    await this.load(address);
    this.calls.push(`load ${address}`);
    this.position = start;
    return this.duration;
  }

  subscribe(listener: AudioBackendListener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  async dispose(): Promise<void> {
    this.disposed = true;
  }

  tell(news: (listener: AudioBackendListener) => void): void {
    for (const listener of this.#listeners) news(listener);
  }

  /** The recording plays on to this moment. */
  reach(position: number): void {
    this.position = position;
    this.tell((listener) => listener.position(position));
  }

  finish(): void {
    this.reach(this.duration);
    this.tell((listener) => listener.state('completed'));
  }
}
