import { useState, type ChangeEvent, type CompositionEvent } from 'react';

/**
 * For a field that shows something else than what was typed, such as only its digits. While an input method puts signs
 * together, the field keeps what was typed: changed under it, those signs would come twice.
 */
export function useComposing(value: string, onChange: (typed: string, composing: boolean) => void) {
  const [composed, setComposed] = useState<string | null>(null);
  const take = (typed: string, composing: boolean) => {
    setComposed(composing ? typed : null);
    onChange(typed, composing);
  };
  return {
    value: composed ?? value,
    onChange: ({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) =>
      take(target.value, (nativeEvent as InputEvent).isComposing),
    onCompositionEnd: ({ currentTarget }: CompositionEvent<HTMLInputElement>) => take(currentTarget.value, false),
  };
}
