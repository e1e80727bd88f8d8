import { useState } from 'react';
import type { IkigaiDocument } from '../../../shared/ikigai.js';
import { nameModel } from '../lib/model-names.js';
import { Card } from '../lib/ui/card.js';
import { CenterPanel } from './center-panel.js';
import { IkigaiDiagram } from './ikigai-diagram.js';
import { countEntries, IKIGAI_REGIONS, listItems, REGION_KEYS, type RegionKey } from './ikigai-regions.js';
import { RegionPanel } from './region-panel.js';
import type { EditIkigai } from './use-ikigai.js';

/** The diagram, and beside it what stands in the region that is selected. */
export function IkigaiMap({ ikigai, edit }: { ikigai: IkigaiDocument; edit: EditIkigai }) {
  const [region, setRegion] = useState<RegionKey>('center');
  const { title, blurb, color } = IKIGAI_REGIONS[region];
  const total = REGION_KEYS.reduce((sum, key) => sum + listItems(ikigai, key).length, 0);
  return (
    <div className="grid grid-cols-1 items-start gap-8 @3xl:grid-cols-2">
      {/* The drawing has a wide margin of its own. */}
      <figure className="-my-8 @3xl:@max-5xl:-mx-6">
        <IkigaiDiagram ikigai={ikigai} selected={region} onSelect={setRegion} />
        <figcaption className="px-6 pb-8 text-center">
          {ikigai.reflection && <p className="mb-2 text-ink-soft italic">“{ikigai.reflection}”</p>}
          <p className="text-ink-faint text-xs">{describeOrigin(ikigai)}</p>
        </figcaption>
      </figure>
      {/* The statement is what one comes for: where there is one column, it begins it. */}
      <div className="flex flex-col gap-3 @max-3xl:order-first">
        <Card label={title}>
          <header className="mb-4">
            <h2 className="flex items-center gap-2 font-semibold text-base">
              <span aria-hidden className="size-2.5 rounded-full" style={{ background: color }} />
              {title}
            </h2>
            <p className="text-ink-faint text-sm">{blurb}</p>
          </header>
          {region === 'center' ? (
            <CenterPanel ikigai={ikigai} edit={edit} />
          ) : (
            <RegionPanel key={region} ikigai={ikigai} region={region} edit={edit} />
          )}
        </Card>
        <p className="text-ink-faint text-xs">
          {countEntries(total)} · ⚲ chips show which keystones, timeline observations, and notes support an
          entry — hover to read them. Edited and locked entries survive every regeneration; deleting is
          telling the deck it read you wrong.
        </p>
      </div>
    </div>
  );
}

function describeOrigin({ version, sources, updatedAt, model }: IkigaiDocument): string {
  const { keystones, timeline, notebook } = sources;
  const notes = notebook ? ` + ${notebook} notes` : '';
  const day = new Date(updatedAt).toLocaleDateString('en-US', { dateStyle: 'long' });
  const drawn = `v${version} · drawn from ${keystones} keystones + ${timeline} observations${notes}`;
  return `${drawn} · ${day}${model.id ? ` · by ${nameModel(model.id)}` : ''}`;
}
