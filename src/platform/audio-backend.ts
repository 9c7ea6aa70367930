/** One player of the device. Times are milliseconds. */
export interface AudioBackend {
  /** Resolves once the device has been asked to play, not when the sound ends. */
  play(): Promise<void>;
  pause(): Promise<void>;
  stop(): Promise<void>;
  seek(position: number): Promise<void>;
  /** Loads what lies at the address, ready to play from `start`. Gives the duration when it is known. */
  setSource(address: string, start: number): Promise<number | null>;
  readonly position: number;
  /** Returns the function that ends the subscription. */
  subscribe(listener: AudioBackendListener): () => void;
  dispose(): Promise<void>;
}

type AudioBackendState = 'idle' | 'buffering' | 'playing' | 'paused' | 'completed';

export interface AudioBackendListener {
  position(position: number): void;
  duration(duration: number): void;
  state(state: AudioBackendState): void;
  error(error: AppAudioBackendException): void;
}

export class AppAudioBackendException extends Error {
  readonly kind: 'interrupted' | 'sourceLoad' | 'playback';

  constructor(kind: AppAudioBackendException['kind'], options?: ErrorOptions) {
    super(`AppAudioBackendException(${kind})`, options);
    this.name = 'AppAudioBackendException';
    this.kind = kind;
  }
}

export interface AudioDevice {
  createBackend(): AudioBackend;
  /** Tells the device that this is speech to listen to, not a sound effect. Before the first load. */
  configureSession(): Promise<void>;
}
