import { afterEach, expect, test, vi } from 'vitest';
import { browserSpeech } from './speech';

afterEach(() => void vi.unstubAllGlobals());

/** A device that tells when a text is over, and later than that when it was cut off. */
function playedSpeech() {
  const waiting: SpeechSynthesisUtterance[] = [];
  const heard: string[] = [];
  const end = (name: 'onend' | 'onerror') =>
    waiting.splice(0).forEach((utterance) => queueMicrotask(() => utterance[name]?.({} as SpeechSynthesisErrorEvent)));
  vi.stubGlobal('speechSynthesis', {
    getVoices: () => [],
    speak: (utterance: SpeechSynthesisUtterance) => waiting.push(utterance),
    cancel: () => end('onerror'),
  });
  vi.stubGlobal('SpeechSynthesisUtterance', function Utterance(text: string) {
    return { text };
  });
  const sayAll = () => {
    heard.push(...waiting.map(({ text }) => text));
    end('onend');
  };
  return { speech: browserSpeech(), heard, sayAll };
}

test('a question that is read in place of another one is read to its end, whatever still ends the first', async () => {
  const { speech, heard, sayAll } = playedSpeech();
  const read = (...texts: readonly string[]) => {
    const life = new AbortController();
    const ended = speech.read(
      texts.map((text) => ({ text, language: 'en' })),
      life.signal,
    );
    return { life, ended };
  };
  const first = read('Who runs?');
  const second = read('Who flies?', 'The kite');
  await first.ended;
  first.life.abort();
  for (let times = 0; times < 2; times += 1) {
    sayAll();
    await new Promise((resolve) => setTimeout(resolve));
  }
  await second.ended;
  expect(heard).toEqual(['Who flies?', 'The kite']);

  const third = read('Who waits?');
  third.life.abort();
  await third.ended;
  sayAll();
  expect(heard).toHaveLength(2);
});
