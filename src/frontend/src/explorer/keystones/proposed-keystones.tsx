/*
 * Finds the keystones that an answer's finished tool calls have proposed, and shows below it which
 * still wait and which are remembered. Ids are taken from the tool results, but the state of each
 * keystone comes from the list at `KEYSTONES_PATH`, so an approval made elsewhere shows here once
 * that list is reloaded.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { RowList } from '#lib/ui/list/row-list.js';
import type { Keystone, KeystoneList } from '#shared/memory/keystones.js';
import { parseMaybeJson } from '#shared/values/parse-maybe-json.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { isActive } from './check-ins.js';
import { PendingKeystone } from './pending-keystone.js';
import { KEYSTONES_PATH, reloadKeystones, useKeystoneActions } from './use-keystone-actions.js';

type FinishedCall = { toolName?: string; toolResult?: unknown };

/**
 * Typed as `unknown[]` so that `includes` accepts a `toolName` that is undefined.
 */
const PROPOSING_TOOLS: readonly unknown[] = ['keystone-propose', 'keystone.propose'];

/** What an answer has proposed to remember: the user says yes where they have asked for it. */
export function ProposedKeystones({ calls }: { calls: readonly FinishedCall[] }) {
  // A result such as `{"keystone":{"id":"k1"}}` gives `k1`. One without an id must not break the
  // others, so it is only sorted out by the check below.
  const ids = calls
    .filter(({ toolName }) => PROPOSING_TOOLS.includes(toolName))
    .map(({ toolResult }) => textOf(recordOf(recordOf(parseMaybeJson(toolResult)).keystone).id));
  // The list is requested by `Proposals` alone, so an answer that proposed nothing does not ask
  // for it.
  return ids.some(Boolean) ? <Proposals ids={ids} /> : null;
}

function Proposals({ ids }: { ids: readonly string[] }) {
  const { data } = useAnswer<Partial<KeystoneList>>(KEYSTONES_PATH);
  // Both lists count as empty until the data is there, and nothing is drawn then.
  const { pending = [], approved = [] } = data ?? {};
  const isProposed = ({ id }: Keystone) => ids.includes(id);
  const waiting = pending.filter(isProposed);
  // An approved keystone that is no longer active is not reported as remembered.
  const remembered = approved.filter((keystone) => isProposed(keystone) && isActive(keystone));
  if (waiting.length + remembered.length === 0) return null;
  return (
    <div className="flex flex-col gap-2 text-ink text-sm">
      {waiting.length > 0 && (
        <>
          <p className="font-medium">Remember this in every conversation?</p>
          <RowList label="Proposed keystones">
            {waiting.map((keystone) => (
              <Proposal key={keystone.id} {...{ keystone, approved }} />
            ))}
          </RowList>
        </>
      )}
      {remembered.map(({ id, content }) => (
        <p key={id} className="flex gap-1.5 text-ink-soft">
          <Check aria-hidden className="mt-0.5 size-4 text-good" />
          <span className="min-w-0 break-words">Remembered: {content}</span>
        </p>
      ))}
    </div>
  );
}

function Proposal({ keystone, approved }: { keystone: Keystone; approved: readonly Keystone[] }) {
  // Each proposal keeps its own `isEdited`, so opening one editor leaves the others closed.
  // Approvals are still one at a time, as their state is shared by the whole module.
  const actions = useKeystoneActions();
  const [isEdited, setIsEdited] = useState(false);
  // Gives undefined for a missing id and for a keystone that is no longer active; the row then
  // offers a plain approval.
  const findActive = (id?: string | null) => approved.find((each) => each.id === id && isActive(each));
  return (
    <PendingKeystone
      keystone={keystone}
      replaced={findActive(keystone.supersedes)}
      similar={findActive(keystone.mayReplace)}
      actions={actions}
      isEdited={isEdited}
      onEdit={() => setIsEdited(true)}
      onEditEnd={() => setIsEdited(false)}
      onSaved={reloadKeystones}
    />
  );
}
