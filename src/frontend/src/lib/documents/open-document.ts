import { listKeptNames } from './kept-changes.js';
import {
  createTextDocument,
  type DocumentItem,
  type DocumentKind,
  keyOf,
  type TextDocument,
} from './text-document.js';
import { useUnsavedDocuments } from './unsaved-documents.js';

/** One that has not reached the server comes as the user has left it. Rejects with what went wrong. */
export async function openDocument<Item extends DocumentItem>(
  kind: DocumentKind<Item>,
  id: string,
): Promise<TextDocument<Item>> {
  return findUnsaved(kind, id) ?? createTextDocument(kind, await kind.queue.run(() => kind.load(id)));
}

/** Sends what a crash or a lost connection has kept from the server. */
export async function resumeSaves<Item extends DocumentItem>(kind: DocumentKind<Item>): Promise<void> {
  const beginning = keyOf(kind, '');
  for (const name of listKeptNames(beginning)) {
    await openDocument(kind, name.slice(beginning.length)).catch((error) =>
      console.error(`Failed to resume saving ${name}:`, error),
    );
  }
}

function findUnsaved<Item extends DocumentItem>(
  kind: DocumentKind<Item>,
  id: string,
): TextDocument<Item> | undefined {
  const { unsaved } = useUnsavedDocuments.getState();
  const found = unsaved.find(({ document }) => document.kind === kind && document.id() === id);
  // Documents of this kind hold its items.
  return found?.document as TextDocument<Item> | undefined;
}
