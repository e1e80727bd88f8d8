import type { ReactNode } from 'react';
import type { InterestList } from '../../../../shared/interests.js';
import { openView } from '../navigation.js';
import { Button } from '../ui/button.js';
import { EmptyState } from '../ui/states.js';
import { useAnswer } from '../use-answer.js';

type FirstScanProps = {
  icon: ReactNode;
  title: string;
  hint: ReactNode;
  /** Starts a scan. */
  action: ReactNode;
};

/** Stands where digests will be, with the interests that a scan goes by. Without any, they come first. */
export function FirstScan({ icon, title, hint, action }: FirstScanProps) {
  const interests = useAnswer<InterestList>('/api/interests').data?.items;
  const openInterests = () => openView('interests');
  if (interests?.length === 0) {
    return (
      <EmptyState
        icon={icon}
        title={title}
        hint="Say first what interests you. Every scan goes by that."
        action={
          <Button look="primary" onClick={openInterests}>
            Add interests
          </Button>
        }
      />
    );
  }
  return (
    <EmptyState
      icon={icon}
      title={title}
      hint={hint}
      action={
        <div className="flex max-w-xl flex-col items-center gap-6">
          {interests && (
            <ul aria-label="Your interests" className="flex flex-wrap justify-center gap-1.5">
              {interests.map(({ id, title }) => (
                <li key={id} className="rounded-full bg-raised px-2.5 text-ink-soft text-xs leading-6">
                  {title}
                </li>
              ))}
              <li>
                <Button size="small" look="quiet" className="h-6!" onClick={openInterests}>
                  Change
                </Button>
              </li>
            </ul>
          )}
          <div className="flex gap-2">{action}</div>
        </div>
      }
    />
  );
}
