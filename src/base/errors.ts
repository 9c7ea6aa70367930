/**
 * The error kinds of the whole app. Each has a fixed `name`, because the names of classes don't survive
 * the build and log lines carry nothing but the kind.
 */
class NamedError extends Error {
  constructor(name: string, message: string, options?: ErrorOptions) {
    super(message, options);
    this.name = name;
  }
}

/** Something is used in a state in which it can't be, or an invariant is broken. */
export class StateError extends NamedError {
  constructor(message: string, options?: ErrorOptions) {
    super('StateError', message, options);
  }
}

/** Data from outside doesn't have the shape that was agreed. */
export class FormatError extends NamedError {
  constructor(message: string, options?: ErrorOptions) {
    super('FormatError', message, options);
  }
}

/** A caller gave a value that the function can't take. */
export class ArgumentError extends NamedError {
  readonly argument: string;
  readonly value: unknown;

  constructor(argument: string, message: string, value?: unknown) {
    super('ArgumentError', `${argument}: ${message}`);
    this.argument = argument;
    this.value = value;
  }
}

/** The device keeps nothing: it has no room left, or doesn't allow it. */
export class StorageError extends NamedError {
  constructor(message: string, options?: ErrorOptions) {
    super('StorageError', message, options);
  }
}

/**
 * This copy of the app can't work because of where it came from or how it was built, and only another copy helps; or the
 * `host` hasn't told yet where it came from.
 */
export class InstallationError extends NamedError {
  readonly fault: 'source' | 'build' | 'host';

  constructor(fault: 'source' | 'build' | 'host', message: string) {
    super('InstallationError', message);
    this.fault = fault;
  }
}

/** The kind of an error for log lines: never its message, which may hold personal data. */
export function errorKind(error: unknown): string {
  if (error instanceof Error) return error.name;
  return error === null ? 'null' : typeof error;
}
