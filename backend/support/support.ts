import { Hono } from 'hono';
import type { Backend } from '../backend';
import { AttachmentFiles, attachments } from './attachments';
import { Conversations } from './conversation';
import { customer, supportTokens } from './customer';
import { desk } from './desk';

/** The support chat: a service of its own for the app, and the desk where a developer answers. */
export function support(backend: Backend): Hono {
  const conversations = new Conversations(backend.store);
  const files = new AttachmentFiles(backend);
  const tokens = supportTokens(backend, conversations);
  return new Hono()
    .route('/', customer(backend, conversations, tokens))
    .route('/', attachments(files, tokens))
    .route('/', desk(backend, conversations, files));
}
