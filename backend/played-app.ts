/*
 * Runs a service in the same process and hands it Request objects directly. Messages that the
 * service sends to phones are caught in memory, and signing in takes its code from there, so it
 * makes the same two requests as an app would. Answers come back unzipped and, where they are
 * JSON, parsed.
 */
import { gunzipSync } from 'node:zlib';
import { createService, type ServiceOptions } from './service';

interface Answer {
  readonly status: number;
  readonly headers: Headers;
  // oxlint-disable-next-line typescript/no-explicit-any -- the caller knows what to expect of each answer
  readonly body: any;
}

interface Asked {
  readonly method?: string;
  readonly body?: unknown;
  readonly token?: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly sender?: string;
}

export type PlayedApp = ReturnType<typeof playedApp>;

/**
 * Request writes the content type of a form, with its boundary, by itself, so a form must not
 * become JSON. A stream can only be sent with `duplex: 'half'`.
 */
const isSentAsIs = (body: unknown): body is FormData | ReadableStream =>
  body instanceof FormData || body instanceof ReadableStream;

/** A service asked as an app would, without a network between them. */
export function playedApp(options: ServiceOptions) {
  const codes = new Map<string, string>();
  /** What was sent to phones only to be read. */
  const notices: string[] = [];
  const deliverSms = (phone: string, message: string): void => {
    // Only digits count as a code, and a later code replaces the one before it for the same phone.
    // "123456" goes to the codes, "Your code: 123456" to the notices.
    if (/^\d+$/.test(message)) codes.set(phone, message);
    else notices.push(`${phone}: ${message}`);
  };
  const service = createService({ ...options, deliverSms });

  const ask = async (
    path: string,
    { body, method = body === undefined ? 'GET' : 'POST', token, headers, sender }: Asked = {},
  ): Promise<Answer> => {
    const response = await service.fetch(
      new Request(new URL(path, 'http://localhost:8096'), {
        method,
        headers: { ...headers, ...(token === undefined ? {} : { Authorization: `Bearer ${token}` }) },
        ...(body === undefined ? {} : { body: isSentAsIs(body) ? body : JSON.stringify(body), duplex: 'half' }),
      }),
      { sender },
    );
    const bytes = Buffer.from(await response.arrayBuffer());
    const length = response.headers.get('content-length');
    // The header counts the bytes as sent, so it is compared before anything is unzipped. Without
    // a network nothing else here would notice a wrong length.
    if (length !== null && Number(length) !== bytes.length)
      throw new Error('A network would cut this answer: its length is wrong');
    const text = (response.headers.get('content-encoding') === 'gzip' ? gunzipSync(bytes) : bytes).toString();
    const isJson = response.headers.get('content-type')?.startsWith('application/json');
    return { status: response.status, headers: response.headers, body: isJson ? JSON.parse(text) : text };
  };

  const signIn = async (
    phone = '13800138000',
    headers: Readonly<Record<string, string>> = {},
  ): Promise<{ token: string; refreshToken: string; user: { id: number } }> => {
    // This has to come first: it makes the service deliver the code that the next line looks up.
    await ask('/api/auth/sms/send', { body: { phone } });
    return (await ask('/api/auth/sms/login', { body: { phone, code: codes.get(phone) }, headers })).body.data;
  };

  return { codes, notices, ask, signIn, close: () => service.close() };
}
