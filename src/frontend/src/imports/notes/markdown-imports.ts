import { create } from 'zustand';
import type { MarkdownImportEvent, MarkdownImportSummary } from '../../../../shared/markdown-import.js';
import { explainSilence, readRefusal } from '../../lib/api.js';
import { readServerSentEvents } from '../../lib/server-sent-events.js';
import { withStreamSlot } from '../../lib/stream-slots.js';
import { createWorkList, type WorkState } from '../../lib/work-list.js';
import { announceOutcome } from '../chosen-tab.js';
import { count, describeNothing, type Outcome } from '../outcome.js';

export const markdownImports = createWorkList<MarkdownImportSummary>();

/** How far the folder is that is being read. */
export const useMarkdownProgress = create<{ percent?: number; detail: string }>(() => ({ detail: '' }));

export async function importMarkdownFolder(root: string): Promise<void> {
  const work = await markdownImports.start([
    { name: root, run: (signal) => withStreamSlot(() => followImport(root, signal), { signal }) },
  ]);
  if (work) announceOutcome('notes', 'Notes', describePages(work));
}

export function describePages({ results, failures, isStopping }: WorkState<MarkdownImportSummary>): Outcome {
  const [summary] = results;
  if (!summary) {
    const reasons = failures.map(({ reason }) => reason);
    return describeNothing(reasons, isStopping);
  }
  const { count: pages, total, skipped = 0, suspect = 0, errors, errorCount = errors.length } = summary;
  const untold = errorCount - errors.length;
  return {
    headline: pages === 0 ? 'No new pages' : `${count(pages, 'new page')} in your notebook`,
    details: [
      summary.aborted && 'Stopped. These pages stay; the same folder goes on from there.',
      total === 0 && !summary.aborted && 'There are no Markdown files in this folder.',
      skipped > 0 && `${count(skipped, 'page')} ${skipped === 1 ? 'was' : 'were'} there already.`,
      suspect > 0 && `${count(suspect, 'page')} may lack text: compare with the original.`,
    ].filter((line) => typeof line === 'string'),
    problems: [
      ...errors.map(({ file, error }) => `${file}: ${error}`),
      ...(untold > 0 ? [`and ${count(untold, 'more file')}`] : []),
    ],
    hasFailed: false,
  };
}

/** The server goes on for as long as somebody reads its answer. */
async function followImport(root: string, signal: AbortSignal): Promise<MarkdownImportSummary> {
  let soFar: MarkdownImportSummary = { type: 'done', count: 0, errors: [], total: 0, aborted: true };
  useMarkdownProgress.setState({ percent: undefined, detail: 'Looking for Markdown files…' });
  try {
    for await (const event of readEvents(root, signal)) {
      if (event.type === 'done' && event.error) throw new Error(event.error);
      if (event.type === 'done') return event;
      if (event.type !== 'progress') continue;
      const { completed, skipped, errors, total } = event;
      soFar = { ...soFar, count: completed, skipped, total };
      const read = completed + skipped + errors;
      useMarkdownProgress.setState({
        percent: Math.round((read / total) * 100),
        detail: `${read.toLocaleString()} of ${count(total, 'page')}`,
      });
    }
  } catch (error) {
    if (signal.aborted) return soFar;
    throw error;
  }
  throw new Error('The import was broken off. Begin it again: pages that are there already are skipped.');
}

async function* readEvents(root: string, signal: AbortSignal): AsyncGenerator<MarkdownImportEvent> {
  const response = await fetch('/api/onenote/index-markdown-folder', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ root }),
    signal,
  }).catch(explainSilence);
  if (!response.ok || !response.body) throw await readRefusal(response);
  // The route's own events.
  for await (const event of readServerSentEvents(response.body)) yield event as MarkdownImportEvent;
}
