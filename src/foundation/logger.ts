import { errorKind } from '../base/errors';

/**
 * Tagged lines for the console of a developer. They never leave the device; what the service
 * may hear of a failure goes through `ClientLogTransport`.
 */
const ranks = { debug: 10, info: 20, warn: 30, error: 40, off: 100 } as const;

/** `off` is a threshold only: it lets nothing through. */
type LogLevel = keyof typeof ranks;

type LineLevel = Exclude<LogLevel, 'off'>;

// The only value that a module keeps for the whole app. Log lines come from everywhere, also from code that runs before
// the services, so handing a logger through every constructor would only be noise.
let consoleThreshold: LogLevel = 'off';

/** The entry point calls this once, before anything else. Until then the console stays silent. */
export function configureLogger(threshold: LogLevel = 'error'): void {
  consoleThreshold = threshold;
}

function writeLogLine(level: LineLevel, tag: string, message: string, error?: unknown, stackTrace?: string): void {
  if (!reaches(level, consoleThreshold)) return;
  console[level](`[${tag}] [${level.toUpperCase()}] ${message}`);
  if (error !== undefined) console[level](error instanceof Error ? String(error) : error);
  if (stackTrace !== undefined) console[level](stackTrace);
}

export function logDebug(tag: string, message: string): void {
  writeLogLine('debug', tag, message);
}

export function logInfo(tag: string, message: string): void {
  writeLogLine('info', tag, message);
}

/** Pass the error itself only when its message can't hold personal data. */
export function logWarn(tag: string, message: string, error?: unknown, stackTrace?: string): void {
  writeLogLine('warn', tag, message, error, stackTrace);
}

/** Pass the error itself only when its message can't hold personal data. */
export function logError(tag: string, message: string, error?: unknown, stackTrace?: string): void {
  writeLogLine('error', tag, message, error, stackTrace);
}

/** Why a family was signed out: support can ask for it, so it is written at every log level. */
export function logNetworkDiagnostic(message: string): void {
  console.warn(`[app_network] ${message}`);
}

/** Where the error arose, without its message, which some browsers put in front of the trace. */
export function stackTraceOf(error: unknown): string | undefined {
  return error instanceof Error ? error.stack?.replace(/^[^]*?(?=^\s+at )/m, '') : undefined;
}

export function reaches(level: LogLevel, threshold: LogLevel): boolean {
  return threshold !== 'off' && ranks[level] >= ranks[threshold];
}

const levelNames: readonly (readonly [LogLevel, readonly string[]])[] = [
  ['debug', ['debug', 'd', 'trace', 'verbose']],
  ['info', ['info', 'i']],
  ['warn', ['warn', 'warning', 'w']],
  ['error', ['error', 'err', 'e']],
  ['off', ['off', 'none', 'silent', 'disable', 'disabled']],
];

export function parseLogLevel(text: string): LogLevel | null {
  const name = text.trim().toLowerCase();
  return levelNames.find(([, names]) => names.includes(name))?.[0] ?? null;
}

/** Tells where an error escaped and of which kind it was: never its message, which may hold personal data. */
export function uncaughtErrorMessage(error: unknown, source: string): string {
  const place = source.trim().replace(/[^a-zA-Z0-9_.-]/g, '_') || 'unknown';
  return `client_error source=${place} type=${errorKind(error)}`;
}
