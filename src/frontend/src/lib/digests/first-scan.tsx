/*
 * Fills the place of the digests with the user's interests, a field for adding one and the button
 * for a scan. What it shows hangs on the loaded list: an empty one hides the scan button and puts
 * the focus on the field. Adding an interest reloads that list, which then brings the button into
 * view.
 */
import type { ReactNode } from 'react';
import type { InterestList, NewInterest } from '#shared/news/interests.js';
import { sendJson } from '../server/api.js';
import { reloadAnswers, useAnswer } from '../server/use-answer.js';
import { AddField } from '../ui/add-field.js';
import { EmptyState } from '../ui/states.js';
import { openView } from '../window/navigation.js';

const INTERESTS = '/api/interests';

type FirstScanProps = {
  icon: ReactNode;
  title: string;
  hint: ReactNode;
  /** The button that starts a scan. */
  action: ReactNode;
};

/**
 * Stands in place of the digests until there is one, with the interests that a scan goes by. Who has none yet writes
 * the first one here.
 */
export function FirstScan({ icon, title, hint, action }: FirstScanProps) {
  // Undefined until the list has loaded, which is not the same as empty.
  const interests = useAnswer<InterestList>(INTERESTS).data?.items;
  // True only for a loaded list of length 0. While the list is unknown, `undefined === 0` is
  // false, so the usual hint and the scan button show and nobody is told that they have no
  // interests.
  const isWithout = interests?.length === 0;
  return (
    <EmptyState
      icon={icon}
      title={title}
      hint={isWithout ? 'Say first what interests you. Every scan goes by that.' : hint}
      action={
        <div className="flex w-[min(28rem,80vw)] flex-col items-center gap-5">
          {interests && interests.length > 0 && (
            <ul aria-label="Your interests" className="flex flex-wrap justify-center gap-1.5">
              {interests.map(({ id, title }) => (
                <li key={id}>
                  <button
                    type="button"
                    onClick={() => openView('interests', id)}
                    className="rounded-full bg-raised px-2.5 text-ink-soft text-xs leading-6 hover:text-ink"
                  >
                    {title}
                  </button>
                </li>
              ))}
            </ul>
          )}
          <div className="w-full text-left">
            <AddField
              name="first-interest"
              label="New interest"
              placeholder={isWithout ? 'Such as gardens, chess or Bremen' : 'What else interests you?'}
              autoFocus={isWithout}
              onAdd={addInterest}
            />
          </div>
          {!isWithout && <div className="flex gap-2">{action}</div>}
        </div>
      }
    />
  );
}

/**
 * The text typed becomes the title, and the description starts empty.
 */
async function addInterest(title: string): Promise<void> {
  const interest: NewInterest = { title, description: '', source: 'manual' };
  // `finally` reloads after a refusal too and still passes the rejection on to `AddField`. The
  // promise settles only after the reload, so on success the answers have been asked for again by
  // then.
  await sendJson('POST', INTERESTS, interest).finally(() => reloadAnswers(INTERESTS));
}
