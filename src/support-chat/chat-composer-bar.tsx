import { useRef, useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { carryMessages } from '../ui/screen-edges';
import { useStore } from '../ui/use-store';
import styles from './chat-composer-bar.module.css';
import type { SupportChatPageController } from './support-chat-page-controller';

const { useText } = textsOf('support-chat');

const longestMessage = 5000;

export function ChatComposerBar({ chat }: { readonly chat: SupportChatPageController }) {
  const { supportChat: text } = useText();
  const input = useRef<HTMLTextAreaElement>(null);
  const [written, setWritten] = useState('');
  const loading = useStore(chat.history.newest.state, ({ content, failure }) => content === null && failure === null);

  async function send(): Promise<void> {
    const content = written.trim();
    setWritten('');
    input.current?.focus();
    try {
      await chat.outgoing.send(content);
    } catch {
      setWritten((now) => now || written);
    }
  }

  return (
    <div ref={carryMessages} className={styles.bar}>
      <div className={styles.row} data-testid="message_input_main_row">
        <textarea
          ref={input}
          rows={1}
          maxLength={longestMessage}
          disabled={loading}
          aria-label={text.typeMessage}
          placeholder={text.typeMessage}
          className={styles.input}
          value={written}
          onChange={(event) => setWritten(event.target.value)}
        />
        <Button disabled={written.trim() === '' || loading} data-testid="send_action_button" onClick={() => void send()}>
          {text.send}
        </Button>
      </div>
    </div>
  );
}
