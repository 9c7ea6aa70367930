import type { ServiceRegion } from '../foundation/region';
import { textsOf } from '../l10n/use-text';
import type { AppVersionInfo } from '../platform/device';
import styles from './app-info-block.module.css';
import { versionLabelWithSource } from './app-version';

const { useText } = textsOf('account');

export interface AppInfo {
  readonly app: AppVersionInfo;
  readonly region: ServiceRegion;
  /** The store from which this app came. */
  readonly store: string;
  readonly production: boolean;
}

/** What support needs to know of this app. */
export function AppInfoBlock({ app, region, store, production }: AppInfo) {
  const text = useText();
  const lines = [
    region === 'CN' ? text.region.serviceRegionChina : text.region.serviceRegionGlobal,
    text.shell.version({ version: versionLabelWithSource(app, text) }),
    text.shell.distributionChannel({ channel: store }),
    ...(production ? [text.shell.buildProduction, text.shell.serviceProduction] : []),
  ];
  return (
    <section>
      <h2 className={styles.title}>{text.shell.appInformation}</h2>
      <p className={styles.lines}>{lines.join('\n')}</p>
    </section>
  );
}
