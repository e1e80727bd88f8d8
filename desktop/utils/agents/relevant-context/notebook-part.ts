/*
 * Answers a query from one profile's notebook with three lists: distilled topics, related pages
 * and decisions. A single search supplies the hits, which are split by domain and cut to a few
 * before their pages are read in parallel. Decisions take a longer way, in which outdated ones
 * first give place to those that stand now. Pages that cannot be read are left out.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { cutSnippet } from '../../../memory/recall/snippet.js';
import type {
  NotebookManager,
  NotebookPage,
  NotebookPageMeta,
} from '../../knowledge/notebook/notebook-types.js';
import { toToldLine } from '../../knowledge/notebook/plain-line.js';
import { DECISIONS_DOMAIN, readDecisionPage } from '../decisions/decision-page.js';
import { putStandingDecisions } from '../decisions/standing-decisions.js';

/**
 * `listPages` is there for `putStandingDecisions`, which looks through the whole domain.
 */
type Notebook = Pick<NotebookManager, 'findPages' | 'getPage' | 'listPages'>;

const KNOWLEDGE_BASE_DOMAIN = 'Knowledge Base';
const MAX_PAGES = 5;
/** Of those on the same topic, only the last one is shown. */
const MAX_READ_DECISIONS = 25;

/**
 * Typed after the search itself, so a list added there must be added here too.
 */
export const NO_PAGES: Awaited<ReturnType<typeof searchNotebook>> = {
  distilledTopics: [],
  relatedPages: [],
  decisions: [],
};

/** Everything that a profile's notebook holds on a query, from one search of it. */
export async function searchNotebook(notebookManager: Notebook, profileId: string, query: string) {
  const found = await notebookManager.findPages(profileId, query);
  const inDomain = (name: string) => found.filter(({ breadcrumb }) => breadcrumb.domain === name);
  // Pages of the Knowledge Base domain are among these as well, so one page can appear in both
  // lists.
  const others = found.filter(({ breadcrumb }) => breadcrumb.domain !== DECISIONS_DOMAIN);
  const [topics, pages, decisions] = await Promise.all([
    readPages(notebookManager, profileId, inDomain(KNOWLEDGE_BASE_DOMAIN).slice(0, MAX_PAGES)),
    readPages(notebookManager, profileId, others.slice(0, MAX_PAGES)),
    readDecisions(notebookManager, profileId, inDomain(DECISIONS_DOMAIN)),
  ]);
  return {
    distilledTopics: topics.map((page) => describePage(page, query)),
    relatedPages: pages.map((page) => ({
      ...describePage(page, query),
      domain: page.breadcrumb.domain || null,
    })),
    decisions,
  };
}

async function readDecisions(notebookManager: Notebook, profileId: string, found: NotebookPageMeta[]) {
  // Cut widely before and narrowly after, because hits on the same topic and project merge: six on
  // one topic can leave a single decision.
  const standing = await putStandingDecisions(notebookManager, profileId, found.slice(0, MAX_READ_DECISIONS));
  const pages = await readPages(notebookManager, profileId, standing.slice(0, MAX_PAGES));
  const decisions = await Promise.all(
    pages.map(async (page) => ({
      ...(await readDecisionPage(page)),
      content: cutText(toToldLine(page.content), 300),
    })),
  );
  // `choice` and `rationale` stay null where the page has no such section, and `authoredBy` is the
  // profile searched, while `source` tells who logged the decision.
  return decisions.map(({ content, topic, choice, rationale, projectId, source, timestamp, pageId }) => ({
    content,
    topic,
    choice: choice && cutText(choice, 200),
    rationale: rationale && cutText(rationale, 300),
    projectId,
    source,
    timestamp,
    pageId,
    authoredBy: profileId,
  }));
}

async function readPages(notebookManager: Notebook, profileId: string, pages: NotebookPageMeta[]) {
  const read = await Promise.all(
    pages.map(({ id }) => notebookManager.getPage(profileId, id).catch(() => null)),
  );
  return read.filter((page) => page !== null);
}

function describePage({ id, title, content }: NotebookPage, query: string) {
  return {
    title: title || 'Untitled',
    preview: cutSnippet(toToldLine(content), query),
    pageId: id,
  };
}
