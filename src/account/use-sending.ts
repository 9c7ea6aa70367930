import { useSending as useSendingOf } from '../ui/use-sending';
import { accountErrorText, isCancellation } from './account-errors';

/** Something that a guardian asks for on the pages of the account. One who cancels in another company's app has not failed. */
export const useSending = (describe = accountErrorText) =>
  useSendingOf((error) => (isCancellation(error) ? null : describe(error)));
