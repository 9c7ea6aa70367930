import { FormatError, StateError } from '../base/errors';
import { anything, eachPart, isJsonObject, object, oneOf, orFail, positiveInteger, text } from '../base/json';
import { SingleFlight } from '../base/single-flight';
import { ApiRequestError, type Api } from '../foundation/api';
import { isLoopbackHost, tryParseUri } from '../foundation/urls';
import { isAssetRef } from './media-reference';
import { isEditionRefused, type OpenEditions } from './open-editions';

/** How long before its end a signature counts as over: its caller must still have time to use it. */
const margin = 30_000;
/** The service signs no more at once. */
export const mediaBatchLimit = 32;

/** The book has a new edition: what was loaded of the old one can no longer be completed. */
class MediaRevisionChangedException extends Error {
  constructor() {
    super('绘本内容版本已更新，请重新加载');
    this.name = 'MediaRevisionChangedException';
  }
}

/** Which edition of a book the media belong to. */
export interface MediaContext {
  readonly bookKey: string;
  readonly revisionId: number;
  readonly signPath: string;
}

interface MediaSignerOptions {
  readonly api: Api;
  readonly production: boolean;
  readonly mediaOrigin: string;
  /** Makes an address of a development service reachable from this device. */
  readonly reachable: (address: string) => string;
  /** The time by which the service ends its signatures. */
  readonly now?: () => number;
  readonly editions: OpenEditions;
}

interface MediaSignature {
  readonly url: string;
  readonly expiresAt: number;
}

const signedAssets = eachPart(
  '媒体签发响应资源集合不完整',
  '媒体签发响应资源格式无效',
  orFail(
    object({ assetRef: text, mediaType: oneOf('IMAGE', 'AUDIO', 'TIMELINE'), size: positiveInteger, url: text }),
    '媒体签发响应资源不可信',
  ),
);

/** Turns the names of pictures and recordings into addresses that work for a while, and keeps them that long. */
export class MediaSigner {
  readonly #options: MediaSignerOptions;
  readonly #now: () => number;
  readonly #signatures = new Map<string, MediaSignature>();
  readonly #flights = new Map<string, SingleFlight<void>>();

  constructor(options: MediaSignerOptions) {
    this.#options = options;
    this.#now = options.now ?? Date.now;
  }

  /** An address for every reference. `force` asks for new ones although the old ones should still work. */
  async signMedia(assetRefs: readonly string[], context: MediaContext, force = false): Promise<ReadonlyMap<string, string>> {
    const bookKey = context.bookKey.trim();
    if (!bookKey || context.revisionId <= 0) throw new FormatError('媒体上下文缺少有效绘本或 revision');
    if (context.signPath !== mediaSignPathOf(bookKey)) throw new FormatError('媒体签发路径与当前绘本不一致');
    const refs = assetRefs.map((ref) => ref.trim());
    if (!refs.every(isAssetRef) || new Set(refs).size !== refs.length) throw new FormatError('媒体 assetRef 非法或重复');
    if (refs.length === 0 || refs.length > mediaBatchLimit) throw new FormatError('媒体签发批次为空或超过上限');
    const wanted = force ? refs : refs.filter((ref) => !this.#signature(ref, context));
    if (wanted.length > 0) await this.#join(wanted, context);
    return new Map(
      refs.map((ref) => {
        const signature = this.#signature(ref, context);
        if (!signature) throw new FormatError('媒体短签名缓存已失效');
        return [ref, signature.url];
      }),
    );
  }

  /** Milliseconds until the first of these should be signed again; null when there is nothing to sign. */
  timeUntilMediaRenewal(assetRefs: readonly string[], context: MediaContext): number | null {
    if (context.revisionId < 1 || assetRefs.length === 0) return null;
    const ends = assetRefs.map((ref) => this.#signatures.get(keyOf(ref, context))?.expiresAt ?? 0);
    return Math.max(0, Math.min(...ends) - margin - this.#now());
  }

  #signature(ref: string, context: MediaContext): MediaSignature | undefined {
    const signature = this.#signatures.get(keyOf(ref, context));
    return signature && signature.expiresAt > this.#now() + margin ? signature : undefined;
  }

  /** The same request is sent once, however many screens ask for it. */
  async #join(refs: readonly string[], context: MediaContext): Promise<void> {
    const key = keyOf(refs.toSorted().join('\0'), context);
    const flight = this.#flights.get(key) ?? new SingleFlight<void>();
    this.#flights.set(key, flight);
    try {
      await flight.join(() => this.#requestMediaSignatures(refs, context));
    } finally {
      if (!flight.running) this.#flights.delete(key);
    }
  }

  async #requestMediaSignatures(refs: readonly string[], context: MediaContext): Promise<void> {
    const answer = await this.#postMediaSignRequest(refs, context);
    if (!isJsonObject(answer) || answer.revisionId !== context.revisionId || !/^FNW[123]$/.test(String(answer.schemeVersion))) {
      throw new FormatError('媒体签发响应版本不匹配');
    }
    const expiresAt = Date.parse(String(answer.expiresAt));
    if (!(expiresAt > this.#now() + margin)) throw new FormatError('媒体签发响应已过期或有效期过短');
    const assets = signedAssets(answer.assets);
    if (assets.length !== refs.length) throw new FormatError('媒体签发响应资源集合不完整');
    const missing = new Set(refs);
    const signed = assets.map(({ assetRef, url }) => {
      if (!missing.delete(assetRef) || !this.#isTrustedMediaUrl(url)) throw new FormatError('媒体签发响应资源不可信');
      return [assetRef, this.#options.reachable(url)] as const;
    });
    for (const [ref, url] of signed) this.#signatures.set(keyOf(ref, context), { url, expiresAt });
  }

  async #postMediaSignRequest(assetRefs: readonly string[], context: MediaContext): Promise<unknown> {
    const { bookKey, revisionId, signPath } = context;
    try {
      return await this.#options.api.post(signPath, { assetRefs }, anything, {
        headers: { 'If-Match': `"fennostrada-revision-${revisionId}"` },
        unasked: true,
      });
    } catch (error) {
      // Passed on as it is, it would say that there is no such book.
      if (error instanceof ApiRequestError && error.status === 404) throw new StateError('媒体签发资源不存在', { cause: error });
      if (!isEditionRefused(error)) throw error;
      this.#options.editions.follow(bookKey);
      throw new MediaRevisionChangedException();
    }
  }

  #isTrustedMediaUrl(address: string): boolean {
    const url = tryParseUri(address);
    if (!url?.hostname || url.username || url.password || address.includes('#')) return false;
    if (this.#options.production) return url.protocol === 'https:' && url.origin === this.#options.mediaOrigin;
    return url.protocol === 'https:' || (url.protocol === 'http:' && isLoopbackHost(url.hostname));
  }
}

export function mediaSignPathOf(bookKey: string): string {
  return `/api/v1/fennostradas/${bookKey}/media/sign`;
}

function keyOf(ref: string, { signPath, revisionId }: MediaContext): string {
  return `${signPath}\0${revisionId}\0${ref}`;
}
