import type { Texts } from '../l10n/texts';
import type { AppVersionInfo } from '../platform/device';

/** "v1.2.3+45", as support asks for it. */
export function displayVersionLabel({ version, build, displayName }: AppVersionInfo, text: Texts<'account'>): string {
  const name = displayName?.trim();
  if (name) return name.startsWith('v') ? name : `v${name}`;
  if (!version) return text.versionInfo.unknown;
  const number = build.trim();
  return ['', '0', version].includes(number) ? `v${version}` : `v${version}+${number}`;
}

export function versionLabelWithSource(app: AppVersionInfo, text: Texts<'account'>): string {
  const label = displayVersionLabel(app, text);
  return app.source && app.source !== 'unknown' ? `${label} (${app.source})` : label;
}
