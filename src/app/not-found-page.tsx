import { PageFrame } from '../ui/page-frame';
import { NoSuchPageView } from '../ui/state-views';

export function NotFoundPage() {
  return (
    <PageFrame title="">
      <NoSuchPageView />
    </PageFrame>
  );
}
