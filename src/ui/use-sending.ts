import { useCallback, useState } from 'react';

/** Something that a form sends: one at a time, with the reason beside it when it fails. */
export function useSending(describe: (error: unknown) => string) {
  const [{ busy, failure }, setState] = useState<{ readonly busy: boolean; readonly failure: string | null }>({
    busy: false,
    failure: null,
  });
  /** Whether it went well. */
  const send = async (work: () => Promise<unknown>): Promise<boolean> => {
    if (busy) return false;
    setState({ busy: true, failure: null });
    try {
      await work();
      setState({ busy: false, failure: null });
      return true;
    } catch (error) {
      setState({ busy: false, failure: describe(error) });
      return false;
    }
  };
  /** For the moment when the user changes what was refused. */
  const forgetFailure = useCallback(() => setState((state) => ({ ...state, failure: null })), []);
  return { busy, failure, send, forgetFailure };
}
