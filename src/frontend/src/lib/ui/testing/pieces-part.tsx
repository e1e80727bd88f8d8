/*
 * Lays out notices, running jobs, folding sections, a log and tabs on one screen, with a picker
 * dialog and a side panel that open over it. Plain state values connect the controls to what they
 * change, and no data is loaded by the code itself. The header buttons raise a flag that mounts
 * the dialog or the panel, and closing lowers it again. A picked letter comes back as its id,
 * which then becomes the label of the button that opened the picker.
 */
import { BookOpen, Clock } from 'lucide-react';
import { useState } from 'react';
import { Badge } from '../badge.js';
import { Button } from '../button.js';
import { Captioned } from '../captioned.js';
import { Card } from '../card.js';
import { Disclosure } from '../disclosure.js';
import { Dot } from '../dot.js';
import { JobProgress } from '../job-progress.js';
import { KeyValues } from '../key-values.js';
import { LogLines } from '../log-lines.js';
import { LongText } from '../long-text.js';
import { Notice } from '../notice.js';
import { RefreshButton } from '../refresh-button.js';
import { Screen } from '../screen.js';
import { SidePanel } from '../side-panel.js';
import { Tabs } from '../tabs.js';
import { LetterPicker } from './letter-picker.js';

/**
 * Mixes Latin words with a Chinese sentence that has no spaces, so wrapping is tried on both. It
 * is longer than the 100 passed as the limit in the journal tab, and the side panel shows it
 * whole.
 */
const TEXT =
  'High water was at six. We waited on the pier until the ferry came, and spoke about who decides what a model may remember, and who gets to look at it afterwards. 今天下午在图书馆读了三个小时。';

export function PiecesPart() {
  // Controls the first folding section, which starts open. The version history section gets no
  // such state and is left to fold by itself.
  const [isOpen, setIsOpen] = useState(true);
  const [isPanelOpen, setIsPanelOpen] = useState(false);
  // The picker is mounted only while this is true, so its search text starts empty each time it
  // opens.
  const [isPicking, setIsPicking] = useState(false);
  // Null until something is picked, which makes the button fall back to "Pick a letter".
  const [picked, setPicked] = useState<string | null>(null);
  // Shared by two controls: the refresh button and the first job's stop both set it, and both show
  // it. Pressing refresh therefore also puts the job into its stopping look.
  const [isStopping, setIsStopping] = useState(false);
  // Dismissing takes the notice out of the tree until this component is mounted again.
  const [hasNotice, setHasNotice] = useState(true);
  // Has to equal the id of one of the tabs. The journal has an id of its own, while the other tabs
  // use their label as id and as content, so "Chats" is the value for the last one.
  const [tab, setTab] = useState('journal');
  // The one starting line matters to the count below: the number of lines before a write equals
  // the number of that write.
  const [lines, setLines] = useState([{ text: 'Reading 200 memories' }]);
  // Each line is numbered by how many lines came before it, so the first click adds "1 groups
  // written". Every fourth is marked good: at the fourth click 4 lines are known, 4 % 4 is 0, and
  // the tone becomes "good"; at the fifth the remainder is 1 and the tone is undefined. Building
  // on the known lines keeps quick clicks from overwriting each other.
  const write = () =>
    setLines((known) => [
      ...known,
      { text: `${known.length} groups written`, tone: known.length % 4 ? undefined : ('good' as const) },
    ]);

  // The picker and the panel are siblings of the screen inside the outer box, not children of its
  // content. Their flags are independent, so opening one does not close the other.
  return (
    <div className="relative h-full">
      <Screen
        title="Smaller pieces"
        description="Sections, facts, running jobs and their logs."
        actions={
          <>
            <RefreshButton isLoading={isStopping} onClick={async () => setIsStopping(true)} />
            <Button onClick={() => setIsPicking(true)}>{picked ?? 'Pick a letter'}</Button>
            <Button onClick={() => setIsPanelOpen(true)}>Review 3 proposals</Button>
          </>
        }
      >
        {hasNotice && (
          <Notice tone="bad" onDismiss={() => setHasNotice(false)}>
            The scan did not finish. What it found until then is listed below.
          </Notice>
        )}
        <JobProgress
          title="Memory Digest"
          detail="Group 12 of 40: travel"
          percent={30}
          meta="started 2m ago"
          isStopping={isStopping}
          onStop={() => setIsStopping(true)}
        />
        <JobProgress title="Scanning memories" detail="Thinking of a question…" onStop={() => {}} />
        <Disclosure
          title="Daily fridge update"
          description="Every day at 6:00"
          icon={<Clock />}
          badge={
            <Badge tone="good">
              <Dot tone="good" /> last run ok
            </Badge>
          }
          isOpen={isOpen}
          onToggle={setIsOpen}
        >
          <div className="flex flex-col gap-5">
            <KeyValues
              entries={[
                { label: 'Schedule', value: '0 6 * * *' },
                {
                  label: 'Address',
                  value: 'http://localhost:8765/api/scheduled-tasks/fridge/output/latest',
                },
                { label: 'Last run', value: 'Took 340 ms' },
                { label: 'Error', value: null },
              ]}
            />
            <Captioned
              title="Output"
              actions={
                <Button size="small" look="quiet" onClick={write}>
                  Write a line
                </Button>
              }
            >
              <LogLines label="Output" lines={lines} />
            </Captioned>
          </div>
        </Disclosure>
        <Disclosure title="Version history" description="Archived copies of your profile">
          Nothing here.
        </Disclosure>
        <Tabs
          label="Records"
          current={tab}
          onChange={setTab}
          tabs={[
            {
              id: 'journal',
              label: 'Journal',
              icon: <BookOpen />,
              count: 3,
              content: (
                <Card>
                  <LongText text={TEXT} limit={100} />
                </Card>
              ),
            },
            ...[
              'Decisions',
              'Collaboration',
              'Scratchpad',
              'Questions',
              'Activity',
              'Revisions',
              'Chats',
            ].map((label) => ({ id: label, label, content: label })),
          ]}
        />
      </Screen>
      {isPicking && (
        <LetterPicker
          onPick={({ id }) => {
            // The id is kept before the picker goes away. Closing is needed here because the
            // picker only reports the choice and leaves its own removal to its parent.
            setPicked(id);
            setIsPicking(false);
          }}
          onClose={() => setIsPicking(false)}
        />
      )}
      {isPanelOpen && (
        <SidePanel title="Review 3 proposals" onClose={() => setIsPanelOpen(false)}>
          {TEXT}
        </SidePanel>
      )}
    </div>
  );
}
