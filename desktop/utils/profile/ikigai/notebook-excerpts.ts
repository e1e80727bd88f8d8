/*
 * Collects short passages from the notebook that are likely to tell about the user, best matches
 * first. Searches by meaning run first and bring scores; searches through the notebook manager
 * follow with score 0, so they line up behind any hit with a positive score. Both kinds pass
 * through `offer` into one map keyed by page id, which also decides whether more searching is
 * needed. Sorting and the final cap wait until the searches are done.
 */
import type { DebugLog } from '#base/debug-log.js';
import { LONGEST_LABEL } from '#shared/profile/ikigai.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import type {
  NotebookManager,
  NotebookPage,
  SearchOptions,
} from '../../knowledge/notebook/notebook-types.js';
import { toToldLine } from '../../knowledge/notebook/plain-line.js';
import { readOwn } from './read-own.js';

export type NotebookExcerpt = { pageId: string; label: string; excerpt: string };

const MAX_NOTEBOOK_EXCERPTS = 24;
const EXCERPT_CHARS = 280;
const MIN_EXCERPT_CHARS = 40;
/** Below it, titles alone have not found enough. */
const MIN_PAGES = 6;

const NOTEBOOK_PROBES = [
  'what I love doing and what gives me energy',
  'skills I am good at and things people praise me for',
  'how I help other people and what they need from me',
  'my work, career, income, and what I get paid for',
  'my goals, dreams, and plans for my life',
  'my values, beliefs, and what matters most to me',
  'projects I built, created, or finished',
  'lessons I learned and reflections about myself',
];
const NOTEBOOK_TITLE_PROBES = [
  'about me',
  'goals',
  'career',
  'skills',
  'values',
  'dream',
  'plan',
  'ideas',
  'journal',
  'reflection',
  'love',
  'why',
];
const NOTEBOOK_BODY_PROBES = ['goal', 'love', 'career'];

/**
 * The pages that tell most of the user: those that mean what is asked for, then those that are called so. Never rejects,
 * and never reads a large notebook from end to end.
 */
export async function gatherNotebookExcerpts({
  notebookManager,
  activeProfileId,
  debugLog,
}: {
  notebookManager: Pick<NotebookManager, 'searchPages'>;
  activeProfileId: string;
  debugLog: DebugLog;
}): Promise<NotebookExcerpt[]> {
  const found = new Map<string, NotebookExcerpt & { score: number }>();

  for (const probe of NOTEBOOK_PROBES) {
    const hits = await readOwn(`/api/vector-search?q=${encodeURIComponent(probe)}`);
    for (const hit of listOf(hits).filter(isRecord)) offer(readHit(hit));
  }
  await searchFor(NOTEBOOK_TITLE_PROBES, { titleOnly: true });
  // Runs only while fewer than 6 pages are known, and gives each of these searches a time budget
  // of 2500 ms.
  if (found.size < MIN_PAGES) await searchFor(NOTEBOOK_BODY_PROBES, { timeBudgetMs: 2500 });

  // The sort is stable, so pages of equal score stay in the order in which they were first found.
  return [...found.values()]
    .sort((a, b) => b.score - a.score)
    .slice(0, MAX_NOTEBOOK_EXCERPTS)
    .map(({ pageId, label, excerpt }) => ({ pageId, label, excerpt }));

  function offer(page: NotebookExcerpt & { score: number }): void {
    // Memories that are no notebook pages arrive with an empty id and end here. An excerpt of 39
    // characters is skipped, one of 40 stays.
    if (!page.pageId || page.excerpt.length < MIN_EXCERPT_CHARS) return;
    const known = found.get(page.pageId);
    // Keeps one entry per page. A hit with score 0 never displaces an earlier one of 0 or more.
    if (!known || page.score > known.score) found.set(page.pageId, page);
  }

  async function searchFor(probes: string[], options: SearchOptions): Promise<void> {
    for (const probe of probes) {
      // Checked between probes only: with 23 pages found, a probe may still add 4, and the final
      // slice brings the 27 down to 24.
      if (found.size >= MAX_NOTEBOOK_EXCERPTS) return;
      const pages = await notebookManager
        .searchPages(activeProfileId, probe, { ...options, limit: 4 })
        .catch((): NotebookPage[] => {
          debugLog('[Ikigai] a search of the notebook failed');
          return [];
        });
      for (const { id, title, breadcrumb, content } of pages) {
        const label = [breadcrumb.domain, breadcrumb.subdomain, title].filter(Boolean).join(' › ');
        offer({ pageId: id, label: toLabel(label), excerpt: toExcerpt(content), score: 0 });
      }
    }
  }
}

/** Pages lie among the memories as "[Notebook: Title] text". Other memories get no page id. */
function readHit({ id, content, __score, score }: JsonRecord): NotebookExcerpt & { score: number } {
  const text = textOf(content);
  // In "[Notebook: Goals] Run daily", `head` is "[Notebook: Goals] " and `title` is "Goals", so
  // the excerpt begins at "Run". Without such a prefix both are empty and the text stays whole.
  const [head = '', title = ''] = /^\[Notebook: ([^\]]*)\]\s*/.exec(text) ?? [];
  // A missing or unreadable score becomes 0, since NaN would upset the sort.
  return {
    pageId: textOf(id).startsWith('nb_') ? textOf(id).slice('nb_'.length) : '',
    label: toLabel(title),
    excerpt: toExcerpt(text.slice(head.length)),
    score: Number(__score ?? score) || 0,
  };
}

function toLabel(text: string): string {
  return cutText(text, LONGEST_LABEL) || 'Note';
}

function toExcerpt(content: string): string {
  return cutText(toToldLine(content), EXCERPT_CHARS);
}
