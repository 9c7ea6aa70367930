import { buildSettings } from '../../src/app/settings';
import { ServiceEnvironment } from '../../src/foundation/environment';
import { isProductionEnvironment } from '../../src/foundation/environment-name';

// An app with wrong settings refuses to start, or knows no service. Here its developer hears of it, and not its families.
const environment = import.meta.env.FENNOSTRADA_ENVIRONMENT ?? '';
if (!isProductionEnvironment(environment)) {
  throw new Error(
    `FENNOSTRADA_ENVIRONMENT is "${environment}": no family could sign in to such an app. Unset it and build again.`,
  );
}
const browser = { operatingSystem: 'web', host: '', emulator: false };
new ServiceEnvironment(buildSettings(), browser).validateProductionConfiguration('CN');
