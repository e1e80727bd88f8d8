import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { Captioned } from '#lib/ui/captioned.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { Disclosure } from '#lib/ui/disclosure.js';
import { countOf } from '#lib/words/count-of.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { RedactionCategory } from '#shared/exports/claude-code-export.js';
import type { PreviewState } from './use-export-preview.js';

type PrivacyFiltersProps = {
  state: PreviewState;
  vocabulary: RedactionCategory[];
  onApply: () => void;
};

/** What of the user shall not go into the file. */
export function PrivacyFilters({ state, vocabulary, onApply }: PrivacyFiltersProps) {
  const { meta, applied, selected, setSelected, isChanged, isRefreshing } = state;
  const hasBrief = meta?.hasLumoraBrief ?? false;
  const stats = meta?.redactionStats ?? {};
  const leftOut = Object.values(stats).reduce((sum, count) => sum + count, 0);

  const toggle = (id: string, isWanted: boolean) => {
    const others = selected.categories.filter((other) => other !== id);
    setSelected({ ...selected, categories: isWanted ? [...others, id] : others });
  };

  return (
    <Disclosure
      title="Privacy filters"
      description={describeApplied(applied.categories.length, !applied.includeLumora, hasBrief)}
      badge={leftOut > 0 && <Badge>{countOf(leftOut, 'keystone')} filtered</Badge>}
    >
      <div className="flex flex-col gap-6">
        {hasBrief && (
          <Captioned title="Section inclusions">
            <Checkbox
              label="Exclude Lumora notes section"
              hint="The Lumora brief is synthesized AI-layer narrative — even with strict keystone filtering, the brief itself can carry intimate references. Check this for strict-mode exports where you want only the keystone-derived sections."
              isChecked={!selected.includeLumora}
              onChange={(isExcluded) => setSelected({ ...selected, includeLumora: !isExcluded })}
            />
          </Captioned>
        )}
        <Captioned title={`Sensitivity filters${hasBrief ? ' (per keystone)' : ''}`}>
          <p className="mb-4 text-ink-faint text-sm">
            An LLM tags each keystone with sensitivity categories. Toggle any to exclude keystones with that
            tag from the export. Tags are cached for the current keystone set — toggling doesn't burn fresh
            LLM calls; only Apply does.
          </p>
          <div className="grid grid-cols-[repeat(auto-fill,minmax(18rem,1fr))] gap-4">
            {vocabulary.map(({ id, label, desc }) => (
              <Checkbox
                key={id}
                label={
                  <>
                    {label}{' '}
                    {applied.categories.includes(id) && (stats[id] ?? 0) > 0 && (
                      <span className="text-sun text-xs">{stats[id]} excluded</span>
                    )}
                  </>
                }
                hint={desc}
                isChecked={selected.categories.includes(id)}
                onChange={(isWanted) => toggle(id, isWanted)}
              />
            ))}
          </div>
        </Captioned>
        <div className="flex flex-wrap items-center gap-3">
          <Button isBusy={isRefreshing} disabled={!isChanged} onClick={onApply}>
            {isRefreshing ? 'Classifying…' : isChanged ? 'Apply privacy filters' : 'Filters applied'}
          </Button>
          {isChanged && (
            <Button look="quiet" onClick={() => setSelected(applied)}>
              Reset to applied
            </Button>
          )}
          {isChanged && !isRefreshing && (
            <span className="text-ink-faint text-sm">Selection has changed — click to apply.</span>
          )}
        </div>
      </div>
    </Disclosure>
  );
}

function describeApplied(filterCount: number, isLumoraExcluded: boolean, hasBrief: boolean): string {
  if (filterCount === 0 && !isLumoraExcluded) return 'none active';
  return joinFacts(
    filterCount > 0 && countOf(filterCount, 'filter'),
    isLumoraExcluded && hasBrief && 'Lumora excluded',
  );
}
