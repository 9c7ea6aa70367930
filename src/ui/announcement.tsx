import type { ReactNode } from 'react';
import { SpokenOnly } from './spoken-only';

interface AnnouncementProps {
  readonly lang?: string | undefined;
  readonly children: ReactNode;
}

/**
 * Read aloud whenever its words change: for what comes while the focus is elsewhere. It must be there before them, or it
 * stays silent.
 */
export function Announcement({ lang, children }: AnnouncementProps) {
  return (
    <SpokenOnly>
      <output lang={lang}>{children}</output>
    </SpokenOnly>
  );
}
