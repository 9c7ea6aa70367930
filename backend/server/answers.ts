import type { Context } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** One message for people, in the languages that the service speaks. */
export interface Message {
  readonly zh: string;
  readonly en: string;
}

export interface FieldFault {
  readonly field: string;
  readonly message: Message;
}

/** Ends a request with an answer that names the reason. */
export class Refusal extends Error {
  readonly status: ContentfulStatusCode;
  readonly errorCode: string;
  readonly reason: Message;
  readonly faults: readonly FieldFault[];
  readonly data: unknown;

  constructor(
    status: ContentfulStatusCode,
    errorCode: string,
    reason: Message,
    { faults = [], data = null }: { faults?: readonly FieldFault[]; data?: unknown } = {},
  ) {
    super(`${errorCode}: ${reason.en}`);
    this.status = status;
    this.errorCode = errorCode;
    this.reason = reason;
    this.faults = faults;
    this.data = data;
  }
}

export const notFound = (): Refusal =>
  new Refusal(404, 'RESOURCE_NOT_FOUND', { zh: '内容不存在', en: 'This content doesn’t exist' });

export const revisionChanged = (): Refusal =>
  new Refusal(409, 'PUBLICATION_REVISION_CHANGED', {
    zh: '绘本版本已更新，请重新打开',
    en: 'This book has a new revision. Please open it again',
  });

/** The interface language of the app, as far as the service speaks it. */
export function languageOf(c: Context): keyof Message {
  return /^\s*(zh|$)/i.test(c.req.header('accept-language') ?? '') ? 'zh' : 'en';
}

export function answer(c: Context, data: unknown): Response {
  return c.json({ code: 200, message: 'OK', timestamp: Date.now(), data });
}

export function refuse(c: Context, { status, errorCode, reason, faults, data }: Refusal): Response {
  const language = languageOf(c);
  const errors = faults.map(({ field, message }) => ({ field, message: message[language] }));
  return c.json({ code: status, errorCode, message: reason[language], errors, timestamp: Date.now(), data }, status);
}
