import { useEffect, useMemo } from 'react';
import { Loader } from '../base/loader';
import { textsOf } from '../l10n/use-text';
import { PageFrame } from '../ui/page-frame';
import { usePages } from '../ui/pages';
import { LoadingView } from '../ui/spinner';
import { RetryMessageView } from '../ui/state-views';
import { useLoaded } from '../ui/use-loaded';
import { supportErrorMessage } from './support-error-message';
import { hostAt, type HostPlace } from './support-hub-chat-host';

const { useText } = textsOf('support-chat');

/** Makes sure that there is a conversation, and becomes the page that shows it. What it was opened with goes along. */
export function SupportEntryPage({ place }: { readonly place: HostPlace }) {
  const text = useText().supportChat;
  const pages = usePages();
  const conversation = useMemo(() => new Loader(() => hostAt(place).api.ensureConversation()), [place]);
  const { content, failure, loading } = useLoaded(conversation);
  useEffect(() => {
    void conversation.load();
    return () => conversation.stop();
  }, [conversation]);
  useEffect(() => {
    if (content !== null) pages.replace('supportChat');
  }, [content, pages]);
  if (failure === null) return <LoadingView />;
  return (
    <PageFrame title={text.title}>
      <RetryMessageView message={supportErrorMessage(failure)} busy={loading} onRetry={() => void conversation.load()} />
    </PageFrame>
  );
}
