import type { StoreApi } from 'zustand';
import { offerUndo } from '../window/offer-undo.js';
import { showToast } from '../window/toast.js';
import type { DocumentItem, DocumentKind } from './document-kind.js';
import { pickFields } from './item-fields.js';
import type { DocumentState } from './text-document.js';

/** Long enough to read into the new text. */
const OFFER_MS = 30_000;
const NOTE_MS = 8000;

type OpenText<Item> = {
  state: Pick<StoreApi<DocumentState<Item>>, 'getState' | 'subscribe'>;
  read(): Item;
  put(changed: Item): Promise<void>;
  save(): Promise<boolean>;
};

/**
 * Offers to bring back a text that was just replaced: many press such a button to see what it does, and know of neither
 * undoing nor the history. The offer ends with the next change, which would be lost with the new text.
 */
export function createTakeBack<Item extends DocumentItem>(
  { readText, withText, titleOf, fields }: DocumentKind<Item>,
  { state, read, put, save }: OpenText<Item>,
) {
  let end = () => {};

  function offer(before: Item): void {
    const text = readText(before);
    const written = readText(read());
    if (!text.trim() || written === text) return;
    // A new text often brings its own title, so the title is taken back with it.
    const title = pickFields(
      before,
      fields.filter((field) => field === 'title'),
    );
    const takeBack = async () => {
      end();
      if (!(await save())) {
        showToast(`The text was not taken back: ${state.getState().error}`, NOTE_MS, 'error');
      } else if (readText(read()) === written) {
        await put(withText({ ...read(), ...title }, text));
      } else {
        showToast(
          'You have written on, so nothing was taken back. The text before is in the history.',
          NOTE_MS,
        );
      }
    };
    end();
    const withdraw = offerUndo(`“${titleOf(before)}” has another text now.`, takeBack, {
      label: 'Take back',
      durationMs: OFFER_MS,
    });
    const stopWatching = state.subscribe(({ item }) => readText(item) !== written && end());
    end = () => {
      stopWatching();
      withdraw();
    };
  }

  return { offer, end: () => end() };
}
