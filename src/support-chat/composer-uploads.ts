import { textsOf } from '../l10n/use-text';
import { formatByteSize } from './attachment-kinds';
import type { OutgoingMessages } from './outgoing-messages';
import { isCanceled, supportErrorMessage } from './support-error-message';

const { currentText } = textsOf('support-chat');

/** The largest file that can be sent. */
const uploadLimit = 10 * 1024 * 1024;

type Tell = (text: string) => void;

/** Never fails: `tell` gets what went wrong, and the file stays among the outgoing messages. */
export async function uploadComposerAttachment(outgoing: OutgoingMessages, file: File, tell: Tell): Promise<void> {
  const text = currentText().supportChat;
  if (file.size > uploadLimit) return tell(text.attachmentLimit({ size: formatByteSize(uploadLimit) }));
  try {
    // What becomes of the original afterwards doesn't matter.
    const copy = new File([await file.arrayBuffer()], file.name, { type: file.type });
    await sendComposerUpload(outgoing, outgoing.add('', copy), tell);
  } catch (error) {
    tell(text.uploadAttachmentFailed({ error: supportErrorMessage(error) }));
  }
}

/** The same for a file that is there already. */
export async function sendComposerUpload(outgoing: OutgoingMessages, localId: string, tell: Tell): Promise<void> {
  await outgoing.send(localId);
  const left = outgoing.pending.get().find((one) => one.localId === localId);
  if (!left || isCanceled(left.error)) return;
  const text = currentText().supportChat;
  const error = supportErrorMessage(left.error);
  tell(left.attachment ? text.sendAttachmentFailed({ error }) : text.uploadAttachmentFailed({ error }));
}
