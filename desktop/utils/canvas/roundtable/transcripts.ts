import { join } from 'node:path';
import { readIfPresent, removeFile } from '#base/files/json-file.js';
import { listIds } from '#base/files/list-ids.js';
import { withoutFileMark } from '#base/files/parse-json.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import {
  type RoundtableRun,
  type RoundtableTranscriptSummary,
  RUN_TAG,
} from '#shared/graph/roundtable-run.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { isTooLate, refuseLateWriters } from '#store/records/late-writers.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { parseRecord } from '#store/records/parse-record.js';
import { conversationOf } from '#store/records/search-indexes.js';

const MAX_MESSAGE_LENGTH = 200;

export type TranscriptStore = ReturnType<typeof createTranscriptStore>;

/** Every run leaves one file in the profile, which nobody changes afterwards. It goes with its conversation. */
export function createTranscriptStore(dataRoot: string) {
  const getFolder = () => join(getActiveDataRoot(dataRoot), 'roundtable_runs');

  const listRuns = () => listIds(getFolder(), (id) => /^[\w-]+$/.test(id));

  const fileOf = (runId: string) => join(getFolder(), `${runId}.json`);

  const nameOf = (graphId: string) => join(getFolder(), graphId);

  async function save(run: RoundtableRun & { runId: string }): Promise<void> {
    // The models went on while the user has deleted the conversation.
    if (isTooLate(nameOf(run.context?.graphId ?? ''))) return;
    await writeFileAtomic(fileOf(run.runId), JSON.stringify(run, null, 2));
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
      if (isFrom(ended, (await read(id)) ?? '')) await removeFile(fileOf(id));
    }
  }

  /** Takes out what these memories have kept: their own runs, and of others on the same canvas what was said before them. */
  async function forgetSaid(lost: readonly StoredEntry[]): Promise<void> {
    const talk = lost.filter(({ tags }) => tags?.includes('source:kestrelbay'));
    if (talk.length === 0) return;
    const runs = new Set(talk.map(({ tags }) => tagValue(tags, RUN_TAG)));
    const canvases = new Set(talk.flatMap((entry) => conversationOf(entry) ?? []));
    for (const id of await listRuns()) {
      const text = (await read(id)) ?? '';
      const run = isFrom(canvases, text) ? parseRecord(text) : undefined;
      if (runs.has(id)) await removeFile(fileOf(id));
      else if (run) {
        const input = { ...recordOf(run.input), chatHistory: undefined };
        await writeFileAtomic(fileOf(id), JSON.stringify({ ...run, input }, null, 2));
      }
    }
  }

  return { save, read, list, forgetConversations, forgetSaid };
}

/** By the text of its file, as it is written above. Within what was said, quotes are escaped. */
function isFrom(graphIds: ReadonlySet<string>, text: string): boolean {
  return [...graphIds].some((graphId) => text.includes(`"graphId": ${JSON.stringify(graphId)}`));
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
