import { Check } from 'lucide-react';
import { Button } from '../lib/ui/button.js';
import type { TutorialDefinition } from '../tutorials/tutorial.js';
import { listTutorials } from '../tutorials/tutorials.js';
import type { HasView } from './dashboard.js';
import { FoldingCard } from './folding-card.js';

type GuidedTutorialsListProps = {
  progress: { isCompleted: (id: string) => boolean };
  hasView: HasView;
  onStartTutorial: (tutorial: TutorialDefinition) => void;
};

export function GuidedTutorialsList({ progress, hasView, onStartTutorial }: GuidedTutorialsListProps) {
  const tutorials = listTutorials(hasView);
  const { isCompleted } = progress;
  return (
    <section className="flex flex-col gap-3">
      <h2 className="font-semibold text-lg">Guided Tutorials</h2>
      <FoldingCard
        title="Interactive Tutorials"
        done={tutorials.filter(({ id }) => isCompleted(id)).length}
        total={tutorials.length}
      >
        <ul className="divide-y divide-line">
          {tutorials.map((tutorial) => {
            const { id, title, description, steps } = tutorial;
            return (
              <li key={id} className="flex items-center gap-3 py-2.5">
                <div className="flex-1">
                  <p className="flex items-center gap-1.5 font-medium">
                    {title}
                    {isCompleted(id) && (
                      <Check role="img" aria-label="Completed" className="size-4 text-good" />
                    )}
                  </p>
                  <p className="text-ink-faint text-sm">
                    {description} · {steps.length} {steps.length === 1 ? 'step' : 'steps'}
                  </p>
                </div>
                <Button
                  aria-label={`${isCompleted(id) ? 'Replay' : 'Start'} ${title}`}
                  onClick={() => onStartTutorial(tutorial)}
                >
                  {isCompleted(id) ? 'Replay' : 'Start'}
                </Button>
              </li>
            );
          })}
        </ul>
      </FoldingCard>
    </section>
  );
}
