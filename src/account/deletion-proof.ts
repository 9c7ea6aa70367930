import { FennostradaAccountOperationError } from './account-errors';
import { providerCode, type AccountIdentity, type AccountOverview } from './account-records';

/** The way to sign in by which the guardian proves once more that the account is theirs, before it is deleted. */
export type DeletionProof = 'SMS' | 'WECHAT' | 'HUAWEI' | 'APPLE';

interface Device {
  readonly wechat: boolean;
  readonly huawei: boolean;
  readonly apple: boolean;
  readonly web: boolean;
}

/** Fails with the reason where the account can't be deleted on this device. */
export function deletionProof(
  { primaryProvider, currentLoginProvider }: Pick<AccountOverview, 'primaryProvider' | 'currentLoginProvider'>,
  identities: readonly Pick<AccountIdentity, 'provider'>[],
  device: Device,
): DeletionProof {
  const provider = providerCode(primaryProvider ?? currentLoginProvider);
  const apple = identities.length === 0 ? provider === 'APPLE' : identities.some((way) => providerCode(way.provider) === 'APPLE');
  // Only an Apple device can also revoke the app's access to the Apple account.
  if (apple) {
    if (!device.apple) throw new FennostradaAccountOperationError('appleDeleteNeedsIos');
    return 'APPLE';
  }
  switch (provider) {
    case '':
      throw new FennostradaAccountOperationError('providerUnknown');
    case 'SMS':
      return 'SMS';
    case 'WECHAT':
      if (!device.wechat)
        throw new FennostradaAccountOperationError(device.web ? 'weChatDeleteNeedsMobile' : 'reauthUnsupported');
      return 'WECHAT';
    case 'HUAWEI':
      if (!device.huawei) throw new FennostradaAccountOperationError('huaweiDeleteNeedsHarmony');
      return 'HUAWEI';
    default:
      throw new FennostradaAccountOperationError('reauthUnsupported');
  }
}
