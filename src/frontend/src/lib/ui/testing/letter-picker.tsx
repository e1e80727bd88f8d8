/*
 * Draws a modal list from which one letter is picked, narrowed by a search over titles. The typed
 * text filters a fixed set of letters made on mount, and the matches feed the list, whose opened
 * row goes straight to the caller. The picker never closes itself after a pick, so the caller has
 * to unmount it.
 */
import { useMemo, useState } from 'react';
import { Dialog } from '../dialog.js';
import { ItemList } from '../list/item-list.js';
import { RelativeTime } from '../relative-time.js';
import { SearchField } from '../search-field.js';
import { EmptyState } from '../states.js';
import { type Letter, writeLetters } from './sample-letters.js';

/** How a dialog lets the user pick one of many things. */
export function LetterPicker({ onPick, onClose }: { onPick: (letter: Letter) => void; onClose: () => void }) {
  const [text, setText] = useState('');
  // Made once per mount, so typing filters the same 300 letters instead of writing new ones on
  // each keystroke.
  const letters = useMemo(() => writeLetters(300), []);
  // Empty or blank text trims to an empty string, which every title includes, so the whole set
  // shows.
  const found = letters.filter(({ title }) => title.toLowerCase().includes(text.trim().toLowerCase()));
  return (
    <Dialog isOpen title="Pick a letter" description="It will be added to the sources." onClose={onClose}>
      <div className="flex flex-col gap-3 pb-5">
        <SearchField
          label="Search letters"
          value={text}
          onChange={setText}
          resultsId="letters-to-pick"
          autoFocus
        />
        <ItemList
          id="letters-to-pick"
          label="Letters to pick"
          query={text}
          items={found}
          itemKey={({ id }) => id}
          row={({ title, text, writtenAt }) => ({
            title,
            detail: text,
            meta: <RelativeTime time={writtenAt} />,
          })}
          onOpen={onPick}
          empty={<EmptyState title="No letter fits" />}
          className="max-h-96 rounded-md border border-line"
        />
      </div>
    </Dialog>
  );
}
