import { useEffect, useState } from 'react';
import { reload } from '../ui/reload';
import { AppUpdateService, type UpdateCore } from './app-update-service';
import { UpdateDialogPlace } from './update-dialog';

interface RequiredUpdateProps {
  readonly core: UpdateCore;
  /** Another one offers the update again to a guardian who has come back without it. */
  readonly attempt: unknown;
}

/** For a version that may no longer be used, while the app can't show any page. */
export function RequiredUpdate({ core, attempt }: RequiredUpdateProps) {
  const [updates] = useState(() => new AppUpdateService(core, reload));
  useEffect(() => {
    const { decision } = updates;
    if (decision?.forced) void updates.performUpdateAction(decision);
  }, [updates, attempt]);
  return <UpdateDialogPlace updates={updates} />;
}
