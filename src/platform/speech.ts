import type { Observable } from '../base/store';
import { Store } from '../base/store';

interface SpokenText {
  readonly text: string;
  /** A language tag, such as "zh-Hans". */
  readonly language: string;
}

/** The device's own voice, for texts without a recording: questions, explanations. */
export interface Speech {
  /** The languages it speaks, without their regions; known some time after the start. */
  readonly languages: Observable<ReadonlySet<string>>;
  /** Reads them one after the other, in place of what it was reading. Ends when it is done, or with the signal. */
  readonly read: (texts: readonly SpokenText[], signal: AbortSignal) => Promise<void>;
}

export const languageOfTag = (tag: string): string => tag.split(/[-_]/, 1)[0]?.toLowerCase() ?? '';

export function browserSpeech(): Speech {
  const synthesis = 'speechSynthesis' in globalThis ? speechSynthesis : null;
  const known = () => new Set(synthesis?.getVoices().map(({ lang }) => languageOfTag(lang)));
  const languages = new Store<ReadonlySet<string>>(known());
  synthesis?.addEventListener?.('voiceschanged', () => languages.set(known()));
  const say = ({ text, language }: SpokenText) =>
    new Promise<boolean>((resolve) => {
      const utterance = new SpeechSynthesisUtterance(text);
      // "zh-Hans" names a script; voices are named by their regions.
      utterance.lang = language.startsWith('zh') ? 'zh-CN' : language;
      utterance.rate = 0.9;
      utterance.onend = () => resolve(true);
      utterance.onerror = () => resolve(false);
      synthesis?.speak(utterance);
    });
  return {
    languages,
    async read(texts, signal) {
      const stop = () => synthesis?.cancel();
      stop();
      signal.addEventListener('abort', stop);
      for (const text of texts) if (!(await say(text))) break;
      // Another text may be read by now.
      signal.removeEventListener('abort', stop);
    },
  };
}
