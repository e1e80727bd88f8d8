import { Check } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { startTutorial, useRunningTutorial } from '../tutorials/running-tutorial.js';
import { TUTORIALS } from '../tutorials/tutorials.js';
import { FoldingCard } from './folding-card.js';

export function GuidedTutorialsList({ startsOpen }: { startsOpen: boolean }) {
  const completed = useRunningTutorial((state) => state.completed);
  return (
    <section className="flex flex-col gap-3">
      <h2 className="font-semibold text-lg">Guided Tutorials</h2>
      <FoldingCard
        title="Interactive Tutorials"
        done={TUTORIALS.filter(({ id }) => completed.has(id)).length}
        total={TUTORIALS.length}
        startsOpen={startsOpen}
      >
        <ul className="divide-y divide-line">
          {TUTORIALS.map((tutorial) => {
            const { id, title, description, steps } = tutorial;
            return (
              <li key={id} className="flex items-center gap-3 py-2.5">
                <div className="flex-1">
                  <p className="flex items-center gap-1.5 font-medium">
                    {title}
                    {completed.has(id) && (
                      <Check role="img" aria-label="Completed" className="size-4 text-good" />
                    )}
                  </p>
                  <p className="text-ink-faint text-sm">
                    {description} · {steps.length} {steps.length === 1 ? 'step' : 'steps'}
                  </p>
                </div>
                <Button
                  aria-label={`${completed.has(id) ? 'Replay' : 'Start'} ${title}`}
                  onClick={() => startTutorial(tutorial)}
                >
                  {completed.has(id) ? 'Replay' : 'Start'}
                </Button>
              </li>
            );
          })}
        </ul>
      </FoldingCard>
    </section>
  );
}
