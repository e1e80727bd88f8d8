import { countOf } from '#lib/words/count-of.js';
import type { ExportMeta } from '#shared/exports/claude-code-export.js';

export function ExportFacts({ meta }: { meta: ExportMeta }) {
  const { profileName, profileId, keystoneCount } = meta;
  const { total, identity, style, dos, donts } = keystoneCount;
  const facts = [
    ['Profile:', profileName || profileId],
    ['Keystones:', `${total} (${identity} identity · ${style} style · ${dos} do · ${donts} don't)`],
    ['Lumora brief:', describeBrief(meta)],
  ];
  return (
    <dl className="flex flex-wrap gap-x-6 gap-y-1 text-sm">
      {facts.map(([name, value]) => (
        <div key={name} className="flex gap-1.5">
          <dt className="text-ink-faint">{name}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

function describeBrief({ hasLumoraBrief, lumoraIncluded, lumoraSentencesLeftOut }: ExportMeta): string {
  if (!hasLumoraBrief) return 'not yet generated';
  if (!lumoraIncluded) return 'left out';
  if (lumoraSentencesLeftOut === 0) return 'included';
  return `included, ${countOf(lumoraSentencesLeftOut, 'private sentence')} left out`;
}
