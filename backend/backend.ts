import type { Accounts } from './account/accounts';
import type { PlayedProviders } from './account/played-providers';
import type { SmsCodes } from './account/sms-codes';
import type { Editions } from './library/editions';
import type { Library } from './library/library';
import type { MediaSigner } from './library/media-signer';
import type { Exercises } from './practice/exercises';
import type { Sessions } from './server/sessions';
import type { Store } from './server/store';
import type { Dictionary } from './words/dictionary';

/** What the areas of the service share. */
export interface Backend {
  readonly dataFolder: string;
  readonly store: Store;
  readonly sessions: Sessions;
  readonly accounts: Accounts;
  readonly smsCodes: SmsCodes;
  readonly sendSms: (phone: string, message: string) => void;
  readonly providers: PlayedProviders;
  readonly library: Library;
  readonly editions: Editions;
  readonly exercises: Exercises;
  readonly mediaSigner: MediaSigner;
  readonly dictionary: Dictionary;
}
