import { systemClock } from '#base/clock/clock.js';
import { mapInGroups } from '#base/files/map-in-groups.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { shortenPath } from '#base/paths/short-path.js';
import type { DecisionSummary } from '#shared/agents/agent-records.js';
import { cutText } from '#shared/texts/cut-text.js';
import { hashText } from '#shared/texts/hash-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { runAs } from '#store/privacy/audience.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { NotebookPageMeta } from '../../knowledge/notebook/notebook-types.js';
import { Refusal } from '../../system/http/refusal.js';
import { findCodeOrigin } from '../session-brief/code-folder.js';
import { findOrigin, loadProjectNames } from '../session-brief/find-project.js';
import {
  changeDecisionPage,
  DECISIONS_DOMAIN,
  type Decision,
  type LoggedDecision,
  readDecisionPage,
  writeDecisionPage,
} from './decision-page.js';
import { latestOfEachTopic } from './standing-decisions.js';

type DecisionLogServices = Pick<
  RouteContext,
  'notebookManager' | 'projectIndexUtils' | 'recordChange' | 'clock'
>;

const READ_TOGETHER = 16;
const MAX_FOUND = 200;
const MAX_SUMMARY_LENGTH = 300;

/** One after another, so that two assistants who log the same decision make one page. */
const logQueue = createWorkQueue();

/** What the user and AI agents have decided: pages of one domain of the notebook. */
export function createDecisionLog({
  notebookManager,
  projectIndexUtils,
  recordChange,
  clock = systemClock,
}: DecisionLogServices) {
  /** A decision that still stands is not logged again: the answer names its page. */
  function log(profileId: string, given: Decision) {
    return logQueue.run(profileId, async () => {
      const origin = await findOrigin(projectIndexUtils, given.projectId ?? '');
      const decision = { ...given, projectId: origin.projectId };
      const { topic, title, content, ...written } = writeDecisionPage(decision, clock.now());
      // Also one that whoever logs must not know of, or it would be there once more each time.
      const standing = await runAs('user', () => findStanding(profileId, topic, decision));
      if (standing) {
        const isTold = await notebookManager.getPage(profileId, standing.pageId);
        if (isTold) return { topic, ...standing };
        // As if it were new: an older time would tell that somebody has guessed what the user keeps to themselves.
        recordChange('decisions', `Logged: ${topic}`, standing.pageId);
        return { topic, ...written, pageId: standing.pageId };
      }
      const page = await notebookManager.createPage(
        profileId,
        DECISIONS_DOMAIN,
        null,
        title,
        content,
        [],
        origin,
      );
      recordChange('decisions', `Logged: ${topic}`, page.id);
      return { topic, ...written, pageId: page.id };
    });
  }

  async function findStanding(profileId: string, topic: string, { choice, projectId = '' }: Decision) {
    const pages = await notebookManager.listPages(profileId, DECISIONS_DOMAIN);
    const onTopic = await readAll(
      profileId,
      pages.filter(({ title }) => title.startsWith(`Decision: ${topic} (`)),
    );
    const placed = onTopic.map(async (other) => {
      const origin = await findCodeOrigin(other.projectId ?? '');
      return { ...other, projectId: origin.projectId };
    });
    const place = shortenPath(toLine(projectId));
    const latest = (await latestOfEachTopic(await Promise.all(placed))).find(
      (other) => other.topic === topic && other.projectId === place,
    );
    if (!latest || toLine(latest.choice ?? '') !== toLine(choice)) return null;
    const { decisionId, pageId, timestamp } = latest;
    return { decisionId, pageId, timestamp };
  }

  /** Newest first. `total` counts all that there are. */
  async function list(
    profileId: string,
    { limit, offset = 0, isWhole }: { limit: number; offset?: number; isWhole: boolean },
  ): Promise<{ decisions: DecisionSummary[]; total: number }> {
    const pages = await notebookManager.listPages(profileId, DECISIONS_DOMAIN);
    const newestFirst = pages.toSorted((a, b) => timeOf(b) - timeOf(a));
    const read = await readAll(profileId, newestFirst.slice(offset, offset + limit));
    return { decisions: await summarize(read, isWhole), total: pages.length };
  }

  /** Best first, and behind all others those that a newer decision on the same topic has replaced. */
  async function search(profileId: string, question: string, isWhole: boolean): Promise<DecisionSummary[]> {
    const pages = await notebookManager.findPages(profileId, question, { domain: DECISIONS_DOMAIN });
    const found = await readAll(profileId, pages.slice(0, MAX_FOUND));
    const latest = new Set(await latestOfEachTopic(found));
    return summarize([...latest, ...found.filter((decision) => !latest.has(decision))], isWhole);
  }

  /** Corrects what the user reads. What else the page says stays. */
  async function change(profileId: string, pageId: string, texts: { choice?: string; rationale?: string }) {
    const page = await notebookManager.getPage(profileId, pageId);
    if (page?.breadcrumb.domain !== DECISIONS_DOMAIN) throw new Refusal(404, 'Decision not found');
    const content = changeDecisionPage(page.content, texts);
    if (content === null) throw new Refusal(409, 'It was edited in the notebook: go on there');
    const baseHash = await hashText(page.content);
    await notebookManager.updatePage(profileId, pageId, { content, baseHash });
    recordChange('decisions', `Changed: ${page.title}`, pageId);
  }

  function readAll(profileId: string, pages: NotebookPageMeta[]): Promise<LoggedDecision[]> {
    return mapInGroups(pages, READ_TOGETHER, async (meta) => {
      // One page that cannot be read must not hide the others.
      const page = await notebookManager.getPage(profileId, meta.id).catch(() => null);
      return readDecisionPage(page ?? { ...meta, content: '' });
    });
  }

  async function summarize(decisions: LoggedDecision[], isWhole: boolean): Promise<DecisionSummary[]> {
    const nameProject = await loadProjectNames(projectIndexUtils);
    const shorten = (text: string | null) => (isWhole ? text : text && cutText(text, MAX_SUMMARY_LENGTH));
    return decisions.map(({ projectId, topic, choice, rationale, ...decision }) => ({
      ...decision,
      topic: topic ?? 'Unknown',
      choice: shorten(choice),
      rationale: shorten(rationale),
      project: nameProject(projectId),
    }));
  }

  return { log, list, search, change };
}

function timeOf({ createdAt }: NotebookPageMeta): number {
  return Date.parse(createdAt) || 0;
}
