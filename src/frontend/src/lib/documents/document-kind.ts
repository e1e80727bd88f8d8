import type { SaveQueue } from './save-queue.js';
import type { TextFormat } from './text-blocks.js';

/** What a save says of the text, if that has changed. Without a `base`, the server keeps the replaced one in a history. */
export type SentText = { text: string; base?: string };

export type DocumentItem = { id: string; updatedAt?: string };

/** A kind of texts that people write for longer than a moment, and the way in which the server keeps them. */
export type DocumentKind<Item extends DocumentItem> = {
  /** Parts its texts from those of other kinds that are kept on this computer. */
  name: string;
  format: TextFormat;
  /** Nothing is stored before the user says so. */
  isSavedByHand?: boolean;
  readText(item: Item): string;
  withText(item: Item, text: string): Item;
  /** What else the user changes of it. */
  fields: readonly (keyof Item)[];
  /** What people know it by. */
  titleOf(item: Item): string;
  /** Of this address the server tells when it has changed. */
  addressOf(id: string): string;
  queue: SaveQueue;
  load(id: string): Promise<Item>;
  /**
   * Rejects with what went wrong: an `ApiError`, or one behind that. Its status is 409 where the text has another `base` by
   * now, and 404 where somebody has deleted the document.
   */
  save(item: Item, stored: Item, text?: SentText): Promise<Item>;
  /** Makes another document of what the user has written of a deleted one, where saving does not do so by itself. */
  createAnew?(item: Item): Promise<Item>;
  /** In place of the usual comparison of the fields. */
  findChanges?(item: Item, stored: Item): object;
  merge?(answer: Item, changed: { item: Item; since: Item }): Item;
};

/** Under which the document lies on this computer, such as "notebook:abc". */
export function keyOf({ name }: Pick<DocumentKind<never>, 'name'>, id: string): string {
  return `${name}:${id}`;
}
