/*
 * Greets the user in place of the tabs while an identity is still empty, and decides when it
 * counts as empty. The caller tests a loaded identity with isBlank and then renders FirstCycle,
 * with a picture of its own as the children. Wording and button labels follow whether Dream Cycles
 * run at night, and the two optional buttons appear only when their handlers are given.
 */
import type { ReactNode } from 'react';
import { Button } from '#lib/ui/button.js';
import { openView } from '#lib/window/navigation.js';
import { useDreamNights } from '#lib/work/use-dream-nights.js';
import { talkToLumora } from '../chat/ask-lumora.js';
import type { Identity } from './load-identity.js';

type FirstCycleProps = {
  /** Both are missing while there are none. */
  onOpenInsights?: () => void;
  onOpenChats?: () => void;
  children: ReactNode;
};

/**
 * Stands in place of all tabs until she has noted something. Chats and daily insights alone would leave them full of
 * zeros.
 */
export function FirstCycle({ onOpenInsights, onOpenChats, children }: FirstCycleProps) {
  // Compared with false further down and not merely negated: while the hook gives another falsy
  // value, the text says "In a Dream Cycle" but does not claim that the nights are off.
  const isDreaming = useDreamNights();
  return (
    <div className="grid grid-cols-1 items-center gap-8 pt-6 @3xl:grid-cols-2">
      <div className="flex max-w-md flex-col items-start gap-4">
        <h2 className="text-balance font-semibold text-xl">Lumora has yet to find out who she is</h2>
        <p className="text-ink-soft">
          She learns from what you talk about. {isDreaming ? 'At night' : 'In a Dream Cycle'} she thinks it
          over, and what she has learned stands here in her own words.
          {isDreaming === false && ' That is off at night: start one yourself, or turn it on.'}
        </p>
        <div className="flex flex-wrap gap-2">
          <Button look="primary" size="large" onClick={talkToLumora}>
            Talk to Lumora
          </Button>
          <Button look="quiet" size="large" onClick={() => openView('tasks')}>
            {isDreaming === false ? 'Have her think' : 'When does she think?'}
          </Button>
          {onOpenInsights && (
            <Button look="quiet" size="large" onClick={onOpenInsights}>
              What she has said to you
            </Button>
          )}
          {onOpenChats && (
            <Button look="quiet" size="large" onClick={onOpenChats}>
              Your chats with her
            </Button>
          )}
        </div>
      </div>
      {children}
    </div>
  );
}

/**
 * An identity with 3 chats and 2 daily insights but no notes is still blank, which is the case the
 * two optional buttons above are for.
 */
export function isBlank({ stats, timeline, keystones, sphere }: Identity): boolean {
  const counts = [
    stats.totalSelfNotes,
    stats.asideCount,
    timeline.total,
    keystones.approved.length,
    keystones.pending.length,
    sphere.revisions,
  ];
  // A missing figure counts like 0. A single pending keystone is enough to make the identity no
  // longer blank.
  return counts.every((count) => !count);
}
