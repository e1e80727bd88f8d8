/*
 * Lists the entries of one region and offers a field to add another. The text lives in
 * `useKeptText`, `useTextEntry` turns it into the props of the input and a commit, and the commit
 * sends it through `edit`. The list itself changes only when a new `ikigai` is passed in.
 */
import { Plus } from 'lucide-react';
import type { IkigaiDocument, IkigaiRegion } from '../../../shared/ikigai.js';
import { useKeptText } from '../lib/forms/use-form.js';
import { IconButton } from '../lib/ui/button.js';
import { useTextEntry } from '../lib/ui/use-text-entry.js';
import { IkigaiEntry } from './ikigai-entry.js';
import { listItems } from './ikigai-regions.js';
import type { EditIkigai } from './use-ikigai.js';

type RegionPanelProps = { ikigai: IkigaiDocument; region: IkigaiRegion; edit: EditIkigai };

/** The entries of a circle or an intersection. */
export function RegionPanel({ ikigai, region, edit }: RegionPanelProps) {
  const items = listItems(ikigai, region);
  // `RegionList` uses the same key, so a text begun for a region belongs to that region and not to
  // one component.
  const entry = useKeptText(`ikigai/${region}`);
  // Only the setter is needed here; the text reaches the input through `useTextEntry`.
  const [, setText] = entry;
  // The field is not emptied after a success; only the text that was sent is taken out. If "Old
  // wood" was sent and the field now reads "Old wood, ropes", then ", ropes" remains. After a
  // failure nothing is taken out, so the text can be sent again.
  const { canCommit, commit, input } = useTextEntry(entry, {
    onCommit: async (text) => {
      // What is typed meanwhile is the next entry.
      if (await edit({ op: 'add-item', key: region, text })) setText((typed) => typed.replace(text, ''));
    },
  });
  return (
    <>
      {items.length === 0 ? (
        <p className="text-ink-faint">
          Nothing here yet — the material may not support this region, or add your own below.
        </p>
      ) : (
        <ul className="flex flex-col gap-0.5">
          {items.map((item) => (
            <IkigaiEntry key={item.id} item={item} region={region} edit={edit} />
          ))}
        </ul>
      )}
      <div className="mt-4 flex gap-2">
        <input
          aria-label="New entry"
          placeholder="Add your own — no receipts needed for self-knowledge"
          {...input}
          className="h-9 min-w-0 flex-1 rounded-md border border-line-strong bg-ground px-3 placeholder:text-ink-faint hover:border-ink-faint"
        />
        <IconButton label="Add" look="secondary" className="h-9!" disabled={!canCommit} onClick={commit}>
          <Plus />
        </IconButton>
      </div>
    </>
  );
}
