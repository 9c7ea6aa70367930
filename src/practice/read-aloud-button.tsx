import { useEffect, useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { languageOfTag } from '../platform/speech';
import { IconButton } from '../ui/button';
import { useStore } from '../ui/use-store';
import { useCurrentBook } from './current-book';
import { languageOf } from './language-of';

const { useText } = textsOf('practice');

interface ReadAloudButtonProps {
  readonly texts: readonly string[];
}

/** For children who can't read the question. Only there when the device can speak its language. */
export function ReadAloudButton({ texts }: ReadAloudButtonProps) {
  const { speech, voice, locale } = useCurrentBook();
  const { practice } = useText();
  const possible = useStore(speech.languages, (languages) => languages.has(languageOfTag(locale)));
  const [reading, setReading] = useState<AbortController | null>(null);
  // Another sound takes its place; so does another page.
  useEffect(() => {
    if (!reading) return;
    const stopListening = voice.pressed.subscribe(() => voice.pressed.get() && reading.abort());
    return () => {
      stopListening();
      reading.abort();
    };
  }, [reading, voice]);
  if (!possible) return null;
  const read = async () => {
    const life = new AbortController();
    voice.silence();
    setReading(life);
    const spoken = texts.map((text) => ({ text: text.replace(/_+/g, ' … '), language: languageOf(text, locale) }));
    await speech.read(spoken, life.signal);
    setReading(null);
  };
  return (
    <IconButton
      icon={reading ? 'stop' : 'sound'}
      label={practice.readQuestionAloud}
      kind="tonal"
      onClick={() => (reading ? reading.abort() : void read())}
    />
  );
}
