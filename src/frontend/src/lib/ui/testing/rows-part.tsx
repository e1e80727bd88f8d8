/*
 * Shows plans as rows that are ticked off, edited, added and deleted in place, followed by a
 * pager, a long plain list and a folding row. All plan changes go through one array in state; the
 * figures on top count the whole array, while the rows show the part that fits the chosen status.
 * Sweeping swaps each row's lead for a checkbox and brings in a bar that dismisses the ticked
 * plans. Marking a plan done also offers an undo, which may run much later and so works on the
 * plans as they are by then.
 */
import { Check, Circle, Pencil, RotateCcw, Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { offerUndo } from '../../window/offer-undo.js';
import { wait } from '../../work/wait.js';
import { AddField } from '../add-field.js';
import { Badge } from '../badge.js';
import { Button, IconButton } from '../button.js';
import { Checkbox } from '../checkbox.js';
import { Choice } from '../choice.js';
import { FilterBar } from '../filter-bar.js';
import { FoldingRow } from '../list/folding-row.js';
import { Row } from '../list/row.js';
import { RowList } from '../list/row-list.js';
import { SelectionBar } from '../list/selection-bar.js';
import { useSelection } from '../list/use-selection.js';
import { NameField } from '../name-field.js';
import { Pager } from '../pager.js';
import { RelativeTime } from '../relative-time.js';
import { Screen } from '../screen.js';
import { ShowMore } from '../show-more.js';
import { Stat } from '../stat.js';
import { ToastList } from '../toast-list.js';

/**
 * The id is the row's key and what ticks and editing refer to, so it must be unique. addedAt is in
 * milliseconds, as Date.now gives it.
 */
type Plan = { id: string; text: string; isDone: boolean; source: 'manual' | 'mined'; addedAt: number };

/**
 * Built once when the module loads, so the ages count from then. Each plan is 9 days older than
 * the one before: index 0 is new and manual, 1 is 9 days old and mined, 2 is 18 days old and
 * manual, 3 is 27 days old, mined and the only one done. The texts cover a long line, a very long
 * word and a script without spaces.
 */
const PLANS = [
  'Ask the harbour master when the ferry leaves in winter, and whether the kitchen on board is open',
  'Rückfrage an die Werkstatt: Rechtsschutzversicherungsgesellschaften anschreiben',
  '给妈妈打电话',
  'Read the letter from March',
].map(
  (text, index): Plan => ({
    id: String(index),
    text,
    isDone: index === 3,
    source: index % 2 ? 'mined' : 'manual',
    addedAt: Date.now() - index * 86_400_000 * 9,
  }),
);

/**
 * 25 names, more than the 10 shown at once. They serve as row keys and as the list's texts, so
 * they must stay distinct and in the same order as the rows.
 */
const BERTHS = [...Array.from({ length: 24 }, (_, index) => `Berth ${index + 1}`), 'The quay at Zürich'];

export function RowsPart() {
  // Starts from the shared sample plans. Updates build new arrays and objects, so the samples stay
  // unchanged and a new mount shows them again.
  const [plans, setPlans] = useState(PLANS);
  const [status, setStatus] = useState<'open' | 'done' | 'all'>('all');
  // Stopping does not clear the ticks here. The rows therefore check this flag as well before they
  // look ticked.
  const [isSweeping, setIsSweeping] = useState(false);
  // Holds one id, so at most one plan is edited at a time and editing another closes the first
  // field.
  const [editedId, setEditedId] = useState<string | null>(null);
  // Drives the pager alone; the plans above are not cut into pages by it.
  const [page, setPage] = useState(2);
  const [isLetterOpen, setIsLetterOpen] = useState(true);
  // For "open" the inner comparison is false, so plans with isDone false pass; for "done" it is
  // true; "all" skips the comparison.
  const shown = plans.filter(({ isDone }) => status === 'all' || isDone === (status === 'done'));
  const keys = useMemo(() => shown.map(({ id }) => id), [shown]);
  // Works on the shown plans only, in their order, and not on those the status hides.
  const selection = useSelection(keys);
  // Merges the changes into the plan with this id and leaves the others as they are; an id that is
  // gone changes nothing. It starts from the latest plans and not from those of the render that
  // made it, which matters because an undo calls it after other edits may have happened.
  const change = (id: string, changes: Partial<Plan>) =>
    setPlans((plans) => plans.map((plan) => (plan.id === id ? { ...plan, ...changes } : plan)));
  // The undo sets only isDone back, so a text edited in the meantime survives. With the status
  // "open", the row leaves the list at once and returns on undo.
  const markDone = (id: string) => {
    change(id, { isDone: true });
    offerUndo('The plan is done.', () => change(id, { isDone: false }));
  };

  return (
    <Screen title="Plans" description="Items that are read and worked on where they stand.">
      <div className="grid grid-cols-3 gap-3">
        <Stat label="Open" value={String(plans.filter(({ isDone }) => !isDone).length)} />
        <Stat label="Done" value={String(plans.filter(({ isDone }) => isDone).length)} isGood />
        <Stat label="Total" value={String(plans.length)} />
      </div>
      <FilterBar label="Filter plans">
        <Choice
          label="Status"
          options={[
            { value: 'open', label: 'Open' },
            { value: 'done', label: 'Done' },
            { value: 'all', label: 'All' },
          ]}
          value={status}
          onChange={setStatus}
        />
        <Button size="small" onClick={() => setIsSweeping(!isSweeping)}>
          {isSweeping ? 'Stop sweeping' : 'Sweep'}
        </Button>
      </FilterBar>
      <AddField
        name="new-plan"
        label="New plan"
        placeholder="Add a new plan…"
        onAdd={async (text) => {
          // Stands before the check, so a refusal arrives as late as a success would and the
          // field's pending state shows in both cases.
          await wait(300);
          // Rejects the promise given to the field, and no plan is added. The length is that of
          // the text as handed over: "ab" is refused, "abc" passes.
          if (text.length < 3) throw new Error('This is too short for a plan.');
          // Copies the first sample for its remaining fields, so a new plan is manual and not
          // done. The new id, text and time must follow the spread, or the sample's values would
          // win and its id would appear twice.
          const plan = { ...PLANS[0]!, id: crypto.randomUUID(), text, addedAt: Date.now() };
          // Puts the new plan on top of the latest plans, since others may have changed during the
          // wait.
          setPlans((plans) => [plan, ...plans]);
        }}
      />
      <div>
        <RowList
          label="Plans"
          bar={
            isSweeping && (
              <SelectionBar selection={selection}>
                <Button size="small" onClick={() => setPlans(plans.filter(({ id }) => !selection.has(id)))}>
                  Dismiss selected
                </Button>
              </SelectionBar>
            )
          }
        >
          {shown.map((plan) => (
            <Row
              key={plan.id}
              isTicked={isSweeping && selection.has(plan.id)}
              isDimmed={plan.isDone}
              lead={
                isSweeping ? (
                  <Checkbox
                    label={<span className="sr-only">Select {plan.text}</span>}
                    isChecked={selection.has(plan.id)}
                    onChange={() => selection.toggle(plan.id)}
                  />
                ) : plan.isDone ? (
                  <Check aria-label="Done" className="text-good" />
                ) : (
                  <IconButton label="Mark done" size="small" onClick={() => markDone(plan.id)}>
                    <Circle />
                  </IconButton>
                )
              }
              title={
                plan.id === editedId ? (
                  <NameField
                    label="Plan"
                    start={plan.text}
                    onCommit={(text) => {
                      // Saves the text first, then leaves editing, which turns the field back into
                      // plain text. Cancelling does only the second, so the old text stays.
                      change(plan.id, { text });
                      setEditedId(null);
                    }}
                    onCancel={() => setEditedId(null)}
                  />
                ) : (
                  plan.text
                )
              }
              facts={
                <>
                  <Badge tone={plan.source === 'mined' ? 'sun' : 'violet'}>{plan.source}</Badge>
                  <RelativeTime time={plan.addedAt} />
                </>
              }
              actions={[
                plan.isDone
                  ? {
                      label: 'Reopen',
                      icon: <RotateCcw />,
                      // Takes effect without an undo offer, unlike marking done, since the row's
                      // own button reverses it.
                      onSelect: () => change(plan.id, { isDone: false }),
                    }
                  : { label: 'Edit', icon: <Pencil />, onSelect: () => setEditedId(plan.id) },
                {
                  label: 'Delete',
                  icon: <Trash2 />,
                  isDanger: true,
                  // Removes the plan by id from the whole array and not just from the shown part,
                  // so plans hidden by the status are kept.
                  onSelect: () => setPlans(plans.filter(({ id }) => id !== plan.id)),
                },
              ]}
            />
          ))}
        </RowList>
        <ShowMore shown={shown.length} total={1240} onMore={() => {}} />
      </div>
      <Pager label="Plans" page={page} pageCount={14} onChange={setPage} />
      <RowList label="Berths" texts={BERTHS} shownAtOnce={10}>
        {BERTHS.map((berth) => (
          <Row key={berth} title={berth} />
        ))}
      </RowList>
      <RowList label="Letters to read">
        <FoldingRow
          summary={<span className="truncate">From the harbour master, about the winter berth</span>}
          isOpen={isLetterOpen}
          onToggle={() => setIsLetterOpen(!isLetterOpen)}
          actions={
            <IconButton label="Delete letter" size="small">
              <Trash2 />
            </IconButton>
          }
        >
          The inner harbour is free from November on.
        </FoldingRow>
      </RowList>
      <ToastList />
    </Screen>
  );
}
