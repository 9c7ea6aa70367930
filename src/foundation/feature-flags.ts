import type { RemoteConfigStore } from './remote-config';

/** Which parts of the app its operators have switched on. */
export interface AppFeatureFlags {
  /** False during maintenance: nothing but `maintenanceMessage` is shown. */
  readonly enabled: boolean;
  /** True while users may read, but nothing may be recorded. */
  readonly readOnly: boolean;
  readonly reader: boolean;
  readonly learning: boolean;
  readonly practice: boolean;
  readonly statistics: boolean;
  readonly supportEntry: boolean;
  readonly maintenanceMessage: string;
  /** The operators gave no message: a screen may show its own, in the user's language. */
  readonly maintenanceMessageIsDefault: boolean;
}

/** Whether anything that a child does may be recorded at the moment. */
export function canWriteLearningRecords({ enabled, readOnly }: AppFeatureFlags): boolean {
  return enabled && !readOnly;
}

/** Read again for every decision: the switches may change at any time. */
export function readAppFeatureFlags(config: Pick<RemoteConfigStore, 'remoteConfigBool' | 'remoteConfigString'>): AppFeatureFlags {
  const message = config.remoteConfigString('fennostrada.application.message').trim();
  return {
    enabled: config.remoteConfigBool('fennostrada.application.enabled', true),
    readOnly: config.remoteConfigBool('fennostrada.application.readOnly', false),
    reader: config.remoteConfigBool('fennostrada.reader.enabled', true),
    learning: config.remoteConfigBool('fennostrada.learning.enabled', true),
    practice: config.remoteConfigBool('fennostrada.practice.enabled', true),
    statistics: config.remoteConfigBool('fennostrada.statistics.enabled', false),
    supportEntry: config.remoteConfigBool('fennostrada.support.entry.enabled', false),
    maintenanceMessage: message || '服务正在维护，请稍后再试',
    maintenanceMessageIsDefault: message === '',
  };
}
