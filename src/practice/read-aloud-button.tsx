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
  const [reading, setReading] = useState(false);
  // Another sound takes its place; so does another page.
  useEffect(() => {
    if (!reading) return;
    const stopListening = voice.pressed.subscribe(() => voice.pressed.get() && speech.stop());
    return () => {
      stopListening();
      speech.stop();
    };
  }, [reading, speech, voice]);
  if (!possible) return null;
  const read = async () => {
    voice.silence();
    setReading(true);
    await speech.read(texts.map((text) => ({ text: text.replace(/_+/g, ' … '), language: languageOf(text, locale) })));
    setReading(false);
  };
  return (
    <IconButton
      icon={reading ? 'stop' : 'sound'}
      label={practice.readQuestionAloud}
      kind="tonal"
      onClick={() => (reading ? speech.stop() : void read())}
    />
  );
}
