/*
 * Fetches the transcript of a run and offers it as a download, either as indented JSON or as
 * Markdown built from the same record. A failed request or an unusable body throws before a file
 * is made, and the caller has to show the message.
 */
import { getJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import type { RoundtableRun } from '#shared/graph/roundtable-run.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { downloadText } from '../../../transcripts/download-text.js';
import { buildTranscriptMarkdown } from './transcript-markdown.js';

export type TranscriptFormat = 'json' | 'md';

/** Saves the transcript that the server keeps of a run, which can hold more than the node does. */
export async function exportRoundtableTranscript(runId: string, format: TranscriptFormat): Promise<void> {
  // Encoding keeps an id with a slash or a question mark within one segment of the path.
  const run = await getJson<RoundtableRun>(`/api/roundtable/transcripts/${encodeURIComponent(runId)}`).catch(
    failWith('Failed to load transcript ({status})'),
  );
  // The type given to getJson is a claim and not a check, so a reply that is no record is stopped
  // here.
  if (!isRecord(run)) throw new Error('The transcript cannot be read');
  const fileName = `roundtable-${runId}.${format}`;
  if (format === 'md') downloadText(buildTranscriptMarkdown(run), fileName, 'text/markdown;charset=utf-8');
  else downloadText(JSON.stringify(run, null, 2), fileName, 'application/json;charset=utf-8');
}
