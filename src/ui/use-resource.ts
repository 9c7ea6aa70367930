import { useLayoutEffect, useState } from 'react';

/**
 * Something that must be ended when its page goes away, such as a player. Made before the first picture of the
 * page is drawn, ended when the page closes or another covers it, and made again when it shows again.
 * `create` must stay the same function; a new one makes a new resource.
 */
export function useResource<T extends { dispose(): void }>(create: () => T): T | null {
  const [resource, setResource] = useState<T | null>(null);
  useLayoutEffect(() => {
    const made = create();
    // oxlint-disable-next-line react/set-state-in-effect -- the only way to draw with what an effect must end
    setResource(made);
    return () => made.dispose();
  }, [create]);
  return resource;
}
