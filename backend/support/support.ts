import { Hono } from 'hono';
import type { Backend } from '../server/backend';
import { Conversations } from './conversation';
import { customer, supportTokens } from './customer';
import { desk } from './desk';

/** The support chat: a service of its own for the app, and the desk where somebody answers. */
export function support(backend: Backend): Hono {
  const conversations = new Conversations(backend.store);
  return new Hono()
    .route('/', customer(backend, conversations, supportTokens(backend, conversations)))
    .route('/', desk(backend, conversations));
}
