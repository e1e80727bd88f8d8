import { withPageKey } from '#lib/server/page-key.js';
import { countOf } from '#lib/words/count-of.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { nameModel } from '#lib/words/model-names.js';
import type { BookRecord, ListedPage } from '#shared/notebook/book-club.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** Whether Lumora knew the work when the reading began. */
export function isRecognized({ recognition }: BookRecord): boolean {
  return recognition?.recognizes === 'yes';
}

/** The lines of what the phone has written, where a line may also be an entry with a `text`. */
export function linesOf(value: unknown): string[] {
  return listOf(value)
    .map((line) => textOf(line) || textOf(recordOf(line).text))
    .filter(Boolean);
}

/** Pages, state, model and what it has cost, in one line. */
export function describeReading({ pagesRead, status, pipeline, usage }: BookRecord): string {
  const [input, output, calls] = [usage?.inputTokens, usage?.outputTokens, usage?.calls].map(
    (count) => Number(count) || 0,
  ) as [number, number, number];
  return joinFacts(
    countOf(pagesRead, 'page'),
    status,
    nameModel(textOf(pipeline?.reflectionModel)),
    input + output > 0 &&
      `${formatTokens(input)} in / ${formatTokens(output)} out over ${countOf(calls, 'call')}`,
  );
}

export function pathOfBook(id: string): string {
  return `/api/bookclub/books/${encodeURIComponent(id)}`;
}

/** How many pages are shown together. */
export const PAGES_SHOWN = 500;

export function pagesPath(id: string, part = 1): string {
  return `${pathOfBook(id)}/pages?limit=${PAGES_SHOWN}&offset=${(part - 1) * PAGES_SHOWN}`;
}

export function pageImageUrl(
  bookId: string,
  { seq, imageMtime }: Pick<ListedPage, 'seq' | 'imageMtime'>,
): string {
  return withPageKey(`${pathOfBook(bookId)}/pages/${seq}/image?v=${imageMtime || 0}`);
}

function formatTokens(count: number): string {
  return count < 1000 ? String(count) : `${(count / 1000).toFixed(1)}k`;
}
