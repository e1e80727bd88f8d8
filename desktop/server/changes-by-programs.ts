import type { RequestHandler } from 'express';
import { CHAT_PATHS } from '#shared/models/catalog.js';
import { isOutside } from '#store/privacy/audience.js';
import { Refusal } from '../utils/system/http/refusal.js';

/** Programs outside ask models, add things, and keep what is their own: below these addresses whatever there is. */
const OPEN_ADDRESSES = [
  ...['chat', 'local-chat', ...Object.values(CHAT_PATHS).map((path) => path.slice('/api/'.length))],
  ...['memo/generate', 'image-gen/generate', 'export-profile', 'help/search', 'get-document-chunks'],
  ...['async-query', 'command-channel', 'changes/notify', 'collaboration-profile', 'decisions/log'],
  ...['journal/append', 'external-journal/append', 'scratchpad'],
];
const OPEN_ADDITIONS: ReadonlySet<string> = new Set([
  ...['todos', 'ideas', 'keystone/propose', 'keystone2/propose', 'notebook/domains', 'notebook/pages'],
  ...['projects/create', 'timeline/events', 'ingest-document', 'ingest-word', 'ingest-pdf'],
]);
const READING_METHODS: ReadonlySet<string> = new Set(['GET', 'HEAD', 'OPTIONS']);

/**
 * Deleting, approving, editing and switching are left to the user, in the window. What the application itself asks while it
 * works for a program names no sender.
 */
export const refuseChangesByPrograms: RequestHandler = (
  { method, path, kestrelbayActor: actor },
  _res,
  next,
) => {
  const address = path.replace(/^\/api\/|\/$/g, '');
  const isOpen =
    READING_METHODS.has(method) ||
    OPEN_ADDRESSES.some((open) => address === open || address.startsWith(`${open}/`)) ||
    (method === 'POST' && OPEN_ADDITIONS.has(address));
  if (actor && isOutside() && !isOpen) {
    throw new Refusal(403, 'Only the user can do this, in a window of Kestrelbay');
  }
  next();
};
