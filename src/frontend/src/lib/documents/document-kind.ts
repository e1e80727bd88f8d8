import type { SaveQueue } from './save-queue.js';
import type { TextFormat } from './text-blocks.js';

/**
 * What a save sends of a changed text. `base` is the text that it was made from, or its hash, with `REPLACING` before it
 * where the history is to hold that one.
 */
export type SentText = { text: string; base: string };

export type DocumentItem = { id: string; updatedAt?: string };

/** A kind of texts that people write for longer than a moment, and the way in which the server keeps them. */
export type DocumentKind<Item extends DocumentItem> = {
  /** Begins the names under which unsaved texts of this kind are kept on this computer. */
  name: string;
  format: TextFormat;
  /** Nothing is sent to the server before the user presses a button. */
  isSavedByHand?: boolean;
  readText(item: Item): string;
  withText(item: Item, text: string): Item;
  /** What the user can change of a document beside its text. */
  fields: readonly (keyof Item)[];
  /** The name by which the user knows the document. */
  titleOf(item: Item): string;
  /** The route that answers the document. When the server tells that this answer has changed, the open text follows. */
  addressOf(id: string): string;
  queue: SaveQueue;
  load(id: string): Promise<Item>;
  /**
   * Rejects with what went wrong: an `ApiError`, or an error that has one as its cause. Its status is 409 where the
   * text has another `base` by now, and 404 where somebody has deleted the document.
   */
  save(item: Item, stored: Item, text?: SentText): Promise<Item>;
  /** Makes a new document of one that was deleted while the user wrote in it, where `save` does not do so by itself. */
  createAnew?(item: Item): Promise<Item>;
  /** What the user has changed beside the text, for kinds where it is not enough to compare the `fields`. */
  findChanges?(item: Item, stored: Item): object;
  merge?(answer: Item, changed: { item: Item; since: Item }): Item;
};

/** The name under which unsaved changes of a document are kept on this computer, such as "notebook:abc". */
export function keyOf({ name }: Pick<DocumentKind<never>, 'name'>, id: string): string {
  return `${name}:${id}`;
}
