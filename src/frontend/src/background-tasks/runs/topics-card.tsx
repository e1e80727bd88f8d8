/*
 * Lets the user start the search for topics, set its limits, follow a run and open the newest
 * pages. Settings and run state come from two separate answers: the first fills the fields and is
 * changed through usePostedSettings, the second tells whether a run is going on and how the last
 * one ended. Starting posts the limits and then reloads the state, which brings up RunProgress,
 * and that asks every second. A failure is reworded by describeFailure, with help from the last
 * attempt at indexing.
 */
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { JobProgress } from '#lib/ui/job-progress.js';
import { Notice } from '#lib/ui/notice.js';
import { NumberField } from '#lib/ui/number-field.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { Switch } from '#lib/ui/switch.js';
import { raise } from '#lib/window/window-events.js';
import { JOB_NAMES } from '#shared/jobs/job-names.js';
import type {
  DistillationSettings,
  DistillationState,
  DistilledTopics,
} from '#shared/memory/distillation.js';
import { usePostedSettings } from '../settings/use-posted-settings.js';
import { pluralOf } from './counts.js';
import { useLastConnections } from './smart-connections-card.js';
import { WorkRow } from './work-row.js';

const STATUS_PATH = '/api/distillation/status';
const NEWEST_SHOWN = 5;

/** Finds what the memories are about, and writes a notebook page on each topic. */
export function TopicsCard() {
  const { settings, change } = usePostedSettings<DistillationSettings>('/api/distillation/settings');
  const { data: state, reload } = useAnswer<DistillationState>(STATUS_PATH);
  // True when the last indexing attempt left an error. In that case, advice to run a re-embed
  // would be of little use, and describeFailure points to the other row instead.
  const isHeldUp = Boolean(useLastConnections()?.error);
  const { attempt, isRunning } = useAttempts();
  // The fields need real values, so the whole row waits for the settings. The return stands below
  // the hooks to keep their order the same on each render.
  if (!settings) return null;
  const { enabled, intervalDays, minMemories, maxClusters, lastRunAt } = settings;

  const start = () =>
    attempt('The topics were not looked for', async () => {
      // Sends the limits as the settings hold them now. The interval stays out, as it concerns
      // only the runs that start by themselves.
      await sendJson('POST', '/api/distillation/run', { minMemories, maxClusters });
      // Without this the card would go on showing the state from before the start, and the
      // progress would not appear, since it hangs on state.running.
      await reload();
    });

  return (
    <WorkRow
      title={JOB_NAMES.distillation}
      purpose="Finds what your memories are about, and writes a page on each topic in your notebook."
      last={
        lastRunAt && (
          <p className="text-ink-soft text-sm">
            <RelativeTime time={lastRunAt} />
            {state?.lastResult &&
              `: ${pluralOf(state.lastResult.pagesCreated, 'page')} from ${pluralOf(state.lastResult.totalMemories, 'memory', 'memories')}`}
            .
          </p>
        )
      }
      isStarting={isRunning()}
      isRunning={state?.running === true}
      onRun={start}
      options={
        <>
          <Switch
            label="Find new ones by itself"
            hint="Soon after Kestrelbay is opened. A model is asked about each topic, which costs something if it is a paid one."
            isOn={enabled}
            onChange={(isOn) => change({ enabled: isOn })}
          />
          {enabled && (
            <NumberField
              label="Days between two runs"
              range={{ min: 1, max: 365 }}
              value={intervalDays}
              onCommit={(days) => change({ intervalDays: days })}
            />
          )}
          <div className="grid grid-cols-2 gap-3">
            <NumberField
              label="Most topics"
              range={{ min: 1, max: 100 }}
              value={maxClusters}
              onCommit={(count) => change({ maxClusters: count })}
            />
            <NumberField
              label="Fewest memories"
              hint="With less, nothing is looked for."
              range={{ min: 1, max: 100_000 }}
              value={minMemories}
              onCommit={(count) => change({ minMemories: count })}
            />
          </div>
        </>
      }
    >
      {state?.error && <Notice tone="warning">{describeFailure(state.error, isHeldUp)}</Notice>}
      {state?.running && <RunProgress />}
      <TopicPages />
    </WorkRow>
  );
}

/** From "Not enough embedded memories (12 < 50). Run the embedding job first." */
function describeFailure(error: string, isHeldUp: boolean): string {
  // Picks the two numbers out of the message: "(12 < 50)" gives "12" and "50", and the text
  // becomes "Only 12 memories can be compared yet, and 50 are needed." The pattern depends on that
  // exact form, with plain digits and single spaces.
  const [, found, needed] = /\((\d+) < (\d+)\)/.exec(error) ?? [];
  // Any other message has no match, leaves both undefined and is shown as it came. A found count
  // of 0 gets past this check, because the string "0" is truthy, and is worded as "No memory"
  // below.
  if (!found || !needed) return error;
  const count = Number(found) > 0 ? `Only ${pluralOf(Number(found), 'memory', 'memories')}` : 'No memory';
  const state = `${count} can be compared yet, and ${needed} are needed.`;
  // Its own row tells why.
  if (isHeldUp) return `${state} This waits for ${JOB_NAMES['embed-index']}.`;
  return `${state} A full re-embed under ${JOB_NAMES['embed-index']} makes more of them ready.`;
}

function RunProgress() {
  // Asks the same path as the card, but once a second. This component is mounted only while
  // state.running holds, so the frequent requests are limited to a run.
  const { data: state } = useAnswer<DistillationState>(STATUS_PATH, { everyMs: 1000 });
  const { phase, totalClusters = 0, completedClusters = 0 } = state ?? {};
  // Only this phase has a count to show: 3 of 8 gives 37.5, rounded to 38 percent. In the other
  // phases the percent is undefined and the detail says in words what is going on.
  const isCounted = phase === 'summarizing';
  const [isStopping, setIsStopping] = useState(false);
  const { attempt } = useAttempts();
  const stop = async () => {
    // Set before the request, so the press shows at once. The result of the attempt then decides:
    // it stays on when the stop was asked for, and goes off when that failed, so that the user can
    // press again.
    setIsStopping(true);
    const isAsked = await attempt('The search for topics was not stopped', () =>
      sendJson('POST', '/api/distillation/stop'),
    );
    setIsStopping(isAsked);
  };
  return (
    <JobProgress
      title="Finding topics"
      detail={
        isCounted
          ? `${completedClusters} of ${totalClusters} summed up`
          : phase === 'saving'
            ? 'Writing the pages…'
            : 'Comparing your memories…'
      }
      percent={isCounted ? Math.round((completedClusters / totalClusters) * 100) : undefined}
      onStop={stop}
      isStopping={isStopping}
    />
  );
}

function TopicPages() {
  // Falls back to an empty list while loading, which hides the heading too. Taking the first few
  // as the newest relies on the server sending the newest first.
  const topics = useAnswer<DistilledTopics>('/api/distillation/topics').data?.topics ?? [];
  if (topics.length === 0) return null;
  return (
    <div className="text-sm">
      <h3 className="mb-1 text-ink-soft">Newest pages</h3>
      <ul>
        {topics.slice(0, NEWEST_SHOWN).map(({ id, title }) => (
          <li key={id}>
            <button
              type="button"
              className="max-w-full truncate py-0.5 text-info hover:underline"
              onClick={() => raise('kestrelbay:open-notebook', { pageId: id })}
            >
              {title}
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}
