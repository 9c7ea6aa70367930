import { digitsOf } from '../base/digits';
import { textsOf } from '../l10n/use-text';

const { currentText } = textsOf('auth');

/** A number of another country, as it is pasted. "+" alone before one's own number isn't. */
const foreign = /^\s*\+(?!\s*86|1\d\d )/;

/** The digits of a mainland number; its country code, which autofill puts in front, drops out. */
export function phoneDigits(text: string): string {
  if (foreign.test(text.normalize('NFKC'))) return '';
  const digits = digitsOf(text);
  return digits.length > 11 ? digits.replace(/^(?:00)?86/, '').slice(0, 11) : digits;
}

/** Shows a number as people say it: "138 0013 8000". */
export function groupPhoneNumber(text: string): string {
  const digits = phoneDigits(text);
  return [digits.slice(0, 3), digits.slice(3, 7), digits.slice(7)].filter(Boolean).join(' ');
}

/** "138****8000": enough to know one's own number by. */
export function maskLongIdentifier(identifier: string): string {
  return identifier.length < 7 ? identifier : `${identifier.slice(0, 3)}****${identifier.slice(-4)}`;
}

/** What is wrong with a phone number, in the user's words, or null. */
export function validatePhoneField(phone: string): string | null {
  const text = currentText().authCore;
  const written = phone.replace(/\s/g, '');
  if (!written) return text.enterPhoneNumber;
  return /^\d{11}$/.test(written) ? null : text.enterElevenDigitNumber;
}

/** What is wrong with a code for signing in, in the user's words, or null. */
export function validateSmsCodeField(code: string): string | null {
  const text = currentText().authCore;
  const written = code.trim();
  if (!written) return text.enterCode;
  return /^\d{4}$/.test(written) ? null : text.enterFourDigitCode;
}
