import { createContext, useCallback, useContext, useLayoutEffect, useRef, useState, type ReactNode } from 'react';
import { StateError } from '../base/errors';
import { Button } from './button';
import { Dialog } from './dialog';
import type { IconName } from './icon';

export interface Question {
  readonly title: string;
  readonly text?: ReactNode;
  readonly icon?: IconName;
  readonly yes: string;
  /** Without it there is one button, because something is told and not asked. */
  readonly no?: string;
  /** The answer that stands out. */
  readonly prefer?: 'yes' | 'no';
  /** For a "yes" that can't be undone. */
  readonly destructive?: boolean;
  /** Whether Escape, the back gesture and a tap beside it say no. */
  readonly dismissible?: boolean;
  /** For what comes up by itself: it waits until the user has answered what is asked already. */
  readonly patient?: boolean;
  readonly 'data-testid'?: string;
}

export type Ask = (question: Question) => Promise<boolean>;

const AskContext = createContext<Ask | undefined>(undefined);

/** `const ask = useAsk(); if (await ask({ title, yes, no })) …`. The answer is no when the page goes. */
export function useAsk(): Ask {
  const ask = useContext(AskContext);
  if (!ask) throw new StateError('There is no AskView around this component');
  return ask;
}

/** Stands around each page and shows its questions. */
export function AskView({ children }: { readonly children: ReactNode }) {
  // The last one stays in the dialog until it has faded out.
  const [question, setQuestion] = useState<Question>();
  const [open, setOpen] = useState(false);
  const answer = useRef<(yes: boolean) => void>(undefined);
  const shown = useRef(false);
  const answered = useRef<Promise<unknown>>(undefined);

  const ask = useCallback<Ask>(async (asked) => {
    while (asked.patient && answer.current) await answered.current;
    // One at a time: the page that asks a new question has given up the older one.
    answer.current?.(false);
    if (!shown.current) return false;
    setQuestion(asked);
    setOpen(true);
    const answering = new Promise<boolean>((resolve) => {
      answer.current = (yes) => {
        answer.current = undefined;
        setOpen(false);
        resolve(yes);
      };
    });
    answered.current = answering;
    return answering;
  }, []);

  // Pages under another one stay, but their effects end.
  useLayoutEffect(() => {
    shown.current = true;
    return () => {
      shown.current = false;
      answer.current?.(false);
    };
  }, []);

  return (
    <AskContext value={ask}>
      {children}
      {question && <QuestionDialog question={question} open={open} onAnswer={(yes) => answer.current?.(yes)} />}
    </AskContext>
  );
}

interface QuestionDialogProps {
  readonly question: Question;
  readonly open: boolean;
  readonly onAnswer: (yes: boolean) => void;
}

function QuestionDialog({ question, open, onAnswer }: QuestionDialogProps) {
  const { title, text, icon, yes, no, prefer = 'yes', destructive = false, dismissible = true } = question;
  const button = (answer: 'yes' | 'no', label: string) => (
    <Button
      key={answer}
      // React's own `autoFocus` comes before the dialog is open.
      ref={(element) => void (prefer === answer && element?.setAttribute('autofocus', ''))}
      kind={prefer === answer ? 'filled' : 'text'}
      tone={destructive && answer === 'yes' ? 'danger' : 'primary'}
      onClick={() => onAnswer(answer === 'yes')}
    >
      {label}
    </Button>
  );
  const buttons = [no !== undefined && button('no', no), button('yes', yes)];
  return (
    <Dialog
      data-testid={question['data-testid']}
      data-unasked={question.patient}
      {...{ open, title, text, icon, dismissible }}
      onClose={() => onAnswer(false)}
      actions={prefer === 'yes' ? buttons : buttons.toReversed()}
    />
  );
}
