/*
 * Answers a query with what memories, notebooks and keystones hold on it, joined into five capped
 * lists. Keystones are read first, because the memory search has to be told which of them are
 * outdated. The notebook and project name lookups then run beside that search, and the keystone
 * scan comes last, since it needs the isSeen that the memory search returns. A partner's finds
 * join in according to the kinds of data for which a partner is set.
 */
import { Router } from 'express';
import { textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { scanKeystones, searchMemories } from '../utils/agents/relevant-context/memory-part.js';
import { NO_PAGES, searchNotebook } from '../utils/agents/relevant-context/notebook-part.js';
import { loadProjectNames } from '../utils/agents/session-brief/find-project.js';
import { readCurrentKeystones } from '../utils/knowledge/keystones/current-keystones.js';
import { Refusal } from '../utils/system/http/refusal.js';
import { getPartnerProfileId, resolveActiveProfileId } from '../utils/system/profiles/partnerships.js';

type ContextSurfaceContext = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'debugLog'
  | 'getKeystoneBaseDir'
  | 'keystoneIndexUtils'
  | 'memoryManager'
  | 'notebookManager'
  | 'projectIndexUtils'
  | 'settingsManager'
>;

const DEFAULT_MAX = 10;
const HIGHEST_MAX = 30;
const MAX_OTHERS = 5;

/** Tells an agent that takes up a topic, a file or an error message what is known about it. */
export function createContextSurfaceV2Routes(context: ContextSurfaceContext) {
  const { debugLog, getKeystoneBaseDir, memoryManager, notebookManager, settingsManager } = context;

  /** A source that fails costs only its own part of the answer. */
  function orElse<T>(part: Promise<T>, fallback: T): Promise<T> {
    return part.catch(() => {
      debugLog('[relevant-context] a source could not be read');
      return fallback;
    });
  }

  return Router().get('/context-relevant', async (req, res) => {
    const query = textOf(req.query.query).trim();
    if (!query) throw new Refusal(400, 'Missing query parameter');
    // A missing or unreadable number parses to NaN, which is not above zero, so it gets the
    // default like 0 and negatives do: "abc" gives 10, "12" gives 12 and "100" gives 30.
    const asked = Number.parseInt(textOf(req.query.max), 10);
    const max = asked > 0 ? Math.min(asked, HIGHEST_MAX) : DEFAULT_MAX;
    const profileId = resolveActiveProfileId(req, context);
    const partner = (data: 'decisions' | 'notebook') => getPartnerProfileId(settingsManager, profileId, data);

    const keystones = readCurrentKeystones(context, getKeystoneBaseDir());
    const { current, outdated } = await orElse(keystones, { current: [], outdated: [] });
    // Without an owner there is nothing to search, so a missing partner yields the same empty
    // pages as a failed search.
    const searchPages = (owner: string | null) =>
      owner ? orElse(searchNotebook(notebookManager, owner, query), NO_PAGES) : NO_PAGES;
    const [memory, own, shared, nameProject] = await Promise.all([
      searchMemories({ memoryManager, debugLog, query, max, outdated }),
      searchPages(profileId),
      searchPages(partner('decisions') ?? partner('notebook')),
      orElse(loadProjectNames(context.projectIndexUtils), () => null),
    ]);
    // One partner search serves both kinds of data, so its result may hold more than is shared.
    // Decisions are taken from it only if a partner is set for decisions; the pages and topics
    // below have the same condition for the notebook.
    const logged = [...own.decisions, ...(partner('decisions') ? shared.decisions : [])];
    const decisions = [
      ...memory.decisions,
      ...logged.map(({ projectId, ...decision }) => ({ ...decision, project: nameProject(projectId) })),
    ];
    const gotchas = [...memory.gotchas, ...scanKeystones(current, query, memory.isSeen)];
    // What an AI partner writes lies in its own notebook, and would never be found in the user's.
    const { relatedPages, distilledTopics } = partner('notebook') ? shared : NO_PAGES;
    const pages = [...own.relatedPages, ...relatedPages];
    const topics = [...own.distilledTopics, ...distilledTopics];
    const found = [memory.memories, decisions, gotchas, pages, topics];
    // The lists are cut only here, while resultCount adds up their full lengths: of 8 decisions 5
    // are sent, but 8 are counted.
    res.json({
      memories: memory.memories.slice(0, max),
      decisions: decisions.slice(0, MAX_OTHERS),
      gotchas: gotchas.slice(0, MAX_OTHERS),
      relatedPages: pages.slice(0, MAX_OTHERS),
      distilledTopics: topics.slice(0, MAX_OTHERS),
      meta: {
        queryExpansions: memory.variants,
        resultCount: found.reduce((count, items) => count + items.length, 0),
      },
    });
  });
}
