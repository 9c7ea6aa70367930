import { textsOf } from '../l10n/use-text';
import { isAllowedLinkTarget, isSafeRichText, isTrustedImageUrl, type ContentLinkPolicy } from './content-policy';
import { MarkdownView } from './markdown-view';

const { useText } = textsOf('engagement');

interface SafeRichTextBodyProps {
  readonly text: string;
  readonly policy: ContentLinkPolicy;
  readonly onOpenLink: (target: string) => void;
  readonly reachable?: (address: string) => string;
}

/** A text that the service sent: shown whole, or not at all when it holds anything that it shouldn't. */
export function SafeRichTextBody({ text, policy, onOpenLink, ...pictures }: SafeRichTextBodyProps) {
  const { promotions } = useText();
  if (!isSafeRichText(text)) return <p>{promotions.descriptionUnavailable}</p>;
  return (
    <MarkdownView
      {...pictures}
      text={text}
      showImage={(source) => isTrustedImageUrl(policy, source)}
      onOpenLink={(target) => {
        if (isAllowedLinkTarget(policy, target)) onOpenLink(target);
      }}
    />
  );
}
