/*
 * Loads the keystones and lays them out in two columns, approved ones with their check-ins on one
 * side, pending ones with the interview on the other. Above them stand the field for a new
 * keystone and the button that looks for more. Rows don't change the list themselves: they act
 * through the shared `actions` and reload the answer under `KEYSTONES_PATH`, from which everything
 * here is drawn again.
 */
import { type ReactNode, useState } from 'react';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { StopButton } from '#lib/ui/stop-button.js';
import type { KeystoneList } from '#shared/memory/keystones.js';
import { AddKeystone } from './add-keystone.js';
import { ApprovedKeystone } from './approved-keystone.js';
import { CheckIns, isActive } from './check-ins.js';
import { Interview } from './interview.js';
import { PendingKeystone } from './pending-keystone.js';
import { KEYSTONES_PATH, reloadKeystones, useKeystoneActions } from './use-keystone-actions.js';
import { useMiner } from './use-miner.js';

const SHOWN_AT_ONCE = 20;
const COLUMN_LOOK = 'contents @3xl:flex @3xl:min-w-0 @3xl:flex-col @3xl:gap-6';

/** What every conversation is told of the user, and what is proposed for it. */
export function KeystonesView() {
  // Either list may be missing from the answer, and an empty one then takes its place. As long as
  // there is data, an error does not push the columns off the screen.
  const { data, error, reload } = useAnswer<Partial<KeystoneList>>(KEYSTONES_PATH);
  // While the miner has a message, it stands in place of the screen's description.
  const { scan, message, error: scanError } = useMiner();
  return (
    <Screen
      title="Keystones"
      answers={[{ data, error, reload }]}
      description={
        message || 'What is always true of you. Every model is told, so you need not say it again.'
      }
      actions={
        <>
          <StopButton errand={scan} size="normal" />
          <Button isBusy={scan.isRunning} onClick={() => void scan.start()}>
            Look for new ones
          </Button>
        </>
      }
    >
      {scanError && <RetryNotice onRetry={() => void scan.start()}>{scanError}</RetryNotice>}
      <AddKeystone />
      {data ? (
        <KeystoneColumns pending={data.pending ?? []} approved={data.approved ?? []} />
      ) : error ? (
        <ErrorState title="Your keystones could not be loaded" message={error} onRetry={reload} />
      ) : (
        <LoadingState />
      )}
    </Screen>
  );
}

function KeystoneColumns({ pending, approved }: Pick<KeystoneList, 'pending' | 'approved'>) {
  // Shared by rows and check-ins, so that both work with the same state of running actions.
  const actions = useKeystoneActions();
  // Several at once, as another one must not take the draft of the first with it.
  const [editedIds, setEditedIds] = useState<ReadonlySet<string>>(new Set());
  // Gives a row the props that tie it to `editedIds`. Approved and pending rows share the one set,
  // keyed by id.
  const editing = (id: string) => ({
    isEdited: editedIds.has(id),
    // A new set is made each time, because React would take the same set, changed in place, for no
    // change. Starting from `ids` rather than `editedIds` keeps two changes made in one go.
    onEdit: () => setEditedIds((ids) => new Set(ids).add(id)),
    onEditEnd: () => setEditedIds((ids) => new Set([...ids].filter((each) => each !== id))),
  });
  // Finds the approved keystone that a proposal would replace or may contradict. It gives
  // undefined without an id, and also when that keystone is no longer active, as with one already
  // superseded.
  const findActive = (id?: string | null) => approved.find((each) => each.id === id && isActive(each));
  return (
    <div className="grid grid-cols-1 items-start gap-x-8 gap-y-6 @3xl:grid-cols-[3fr_2fr]">
      <div className={COLUMN_LOOK}>
        <Column
          title="Approved"
          texts={approved.map(({ content }) => content)}
          empty="None yet. Add the first above, or let a model ask you."
        >
          {approved.map((keystone) => (
            <ApprovedKeystone
              key={keystone.id}
              keystone={keystone}
              actions={actions}
              onSaved={reloadKeystones}
              {...editing(keystone.id)}
            />
          ))}
        </Column>
        <CheckIns approved={approved} actions={actions} />
      </div>
      <div className={COLUMN_LOOK}>
        {/* What waits for the user comes first where there is one column only. */}
        <Column
          className={pending.length > 0 ? '@max-3xl:order-first' : undefined}
          title="Pending"
          texts={pending.map(({ content }) => content)}
          empty="Nothing waits for you. Models propose a fact here when you tell them something lasting."
        >
          {pending.map((keystone) => (
            <PendingKeystone
              key={keystone.id}
              keystone={keystone}
              replaced={findActive(keystone.supersedes)}
              similar={findActive(keystone.mayReplace)}
              actions={actions}
              onSaved={() => reloadAnswers(KEYSTONES_PATH)}
              {...editing(keystone.id)}
            />
          ))}
        </Column>
        <Interview />
      </div>
    </div>
  );
}

type ColumnProps = {
  title: string;
  /**
   * Comes from the same list as the children and in the same order. Its length is also the number
   * in the heading.
   */
  texts: readonly string[];
  empty: string;
  className?: string;
  children: ReactNode;
};

/** Long lists grow when asked, so that what lies below stays within reach. */
function Column({ title, texts, empty, className, children }: ColumnProps) {
  // With none, the heading shows no number and the `empty` text takes the place of the list.
  const count = texts.length;
  return (
    <section aria-label={title} className={classNames('flex min-w-0 flex-col gap-2', className)}>
      <h2 className="font-semibold text-base">
        {title}{' '}
        <span className="font-normal text-ink-faint tabular-nums">{count > 0 && count.toLocaleString()}</span>
      </h2>
      {count === 0 ? (
        <p className="text-ink-faint text-sm">{empty}</p>
      ) : (
        <RowList label={`${title} keystones`} texts={texts} shownAtOnce={SHOWN_AT_ONCE}>
          {children}
        </RowList>
      )}
    </section>
  );
}
