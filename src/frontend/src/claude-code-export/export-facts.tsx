import type { ExportMeta } from '../../../shared/claude-code-export.js';

export function ExportFacts({ meta }: { meta: ExportMeta }) {
  const { profileName, profileId, keystoneCount, hasLumoraBrief } = meta;
  const { total, identity, style, dos, donts } = keystoneCount;
  const facts = [
    ['Profile:', profileName || profileId],
    ['Keystones:', `${total} (${identity} identity · ${style} style · ${dos} do · ${donts} don't)`],
    ['Lumora brief:', hasLumoraBrief ? 'included' : 'not yet generated'],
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
