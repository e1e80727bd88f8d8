import { ChevronDown, CircleCheck } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import { Disclosure } from '#lib/ui/disclosure.js';
import { FoldingCard } from '../folding-card.js';
import { ChecklistItemRow } from './checklist-item-row.js';
import type { OnboardingStats } from './checklist-sections.js';
import { buildOnboardingProgress } from './onboarding-progress.js';
import { ProviderChips } from './provider-chips.js';

export function OnboardingChecklist({ stats, startsOpen }: { stats: OnboardingStats; startsOpen: boolean }) {
  const sections = buildOnboardingProgress(stats);
  const open = sections.filter(({ allComplete }) => !allComplete);
  const completed = sections.filter(({ allComplete }) => allComplete);
  return (
    <section className="flex flex-col gap-3">
      {open.length > 0 && (
        <h2 data-tutorial="home-onboarding" className="font-semibold text-lg">
          Onboarding
        </h2>
      )}
      <div className="grid grid-cols-1 items-start gap-4 @2xl:grid-cols-2">
        {open.map(({ title, items, completedCount, totalCount }) => (
          <FoldingCard
            key={title}
            title={title}
            done={completedCount}
            total={totalCount}
            startsOpen={startsOpen}
          >
            {title === 'Connect a Model' && <ProviderChips apiKeys={stats.apiKeys} has={stats.has} />}
            <ul className="-mx-2">
              {items.map((item) => (
                <ChecklistItemRow key={item.id} item={item} />
              ))}
            </ul>
          </FoldingCard>
        ))}
      </div>
      {completed.length > 0 && (
        <Disclosure
          icon={<CircleCheck className="text-good" />}
          title="Completed"
          description={`${completed.length} ${completed.length === 1 ? 'section' : 'sections'}`}
        >
          {completed.map(({ title, items, completedCount, totalCount }) => (
            <details key={title} className="group">
              <summary className="flex cursor-pointer list-none items-center gap-2 rounded-md py-1.5">
                <span className="font-medium">{title}</span>
                <Badge tone="good">
                  {completedCount}/{totalCount}
                </Badge>
                <ChevronDown className="ml-auto size-4 text-ink-faint transition-transform group-open:rotate-180" />
              </summary>
              <ul className="-mx-2">
                {items.map((item) => (
                  <ChecklistItemRow key={item.id} item={item} isCompact />
                ))}
              </ul>
            </details>
          ))}
        </Disclosure>
      )}
    </section>
  );
}
