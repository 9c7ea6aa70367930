import { useEffect, useState } from 'react';
import { reload } from '../ui/reload';
import { AppUpdateService, type UpdateCore } from './app-update-service';
import { UpdateDialogPlace } from './update-dialog';

/** For a version that may no longer be used, while the app can't show any page. */
export function RequiredUpdate({ core }: { readonly core: UpdateCore }) {
  const [updates] = useState(() => new AppUpdateService(core, reload));
  useEffect(() => {
    const { decision } = updates;
    if (decision?.forced) void updates.performUpdateAction(decision);
  }, [updates]);
  return <UpdateDialogPlace updates={updates} />;
}
