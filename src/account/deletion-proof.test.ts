import { expect, test } from 'vitest';
import { deletionProof } from './deletion-proof';

const android = { wechat: true, huawei: false, apple: false, web: false };
const harmony = { wechat: false, huawei: true, apple: false, web: false };
const browser = { wechat: false, huawei: false, apple: false, web: true };

test.each([
  ['wechat', null, ['SMS', 'WECHAT'], android, 'WECHAT'],
  [null, ' sms ', ['SMS'], browser, 'SMS'],
  ['HUAWEI', null, ['HUAWEI'], harmony, 'HUAWEI'],
  ['HUAWEI', null, ['HUAWEI'], android, 'huaweiDeleteNeedsHarmony'],
  ['WECHAT', null, ['WECHAT'], browser, 'weChatDeleteNeedsMobile'],
  ['WECHAT', null, ['WECHAT'], harmony, 'reauthUnsupported'],
  ['SMS', null, ['SMS', 'apple'], android, 'appleDeleteNeedsIos'],
  [null, 'apple', [], android, 'appleDeleteNeedsIos'],
  ['SMS', null, ['SMS', 'APPLE'], { ...browser, apple: true }, 'APPLE'],
  [null, 'google', [], android, 'reauthUnsupported'],
  ['', 'SMS', ['SMS'], android, 'providerUnknown'],
])(
  'an account with the primary way %o, entered by %o, with %o is deleted by its own proof',
  (...[primary, current, ways, device, expected]) => {
    const proof = () => {
      try {
        return deletionProof(
          { primaryProvider: primary, currentLoginProvider: current },
          ways.map((provider) => ({ provider })),
          device,
        );
      } catch (error) {
        return (error as { code: string }).code;
      }
    };
    expect(proof()).toBe(expected);
  },
);
