import { buildSettings } from '../../src/app/settings';
import { ServiceEnvironment } from '../../src/foundation/environment';
import { isProductionEnvironment } from '../../src/foundation/environment-name';

// An app with wrong settings refuses to start. Here its developer hears of it, and not its families.
if (isProductionEnvironment(import.meta.env.FENNOSTRADA_ENVIRONMENT ?? '')) {
  const browser = { operatingSystem: 'web', host: '', emulator: false };
  new ServiceEnvironment(buildSettings(), browser).validateProductionConfiguration('CN');
}
