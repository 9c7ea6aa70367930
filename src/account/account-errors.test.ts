/*
 * Checks which sentence accountErrorText finds for failures that come from the service, from the
 * app itself and from the network. Each row of the table holds the middle of a test's name, the
 * error, and words that the sentence has to contain.
 */
import { beforeAll, expect, test } from 'vitest';
import { ApiRequestError } from '../foundation/api';
import { loadTexts, showTexts } from '../l10n/texts';
import { accountErrorText, FennostradaAccountOperationError } from './account-errors';

// The texts are read without waiting when an error is put into words, so both catalogues must be
// there before the first row runs.
beforeAll(async () => {
  await showTexts('en');
  await loadTexts('account', 'auth');
});

/**
 * The status is 400 for all of them, so only the body decides which words come out.
 */
const refused = (body: unknown) => new ApiRequestError('badResponse', { status: 400, body });

// The search reads the body and two levels of "data" below it. That finds PHONE_NOT_VERIFIED one
// level down, past the code "200", but not a name three levels down, which ends as "Invalid
// request."
test.each([
  [
    'has words of its own',
    refused({ errorCode: 'PHONE_NOT_BOUND' }),
    'This account has no security phone number. Verify one first.',
  ],
  [
    'names its reason further in',
    refused({ code: '200', data: { errorCode: 'PHONE_NOT_VERIFIED' } }),
    'Verify your phone number first.',
  ],
  [
    'has to do with Apple',
    refused({ errorCode: 'APPLE_REVOKE_FAILED' }),
    "Couldn't revoke Sign in with Apple. Please try again later.",
  ],
  [
    'only the service can explain',
    refused({ errorCode: 'SMS_CODE_INVALID', message: 'This code isn’t right' }),
    'This code isn’t right',
  ],
  ['names its reason too far in', refused({ data: { data: { data: { code: 'PHONE_NOT_BOUND' } } } }), 'Invalid request.'],
  [
    'the app knows by itself',
    new FennostradaAccountOperationError('bindUnsupported'),
    'This sign-in method cannot be linked in this app.',
  ],
  ['comes from the network', new ApiRequestError('connectionError'), "Couldn't connect."],
])('a failure that %s is told in one sentence', (_, error, told) => expect(accountErrorText(error)).toContain(told));
