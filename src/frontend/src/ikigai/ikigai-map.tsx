/*
 * Lays out a finished ikigai: the diagram with its caption, the panel for the middle, the changes
 * since the last drawing, and a list for each circle and intersection. The selected region is the
 * only state, and it ties the diagram to the lists: either can set it, and both are drawn from it.
 * Edits change nothing here; they go out through `edit`, and their result comes back as a new
 * `ikigai`.
 */
import { useState } from 'react';
import { nameModel } from '#lib/words/model-names.js';
import type { IkigaiDocument } from '#shared/profile/ikigai.js';
import { CenterPanel } from './center-panel.js';
import { compareDrawings, DrawingChanges } from './drawing-changes.js';
import { IkigaiDiagram } from './ikigai-diagram.js';
import { countEntries, listItems, REGION_KEYS, type RegionKey } from './ikigai-regions.js';
import { RegionList } from './region-list.js';
import type { EditIkigai } from './use-ikigai.js';

type IkigaiMapProps = {
  ikigai: IkigaiDocument;
  /** How it stood before the last drawing, while the user may wonder what has changed. */
  before: IkigaiDocument | null;
  edit: EditIkigai;
};

/** The sentence in the middle, the diagram, and all that stands in its regions. */
export function IkigaiMap({ ikigai, before, edit }: IkigaiMapProps) {
  // `center` has no list among the regions below, so it also stands for "no list selected":
  // closing a list falls back to it.
  const [region, setRegion] = useState<RegionKey>('center');
  // `REGION_KEYS` leaves out the center, so the sentence in the middle is not counted. Three
  // entries in `love` and two in `passion` give 5.
  const total = REGION_KEYS.reduce((sum, key) => sum + listItems(ikigai, key).length, 0);
  // Compared even without a `before`, since each list needs `changes.added`; only the notice about
  // the changes waits for it.
  const changes = compareDrawings(before, ikigai);
  return (
    <div className="grid grid-cols-1 items-start gap-x-10 gap-y-6 @4xl:grid-cols-[minmax(0,5fr)_minmax(0,6fr)] @4xl:grid-rows-[auto_1fr]">
      {/* The drawing has a wide margin of its own. */}
      <figure className="-my-8 @4xl:-mx-8 @4xl:sticky @4xl:top-0 @max-4xl:order-1 @4xl:row-span-2">
        <IkigaiDiagram ikigai={ikigai} selected={region} onSelect={setRegion} />
        <figcaption className="mx-auto max-w-[56ch] px-4 pb-8 text-center">
          {ikigai.reflection && <p className="mb-3 text-ink-soft italic">“{ikigai.reflection}”</p>}
          <p className="text-ink-faint text-xs">{describeOrigin(ikigai)}</p>
        </figcaption>
      </figure>
      <CenterPanel ikigai={ikigai} edit={edit} />
      <div className="@max-4xl:order-2">
        {before && <DrawingChanges changes={changes} />}
        <div className="grid grid-cols-[repeat(auto-fill,minmax(17rem,1fr))] items-start gap-x-6 gap-y-5">
          {REGION_KEYS.map((key) => (
            <RegionList
              key={key}
              ikigai={ikigai}
              region={key}
              edit={edit}
              added={changes.added}
              isSelected={region === key}
              onSelect={(isSelected) => setRegion(isSelected ? key : 'center')}
            />
          ))}
        </div>
        <p className="mt-6 px-3 text-ink-faint text-xs">
          {countEntries(total)} · ⚲ chips show which keystones, timeline observations, and notes support an
          entry — hover to read them. Edited and locked entries survive every regeneration; deleting is
          telling the deck it read you wrong.
        </p>
      </div>
    </div>
  );
}

/**
 * Gives, for example, "v3 · drawn from 12 keystones + 5 observations + 2 notes", then the day and
 * the model. The notes drop out when there are none, and the model when its id is empty.
 */
function describeOrigin({ version, sources, updatedAt, model }: IkigaiDocument): string {
  const { keystones, timeline, notebook } = sources;
  const notes = notebook ? ` + ${notebook} notes` : '';
  // The wording is fixed to US English, but the day is that of the user's own time zone.
  const day = new Date(updatedAt).toLocaleDateString('en-US', { dateStyle: 'long' });
  const drawn = `v${version} · drawn from ${keystones} keystones + ${timeline} observations${notes}`;
  return `${drawn} · ${day}${model.id ? ` · by ${nameModel(model.id)}` : ''}`;
}
