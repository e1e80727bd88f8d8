/*
 * Lists the jobs that have ended in the last seven days as rows that fold open one at a time. The
 * answer is first freed of repeated failures, then cut to the number shown. A row sums up its job
 * by status, outcome and time; once it is open, EndedJob adds the full reason of a failure, new
 * memos, a way to the result and the log. The log is fetched only for jobs in `jobs.knownIds`; for
 * others the last line kept in the history has to do.
 */
import { useState } from 'react';
import { explainReason } from '#lib/server/explain-failure.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { FoldingRow } from '#lib/ui/list/folding-row.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { LogLines } from '#lib/ui/log-lines.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { ShowMore } from '#lib/ui/show-more.js';
import { openView } from '#lib/window/navigation.js';
import { nameJobType } from '#shared/jobs/job-names.js';
import type { JobDetail, JobHistoryAnswer, JobHistoryEntry } from '#shared/jobs/jobs.js';
import type { LastConsolidation } from '#shared/memory/consolidation.js';
import { textOf } from '#shared/values/unknown-values.js';
import { LAST_DIGEST_PATH, NewMemos } from '../runs/new-memos.js';
import { describeResult, findResultPlace } from './describe-result.js';
import { JobStatusBadge } from './job-status-badge.js';
import { formatDuration } from './job-times.js';
import { toLogLine } from './to-log-line.js';
import type { Jobs } from './use-jobs.js';

/**
 * The days in this path and the "this week" of the heading belong together. BackgroundTasksView
 * waits for the same path before it shows the list.
 */
export const HISTORY_PATH = '/api/jobs/history?days=7';
/**
 * The list begins with 8 rows, and each press adds three times as many: 8, 32, 56.
 */
const PAGE_SIZE = 8;

/** What has ended in the last days, each with what came of it. */
export function JobHistory({ jobs }: { jobs: Jobs }) {
  // After a failed reload there can be both data and an error. The old list then stays, and the
  // error is told only where there is nothing else to show.
  const { data, error } = useAnswer<JobHistoryAnswer>(HISTORY_PATH);
  const [shown, setShown] = useState(PAGE_SIZE);
  // One id for the whole list, so opening a row closes the one that was open.
  const [openId, setOpenId] = useState<string | null>(null);
  // Before the first answer this is empty too. That is why "Nothing yet" also asks whether there
  // is data.
  const entries = data?.entries.filter(isNews) ?? [];
  // The newest entry comes first, so this finds the last run. It is compared by identity below and
  // therefore has to come from the same filtered array.
  const lastConnections = entries.find(({ type }) => type === 'embed-index');
  return (
    <section aria-labelledby="job-history" className="flex flex-col gap-3">
      <h2 id="job-history" className="font-semibold text-base">
        What was done this week
      </h2>
      {error && !data && <p className="text-ink-faint text-sm">It cannot be read now.</p>}
      {data && entries.length === 0 && (
        <p className="text-ink-faint text-sm">
          Nothing yet. Work begins at night, after an import, or when you start it above.
        </p>
      )}
      {entries.length > 0 && (
        <>
          <RowList label="What was done this week">
            {entries.slice(0, shown).map((entry) => (
              <FoldingRow
                key={entry.id}
                isOpen={entry.id === openId}
                onToggle={() => setOpenId(entry.id === openId ? null : entry.id)}
                summary={
                  <>
                    <span className="shrink-0">{nameJobType(entry.type)}</span>
                    <JobStatusBadge status={entry.status} />
                    <span className="min-w-0 flex-1 truncate text-ink-faint text-sm">
                      {/* Why the last one has failed stands beside its button. */}
                      {!(entry.error && entry === lastConnections) && outcomeOf(entry)}
                    </span>
                    <span className="shrink-0 text-ink-faint text-xs tabular-nums">
                      took {formatDuration(entry.durationMs)} · <RelativeTime time={entry.finishedAt} />
                    </span>
                  </>
                }
              >
                <EndedJob entry={entry} isKnown={jobs.knownIds.has(entry.id)} />
              </FoldingRow>
            ))}
          </RowList>
          <ShowMore
            shown={Math.min(shown, entries.length)}
            total={entries.length}
            onMore={() => setShown(shown + 3 * PAGE_SIZE)}
          />
        </>
      )}
    </section>
  );
}

/**
 * An error goes before the figures, even if the job has left some.
 */
const outcomeOf = (entry: JobHistoryEntry) =>
  entry.error ? explainReason(entry.error) : describeResult(entry);

/** What fails again and again for one reason is told once, with its newest time. */
function isNews({ type, error }: JobHistoryEntry, index: number, entries: JobHistoryEntry[]): boolean {
  // An entry with an error stays only if it is the first of its type with that very text. If job_2
  // at 0 and job_1 at 1 failed alike, the search gives 0 for both, and job_1 is dropped.
  // Successful runs in between change nothing, and entries without an error all stay.
  return !error || entries.findIndex((other) => other.type === type && other.error === error) === index;
}

/** What a job has written is there until Kestrelbay is closed. */
function EndedJob({ entry, isKnown }: { entry: JobHistoryEntry; isKnown: boolean }) {
  // The path is null for a job that is no longer known, and `lastLog` is shown in place of the
  // steps.
  const { data } = useAnswer<JobDetail>(isKnown ? `/api/jobs/${encodeURIComponent(entry.id)}` : null);
  const name = nameJobType(entry.type);
  // This decides two things: whether a completed job gets a button, and whether the steps are
  // folded at first.
  const place = findResultPlace(entry.type);
  const lastDigest = useAnswer<LastConsolidation>(LAST_DIGEST_PATH).data?.summary;
  return (
    <div className="flex flex-col gap-2 pt-1.5 text-sm">
      {entry.error && <p className="break-words text-bad">{explainReason(entry.error)}</p>}
      {wrote(entry, textOf(lastDigest?.timestamp)) && <NewMemos />}
      {place && entry.status === 'completed' && (
        <Button size="small" className="self-start" onClick={() => openView(place.view)}>
          {place.label}
        </Button>
      )}
      {data ? (
        // Where nothing else is to be seen, it is open.
        <details open={!place || entry.error !== null}>
          <summary className="cursor-pointer text-ink-faint hover:text-ink">Each step</summary>
          <div className="mt-2">
            <LogLines
              label={`Log of ${name}`}
              lines={data.job.logs.map(toLogLine)}
              emptyText="No log entries yet…"
            />
          </div>
        </details>
      ) : (
        entry.lastLog && <p className="break-words text-ink-faint">{entry.lastLog}</p>
      )}
    </div>
  );
}

/** Whether a job is the digest that has ended at this time. */
function wrote({ type, createdAt, finishedAt }: JobHistoryEntry, digestTime: string): boolean {
  // The times are compared as text, which gives their order only while all three are written in
  // the same format and time zone. Both ends count. A digest stamped 01:04 belongs to the job that
  // ran from 01:00 to 01:05, and not to one that began at 02:00, so the new memos do not appear
  // under older or later runs.
  return type === 'consolidation-write' && createdAt <= digestTime && digestTime <= finishedAt;
}
