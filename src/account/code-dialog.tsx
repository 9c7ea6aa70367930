import { useState, type ReactNode } from 'react';
import { textsOf } from '../l10n/use-text';
import { CodeEntry, isSmsCodeFormat, type CodeEntryProps } from './code-entry';
import { FormDialog, type FormDialogProps } from './form-dialog';
import { useSending } from './use-sending';

const { useText } = textsOf('account');

interface CodeDialogProps extends Omit<FormDialogProps, 'ready' | 'sending' | 'onSubmit' | 'children'> {
  readonly entry: Pick<CodeEntryProps, 'request' | 'length' | 'fieldTestId' | 'buttonTestId'>;
  readonly onCode: (code: string) => Promise<void>;
  readonly describe?: (error: unknown) => string;
  /** Whether everything else is filled in. */
  readonly ready?: boolean;
  readonly children?: ReactNode;
}

/** Asks for a code from a text message before something is done with the account. */
export function CodeDialog({ entry, onCode, describe, ready = true, children, ...dialog }: CodeDialogProps) {
  const { accountSecurity: text } = useText();
  const [code, setCode] = useState('');
  const entering = useSending(describe);
  return (
    <FormDialog {...dialog} ready={ready && isSmsCodeFormat(code)} sending={entering} onSubmit={() => onCode(code)}>
      {children}
      <CodeEntry {...entry} sentTo={text.codeSent} value={code} onChange={setCode} entering={entering} />
    </FormDialog>
  );
}
