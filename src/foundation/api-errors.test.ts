import { beforeAll, expect, test } from 'vitest';
import { showTexts } from '../l10n/texts';
import { ApiRequestError } from './api';
import { describeErrorForUser, isRefusedForGood, serverErrorCodeOf } from './api-errors';

beforeAll(() => showTexts('en'));

const refusal = (status: number, body?: unknown) => new ApiRequestError('badResponse', { status, body });

test.each([
  [null, 'Something went wrong. Please try again later.'],
  [new TypeError('x is undefined'), 'Request failed.'],
  [new ApiRequestError('receiveTimeout'), 'The connection timed out. Please try again later.'],
  [refusal(404), "The requested item doesn't exist."],
  [refusal(404, { errorCode: 'RESOURCE_NOT_FOUND' }), 'Not found.'],
  [refusal(409, { code: 409, errorCode: 'CONFLICT', message: ' ' }), 'Conflicting operation.'],
  [refusal(400, { errorCode: 'NEVER_HEARD_OF' }), 'The operation failed. Please try again later.'],
  [refusal(418, ''), 'Request failed. Please try again later.'],
  [refusal(503, {}), 'The server is busy. Please try again later.'],
  [refusal(400, { errors: [{ field: 'phone', message: 'invalid' }], message: 'bad' }), 'phone: invalid'],
  [refusal(400, { errors: [{ message: 'invalid' }], message: 'bad' }), 'invalid'],
  [refusal(400, { errors: [], data: [{}, { detail: 'too short' }] }), 'too short'],
  [refusal(400, { detail: { id: 2n ** 60n } }), '{"id":1152921504606846976}'],
  [refusal(400, { data: { data: { data: { message: 'deep' } } } }), 'Invalid request.'],
  [refusal(502, '<html><h1>Bad gateway</h1></html>'), 'The server is busy. Please try again later.'],
])('%o reads "%s"', (error, text) => {
  expect(describeErrorForUser(error)).toBe(text);
});

test.each([
  [{ code: 404, message: 'No such book', timestamp: 1, data: null }, true],
  [{ errorCode: 'NOT_FOUND' }, true],
  ['<html><h1>404 Not Found</h1></html>', false],
  [{ detail: 'no route' }, false],
  [{ timestamp: '2026-01-01T08:00:00Z', status: 404, error: 'Not Found', message: '', path: '/api/x' }, false],
])('a refusal counts for good only from the service itself, not from a gateway: %j', (body, judged) => {
  expect(isRefusedForGood(new ApiRequestError('badResponse', { status: 404, body }))).toBe(judged);
});

test('an error has a code only when the service sends a text that is not empty', () => {
  expect(serverErrorCodeOf(refusal(409, { errorCode: ' PHONE_NOT_BOUND ' }))).toBe('PHONE_NOT_BOUND');
  expect(
    [refusal(409, { errorCode: 7 }), refusal(409, { errorCode: ' ' }), refusal(500), new Error()].map(serverErrorCodeOf),
  ).toEqual([null, null, null, null]);
});
