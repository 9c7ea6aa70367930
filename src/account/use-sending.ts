import { useSending as useSendingOf } from '../ui/use-sending';
import { accountErrorText } from './account-errors';

/** Something that a form of the account sends. */
export const useSending = (describe = accountErrorText) => useSendingOf(describe);
