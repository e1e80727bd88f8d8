import { Check, Info } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Notice } from '#lib/ui/notice.js';
import type { ExportStaleness, LastExport } from '#shared/exports/claude-code-export.js';
import { hashBlock } from '#shared/texts/generated-block.js';

type DriftNoteProps = {
  staleness: ExportStaleness;
  lastExport?: LastExport;
  /** The text as it would be exported now. */
  text: string;
};

/** Whether an earlier export is still true. */
export function DriftNote({ staleness, lastExport, text }: DriftNoteProps) {
  const [hash, setHash] = useState<string | null>(null);
  useEffect(() => {
    let isWanted = true;
    void hashBlock(text).then((hash) => isWanted && setHash(hash));
    return () => {
      isWanted = false;
    };
  }, [text]);

  const { hasEverExported, isStale, daysSinceExport } = staleness;
  if (!hasEverExported || hash === null) return null;
  if (isStale) {
    return (
      <Notice tone="warning">
        <strong className="text-ink">Your context has drifted since last export</strong>
        <br />
        {describeDrift(staleness)}
      </Notice>
    );
  }
  const difference = lastExport && describeDifference(lastExport, hash);
  return (
    <p className="flex items-start gap-2 text-ink-soft text-sm [&_svg]:mt-0.5 [&_svg]:size-4 [&_svg]:shrink-0">
      {difference ? <Info aria-hidden className="text-sun" /> : <Check aria-hidden className="text-good" />}
      <span>
        Last export was {formatDays(daysSinceExport)}.{' '}
        {difference ?? 'Your CLAUDE.md is in sync with current context.'}
      </span>
    </p>
  );
}

/** Why Claude Code does not know the text yet; undefined when it does. */
function describeDifference({ blockHash, installed }: LastExport, hash: string): string | undefined {
  if (blockHash !== hash) return 'The text below is another one by now: save it again to take it along.';
  if (installed === 'nothing') return "Claude Code doesn't have it yet: the README in the bundle tells how.";
  if (installed === 'another') {
    return 'Claude Code still has another CLAUDE.md: replace it with the one from the bundle.';
  }
  return undefined;
}

function describeDrift({ daysSinceExport, keystoneDelta, lumoraBriefChanged }: ExportStaleness): string {
  const count = Math.abs(keystoneDelta ?? 0);
  const keystones = `${count} ${(keystoneDelta ?? 0) > 0 ? 'new' : 'fewer'} keystone${count === 1 ? '' : 's'}`;
  return [
    daysSinceExport !== null && `Last exported ${formatDays(daysSinceExport)}. `,
    count > 0 && keystones + (lumoraBriefChanged ? ', ' : '. '),
    lumoraBriefChanged && 'Lumora brief has been refreshed. ',
    'Re-export to bring Claude Code back in sync.',
  ]
    .filter(Boolean)
    .join('');
}

function formatDays(days: number | null): string {
  if (days === 0) return 'today';
  return days === 1 ? '1 day ago' : `${days ?? '—'} days ago`;
}
