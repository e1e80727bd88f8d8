import { confirm } from '../window/confirm.js';
import { type DocumentItem, type DocumentKind, keyOf } from './document-kind.js';
import { findKeptChanges, forgetChanges, listLeftNames } from './kept-changes.js';
import { hasStatus } from './request-status.js';
import { createTextDocument, type TextDocument } from './text-document.js';
import { useUnsavedDocuments } from './unsaved-documents.js';

/**
 * Opens a document as the user has left it, also where their changes have not reached the server. Rejects with what
 * went wrong.
 */
export async function openDocument<Item extends DocumentItem>(
  kind: DocumentKind<Item>,
  id: string,
): Promise<TextDocument<Item>> {
  const unsaved = listUnsaved(kind).find((document) => document.id() === id);
  if (unsaved) return unsaved;
  const found = await findKeptChanges<Item>(keyOf(kind, id));
  const open = (loaded: Item) => {
    found?.take();
    return createTextDocument(kind, loaded, found?.kept);
  };
  try {
    return open(await kind.queue.run(id, () => kind.load(id)));
  } catch (error) {
    if (!found || !hasStatus(error, 404)) throw error;
    const { since, changes } = found.kept;
    if (!kind.isSavedByHand && (await isUnwanted(kind.titleOf({ ...since, ...changes } as Item)))) {
      found.take();
      forgetChanges(keyOf(kind, id));
      throw error;
    }
    const document = open({ ...since, id } as Item);
    // Saving makes the deleted document anew, and the answer has all that was not kept on this computer.
    if (kind.isSavedByHand || (await document.save())) return document;
    throw error;
  }
}

/**
 * Asks whether what the server does not have may go. The user may have deleted the document together with these changes, in
 * another window or just before this one closed; or it is new, and was never saved.
 */
function isUnwanted(title: string): Promise<boolean> {
  return confirm({
    title: `“${title}” was deleted, or never saved`,
    message: 'What you wrote in it last is still on this computer.',
    confirmLabel: 'Delete it',
    cancelLabel: 'Keep it as a new text',
    isDestructive: true,
    comesUnasked: true,
  });
}

/**
 * Opens all documents of a kind whose changes a crash or a lost connection has kept from the server: opening sends
 * them.
 */
export async function resumeSaves<Item extends DocumentItem>(
  kind: DocumentKind<Item>,
): Promise<TextDocument<Item>[]> {
  const beginning = keyOf(kind, '');
  const documents: TextDocument<Item>[] = [];
  for (const name of await listLeftNames(beginning)) {
    try {
      documents.push(await openDocument(kind, name.slice(beginning.length)));
    } catch (error) {
      console.error(`Failed to resume saving ${name}:`, error);
    }
  }
  return documents;
}

/** The documents of a kind with changes that the server does not have. */
export function listUnsaved<Item extends DocumentItem>(kind: DocumentKind<Item>): TextDocument<Item>[] {
  const { unsaved } = useUnsavedDocuments.getState();
  // A document of this kind holds an item of this kind, which the list of all unsaved ones cannot tell.
  return unsaved.flatMap(({ document }) => (document.kind === kind ? (document as TextDocument<Item>) : []));
}
