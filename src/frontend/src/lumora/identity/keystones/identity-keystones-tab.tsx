/*
 * Lays out the keystones tab: the brief, then proposals that wait for a decision, then the
 * approved keystones with the past ones among them. Single keystones are changed through the
 * actions, which both lists share, while review and revision are longer runs started from the
 * headers. The review button belongs to the pending section and goes away with it when nothing is
 * pending.
 */
import { Button } from '#lib/ui/button.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { Tooltip } from '#lib/ui/tooltip.js';
import type { IdentityBrief as Brief, LumoraKeystoneList } from '#shared/lumora/lumora-identity.js';
import { isActive } from '../identity-tabs.js';
import { TabPurpose } from '../notes/tab-purpose.js';
import type { useCycles } from '../use-cycles.js';
import { ApprovedKeystone } from './approved-keystone.js';
import { IdentityBrief } from './identity-brief.js';
import { PendingProposal } from './pending-proposal.js';
import type { KeystoneActions } from './use-keystone-actions.js';

const REVIEW_HINT =
  "Ask Lumora to decide these now: approve, fold into an existing keystone, or decline (declines are remembered so they aren't re-proposed). The same review runs nightly. You can still act on any of them here.";
const REVISION_HINT =
  'Ask Lumora to review older keystones with the perspective it has today. All dispositions (REAFFIRM / REFINE / SUPERSEDE / RETIRE / MERGE) apply directly and are logged in the Revisions tab, where anything can be reversed.';

type IdentityKeystonesTabProps = {
  /**
   * Where the server refuses the keystones, loadIdentity puts in two empty lists, so the tab then
   * looks the same as with no keystones.
   */
  keystones: Pick<LumoraKeystoneList, 'approved' | 'pending'>;
  actions: KeystoneActions;
  brief: Brief;
  /**
   * The two runs have their own state, but running is common to both: unless it is null, neither
   * can be started.
   */
  cycles: ReturnType<typeof useCycles>;
};

/** What Lumora holds true about herself, and what she thinks of adding or changing. */
export function IdentityKeystonesTab({
  keystones: { approved, pending },
  brief,
  actions,
  cycles: { review, revision, running },
}: IdentityKeystonesTabProps) {
  // Twelve approved keystones of which nine are active make the heading read "(9 + 3 historical)";
  // with no past ones it is just "(12)".
  const active = approved.filter(({ status }) => isActive(status)).length;
  // The texts and the rows of the list below are both made from this one array, so that the text
  // at an index belongs to the row at that index. Taking one of them from the unsorted list would
  // pair them wrongly.
  const sorted = sortKeystones(approved);
  const historical = approved.length - active;
  // A start button is locked by the common running value but shown as busy by its own isRunning,
  // so the user sees which run is holding up the other. Each proposal is given the full approved
  // list, since it names the keystones it would change only by id.
  return (
    <div className="flex flex-col gap-8">
      <IdentityBrief brief={brief} />
      {pending.length > 0 && (
        <section className="flex flex-col gap-3">
          <header className="flex items-center justify-between gap-4">
            <h2 className="font-semibold text-base">Pending review ({pending.length})</h2>
            <div className="flex gap-2">
              <StopButton errand={review} size="normal" />
              <Tooltip text={REVIEW_HINT}>
                <Button
                  look="primary"
                  disabled={running !== null}
                  isBusy={review.isRunning}
                  onClick={() => void review.start()}
                >
                  Let Lumora review
                </Button>
              </Tooltip>
            </div>
          </header>
          <TabPurpose lead="Lumora believes these may be true, but has found them only in her own notes. Say what holds, or leave it to her.">
            Mined from Lumora's journal without corroboration in the memory record. Lumora reviews these
            itself each night; approving or denying here is optional.
          </TabPurpose>
          {pending.map((proposal) => (
            <PendingProposal key={proposal.id} proposal={proposal} approved={approved} actions={actions} />
          ))}
        </section>
      )}
      <section className="flex flex-col gap-3">
        <header className="flex items-center justify-between gap-4">
          <div>
            <h2 className="font-semibold text-base">
              Approved Keystones ({active}
              {historical > 0 && ` + ${historical} historical`})
            </h2>
            <p className="text-ink-faint text-sm">
              What Lumora holds true of herself and of working with you.
            </p>
          </div>
          <div className="flex gap-2">
            <StopButton errand={revision} size="normal" />
            <Tooltip text={REVISION_HINT}>
              <Button
                disabled={running !== null}
                isBusy={revision.isRunning}
                onClick={() => void revision.start()}
              >
                Run revision cycle
              </Button>
            </Tooltip>
          </div>
        </header>
        {approved.length === 0 ? (
          <p className="rounded-lg border border-line border-dashed px-6 py-8 text-center text-ink-faint text-sm">
            No Lumora keystones yet. They emerge from the Dream Cycle as patterns are identified in self-notes
            and margin observations.
          </p>
        ) : (
          <RowList label="Approved keystones" texts={sorted.map(({ content }) => content)}>
            {sorted.map((keystone) => (
              <ApprovedKeystone key={keystone.id} keystone={keystone} actions={actions} />
            ))}
          </RowList>
        )}
      </section>
    </div>
  );
}

/** Those that count come first, and of these the newest: what was just approved is in sight. */
function sortKeystones(approved: LumoraKeystoneList['approved']): LumoraKeystoneList['approved'] {
  // An active a against a retired b gives 0 - 1 = -1, so a comes first. Only when both are alike
  // is the result 0, and the dates decide. They are compared as text with b first, which puts the
  // newest on top as long as they are written in one ISO form; a missing date becomes an empty
  // text and ends up last in its group. toSorted makes a new array, which matters because the
  // loaded identity is shared with the rest of the screen and must not be reordered.
  return approved.toSorted(
    (a, b) =>
      Number(isActive(b.status)) - Number(isActive(a.status)) ||
      (b.approvedAt ?? '').localeCompare(a.approvedAt ?? ''),
  );
}
