import { useEffect, useState } from 'react';
import { SpokenOnly } from './spoken-only';

interface AnnouncementProps {
  readonly lang?: string | undefined;
  /** Nothing while there is nothing to tell. */
  readonly children: string | false | null | undefined;
}

/**
 * Reads its words aloud when they come or change, for what is shown while the focus is elsewhere. It must be there before
 * them, or it stays silent. Once they are told they are gone: the same stands on the page.
 */
export function Announcement({ lang, children }: AnnouncementProps) {
  const [told, setTold] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setTold(true), 2000);
    return () => {
      clearTimeout(timer);
      setTold(false);
    };
  }, [children]);
  return (
    <SpokenOnly>
      <output lang={lang}>{!told && children}</output>
    </SpokenOnly>
  );
}
