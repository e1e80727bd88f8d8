import { join } from 'node:path';
import { readIfPresent, removeFile } from '#base/files/json-file.js';
import { listIds } from '#base/files/list-ids.js';
import { withoutFileMark } from '#base/files/parse-json.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import type { RoundtableRun, RoundtableTranscriptSummary } from '#shared/graph/roundtable-run.js';
import { cutText } from '#shared/texts/cut-text.js';
import { textOf } from '#shared/values/unknown-values.js';
import { isTooLate, refuseLateWriters } from '#store/records/late-writers.js';

const MAX_MESSAGE_LENGTH = 200;

export type TranscriptStore = ReturnType<typeof createTranscriptStore>;

/** Every run leaves one file in the profile, which nobody changes afterwards. It goes with its conversation. */
export function createTranscriptStore(dataRoot: string) {
  const getFolder = () => join(getActiveDataRoot(dataRoot), 'roundtable_runs');

  const listRuns = () => listIds(getFolder(), (id) => /^[\w-]+$/.test(id));

  const nameOf = (graphId: string) => join(getFolder(), graphId);

  async function save(run: RoundtableRun & { runId: string }): Promise<void> {
    // The models went on while the user has deleted the conversation.
    if (isTooLate(nameOf(run.context?.graphId ?? ''))) return;
    await writeFileAtomic(join(getFolder(), `${run.runId}.json`), JSON.stringify(run, null, 2));
  }

  /** The text of the file; null when there is none, or when the id would lead elsewhere. */
  async function read(runId: string): Promise<string | null> {
    const file = resolveWithinRoot(getFolder(), `${runId}.json`);
    const text = file.ok ? await readIfPresent(file.path) : null;
    return text && withoutFileMark(text);
  }

  /** The newest first. A limit below zero leaves out that many of the oldest. */
  async function list(limit: number): Promise<RoundtableTranscriptSummary[]> {
    const newest = (await listRuns()).sort().reverse().slice(0, limit);
    const summaries: RoundtableTranscriptSummary[] = [];
    // One after the other: a long conversation makes a large file.
    for (const id of newest) {
      try {
        summaries.push(summarize(JSON.parse((await read(id)) ?? '')));
      } catch {
        // One damaged file must not hide the others.
      }
    }
    return summaries;
  }

  /** Takes out the runs of conversations of which nothing is to stay. */
  async function forgetConversations(ended: ReadonlySet<string>): Promise<void> {
    for (const graphId of ended) refuseLateWriters(nameOf(graphId));
    for (const id of await listRuns()) {
      const text = (await read(id)) ?? '';
      // As it is written above. Within what was said, quotes are escaped.
      const isEnded = [...ended].some((graphId) => text.includes(`"graphId": ${JSON.stringify(graphId)}`));
      if (isEnded) await removeFile(join(getFolder(), `${id}.json`));
    }
  }

  return { save, read, list, forgetConversations };
}

function summarize(run: RoundtableRun): RoundtableTranscriptSummary {
  const { runId, startedAt, durationMs, orchestrator, config, input, results } = run;
  const depth = config?.synthesisDepth ?? config?.roundtableConfig?.synthesisDepth;
  return {
    runId,
    startedAt,
    durationMs,
    orchestrator,
    modelCount: results?.length ?? 0,
    synthesisDepth: textOf(depth) || undefined,
    message: cutText(textOf(input?.message), MAX_MESSAGE_LENGTH),
  };
}
