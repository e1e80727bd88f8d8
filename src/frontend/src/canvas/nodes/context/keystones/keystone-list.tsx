/*
 * Lists approved keystones as cards, with a button that hides them all and another that leads to
 * the full view when there are more than fit.
 */
import { useState } from 'react';
import { openView } from '#lib/window/navigation.js';
import type { Keystone } from '#shared/memory/keystones.js';
import { NodeButton } from '../../kit/node-button.js';
import { KeystoneCard } from './keystone-card.js';

/**
 * Cards are taken from the front, so the caller has to pass the latest first.
 */
const MOST_SHOWN = 12;

/** The latest keystones, of which one at a time can be read whole. */
export function KeystoneList({ keystones }: { keystones: Keystone[] }) {
  const [isShown, setIsShown] = useState(true);
  // Held here and not in the cards, so that opening one closes the other. It also outlasts hiding
  // the list: the same card is open when the list is shown again.
  const [openId, setOpenId] = useState<string | null>(null);
  return (
    <>
      <header className="mb-1 flex items-center justify-between">
        <h4 className="text-ink-faint text-xs">Approved (latest)</h4>
        <NodeButton look="quiet" aria-expanded={isShown} onClick={() => setIsShown(!isShown)}>
          {isShown ? 'Hide' : 'Show'}
        </NodeButton>
      </header>
      {isShown && keystones.length === 0 && <p className="text-ink-faint">None</p>}
      {isShown && (
        <div className="flex flex-col gap-1.5">
          {keystones.slice(0, MOST_SHOWN).map(({ id, content }) => (
            <KeystoneCard
              key={id}
              content={content}
              isOpen={id === openId}
              onToggle={() => setOpenId(id === openId ? null : id)}
            />
          ))}
          {keystones.length > MOST_SHOWN && (
            <NodeButton look="quiet" onClick={() => openView('keystones')}>
              See all {keystones.length.toLocaleString()}
            </NodeButton>
          )}
        </div>
      )}
    </>
  );
}
